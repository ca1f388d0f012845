#include "Programs/SpeechPipe.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <ggml-backend.h>
#include <memory>
#include <whisper.h>

namespace {

/// Loads the library's parts for this processor. The system's own library knows where they are; in a private folder,
/// they lie below it.
void loadParts() {
#ifdef WHISPER_IS_PRIVATE
    Dl_info library{};
    dladdr(reinterpret_cast<const void*>(&whisper_free), &library);
    const auto folder = std::filesystem::path(library.dli_fname).parent_path() / "ggml" / "backends0";
    ggml_backend_load_all_from_path(folder.c_str());
#else
    ggml_backend_load_all();
#endif
}

struct Release {
    void operator()(whisper_context* model) const { whisper_free(model); }
};
using Model = std::unique_ptr<whisper_context, Release>;

Model load(const char* path) {
    whisper_log_set(
        [](ggml_log_level level, const char* text, void*) {
            if (level == GGML_LOG_LEVEL_ERROR) std::fputs(text, stderr);
        },
        nullptr);
    loadParts();
    if (ggml_backend_dev_count() == 0) return nullptr;  // the library would abort
    whisper_context_params parameters = whisper_context_default_params();
    parameters.use_gpu = false;
    return Model(whisper_init_from_file_with_params(path, parameters));
}

whisper_full_params parametersFor(const std::string& language) {
    whisper_full_params parameters = whisper_full_default_params(WHISPER_SAMPLING_GREEDY);
    // Two processors are left for the application.
    parameters.n_threads = std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 2, 1, 8);
    parameters.no_context = true;
    parameters.print_progress = false;
    parameters.print_timestamps = false;
    parameters.token_timestamps = true;
    parameters.suppress_nst = true;
    const bool isKnown = language != "auto" && whisper_lang_id(language.c_str()) >= 0;
    parameters.language = isKnown ? language.c_str() : "auto";
    return parameters;
}

constexpr std::int64_t unitMs = 10;  ///< of the library's times; a negative one means that it has none

std::vector<SpeechPipe::Piece> piecesOf(whisper_context* model, int phrase) {
    const whisper_token endOfTexts = whisper_token_eot(model);  // behind it are times and other marks
    std::vector<SpeechPipe::Piece> pieces;
    for (int index = 0; index < whisper_full_n_tokens(model, phrase); ++index) {
        const whisper_token_data token = whisper_full_get_token_data(model, phrase, index);
        const char* const text = whisper_full_get_token_text(model, phrase, index);
        if (token.id >= endOfTexts || !text) continue;
        pieces.push_back({.startMs = token.t0 * unitMs, .endMs = token.t1 * unitMs, .text = text});
    }
    return pieces;
}

}  // namespace

/// Recognises speech with whisper.cpp: brivanta-whisper MODEL
///
/// A process of its own, because a damaged model can end the whole process and because only the end of a process ends a
/// computation at once.
int main(int argc, char** argv) {
    if (argc != 2) return 2;
    SpeechPipe::endWithApplication();
    const Model model = load(argv[1]);
    if (!model) return 3;

    SpeechPipe::serve([&](const std::string& language, const std::vector<float>& samples) {
        const int count = static_cast<int>(samples.size());
        const int error = whisper_full(model.get(), parametersFor(language), samples.data(), count);
        if (error != 0) throw SpeechPipe::Failure{error};
        std::vector<SpeechPipe::Phrase> phrases;
        for (int phrase = 0; phrase < whisper_full_n_segments(model.get()); ++phrase) {
            phrases.push_back({.startMs = whisper_full_get_segment_t0(model.get(), phrase) * unitMs,
                               .endMs = whisper_full_get_segment_t1(model.get(), phrase) * unitMs,
                               .pieces = piecesOf(model.get(), phrase)});
        }
        return phrases;
    });
}
