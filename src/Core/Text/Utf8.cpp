#include "Core/Text/Utf8.h"

#include <QStringDecoder>

std::optional<QString> Text::fromUtf8(const QByteArray& bytes) {
    using Flag = QStringDecoder::Flag;
    QStringDecoder decoder(QStringDecoder::Utf8, Flag::Stateless | Flag::ConvertInitialBom);
    QString text = decoder(bytes);
    if (decoder.hasError()) return std::nullopt;
    return text;
}
