#include "UI/Windows.h"

#include "App/AppModel.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/GraphicsCard.h"
#include "Style/Style.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQuickWindow>
#include <QScreen>

Windows::Windows(AppModel& model) : model_(model) {
    if (!hasGraphicsCard()) QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    Style::use();
    QGuiApplication::setWindowIcon(QIcon(QStringLiteral(":/qt-project.org/imports/Brivanta/UI/ApplicationIcon.svg")));
}

void Windows::openTaskLibrary() {
    engine_.setInitialProperties({{QStringLiteral("model"), QVariant::fromValue(&model_)}});
    engine_.loadData("import Brivanta.UI\nTaskLibraryWindow {}");
    auto* window = qobject_cast<QQuickWindow*>(engine_.rootObjects().value(0));
    if (!window) throw Error(AppText::bilingual(u"无法载入界面。", u"The interface could not be loaded."));

    constexpr QSize titleBar(0, 40);
    const QSize room = window->screen()->availableSize() - titleBar;
    window->setMinimumSize(window->minimumSize().boundedTo(room));
    window->resize(window->size().boundedTo(room));
    window->show();
}
