/// Grows tufts around the camera, where the ground's material asks for one of the objects "PROCEDURAL_1" to
/// "PROCEDURAL_3". They stand near the points of a grid, and always in the same places. Their agents are made in
/// advance.
#pragma once

#include "Math_Z.h"
#include "ObjectGame_Z.h"

class AnimatedAgent_Z;

class ProGroundMgr_G : public ObjectGame_Z {
public:
    void SetGame(const Game_ZHdl& owner) override;
    void Update(f32 dt) override;

private:
    /// The size of `cells` along x and along z: enough that each tuft near the camera has a cell of its own. Must be a
    /// power of 2.
    static constexpr s32 NbCells = 8;

    struct ObjectLinked_Z {
        Handle_Z<AnimatedAgent_Z> agent;
        u32 type;
        Vec3f position = VEC3F_NULL;
        bool active = false;
    };
    /// The ground below the last point that was looked up in this cell.
    struct GROUNDINFO {
        Vec3f point = {-100000, 0, -100000};
        Vec3f normal = VEC3F_UP;
        u32 type = 0; ///< 0: nothing grows there
        bool occupied = false;
    };
    struct View;

    bool AddLinkedObjectStack(const Name_Z& name, u32 type);
    GROUNDINFO& CellOf(const Vec3f& point);
    /// The ground below the point. Looks for it only if the cell doesn't know it yet.
    const GROUNDINFO& GetAltAndFlags(const View& view, const Vec3f& point);
    static u32 FindGround(const View& view, GROUNDINFO& cell);
    void Fill(const View& view, f32 x, f32 z);
    void Place(ObjectLinked_Z& tuft, const View& view, const GROUNDINFO& ground, f32 yaw);
    void SetActive(ObjectLinked_Z& tuft, bool active);

    DynArray_Z<ObjectLinked_Z, 8> objects;
    GROUNDINFO cells[NbCells][NbCells];
};
