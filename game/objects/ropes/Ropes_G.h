/// The ropes, beams and poles of the level. They are gathered when the game is activated. This class finds the rope
/// that a hero can catch, makes ropes sag under him, and draws them.
/// Its functions answer pointers into its list. So whenever the list changes, all players let go of their ropes.
#pragma once

#include "LevelService_G.h"
#include "ObjRopes_G.h"
#include <span>

class Ropes_G : public LevelService_G {
public:
    void SharedDataInit(const Game_ZHdl& game) override;
    /// Adds or removes the ropes of all descendants of `root`. Adding stops at the first rope that is already in the
    /// list.
    void ParseHierarchy(Node_Z& root, bool removing);
    void Minimize() override;
    bool MarkHandles() override;

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

    /// Finds a rope of that kind within `maxDist`; null when there is none. With `keepBest`, finds the nearest, but
    /// prefers ropes in the direction of `dir` to those behind. Without `keepBest`, finds the first in the list. `dir`
    /// and `out` may be null.
    ObjRopes_G* GetNearestRopeFromPos(const Vec3f& pos, const Vec3f* dir, f32 maxDist, ROPE_TYPE kind, Vec3f* out,
                                      bool keepBest);
    /// The same for a path: finds one rope for the whole path. `out` is the place on the rope that is nearest to any of
    /// the path's points.
    ObjRopes_G* GetNearestRopeFromArrayPos(std::span<const Vec3f> path, const Vec3f* dir, f32 maxDist, ROPE_TYPE kind,
                                           Vec3f& out, bool keepBest);

private:
    s32 Find(const Node_Z& node) const;
    void Add(Node_Z& node);

    DynArray_Z<ObjRopes_G, 8> ropes;
};

/// The only one in the program.
Ropes_G& Ropes();
