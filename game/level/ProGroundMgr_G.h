/// Grows tufts around the camera, on patches whose material asks for one of the objects "PROCEDURAL_1" to "_3".
/// They stand on a grid, each a little off its point, and always at the same place; the agents are made beforehand.
#pragma once

#include "Math_Z.h"
#include "ObjectGame_Z.h"

class AnimatedAgent_Z;

class ProGroundMgr_G : public ObjectGame_Z {
public:
    void SetGame(const Game_ZHdl& owner) override;
    void Update(f32 dt) override;

private:
    static constexpr s32 NbCells = 8; ///< along x and z; they repeat beyond the range of the tufts

    struct ObjectLinked_Z {
        Handle_Z<AnimatedAgent_Z> agent;
        u32 type;
        Vec3f position = VEC3F_NULL;
        bool active = false;
    };
    /// What was found below the point that was last asked for in a cell.
    struct GROUNDINFO {
        Vec3f point = {-100000, 0, -100000};
        Vec3f normal = VEC3F_UP;
        u32 type = 0; ///< 0: nothing grows there
        bool occupied = false;
    };
    struct View;

    bool AddLinkedObjectStack(const Name_Z& name, u32 type);
    GROUNDINFO& CellOf(const Vec3f& point);
    /// Looks for the ground unless the cell knows it.
    const GROUNDINFO& GetAltAndFlags(const View& view, const Vec3f& point);
    static u32 FindGround(const View& view, GROUNDINFO& cell);
    void Fill(const View& view, f32 x, f32 z);
    void Place(ObjectLinked_Z& tuft, const View& view, const GROUNDINFO& ground, f32 yaw);
    void SetActive(ObjectLinked_Z& tuft, bool active);

    DynArray_Z<ObjectLinked_Z, 8> objects;
    GROUNDINFO cells[NbCells][NbCells];
};
