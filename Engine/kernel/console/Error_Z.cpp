#include "Error_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"

Error_Z::Error_Z(u64 category, const char* from) : category(category) {
    gData.ErrorCategories |= category;
    if (from && *from) text.Sprintf(" From %s", from);
}

Error_Z::~Error_Z() {
    Console_Z::PopErrorString(gData.ErrorCategories, "%s", text.Get());
    gData.ErrorCategories &= ~category;
}
