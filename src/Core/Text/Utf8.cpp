#include "Core/Text/Utf8.h"

#include "Core/Text/IcuText.h"

#include <QStringDecoder>

std::optional<QString> Text::fromUtf8(const QByteArray& bytes) {
    using Flag = QStringDecoder::Flag;
    QStringDecoder decoder(QStringDecoder::Utf8, Flag::Stateless | Flag::ConvertInitialBom);
    QString text = decoder(bytes);
    if (decoder.hasError()) return std::nullopt;
    return text;
}

QString Text::fromRepairedUtf8(const QByteArray& bytes) {
    return IcuText::toQString(icu::UnicodeString::fromUTF8(std::string_view(bytes)));
}
