/// A shooting gallery: five waves of nine targets on three boards. In each wave, three targets are of the wanted type;
/// when they have been knocked off, the hero moves on to the next board. Mistakes don't lose the mission.
///
/// Attached to its volume are:
/// - DEF_OBJ_TARGET and DEF_OBJ_BACK, whose children are the targets and their backs, three of each type in a row
/// - DEF_PERSO_POS, with a child for each board: the place where the hero stands
/// - for each board n, counted from 1, the volumes DEF_TARGETPOS_SETn and DEF_BACK_SETn, which link to its places row
///   by row, and DEF_FALLPOS_SETn, which links to one point for each row
/// - the camera nodes for each board, counted from 0
///
/// The volume's materials are the sight, a neutral icon, and an icon for each type.
///
/// Sources: Mission_ShootTarget.cpp (lifecycle, waves, HUD), _Boards (placing and falling), _Aim.
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"
#include <array>

class Material_Z;
class Viewport_Z;

class Mission_ShootTarget : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SHOOTTARGET;
    static constexpr s32 NbWaves = 5, NbPlaces = 9;

    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool DelayedSuccess() const override { return true; }
    void CleanMission() override;
    void OnIT_BreakHit(IT_Break& thing) override;
    /// After a death, the mission doesn't start again by itself.
    AfterDeath PlayerDied(Creatures_G&) override { return IsSuccessUnderWay() ? AfterDeath::GoOn : AfterDeath::Remove; }
    bool PauseTimerInHeistOrFennimar() const override { return IsOver(); }

    s32 GetWavesDone() const { return wavesDone; }
    /// The icon of the type that is wanted in that wave. Null after the last wave.
    Handle_Z<Material_Z> GetListTargetMatByIndex(s32 wave) const;
    Handle_Z<Material_Z> GetNeutralIcon() const { return GetMaterial(NeutralMaterial); }
    /// The target that was put at that place of the current board.
    Node_Z* GetOccupant(s32 place) const;
    /// Whether the target at that place still has to be hit.
    bool IsWanted(s32 place) const { return places[place].wanted; }

private:
    static constexpr s32 None = -1, NbSets = 3, NbColumns = 3, NbTypes = 9, PerType = 3, MaxTargets = 36;
    static constexpr Vec2f Middle{0.5f, 0.5f};
    static constexpr const char* Stone = "IT_BPIPE";
    enum : s32 { SightMaterial, NeutralMaterial, FirstTypeMaterial };
    enum : s32 { ThrowSound = 32, FallSound = 101, HitSound = 105, LandSound = 108, WaveSound = 110 };

    /// A board, and the place in front of it where the hero stands.
    struct Set {
        Nodes targetPlaces, backPlaces, fallPoints;
        Handle_Z<Node_Z> firingPlace;
    };
    struct Target {
        Handle_Z<Node_Z> node, back;
        Vec3f home = VEC3F_NULL, backHome = VEC3F_NULL; ///< where `node` and `back` were at first
        s32 set = None;                                 ///< the board that it is on
    };
    struct Place {
        s32 target = None;
        bool wanted = false;
    };
    struct ShootTargetFalling {
        s32 place = None;
        Vec3f velocity = VEC3F_NULL;
        f32 time = 0;
    };

    bool IsOver() const { return wavesDone >= NbWaves; }
    void HideNodesLinkedBy(const char* volume) const;
    void DrawWaveTypes();
    void ChooseNextTarget(bool advance);
    void NextCamera(bool atOnce);
    void UpdatePersoPos(f32 dt);
    void FeedHud(f32 dt);

    // ---- The boards
    /// The name of one of a board's volumes: "DEF_BACK_SET1" for the first board.
    static String_Z<32> NameInSet(const char* stem, s32 set);
    static IT_Break* BreakableOf(const Handle_Z<Node_Z>& node);
    void ReadLayout();
    void ClearBoards();
    void FillBoard();
    s32 GetNbWanted() const;
    s32 GetUnusedTarget(s32 type) const;
    s32 GetUnusedRandomTarget(s32 exceptType) const;
    s32 GetUnusedRandomFreeTargetPos() const;
    void SetTarget(s32 target, s32 place, bool wanted);
    static void Free(Target& target);
    void SetObjectUnusedForSet(s32 set);
    void CalcFallingParam(ShootTargetFalling& fall) const;
    void UpdateFallingTarget(f32 dt);
    s32 GetNbFalling() const;

    // ---- Aiming
    void MoveCursor(f32 dt);
    void AimAndThrow(PlayerMove_G& hero, f32 dt);
    /// The direction from the camera through `point`, which is given in fractions of the viewport's size. Zero without
    /// a camera.
    Vec3f GetShootingDir(const Viewport_Z& viewport, const Vec2f& point) const;
    void LookAtTarget(PlayerMove_G& hero, const Vec3f& direction) const;
    void Throw(const PlayerMove_G& hero, const Vec3f& at);

    std::array<Set, NbSets> sets;
    DynArray_Z<Target> targets;
    std::array<Place, NbPlaces> places{};
    std::array<ShootTargetFalling, PerType> falls{};

    std::array<s32, NbWaves> waveTypes{};
    s32 wavesDone = 0;
    s32 currentSet = 0, previousSet = 0, setStep = 1;
    bool isWalking = false;
    f32 walkTime = 0;

    Vec2f cursor = Middle, cursorSpeed = VEC2F_NULL; ///< in fractions of the viewport's size
    f32 reloadTime = 0;

    // Only for the HUD
    f32 totalTime = 0, waveTime = 0;
    f32 rouletteTime = 0;
    s32 rouletteMaterial = NeutralMaterial;
};
