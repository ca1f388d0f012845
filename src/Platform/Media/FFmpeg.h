#pragma once

#include <QLibrary>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

/// The functions of FFmpeg's libraries, which are loaded when the first of them is needed: they bring along as many
/// others as all the rest of the program, which would start a fifth slower with them.
class FFmpeg {
  private:
    /// Finds functions also in the libraries that this one needs.
    QLibrary library_{QStringLiteral("avformat"), LIBAVFORMAT_VERSION_MAJOR};

    /// Throws Error.
    QFunctionPointer find(const char* name);

  public:
#define FUNCTION(name) decltype(&::name) const name = reinterpret_cast<decltype(&::name)>(find(#name))
    FUNCTION(av_channel_layout_compare);
    FUNCTION(av_channel_layout_copy);
    FUNCTION(av_channel_layout_default);
    FUNCTION(av_channel_layout_uninit);
    FUNCTION(av_dict_free);
    FUNCTION(av_dict_set);
    FUNCTION(av_find_best_stream);
    FUNCTION(av_find_input_format);
    FUNCTION(av_frame_alloc);
    FUNCTION(av_frame_free);
    FUNCTION(av_frame_get_buffer);
    FUNCTION(av_frame_make_writable);
    FUNCTION(av_free);
    FUNCTION(av_get_bytes_per_sample);
    FUNCTION(av_malloc);
    FUNCTION(av_opt_set);
    FUNCTION(av_opt_set_double);
    FUNCTION(av_opt_set_int);
    FUNCTION(av_packet_alloc);
    FUNCTION(av_packet_free);
    FUNCTION(av_packet_rescale_ts);
    FUNCTION(av_packet_unref);
    FUNCTION(av_read_frame);
    FUNCTION(av_rescale);
    FUNCTION(av_rescale_q);
    FUNCTION(av_sample_fmt_is_planar);
    FUNCTION(av_seek_frame);
    FUNCTION(av_strerror);
    FUNCTION(av_write_frame);
    FUNCTION(av_write_trailer);
    FUNCTION(avcodec_alloc_context3);
    FUNCTION(avcodec_find_decoder);
    FUNCTION(avcodec_find_encoder);
    FUNCTION(avcodec_flush_buffers);
    FUNCTION(avcodec_free_context);
    FUNCTION(avcodec_open2);
    FUNCTION(avcodec_parameters_copy);
    FUNCTION(avcodec_parameters_from_context);
    FUNCTION(avcodec_parameters_to_context);
    FUNCTION(avcodec_receive_frame);
    FUNCTION(avcodec_receive_packet);
    FUNCTION(avcodec_send_frame);
    FUNCTION(avcodec_send_packet);
    FUNCTION(avformat_alloc_context);
    FUNCTION(avformat_alloc_output_context2);
    FUNCTION(avformat_close_input);
    FUNCTION(avformat_find_stream_info);
    FUNCTION(avformat_free_context);
    FUNCTION(avformat_new_stream);
    FUNCTION(avformat_open_input);
    FUNCTION(avformat_write_header);
    FUNCTION(avio_alloc_context);
    FUNCTION(avio_close_dyn_buf);
    FUNCTION(avio_context_free);
    FUNCTION(avio_flush);
    FUNCTION(avio_get_dyn_buf);
    FUNCTION(avio_open_dyn_buf);
    FUNCTION(swr_alloc_set_opts2);
    FUNCTION(swr_convert);
    FUNCTION(swr_free);
    FUNCTION(swr_get_out_samples);
    FUNCTION(swr_init);
#undef FUNCTION
};

/// For any thread. Throws Error when the libraries are missing.
const FFmpeg& ffmpeg();
