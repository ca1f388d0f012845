#include "UI/ListKeys.h"

#include "Core/Text/Folding.h"

#include <algorithm>

int ListKeys::distance(int key, int count, int seen) {
    const int page = std::max(1, seen - 1);  // one row stays in sight
    switch (key) {
        case Qt::Key_Up:
            return -1;
        case Qt::Key_Down:
            return 1;
        case Qt::Key_PageUp:
            return -page;
        case Qt::Key_PageDown:
            return page;
        case Qt::Key_Home:
            return -count;
        case Qt::Key_End:
            return count;
        default:
            return 0;
    }
}

int ListKeys::find(const QString& typed, int modifiers, const QStringList& names, int current) {
    const auto folded = [](const QString& text) { return Text::foldCase(Text::foldAccents(text)); };
    if (pause_.hasExpired()) beginning_.clear();
    const bool isCommand = modifiers & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // A space chooses, unless it stands within a name.
    if (isCommand || typed.isEmpty() || !typed[0].isPrint() || (beginning_.isEmpty() && typed[0].isSpace())) return -1;
    pause_.setRemainingTime(pauseInTyping_);
    beginning_ += folded(typed);

    const bool isOneLetter = beginning_.count(beginning_[0]) == beginning_.size();
    const QString wanted = isOneLetter ? beginning_.first(1) : beginning_;
    const int first = std::max(0, current + (isOneLetter ? 1 : 0));
    for (int i = 0; i < int(names.size()); ++i) {
        const int row = (first + i) % int(names.size());
        if (folded(names[row]).startsWith(wanted)) return row;
    }
    return current;
}
