#include "Platform/SystemWords.h"

#include <gtest/gtest.h>

TEST(SystemWords, MakeNaturalSentences) {
    const std::pair<QStringView, QStringView> texts[] = {
        // Keys
        {u"%1 is open. Click its input, then press ⌘V. Review it and send it yourself.",
         u"%1 is open. Click its input, then press Ctrl+V. Review it and send it yourself."},
        {u"完整工作包请求已复制。请在 AI 助理中按一次 ⌘V，检查后由你发送。",
         u"完整工作包请求已复制。请在 AI 助理中按一次 Ctrl+V，检查后由你发送。"},
        {u"⌘ V", u"Ctrl+V"},
        {u"Command 加 V", u"Ctrl 加 V"},
        {u"Copies the note and opens the app. You press Command V to paste; nothing is sent automatically.",
         u"Copies the note and opens the app. You press Ctrl+V to paste; nothing is sent automatically."},
        {u"This agent uses generic launch; paste manually with Command-V.",
         u"This agent uses generic launch; paste manually with Ctrl+V."},
        {u"Choose a combination including Command, Control, or Option.",
         u"Choose a combination including Super, Ctrl, or Alt."},
        {u"请选择包含 Command、Control 或 Option 的组合键。", u"请选择包含 Super、Ctrl 或 Alt 的组合键。"},
        {u"Hold Control + secondary click or drag to mark; ordinary right-clicks keep the system menu.",
         u"Hold Ctrl + right-click or drag to mark; ordinary right-clicks keep the system menu."},
        {u"按住 Control＋双指点击或拖框标重点；普通右键仍为系统菜单。",
         u"按住 Ctrl＋右键点击或拖框标重点；普通右键仍为系统菜单。"},

        // The keyring
        {u"%1 is configured. Its key is stored only in this Mac's Keychain.",
         u"%1 is configured. Its key is stored only in this computer's keyring."},
        {u"%1 已配置；Key 只保存在这台 Mac 的 Keychain（钥匙串）。", u"%1 已配置；Key 只保存在这台电脑的密钥环。"},
        {u"%1 is selected, but its API key is missing from Keychain.",
         u"%1 is selected, but its API key is missing from the keyring."},
        {u"已选择 %1，但 Keychain（钥匙串）中没有 API Key（接口密钥）。",
         u"已选择 %1，但密钥环中没有 API Key（接口密钥）。"},
        {u"The model selection and its Keychain credential were removed.",
         u"The model selection and its keyring credential were removed."},
        {u"模型选择和对应 Keychain 密钥已移除。", u"模型选择和密钥环中对应的密钥已移除。"},
        {u"无法从 Keychain（钥匙串）移除这个 Key：%1", u"无法从密钥环移除这个 Key：%1"},
        {u"The API key could not be accessed in macOS Keychain.", u"The API key could not be accessed in the keyring."},

        // Settings
        {u"Microphone recording could not start. In System Settings → Sound → Input, select the Mac's built-in "
         u"microphone or another available input and try again. Also check that microphone access is allowed.",
         u"Microphone recording could not start. In the system's sound settings, select the built-in "
         u"microphone or another available input and try again. Also check that microphone access is allowed."},
        {u"未能启动麦克风录音。请在“系统设置 → 声音 → 输入”中选择 Mac 内置麦克风或其他可用输入设备，再试一次；"
         u"也请确认已允许麦克风访问。",
         u"未能启动麦克风录音。请在系统的声音设置中选择内置麦克风或其他可用输入设备，再试一次；"
         u"也请确认已允许麦克风访问。"},
        {u"Open System Settings › Privacy & Security manually, then choose the corresponding permission.",
         u"Open the system's privacy settings manually, then choose the corresponding permission."},
        {u"请手动打开“系统设置 › 隐私与安全性”，再选择对应权限。", u"请手动打开系统的隐私设置，再选择对应权限。"},
        {u"Enable Screen Recording in System Settings. If macOS shows Quit & Reopen, confirm it.",
         u"Enable Screen Recording in System Settings. If the system shows Quit & Reopen, confirm it."},
        {u"请在系统设置中开启屏幕录制。若 macOS 显示“退出并重新打开”，请确认。",
         u"请在系统设置中开启屏幕录制。若系统显示“退出并重新打开”，请确认。"},
        {u"Could Not Change Login Item", u"Could Not Change Startup Application"},
        {u"无法更改登录项", u"无法更改自启动项"},

        // Applications
        {u"Show Copy in Finder", u"Show Copy in File Manager"},
        {u"在 Finder 中查看副本", u"在文件管理器中查看副本"},
        {u"Confirm that it still opens normally from Applications, then try again.",
         u"Confirm that it still opens normally from the applications menu, then try again."},
        {u"请确认它仍能从“应用程序”正常打开，然后重试。", u"请确认它仍能从应用程序菜单正常打开，然后重试。"},
        {u"Choose a .app only.", u"Choose a .desktop file only."},
        {u"只能选择一个 .app。", u"只能选择一个 .desktop 文件。"},
        {u"Select a macOS .app application: %1", u"Select an application's .desktop file: %1"},

        // The computer
        {u"Agents on This Mac", u"Agents on This Computer"},
        {u"此 Mac 上的 Agent", u"此电脑上的 Agent"},
        {u"Original audio, screenshots, bundles, and recovery materials remain on this Mac.",
         u"Original audio, screenshots, bundles, and recovery materials remain on this computer."},
        {u"原始音频、截图、工作包与恢复资料保存在这台 Mac。", u"原始音频、截图、工作包与恢复资料保存在这台电脑。"},
        {u"This system has no available Apple on-device transcription fallback.",
         u"This system has no available on-device transcription fallback."},
        {u"当前系统也没有可用的 Apple 本机转写兜底。", u"当前系统也没有可用的本机转写兜底。"},
        {u"The bundled asset is missing, and Apple's on-device fallback is also unavailable.",
         u"The bundled asset is missing, and the system's on-device fallback is also unavailable."},
        {u"离线语音资源未通过就绪检查，Apple 本机语音资产也不可用。",
         u"离线语音资源未通过就绪检查，系统本机语音资产也不可用。"},

        {u"Finish the current operation first.", u"Finish the current operation first."},
    };
    for (const auto& [theirs, ours] : texts) EXPECT_EQ(SystemWords::replacedIn(theirs), ours);
}
