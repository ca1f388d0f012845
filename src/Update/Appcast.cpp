#include "Update/Appcast.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Update/Ed25519.h"

#include <QXmlStreamReader>

namespace {

constexpr QByteArrayView signatureBegin = "<!-- signature: ";
constexpr QByteArrayView signatureEnd = " -->\n";

QByteArrayView signedPart(QByteArrayView feed, QByteArrayView publicKey) {
    const qsizetype begin = feed.lastIndexOf(signatureBegin);
    if (begin >= 0 && feed.endsWith(signatureEnd)) {
        const QByteArrayView text = feed.sliced(begin + signatureBegin.size()).chopped(signatureEnd.size());
        const QByteArray signature =
            QByteArray::fromBase64(text.toByteArray(), QByteArray::AbortOnBase64DecodingErrors);
        if (isSignedWithEd25519(feed.first(begin), signature, publicKey)) return feed.first(begin);
    }
    throw Error(AppText::bilingual(u"更新信息没有通过签名校验，已忽略。",
                                   u"The update information does not come from its maker and was ignored."));
}

AppcastItem readItem(QXmlStreamReader& xml) {
    AppcastItem item;
    while (xml.readNextStartElement()) {
        const QString name = xml.qualifiedName().toString();
        if (name == u"enclosure") {
            const QXmlStreamAttributes attributes = xml.attributes();
            item.package = QUrl(attributes.value(QStringLiteral("url")).toString(), QUrl::StrictMode);
            item.packageBytes = attributes.value(QStringLiteral("length")).toLongLong();
            item.packageSignature =
                QByteArray::fromBase64(attributes.value(QStringLiteral("orvel:signature")).toLatin1());
            xml.skipCurrentElement();
            continue;
        }
        const QString text = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed();
        if (name == u"orvel:version") item.version = text;
        if (name == u"title") item.displayVersion = text;
        if (name == u"description") item.notes = text;
        if (name == u"orvel:reminderPolicy") item.policy = Appcast::policy(text);
    }
    return item;
}

}  // namespace

std::vector<AppcastItem> Appcast::read(QByteArrayView feed, QByteArrayView publicKey) {
    QXmlStreamReader xml(signedPart(feed, publicKey).toByteArray());
    xml.setNamespaceProcessing(false);
    std::vector<AppcastItem> items;
    while (!xml.atEnd()) {
        if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"item") items.push_back(readItem(xml));
    }
    if (xml.hasError())
        throw Error(AppText::bilingual(u"无法读取更新信息。", u"The update information can't be read."));
    return items;
}

UpdateReminderPolicy Appcast::policy(const QString& text) {
    return fromRawValue<UpdateReminderPolicy>(text.trimmed().toLower()).value_or(UpdateReminderPolicy::medium);
}
