/*
 * Reads a watcher's recognition limits from a node's text and lays them over a set of usual ones.
 */
#include "GuardLimits_G.h"
#include "Keywords_G.h"

namespace {
using Line = const EditorLine&;
constexpr Keyword<GuardLimits_G> LimitWords[] = {
    {"GUARDDISTMIN", [](GuardLimits_G& self, Line l) { self.distMin = l.Number(1); }, Takes::Number},
    {"GUARDDISTMAX", [](GuardLimits_G& self, Line l) { self.distMax = l.Number(1); }, Takes::Number},
    {"GUARDVALUEMIN", [](GuardLimits_G& self, Line l) { self.valueMin = l.Number(1); }, Takes::Number},
    {"GUARDVALUEMAX", [](GuardLimits_G& self, Line l) { self.valueMax = l.Number(1); }, Takes::Number},
};
} // namespace

void GuardLimits_G::TellWords(WordList_G& words) { words.Add(LimitWords); }

void GuardLimits_G::Read(const Node_Z& node, const UserDefine_Z* text) { ReadKeywords(node, text, LimitWords, *this); }

void GuardLimits_G::Override(GuardLimits_G& usual) const {
    using Self = GuardLimits_G;
    // A limit still at its initial -1, or set to 0, leaves the usual value alone: with distMin 3
    // and distMax -1, only distMin is replaced.
    for (f32 Self::*limit : {&Self::distMin, &Self::distMax, &Self::valueMin, &Self::valueMax})
        if (this->*limit > 0) usual.*limit = this->*limit;
}
