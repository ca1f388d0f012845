#include "Platform/ApplicationAliases.h"

#include <map>

namespace {

/// Packages, Flatpak and Snap each name the entry in their own way.
const std::map<QString, QStringList>& aliases() {
    static const QStringList code{QStringLiteral("code"), QStringLiteral("com.visualstudio.code"),
                                  QStringLiteral("code_code")};
    static const QStringList codeInsiders{QStringLiteral("code-insiders"),
                                          QStringLiteral("com.visualstudio.code.insiders"),
                                          QStringLiteral("code-insiders_code-insiders")};
    static const QStringList cursor{QStringLiteral("cursor")};
    static const QStringList windsurf{QStringLiteral("windsurf")};
    static const QStringList claude{QStringLiteral("claude-desktop")};
    static const std::map<QString, QStringList> table{
        {QStringLiteral("com.microsoft.VSCode"), code},
        {QStringLiteral("com.microsoft.VSCodeInsiders"), codeInsiders},
        {QStringLiteral("com.todesktop.230313mzl4w4u92"), cursor},
        {QStringLiteral("com.cursor.Cursor"), cursor},
        {QStringLiteral("com.codeium.windsurf"), windsurf},
        {QStringLiteral("com.exafunction.windsurf"), windsurf},
        {QStringLiteral("com.anthropic.claudefordesktop"), claude},
        {QStringLiteral("com.anthropic.Claude"), claude},
        {QStringLiteral("com.trae.app"), {QStringLiteral("trae")}},
        {QStringLiteral("cn.trae.app"), {QStringLiteral("trae-cn")}},
    };
    return table;
}

}  // namespace

namespace ApplicationAliases {

QStringList idsOf(const QString& identifier) {
    const auto found = aliases().find(identifier);
    return found == aliases().end() ? QStringList() : found->second;
}

bool isSame(const QString& identifier, const QString& desktopID) {
    return identifier == desktopID || idsOf(identifier).contains(desktopID);
}

}  // namespace ApplicationAliases
