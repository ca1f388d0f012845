#include "Core/Uuid.h"

#include <QRandomGenerator>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Uuid, IsWrittenAndReadAsQtDoes) {
    QRandomGenerator random(1);
    for (int i = 0; i < 1000; ++i) {
        quint32 words[4];
        random.fillRange(words);
        const QUuid uuid = QUuid::fromRfc4122(QByteArrayView(reinterpret_cast<const char*>(words), sizeof words));
        const QString text = uuid.toString(QUuid::WithoutBraces);
        EXPECT_EQ(uuidText(uuid), text.toUpper());
        EXPECT_EQ(uuidFromText(text), uuid);
        EXPECT_EQ(uuidFromText(text.toUpper()), uuid);
    }
}

TEST(Uuid, TakesNothingElse) {
    const QString text = u"0F9B3C5D-7A21-4E68-90BC-DEF012345678"_s;
    ASSERT_TRUE(isCanonicalUuidText(text));
    EXPECT_FALSE(isCanonicalUuidText(text.toLower()));
    EXPECT_EQ(uuidFromText(u"00000000-0000-0000-0000-000000000000"), QUuid());
    for (const QString& other : {QString(), text.chopped(1), text + u'0', u'{' + text + u'}', u' ' + text.chopped(1)}) {
        EXPECT_FALSE(uuidFromText(other)) << qPrintable(other);
    }
    for (qsizetype i = 0; i < text.size(); ++i) {
        for (const char16_t letter :
             {u'G', u'/', u':', u'@', u'`', u'g', u'０', u'\0', text[i] == u'-' ? u'0' : u'-'}) {
            QString damaged = text;
            damaged[i] = letter;
            EXPECT_FALSE(uuidFromText(damaged)) << qPrintable(damaged);
        }
    }
}
