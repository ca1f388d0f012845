#include "Agents/AgentDispatchService.h"

#include "Agents/AgentDispatchClipboardError.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Core/Text/AppText.h"

namespace {

using Evidence = AgentDeliveryEvidence::State;
using Invalidation = AgentClipboardInvalidation;

AgentDispatchResult copied() {
    return {.clipboardCopied = true,
            .requiresManualPaste = true,
            .message = AppText::bilingual(
                u"完整工作包请求已复制。请在 AI 助理中按一次 ⌘V，检查后由你发送。",
                u"The complete work bundle request is copied. Paste it once into your AI assistant, review it, and "
                u"send it yourself."),
            .evidence = {.clipboardFile = Evidence::verified}};
}

QString giveFile(const QString& name) {
    return AppText::bilingual(
        u"已打开 %1。浏览器里的 AI 需要 ZIP 文件本身：在任务的菜单中选择“在文件管理器中显示”，把它拖进对话，再按 ⌘V。",
        u"%1 is open. An AI in a browser needs the ZIP file itself: choose “Show in File Manager” in the task's menu, "
        u"drag it into the chat, then press ⌘V.",
        {name});
}

AgentDispatchResult opened(const QString& name, bool needsFile, const AgentTargetVerification& target) {
    const QString ready =
        AppText::bilingual(u"%1 已打开。点击它的输入框，再按 ⌘V；检查后由你发送。",
                           u"%1 is open. Click its input, then press ⌘V. Review it and send it yourself.", {name});
    const QString switchTo =
        AppText::bilingual(u"应用已打开，请先切到 %1，再点击输入框按 ⌘V。",
                           u"The app opened. Switch to %1, click its input, then press ⌘V.", {name});
    return {.clipboardCopied = true,
            .launched = true,
            .requiresManualPaste = target.isVerified,
            .window = target.window,
            .needsFile = needsFile,
            .message = needsFile           ? giveFile(name)
                       : target.isVerified ? ready
                                           : switchTo,
            .evidence = {.clipboardFile = Evidence::verified,
                         .targetApplication = target.isVerified ? Evidence::verified : Evidence::unverified,
                         .activeBundleIdentifier = target.activeBundleIdentifier}};
}

std::optional<Invalidation> invalidationBy(const std::exception_ptr& failure) {
    try {
        std::rethrow_exception(failure);
    } catch (const AgentDispatchClipboardError& error) {
        using Kind = AgentDispatchClipboardError::Kind;
        if (error.kind() == Kind::sourceChanged) return Invalidation::sourceChanged;
        if (error.kind() == Kind::clipboardChanged) return Invalidation::clipboardReplaced;
    } catch (const TaskLibraryError& error) {
        using Kind = TaskLibraryError::Kind;
        if (error.kind() == Kind::archiveChangedAfterValidation) return Invalidation::sourceChanged;
        if (error.kind() == Kind::vantleClipboardAuthorizationExpired) return Invalidation::clipboardReplaced;
    } catch (...) {  // NOLINT(bugprone-empty-catch): the clipboard has nothing to do with it
    }
    return std::nullopt;
}

AgentDispatchResult failed(bool isStillCopied, bool isLaunched, std::optional<Invalidation> invalidation) {
    const QString stopped = AppText::bilingual(u"交付已停止，请检查工作包或重新复制。",
                                               u"Vantle stopped. Check the work bundle or copy it again.");
    const QString notOpened =
        AppText::bilingual(u"开工说明已复制，但应用没有打开。请手动打开后再粘贴。",
                           u"The start-work note was copied, but the app did not open. Open it manually, then paste.");
    return {.clipboardCopied = isStillCopied,
            .launched = isLaunched,
            .message = isStillCopied && !isLaunched ? notOpened : stopped,
            .evidence = {.clipboardFile = isStillCopied ? Evidence::verified : Evidence::failed,
                         .targetApplication = isLaunched ? Evidence::unverified : Evidence::notRequested},
            .invalidation = invalidation};
}

}  // namespace

Async<AgentDispatchResult> AgentDispatchService::copyAndOpen(const DesktopAgentAdapter* adapter,
                                                             AgentValidatedClipboardRecommit& clipboard) {
    bool isCopied = false;
    bool isLaunched = false;
    std::exception_ptr failure;
    try {
        co_await clipboard.recommit();
        isCopied = true;
        if (!adapter) co_return copied();
        const DesktopWindow window =
            co_await adapter->openForManualPaste([&clipboard] { return clipboard.validateForPromptPaste(); });
        isLaunched = true;
        const AgentTargetVerification target = co_await adapter->verifyTarget(window);
        co_await clipboard.validateForPromptPaste();
        co_return opened(adapter->descriptor().displayName, adapter->needsFile(), target);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    const std::exception_ptr loss = (co_await clipboard.validateForPromptPaste().result()).error();
    std::optional<Invalidation> invalidation = invalidationBy(failure);
    if (!invalidation && isCopied && loss) invalidation = invalidationBy(loss);
    co_return failed(!loss, isLaunched, invalidation);
}
