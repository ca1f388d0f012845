#include "Core/Text/Secrets.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

/// They are put together here, so that nobody who looks for lost keys finds any in this file.
TEST(Secrets, AreKnownByTheirLooks) {
    const QString hidden = u"[…]"_s;
    const QString word = u"Ab3dEfGh1jKlMn0pQrSt"_s;
    const QString key = u"PRIVATE KEY"_s;
    const std::pair<QString, QString> cases[] = {
        {u"pay 4111 1111 1111 1111 now"_s, u"pay […] now"_s},
        {u"4111-1111-1111-1111"_s, hidden},
        {u"4111111111111111"_s, hidden},
        {u"3782 822463 10005"_s, hidden},
        {u"IBAN DE89 3704 0044 0532 0130 00 GB82WEST12345698765432"_s, u"IBAN […] […]"_s},
        {u"11010519491231002X"_s, hidden},
        {u"sk-"_s + word, hidden},
        {u"use github"_s + u"_pat_"_s + word, u"use […]"_s},
        {u"sk_"_s + u"live_"_s + word, hidden},
        {u"glpat-"_s + word, hidden},
        {u"xoxb"_s + u"-123456789012-"_s + word, hidden},
        {u"AIza"_s + word + word.first(16), hidden},
        {u"AKIA"_s + u"0123456789ABCDEF"_s, hidden},
        {u"Authorization: Bearer eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxIn0.abcdefghijk"_s, u"Authorization: […]"_s},
        {u"-----BEGIN ENCRYPTED %1-----\nMIIFHDBO"_s.arg(key), hidden},
        {u"a -----BEGIN PGP %1 BLOCK-----\nabc\n"_s.arg(key), u"a […]"_s},
        {u"aws_secret_access_key = wJalrXUtnFEMI/K7MDENG"_s, u"aws_secret_access_[…]"_s},
        {u"client_secret: abcdefabcdef1234"_s, u"client_[…]"_s},
        {u"api key: 0123456789abcdef0123"_s, hidden},
        {u"DB_PASSWORD=hunter2hunter2"_s, u"DB_[…]"_s},
        {uR"({"user": "me", "password": "correct horse", "age": 5})"_s, uR"({"user": "me", "[…], "age": 5})"_s},
        {u"Passwort: Sommer2026!"_s, hidden},
        {u"Your password is Sommer2026!"_s, u"Your […]"_s},
        {u"密码：一二三四"_s, hidden},
        {u"密码是abc123"_s, hidden},
        {u"Benutzer\tmax\nPasswort\tSommer2026"_s, u"Benutzer\tmax\n[…]"_s},
        {u"PIN: 4711"_s, hidden},
        {u"Your verification code is 482913."_s, u"Your […]."_s},
        {u"验证码：482913，五分钟内有效"_s, u"[…]，五分钟内有效"_s},
        {u"您的验证码 881299"_s, u"您的[…]"_s},
        {u"Your Acme code is 881297"_s, hidden},
        {u"881296 is your verification code."_s, u"[…]."_s},
        {u"Mot de passe : soleil2026"_s, hidden},
        {u"tool --password hunter2hunter2"_s, u"tool --[…]"_s},
        {u"machine a.example login me password hunter2"_s, u"machine a.example login me […]"_s},
        {u"postgres://admin:hunter2@db/x"_s, u"postgres[…]@db/x"_s},
        {u"https://x.example/reset?token=URLSECRET99&lang=en&session=abcdef#top"_s,
         u"https://x.example/reset[…]&lang=en[…]#top"_s},
        {u"https://x.example/a?X-Amz-Signature=0123abcd"_s, u"https://x.example/a[…]"_s},
        {u"Reset password=TITLEPASS99 - Browser"_s, u"Reset […] - Browser"_s},
        {u"ann@pc: mysql -psummer shop"_s, u"ann@pc: mysql -p[…] shop"_s},
        {u"mysqldump -u root -h db -p'two words' shop > a.sql"_s, u"mysqldump -u root -h db -p[…] shop > a.sql"_s},
        {u"mariadb -p\"a title that was cut o…"_s, u"mariadb -p[…]"_s},
        {u"sshpass -p summer ssh -p 2222 ann@host"_s, u"sshpass -p […] ssh -p 2222 ann@host"_s},
        {u"sshpass -v -p'two words' ssh host"_s, u"sshpass -v -p[…] ssh host"_s},
        {u"curl -u ann:summer https://x.example"_s, u"curl -u ann:[…] https://x.example"_s},
        {u"curl -s https://x.example --user 'ann:two words' -o a"_s, u"curl -s https://x.example --user […] -o a"_s},
        {u"curl -uann:\"two words\" x.example"_s, u"curl -uann:[…] x.example"_s},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_TRUE(Secrets::isIn(text)) << text.toStdString();
        EXPECT_EQ(Secrets::hidden(text), expected);
    }
}

TEST(Secrets, OrdinaryTextsHaveNone) {
    for (const QString& text : {
             u"Order 302-1234567-1234567, invoice 4500123456, ISBN 978-3-16-148410-0"_s,
             u"+49 170 1234 5678, (030) 1234-5678, 138 0013 8000, +1 555 010 9999"_s,
             u"Total: 1,250.00 EUR; 4111 1111 1111 1112"_s,
             u"2021 2022 2023 2024 2025"_s,
             u"DE89 3704 0044 0532 0130 01"_s,
             u"Change your password every month, and never tell it to anybody."_s,
             u"The password is case-sensitive and has 8 characters."_s,
             u"Das Passwort ist abgelaufen; das Kennwort steht im Tresor."_s,
             u"请每月更改密码，密码是8位数字，不要告诉别人。"_s,
             u"Choose a token economy, an API key policy and a secret ballot: all of it."_s,
             u"https://example.org/search?q=password+reset&page=2&postcode=10115&key=PROJ-1234"_s,
             u"https://example.org:8080/@ann/sessions/2026"_s,
             u"-----BEGIN PUBLIC KEY-----"_s,
             u"Bearer of good news since 2026"_s,
             u"Your postal code is 10115, and 2026 is your best year"_s,
             u"请输入验证码，30秒后重试"_s,
             u"Password reset 2026 - Postal code: 10115 - PIN board 4711"_s,
             u"ssh -p 8080 host; mkdir -p folder; docker run --name mysql -p3306:3306 -u 1000:1000 mysql"_s,
             u"mysql -u root -p shop; mysql -p$SECRET; mysql shop | nc -p8080; (mysql -p), mysql -P 3306"_s,
             u"sshpass -f file ssh -p 2222 host; sshpass -e; curl -u ann https://x.example; curl -u ann:$SECRET"_s,
         }) {
        EXPECT_FALSE(Secrets::isIn(text)) << text.toStdString();
        EXPECT_EQ(Secrets::hidden(text), text);
    }
}

/// A search that took more than its share of time would be given up, and the text would count as a secret.
TEST(Secrets, AreLookedForInTimeInProportionToTheText) {
    for (const QString& piece :
         {u"a"_s,      u"1"_s,    u"4"_s,     u" "_s,          u"-"_s,         u"AB12"_s,    u"token "_s,
          u"?a"_s,     u"&key"_s, u"://a:"_s, u"passwordis"_s, u"login a "_s,  u"bearer "_s, u"secret"_s,
          u"pass\""_s, u"x.y_"_s, u" -p"_s,   u"mysql"_s,      u"mysql -p "_s, u"curl -u"_s, u"curl -u a "_s}) {
        EXPECT_FALSE(Secrets::isIn(piece.repeated(500'000 / piece.size()))) << piece.toStdString();
    }
}

TEST(Secrets, AreGuessedByTheirMixtureWhereAWrongGuessCostsNothing) {
    const std::pair<QString, QString> cases[] = {
        {u"Sommer2026!"_s, u"[…]"_s},
        {u"  x%7Kq~mZ2w\n"_s, u"  […]\n"_s},
        {u"ann\tSommer2026!\tadmin"_s, u"ann\t[…]\tadmin"_s},
        {u"登录用Sommer2026!然后继续"_s, u"登录用[…]然后继续"_s},
        {u"Ab1!"_s.repeated(16), u"[…]"_s},
        {u"https://x.example/a?B=2 /srv/Reports2026!/a sommer2026! SOMMER2026! Sommer2026 Sommer!! Ab1!xyz"_s, {}},
        {u"Ab1!"_s.repeated(17), {}},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(Secrets::hiddenWithGuesses(text), expected.isEmpty() ? text : expected);
        EXPECT_EQ(Secrets::hidden(text), text) << "only where it costs nothing";
    }
    for (const QString& piece : {u"aB1"_s, u"a!"_s, u"aB1! "_s, u"中"_s}) {
        const QString text = piece.repeated(500'000 / piece.size());
        EXPECT_EQ(Secrets::hiddenWithGuesses(text), text) << piece.toStdString();
    }
}
