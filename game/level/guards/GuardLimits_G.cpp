#include "GuardLimits_G.h"
#include "Keywords_G.h"

void GuardLimits_G::Read(const Node_Z& node, const UserDefine_Z* text) {
    using Line = const EditorLine&;
    static constexpr Keyword<GuardLimits_G> Words[] = {
        {"GUARDDISTMIN", [](GuardLimits_G& self, Line l) { self.distMin = l.Number(1); }, NeedsValue},
        {"GUARDDISTMAX", [](GuardLimits_G& self, Line l) { self.distMax = l.Number(1); }, NeedsValue},
        {"GUARDVALUEMIN", [](GuardLimits_G& self, Line l) { self.valueMin = l.Number(1); }, NeedsValue},
        {"GUARDVALUEMAX", [](GuardLimits_G& self, Line l) { self.valueMax = l.Number(1); }, NeedsValue},
    };
    ReadKeywords(node, text, Words, *this);
}

void GuardLimits_G::Override(GuardLimits_G& usual) const {
    using Self = GuardLimits_G;
    for (f32 Self::*limit : {&Self::distMin, &Self::distMax, &Self::valueMin, &Self::valueMax})
        if (this->*limit > 0) usual.*limit = this->*limit;
}
