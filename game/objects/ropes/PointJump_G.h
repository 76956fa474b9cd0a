/// The spots that the hero can land on: each node named POINT_JUMP. If such a node has a model, the model's bones
/// POINT_JUMP0 to POINT_JUMP9 are the spots instead. They are gathered when the game is activated.
/// GetNearestPointJumpFromArrayPos answers a pointer into the list. So whenever the list changes, all players lose
/// their spots.
#pragma once

#include "DynArray_Z.h"
#include "LevelService_G.h"
#include "Math_Z.h"
#include <span>

class BoneNode_Z;
class WordList_G;

struct ObjPointJump_G {
    /// Its position in the world. Its node must still exist.
    Vec3f GetPos() const;
    // These play an animation of the spot's model: it gives way when the hero lands, and springs back when he jumps.
    // They do nothing for a spot without a model.
    void PlayerJustLanded() const;
    void PlayerJustJump() const;

    Handle_Z<Node_Z> node;
    const BoneNode_Z* bone = nullptr;
    bool testCollisions = false; ///< the hero catches this spot only if nothing is between him and it

private:
    void SetAnim(s32 number) const;
};

class PointJump_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    void Reset() override;
    void SharedDataInit(const Game_ZHdl& game) override;
    /// Adds or removes the spots of all descendants of `root`. Adding stops at the first node that is already in the
    /// list.
    void ParseHierarchy(Node_Z& root, bool removing);
    void Minimize() override;

    /// The spot nearest to any point of the path; null when none is nearer than `maxDist`. Hidden spots don't count,
    /// and spots with `testCollisions` only count if they can be seen from `eye`.
    const ObjPointJump_G* GetNearestPointJumpFromArrayPos(const Vec3f& eye, std::span<const Vec3f> path,
                                                          f32 maxDist) const;

private:
    s32 Find(const Node_Z& node) const;
    void AddSpotsOf(Node_Z& node);
    void AddPointJump(Node_Z& node, const BoneNode_Z* bone);

    DynArray_Z<ObjPointJump_G, 4> spots;
};

/// The only one in the program.
PointJump_G& PointJumps();
