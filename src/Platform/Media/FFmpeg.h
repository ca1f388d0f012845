#pragma once

#include "Core/LibraryOnDemand.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

/// The functions of FFmpeg's libraries, which bring along as many others as all the rest of the program.
class FFmpeg {
  private:
    LibraryOnDemand library_{QStringLiteral("avformat"), LIBAVFORMAT_VERSION_MAJOR};

  public:
    FUNCTION_ON_DEMAND(av_channel_layout_compare);
    FUNCTION_ON_DEMAND(av_channel_layout_copy);
    FUNCTION_ON_DEMAND(av_channel_layout_default);
    FUNCTION_ON_DEMAND(av_channel_layout_uninit);
    FUNCTION_ON_DEMAND(av_dict_free);
    FUNCTION_ON_DEMAND(av_dict_set);
    FUNCTION_ON_DEMAND(av_find_best_stream);
    FUNCTION_ON_DEMAND(av_find_input_format);
    FUNCTION_ON_DEMAND(av_frame_alloc);
    FUNCTION_ON_DEMAND(av_frame_free);
    FUNCTION_ON_DEMAND(av_frame_get_buffer);
    FUNCTION_ON_DEMAND(av_frame_make_writable);
    FUNCTION_ON_DEMAND(av_free);
    FUNCTION_ON_DEMAND(av_get_bytes_per_sample);
    FUNCTION_ON_DEMAND(av_malloc);
    FUNCTION_ON_DEMAND(av_opt_set);
    FUNCTION_ON_DEMAND(av_opt_set_double);
    FUNCTION_ON_DEMAND(av_opt_set_int);
    FUNCTION_ON_DEMAND(av_packet_alloc);
    FUNCTION_ON_DEMAND(av_packet_free);
    FUNCTION_ON_DEMAND(av_packet_rescale_ts);
    FUNCTION_ON_DEMAND(av_packet_unref);
    FUNCTION_ON_DEMAND(av_read_frame);
    FUNCTION_ON_DEMAND(av_rescale);
    FUNCTION_ON_DEMAND(av_rescale_q);
    FUNCTION_ON_DEMAND(av_sample_fmt_is_planar);
    FUNCTION_ON_DEMAND(av_seek_frame);
    FUNCTION_ON_DEMAND(av_strerror);
    FUNCTION_ON_DEMAND(av_write_frame);
    FUNCTION_ON_DEMAND(av_write_trailer);
    FUNCTION_ON_DEMAND(avcodec_alloc_context3);
    FUNCTION_ON_DEMAND(avcodec_find_decoder);
    FUNCTION_ON_DEMAND(avcodec_find_encoder);
    FUNCTION_ON_DEMAND(avcodec_flush_buffers);
    FUNCTION_ON_DEMAND(avcodec_free_context);
    FUNCTION_ON_DEMAND(avcodec_open2);
    FUNCTION_ON_DEMAND(avcodec_parameters_copy);
    FUNCTION_ON_DEMAND(avcodec_parameters_from_context);
    FUNCTION_ON_DEMAND(avcodec_parameters_to_context);
    FUNCTION_ON_DEMAND(avcodec_receive_frame);
    FUNCTION_ON_DEMAND(avcodec_receive_packet);
    FUNCTION_ON_DEMAND(avcodec_send_frame);
    FUNCTION_ON_DEMAND(avcodec_send_packet);
    FUNCTION_ON_DEMAND(avformat_alloc_context);
    FUNCTION_ON_DEMAND(avformat_alloc_output_context2);
    FUNCTION_ON_DEMAND(avformat_close_input);
    FUNCTION_ON_DEMAND(avformat_find_stream_info);
    FUNCTION_ON_DEMAND(avformat_free_context);
    FUNCTION_ON_DEMAND(avformat_new_stream);
    FUNCTION_ON_DEMAND(avformat_open_input);
    FUNCTION_ON_DEMAND(avformat_write_header);
    FUNCTION_ON_DEMAND(avio_alloc_context);
    FUNCTION_ON_DEMAND(avio_close_dyn_buf);
    FUNCTION_ON_DEMAND(avio_context_free);
    FUNCTION_ON_DEMAND(avio_flush);
    FUNCTION_ON_DEMAND(avio_get_dyn_buf);
    FUNCTION_ON_DEMAND(avio_open_dyn_buf);
    FUNCTION_ON_DEMAND(swr_alloc_set_opts2);
    FUNCTION_ON_DEMAND(swr_convert);
    FUNCTION_ON_DEMAND(swr_free);
    FUNCTION_ON_DEMAND(swr_get_out_samples);
    FUNCTION_ON_DEMAND(swr_init);
};

/// For any thread. Throws Error when the libraries are missing.
const FFmpeg& ffmpeg();
