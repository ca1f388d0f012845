#include "App/Delivery/VantleClipboardDeliveryState.h"

#include "Core/Text/AppText.h"

QString VantleClipboardDeliveryState::cannotBeHandedOver() {
    return AppText::bilingual(u"这个工作包无法交给 AI", u"This work bundle can't be handed to AI");
}

QString VantleClipboardDeliveryState::obstacle() const {
    if (kind == Kind::upgradeRequired) {
        return detail.isEmpty() ? AppText::bilingual(u"这个工作包来自别处", u"This work bundle comes from elsewhere")
                                : AppText::bilingual(u"这是旧版工作包", u"This is an earlier work bundle");
    }
    if (kind == Kind::contentNotReady) {
        return AppText::bilingual(u"岚序还没有完全明白你的意思，还无法准备工作包，请补充更多线索或者重录",
                                  u"Pemble does not fully understand what you mean yet and cannot prepare the work "
                                  u"bundle. Please add more clues or record it again.");
    }
    return detail;
}
