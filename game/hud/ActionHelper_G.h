/// Signs over the things that the hero can use. Their owners add them, and hide them while they are in use.
#pragma once

#include "LevelService_G.h"
#include "Math_Z.h"

class BoneNode_Z;

struct ActionHelperInfos {
    Handle_Z<Node_Z> node{};
    const BoneNode_Z* bone = nullptr; ///< of that node; null: the node itself
    Vec3f offset = VEC3F_NULL;        ///< turns with the node
    bool withAction = false;          ///< it takes the action button
    bool hidden = false;
};

class ActionHelper_G : public LevelService_G {
public:
    void Reset() override { Minimize(); }
    void Minimize() override { markers.Flush(); }

    /// One that stands there already only takes its `withAction`.
    void AddActionHelper(const ActionHelperInfos& marker);
    /// The first on that node; null when it has none.
    ActionHelperInfos* GetActionHelper(const Node_Z* node);
    /// Without a bone, those on all of its bones too.
    void HideAllHelpersOnNode(const Node_Z* node, const BoneNode_Z* bone, bool hide);
    // To build: the level's own signs, their sparkles, and drawing them.

private:
    DynArray_Z<ActionHelperInfos, 4> markers;
};
