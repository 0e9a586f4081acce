#pragma once

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <stdexcept>

#include "platform/desktop/Strings.h"

/// Types a path into the file dialog that is open, and accepts it.
inline void chooseFile(const std::string& path)
{
    for (QWidget* widget : QApplication::topLevelWidgets()) {
        if (auto* dialog = qobject_cast<QFileDialog*>(widget); dialog && dialog->isVisible()) {
            dialog->findChild<QLineEdit*>(QStringLiteral("fileNameEdit"))->setText(desktop::qt(path));
            static_cast<QDialog*>(dialog)->accept();
            QCoreApplication::sendPostedEvents(dialog, QEvent::DeferredDelete);
            return;
        }
    }
    throw std::runtime_error("no file dialog");
}
