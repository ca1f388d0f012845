#include "Core/LibraryOnDemand.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"

LibraryOnDemand::LibraryOnDemand(const QString& name, int version) : library_(name, version) {
    library_.setLoadHints(QLibrary::PreventUnloadHint);  // threads may work with it until the program ends
}

QFunctionPointer LibraryOnDemand::find(const char* name) {
    if (const QFunctionPointer function = library_.resolve(name)) return function;
    throw Error(AppText::bilingual(u"缺少所需的组件：%1", u"A component that is needed is missing: %1",
                                   {library_.errorString()}));
}
