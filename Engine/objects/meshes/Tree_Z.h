/// The description of a tree, branch by branch. This program neither builds nor draws such trees: it only keeps the
/// description as it was stored, and the objects that it names.
#pragma once

#include "Object_Z.h"
#include <array>

/// What a branch shows at one level of detail.
struct Tree_LodInfo {
    struct Shown {
        bool cross = true, rotating = true, stage = true;
    };
    Shown leaf, impostor;
};

/// The leaves of a branch.
class Tree_Leaf {
public:
    bool IsRotVisible(const Tree_LodInfo* levels, s32 level) const { return (levels[level].*shown).rotating; }
    bool IsCrossVisible(const Tree_LodInfo* levels, s32 level) const { return (levels[level].*shown).cross; }
    bool IsStageVisible(const Tree_LodInfo* levels, s32 level) const { return (levels[level].*shown).stage; }

protected:
    Tree_LodInfo::Shown Tree_LodInfo::*shown = &Tree_LodInfo::leaf;
};

/// The flat picture that replaces the leaves far away.
class Tree_Impostor : public Tree_Leaf {
public:
    Tree_Impostor() { shown = &Tree_LodInfo::impostor; }
};

struct GRO_Branch {
    static constexpr u32 FileSize = 796;
    static constexpr s32 NbLevels = 5;

    Tree_LodInfo levels[NbLevels];
    Tree_Leaf leaf;
    Tree_Impostor impostor;
    std::array<u8, FileSize> stored = {};

    void Load(DataReader_Z& in);
};

class Tree_Z : public Object_Z {
public:
    Tree_Z() { geometryType = TREE_Z; }

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    const DynArray_Z<GRO_Branch, 8>& GetBranches() const { return branches; }

private:
    DynArray_Z<Link_Z<BaseObject_Z>> objects;
    std::array<u8, 24> header = {};
    DynArray_Z<GRO_Branch, 8> branches;
};
