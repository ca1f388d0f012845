#include "UI/Dialogs/OpenPanel.h"

#include <QAccessible>
#include <QApplication>
#include <QDir>
#include <QStandardPaths>
#include <QWindow>

void OpenPanel::open() {
    if (place_ != Anywhere && folder_.isEmpty()) {
        const auto location = place_ == Pictures ? QStandardPaths::PicturesLocation : QStandardPaths::MusicLocation;
        const QString usual = QStandardPaths::writableLocation(location);
        if (QDir(usual).exists()) folder_ = usual;  // else its name would pass for that of a file
    }
    dialog_ = std::make_unique<QFileDialog>(nullptr, title_, folder_, nameFilter_);
    dialog_->setFileMode(takesSeveral_ ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
    dialog_->setOption(QFileDialog::DontResolveSymlinks, takesSeveral_);  // whoever copies them decides about links
    // Where it is another toolkit's, a screen reader can't read it: see `main`.
    dialog_->setOption(QFileDialog::DontUseNativeDialog, QAccessible::isActive());
    dialog_->setLabelText(QFileDialog::Accept, prompt_);
    dialog_->setWindowModality(Qt::ApplicationModal);
    connect(dialog_.get(), &QFileDialog::fileSelected, this, &OpenPanel::chosen);
    connect(dialog_.get(), &QFileDialog::filesSelected, this, &OpenPanel::chosenSeveral);
    connect(dialog_.get(), &QFileDialog::accepted, this, [this] { folder_ = dialog_->directory().path(); });
    // Its list of suggestions may come up late and would stay on the screen without it.
    connect(dialog_.get(), &QFileDialog::finished, this, [this] { dialog_.release()->deleteLater(); });
    dialog_->winId();  // makes its window
    dialog_->windowHandle()->setTransientParent(QGuiApplication::focusWindow());
    dialog_->open();
}

void OpenPanel::dismiss() {
    for (QWidget* widget : QApplication::topLevelWidgets()) {
        if (auto* dialog = qobject_cast<QFileDialog*>(widget)) dialog->reject();
    }
}
