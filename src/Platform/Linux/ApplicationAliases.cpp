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
    // One application for both
    static const QStringList chatGPT{QStringLiteral("chatgpt"), QStringLiteral("codex-desktop")};
    static const QStringList windsurf{QStringLiteral("devin-desktop"), QStringLiteral("windsurf")};
    static const QStringList claude{QStringLiteral("com.anthropic.Claude"), QStringLiteral("claude-desktop"),
                                    QStringLiteral("claude-desktop-unofficial"), QStringLiteral("claude-desktop-bin")};
    static const QStringList grokBot{QStringLiteral("grok-bot"), QStringLiteral("sand")};
    static const std::map<QString, QStringList> table{
        {QStringLiteral("com.microsoft.VSCode"), code},
        {QStringLiteral("com.microsoft.VSCodeInsiders"), codeInsiders},
        {QStringLiteral("com.todesktop.230313mzl4w4u92"), cursor},
        {QStringLiteral("com.cursor.Cursor"), cursor},
        {QStringLiteral("com.openai.codex"), chatGPT},
        {QStringLiteral("com.openai.chat"), chatGPT},
        {QStringLiteral("com.codeium.windsurf"), windsurf},
        {QStringLiteral("com.exafunction.windsurf"), windsurf},
        {QStringLiteral("com.anthropic.claudefordesktop"), claude},
        {QStringLiteral("com.anthropic.Claude"), claude},
        {QStringLiteral("ai.x.grokbot"), grokBot},
        {QStringLiteral("com.x.grokbot"), grokBot},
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

QStringList windowClassesOf(const QString& desktopID) {
    static const std::map<QString, QStringList> classes{
        {QStringLiteral("claude-desktop"), {QStringLiteral("Claude")}},
        {QStringLiteral("codex-desktop"), {QStringLiteral("Codex")}},
        {QStringLiteral("devin-desktop"), {QStringLiteral("Devin")}},
        {QStringLiteral("trae-cn"), {QStringLiteral("Trae CN")}},
    };
    const auto found = classes.find(desktopID);
    return found == classes.end() ? QStringList() : found->second;
}

}  // namespace ApplicationAliases
