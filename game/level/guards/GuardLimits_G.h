/// How fast a watcher makes the hero out: within `distMin` in `valueMin` seconds, from `distMax` on in `valueMax`.
#pragma once

#include "NumberTypes.h"

class Node_Z;
class UserDefine_Z;
class WordList_G;

struct GuardLimits_G {
    static void TellWords(WordList_G& words);
    /// GUARDDISTMIN, GUARDDISTMAX, GUARDVALUEMIN and GUARDVALUEMAX, from a text of that node.
    void Read(const Node_Z& node, const UserDefine_Z* text);
    /// Those that are above 0 replace the usual ones.
    void Override(GuardLimits_G& usual) const;

    f32 distMin = -1, distMax = -1, valueMin = -1, valueMax = -1;
};
