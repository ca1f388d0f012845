#include "UI/Shell/StatusItem.h"

#include "App/AppModel.h"
#include "App/StatusTitle.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Windows.h"

#include <QApplication>
#include <QPainter>

#include <algorithm>

using Section = OrvelWorkbenchNavigation::OrvelSettingsSection;

namespace {

constexpr int widestTitle = 320;

QIcon iconWhile(bool isRecording) {
    const QIcon application = QGuiApplication::windowIcon();
    if (!isRecording) return application;
    QPixmap picture = application.pixmap(64, 64);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::white, 4));
    painter.setBrush(QColor(0xD9, 0x36, 0x30));
    painter.drawEllipse(QRectF(34, 34, 26, 26));
    return picture;
}

/// Those of the application's other windows, for what Qt draws itself: this menu, and dialogs.
QPalette widgetColours(bool isDark) {
    const QColor surface = isDark ? QColor(0x26, 0x27, 0x2C) : QColor(Qt::white);
    QPalette colours(surface);
    colours.setColor(QPalette::Base, surface);
    for (const QPalette::ColorRole text : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        colours.setColor(QPalette::Disabled, text, isDark ? QColor(0xA9, 0xAE, 0xBA) : QColor(0x5C, 0x62, 0x70));
    return colours;
}

/// The symbol's drawing is black. The panel draws the menu, in colours of which nobody here knows; this grey is seen on
/// dark and on light ones.
QIcon symbolIcon(const char* name) {
    constexpr QColor grey(0x7F, 0x84, 0x90);
    QPixmap picture = QIcon(QStringLiteral(":/symbols/%1.svg").arg(QLatin1String(name))).pixmap(32, 32);
    QPainter painter(&picture);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(picture.rect(), grey);
    return picture;
}

/// As the text of a menu item, in which a single "&" would mark a key.
QString menuText(QString text) { return text.replace(u'&', QStringLiteral("&&")); }

}  // namespace

StatusItem::StatusItem(AppModel& model, Windows& windows) : model_(model), windows_(windows) {
    connect(model.activity(), &Activity::changed, this, &StatusItem::update);
    connect(&model, &AppModel::personaChanged, this, [this] {
        icon_.setIcon(iconWhile(showsRecording_));
        update();
    });
    connect(model.permissions(), &PermissionSetup::permissionsChanged, this, &StatusItem::update);
    connect(model.welcomeTour(), &WelcomeTour::changed, this, &StatusItem::update);
    connect(&model.tasks(), &TaskLibraryStore::recordsChanged, this, &StatusItem::update);
    connect(model.recording(), &RecordingFlow::elapsedMillisecondsChanged, this, &StatusItem::tellState);
    connect(&menu_, &QMenu::aboutToShow, this, [this] {
        panelMenu_.open();
        fillMenu();
    });
    connect(&menu_, &QMenu::aboutToHide, &panelMenu_, &PanelMenu::close);
    connect(&icon_, &QSystemTrayIcon::activated, this, [this](QSystemTrayIcon::ActivationReason reason) {
        panelMenu_.noteClick();
        if (reason == QSystemTrayIcon::Trigger) windows_.openTaskLibrary();
    });
    connect(&appearance_, &DesktopAppearance::colorSchemeChanged, this, &StatusItem::applyColours);
    applyColours();
    fillMenu();
    icon_.setContextMenu(&menu_);
    update();
    icon_.show();
}

void StatusItem::update() {
    const bool isRecording = model_.activity()->isRecording();
    if (icon_.icon().isNull() || isRecording != showsRecording_) icon_.setIcon(iconWhile(isRecording));
    showsRecording_ = isRecording;
    fillMenu();
    tellState();
}

void StatusItem::tellState() {
    const QString text = header();
    if (text == icon_.toolTip()) return;  // or the desktop would read the same ten times a second
    header_->setText(menuText(text));
    icon_.setToolTip(text);
}

QString StatusItem::header() const {
    const QString state = model_.activity()->isRecording()
                              ? AppText::minutesAndSeconds(model_.recording()->elapsedMilliseconds())
                              : statusTitle(*model_.activity(), *model_.permissions());
    return model_.personaName() + QStringLiteral(" · ") + state;
}

void StatusItem::applyColours() {
    using ColorScheme = DesktopAppearance::ColorScheme;
    const ColorScheme scheme = appearance_.colorScheme();
    // Who has chosen neither, or no longer, has the colours of the desktop.
    QApplication::setPalette(scheme == ColorScheme::Unknown ? QPalette() : widgetColours(scheme == ColorScheme::Dark));
}

StatusItem::Offer StatusItem::offer() const {
    const bool isRecording = model_.activity()->isRecording();
    Offer offer{.isRecording = isRecording,
                .canToggle = !model_.activity()->isPreparingOrPackaging(),
                .needsSetup =
                    !isRecording && !model_.welcomeTour()->isPending() && !model_.permissions()->hasCorePermissions()};
    const std::vector<VantleTaskRecord>& tasks = model_.tasks().records();
    if (!tasks.empty()) {
        const VantleTaskRecord& latest = *std::ranges::max_element(tasks, {}, &VantleTaskRecord::createdAt);
        offer.latestTask = latest.id;
        offer.latestTitle = latest.title;
    }
    return offer;
}

void StatusItem::fillMenu() {
    const Offer now = offer();
    if (now == offer_) return;
    offer_ = now;
    menu_.clear();
    header_ = menu_.addAction(menuText(header()));
    header_->setEnabled(false);
    menu_.addSeparator();

    const bool isRecording = offer_->isRecording;
    add(isRecording ? "stop.fill" : "record.circle", isRecording ? AppText::stop() : AppText::start(), [this] {
        if (model_.welcomeTour()->isPending()) {
            windows_.openTaskLibrary();
        } else {
            model_.recording()->toggleSession();
        }
    });
    menu_.actions().last()->setEnabled(offer_->canToggle);
    if (offer_->needsSetup) {
        add("checkmark.shield", AppText::bilingual(u"继续必要设置", u"Continue Required Setup"),
            [this] { windows_.showRequiredSetup(); });
    }
    if (offer_->latestTask) {
        menu_.addSeparator();
        menu_.addAction(AppText::bilingual(u"最近工作包", u"Latest Work Bundle"))->setEnabled(false);
        add("doc.zipper", menu_.fontMetrics().elidedText(offer_->latestTitle, Qt::ElideRight, widestTitle),
            [this, id = *offer_->latestTask] {
                model_.selection()->chooseOnly(id);
                windows_.showWorkBundles();
            });
    }
    menu_.addSeparator();
    add("rectangle.stack", AppText::bilingual(u"打开工作台", u"Open Workbench"),
        [this] { windows_.showWorkBundles(); });
    add("gearshape", AppText::bilingual(u"设置…", u"Settings…"),
        [this] { windows_.showSettings(Section::Permissions); });
    add("person.text.rectangle", AppText::bilingual(u"认识岚序", u"Meet Pemble"),
        [this] { windows_.openIntroduction(); });
    menu_.addSeparator();
    add("power", AppText::bilingual(u"退出岚序", u"Quit Pemble"), [this] { model_.quit(); });
}

void StatusItem::add(const char* symbol, const QString& title, std::function<void()> action) {
    menu_.addAction(symbolIcon(symbol), menuText(title), this, std::move(action));
}
