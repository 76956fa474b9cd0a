/// The ropes, beams and poles of the level: it gathers them when the game is activated, finds the one that a hero can
/// catch, lets them sag under him, and draws them.
/// Its answers point into its list. Whenever that changes, all players let go of their ropes.
#pragma once

#include "LevelService_G.h"
#include "ObjRopes_G.h"
#include <span>

class Ropes_G : public LevelService_G {
public:
    void SharedDataInit(const Game_ZHdl& game) override;
    /// All that is below `root`. Reading ends at the first rope that it knows already.
    void ParseHierarchy(Node_Z& root, bool removing);
    void Minimize() override;
    bool MarkHandles() override;

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

    /// Null when none of that kind is within `maxDist`. Without `keepBest` it is the first in the list that is; with
    /// it the nearest, where one that lies towards `dir` beats any that lies behind. `dir` and `out` may be null.
    ObjRopes_G* GetNearestRopeFromPos(const Vec3f& pos, const Vec3f* dir, f32 maxDist, ROPE_TYPE kind, Vec3f* out,
                                      bool keepBest);
    /// The same for a path: one rope is chosen for all of it, and `out` is where that comes nearest to a point.
    ObjRopes_G* GetNearestRopeFromArrayPos(std::span<const Vec3f> path, const Vec3f* dir, f32 maxDist, ROPE_TYPE kind,
                                           Vec3f& out, bool keepBest);

private:
    s32 Find(const Node_Z& node) const;
    void Add(Node_Z& node);

    DynArray_Z<ObjRopes_G, 8> ropes;
};

/// There is one for the whole run.
Ropes_G& Ropes();
