/// How fast a watcher recognises the hero: in `valueMin` seconds within `distMin`, and in `valueMax` seconds beyond
/// `distMax`. A player who keeps losing gets more time.
#pragma once

#include "NumberTypes.h"

class Node_Z;
class UserDefine_Z;
class WordList_G;

struct GuardLimits_G {
    static void TellWords(WordList_G& words);
    /// Reads GUARDDISTMIN, GUARDDISTMAX, GUARDVALUEMIN and GUARDVALUEMAX from a text of that node.
    void Read(const Node_Z& node, const UserDefine_Z* text);
    /// Replaces each limit of `usual` for which this record has a value above 0.
    void Override(GuardLimits_G& usual) const;

    f32 distMin = -1, distMax = -1, valueMin = -1, valueMax = -1;
};
