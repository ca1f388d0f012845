#include "Platform/AccessibleWindow.h"

#include "Platform/Linux/Accessibility/BrowserDialogs.h"
#include "Platform/Linux/Accessibility/ChromiumDescription.h"
#include "Platform/Linux/Accessibility/FileManagerDescription.h"
#include "Platform/Linux/Accessibility/FirefoxDescription.h"
#include "Platform/Linux/Accessibility/Gtk4Description.h"
#include "Platform/Linux/Accessibility/MailDescription.h"
#include "Platform/Linux/Accessibility/OfficeDescription.h"
#include "Platform/Linux/Accessibility/OfficeUnderKde.h"

std::unique_ptr<AccessibleWindow> AccessibleWindow::open(const DesktopWindow& window,
                                                         std::chrono::milliseconds answerLimit,
                                                         QDeadlineTimer deadline) {
    AccessibilityBus bus(answerLimit, deadline);
    KnownProgram program = KnownPrograms::find(window, bus);
    if (program.kind == ProgramKind::chromium) program = BrowserDialogs::programFor(window, program, bus);
    if (program.kind == ProgramKind::officeUnderKde) bus.spare(program.root);
    // GTK 4 complains when it is asked for places on the desktop.
    const bool isGtk4 = program.kind == ProgramKind::gtk4;
    ElementFacts facts(bus, isGtk4 ? ATSPI_COORD_TYPE_WINDOW : ATSPI_COORD_TYPE_SCREEN);
    const FoundWindow found = findWindow(window, program, facts);
    switch (program.kind) {
        case ProgramKind::plain:
            return std::make_unique<WindowDescription>(found, program, std::move(facts));
        case ProgramKind::fileManager:
            return std::make_unique<FileManagerDescription>(found, program, std::move(facts));
        case ProgramKind::mail:
            return std::make_unique<MailDescription>(found, program, std::move(facts));
        case ProgramKind::gtk4:
            return std::make_unique<Gtk4Description>(found, program, std::move(facts));
        case ProgramKind::browser:
            return std::make_unique<FirefoxDescription>(found, program, std::move(facts));
        case ProgramKind::chromium:
            return std::make_unique<ChromiumDescription>(found, program, std::move(facts));
        case ProgramKind::qt:
            return std::make_unique<QtDescription>(found, program, std::move(facts));
        case ProgramKind::office:
            return std::make_unique<OfficeDescription>(found, program, std::move(facts));
        case ProgramKind::officeUnderKde:
            return std::make_unique<OfficeUnderKde>(found, program, std::move(facts));
    }
    Q_UNREACHABLE();
}
