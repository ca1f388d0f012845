#include "Platform/Media/FFmpeg.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"

QFunctionPointer FFmpeg::find(const char* name) {
    library_.setLoadHints(QLibrary::PreventUnloadHint);  // threads may work with it until the program ends
    if (const QFunctionPointer function = library_.resolve(name)) return function;
    throw Error(AppText::bilingual(u"缺少处理声音所需的组件：%1", u"What is needed to process sound is missing: %1",
                                   {library_.errorString()}));
}

const FFmpeg& ffmpeg() {
    static const FFmpeg functions;
    return functions;
}
