#include "Platform/SystemWords.h"

#include <array>

namespace {

struct Word {
    QStringView theirs;
    QStringView ours;
};

// Applied from top to bottom, so a wording stands above the shorter ones that it contains. Chinese wordings take
// along the blanks that set off a foreign word.
constexpr std::array words{
    // Keys. In a recorded shortcut the other system's keys have other places than in copying and pasting.
    Word{u"Command, Control, or Option", u"Super, Ctrl, or Alt"},
    Word{u"Command、Control 或 Option", u"Super、Ctrl 或 Alt"},
    Word{u"Control + secondary click", u"Ctrl + right-click"},
    Word{u"Control＋双指点击", u"Ctrl＋右键点击"},
    Word{u"Command 加 V", u"Ctrl 加 V"},
    Word{u"Command V", u"Ctrl+V"},
    Word{u"Command-", u"Ctrl+"},
    Word{u"⌘ ", u"Ctrl+"},
    Word{u"⌘", u"Ctrl+"},

    // The place of keys and passwords
    Word{u"对应 Keychain 密钥", u"密钥环中对应的密钥"},
    Word{u" Keychain（钥匙串）", u"密钥环"},
    Word{u"macOS Keychain", u"the keyring"},
    Word{u"this Mac's Keychain", u"this computer's keyring"},
    Word{u"Keychain credential", u"keyring credential"},
    Word{u"Keychain", u"the keyring"},

    // Settings
    Word{u"“系统设置 → 声音 → 输入”", u"系统的声音设置"},
    Word{u"System Settings → Sound → Input", u"the system's sound settings"},
    Word{u"“系统设置 › 隐私与安全性”", u"系统的隐私设置"},
    Word{u"System Settings › Privacy & Security", u"the system's privacy settings"},
    Word{u"无法更改登录项", u"无法更改自启动项"},
    Word{u"Login Item", u"Startup Application"},

    // Applications
    Word{u"在 Finder 中", u"在文件管理器中"},
    Word{u"Finder", u"File Manager"},
    Word{u"“应用程序”", u"应用程序菜单"},
    Word{u"from Applications", u"from the applications menu"},
    Word{u"a macOS .app application", u"an application's .desktop file"},
    Word{u"a .app", u"a .desktop file"},
    Word{u"一个 .app", u"一个 .desktop 文件"},

    // The computer and its maker
    Word{u" Mac 内置麦克风", u"内置麦克风"},
    Word{u"the Mac's built-in", u"the built-in"},
    Word{u"这台 Mac 的", u"这台电脑的"},
    Word{u"这台 Mac", u"这台电脑"},
    Word{u"此 Mac ", u"此电脑"},
    Word{u"this Mac", u"this computer"},
    Word{u"This Mac", u"This Computer"},
    Word{u"若 macOS 显示", u"若系统显示"},
    Word{u"macOS", u"the system"},
    Word{u"可用的 Apple 本机", u"可用的本机"},
    Word{u"Apple 本机", u"系统本机"},
    Word{u"Apple on-device", u"on-device"},
    Word{u"Apple's on-device", u"the system's on-device"},
};

}  // namespace

QString SystemWords::replacedIn(QStringView text) {
    QString result = text.toString();
    for (const auto& [theirs, ours] : words) {
        // Hardly a text has any of them, and their first letters are found much faster.
        if (result.contains(theirs.front())) result.replace(theirs.data(), theirs.size(), ours.data(), ours.size());
    }
    return result;
}
