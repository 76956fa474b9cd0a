/// Parts of a level that are loaded and removed while the level is running.
/// A world has a table of its parts (SubWorldData_Z). The game loads a part as a SubWorld_Z, and then adds it to the
/// world.
#pragma once

#include "Box_Z.h"
#include "Node_Z.h"

class AnimFrame_Z;
class Game_Z;
class SubWorld_Z;
using Game_ZHdl = Handle_Z<Game_Z>;
using SubWorld_ZHdl = Handle_Z<SubWorld_Z>;

/// An area of the ground (x, z): a polygon and a rectangle around it.
struct SubWorldRange_Z {
    using Relocatable_Z = void;

    void Load(DataReader_Z& in);
    /// Whether the point is in both the rectangle and the polygon. The rectangle's edges count as inside.
    bool Inside(const Vec2f& point) const;

    Vec2fRect_Z rect = {VEC2F_NULL, VEC2F_NULL};
    DynArray_Z<Vec2f> polygon;
};

/// An entry of a world's table of parts. Entries refer to each other by index.
struct SubWorldData_Z {
    using Relocatable_Z = void;
    enum Kind : s32 { None = 0, SubLevel = 1, SubData = 2 };
    enum State : u8 { Coming = 0x1, Present = 0x2, Leaving = 0x4 };
    static constexpr s32 MaxText = 256;
    static constexpr u32 MinFileSize = 24 + 32 + 16;

    void Load(DataReader_Z& in);

    s32 kind = None;
    s32 id = -1; ///< the number that commands use for it
    SubWorldRange_Z range;
    char text[MaxText + 1] = "";
    DynArray_Z<s32> companions; ///< parts that are needed whenever this one is
    DynArray_Z<s32> covered;    ///< parts that aren't needed while this one is loaded or being loaded
    DynArray_Z<s32> further;
    u8 state = 0;
    SubWorld_ZHdl part; ///< null while it isn't loaded
};

/// A tree of nodes that is added to the world.
struct SubWorldLeaf_Z {
    using Relocatable_Z = void;
    static constexpr u32 MinFileSize = 16 + 32;

    void Load(DataReader_Z& in);
    void EndLoad();
    /// Appends the resource names of all nodes of the tree and sorts the array.
    void GetNodesRscName(DynArray_Z<Name_Z>& out) const;
    /// Whether the node was loaded as a part of the leaf.
    bool Owns(const Node_Z* other) const;
    /// Separates the leaf's nodes from all others. This is needed because a thrown thing becomes a child of the ground
    /// on which it lands.
    /// - The leaf's own things come back to it. Otherwise they would outlive it and break its tree when it is loaded
    ///   again.
    /// - Other things that lie on the leaf's ground are detached from it, and fall.
    void Disentangle() const;

    Link_Z<Node_Z> node;
    Link_Z<Node_Z> parent; ///< the node of the world that it is attached to
    DynArray_Z<Link_Z<BaseObject_Z>> links;
    DynArray_Z<Name_Z> nodeNames; ///< names of the nodes in the tree when it was loaded
};

class SubWorld_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;

    /// Adds the trees to the game's world, finds their light and starts their agents.
    void UnHide(const Game_ZHdl& game);
    /// Takes the trees out of the world and forgets them, so the part must be loaded again before it can return. In a
    /// program that runs without archives (ClassManager_Z::IsBigFileRead is false), only hides them.
    void Remove(const Game_ZHdl& game);

    // Settings of the map of a world's parts, which is shown while ProgramFlag::DisplayStream is set.
    static inline constinit f32 SubWorldDisplayScale = 1;          ///< pixels per unit
    static inline constinit s32 SubWorldDisplayID = 0;             ///< the index of the part that is marked
    static inline constinit bool SubWorldDisplaySelection = false; ///< whether the mark is "*", not ">"

private:
    DynArray_Z<SubWorldLeaf_Z, 8> leaves;
    DynArray_Z<Link_Z<AnimFrame_Z>> animations;
};
