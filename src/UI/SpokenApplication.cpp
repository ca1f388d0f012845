#include "UI/SpokenApplication.h"

#include "Core/Text/AppText.h"

#include <QAccessibleObject>
#include <QCoreApplication>

namespace {

class SpokenApplication final : public QAccessibleApplication {
  public:
    QString text(QAccessible::Text kind) const override {
        return kind == QAccessible::Name ? localizedName(AppText::currentPersona()) : QString();
    }
};

}  // namespace

void nameApplicationForScreenReaders() {
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        return object == QCoreApplication::instance() ? new SpokenApplication : nullptr;
    });
}
