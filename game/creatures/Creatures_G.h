/// A living thing in a level: the hero, a friend or an enemy. It owns a mover (CreaturesMove_G), which runs its
/// states. The creature itself turns the messages of its animations and of the level into sounds, footprints, trails
/// and teleports.
///
/// - Its tuning values, such as the height of its jump, are on the disc: see Slot_G.h.
/// - Its abilities say what it can do. The states check them.
/// - A hidden creature stands still, but stays in the list `instances`. A sleeping one leaves the list until WakeUp
///   makes it as good as new.
///
/// A controller (player/) or a list of orders (orders/) fills its virtual pad, PCommand_Z. Its current state
/// (game/states) turns that into a speed. Its mover (mover/) moves it as far as the level allows. Enemies_G.h tells how
/// to add an enemy.
///
/// The end of docs/architecture.md explains names such as "Pelo" and "Maviron".
///
/// Sources: Creatures_G.cpp (its lifecycle), Creatures_Behaviors.cpp, Creatures_Linked.cpp.
#pragma once

#include "BaseAgent_G.h"
#include "InstanceList.h"
#include "Slot_G.h"
#include <optional>

class CreaturesBoneManip;
class CreaturesMove_G;
class InGameCreatures_G;
enum class MOVE_STATES : s32; // States_G.h
using State = MOVE_STATES;

namespace CreatureCan {
enum : u32 {
    Jump = 1 << 0,
    DoubleJump = 1 << 1,
    Bumper = 1 << 2,
    Rope = 1 << 3,
    Pelo = 1 << 4,     ///< a hero, not the apprentice or a figure from a mini-game; he can speak, for example
    Fennimar = 1 << 5, ///< the apprentice: he loses no health, and collects nothing
    Sticky = 1 << 6,
    Fishing = 1 << 7,
    Dash = 1 << 8,
    ChaseAnim = 1 << 9,
    ActionHelpers = 1 << 10,
    BallImpactable = 1 << 11,
};
}

/// An object that follows a bone, such as the paddle in the hero's hand.
struct ObjectLinked_Z {
    Agent_ZHdl Agent;
    Node_ZHdl Node;
    s32 BoneIndex = -1;
    Name_Z ObjectName;
    Vec3f Offset = VEC3F_NULL; ///< in the world; it doesn't turn with the bone
    bool Wanted = true;        ///< visible whenever the creature is visible
    bool Floating = false;     ///< it bobs and spins
};

class Creatures_G : public BaseAgent_G {
    AGENT_Z(Creatures_G, BaseAgent_G, &Creatures_G::AnimChange, {&Creatures_G::Contact, OnDemand},
            {&Creatures_G::NoteTrackSample, OnDemand}, {&Creatures_G::CheckRtcScriptMessage, OnDemand},
            &Creatures_G::ExecuteTeleportZone, &Creatures_G::EnterTeleportZone, &Creatures_G::FX_WeaponBlur,
            &Creatures_G::CheckFootOnGround, &Creatures_G::CheckFootPrintOnGround, &Creatures_G::CheckStartMission,
            &Creatures_G::ParticlesEfx);

public:
    /// All creatures that are in a game and not asleep.
    static inline constinit InstanceList<Creatures_G> instances;

    /// The bone by which a player's whole body leans. UseNode inserts it between "SOL" and its children.
    static constexpr const char* LeanBone = "TONCUL";

    Creatures_G();
    ~Creatures_G() override;
    void Init() override;
    void UseNode(const Node_ZHdl& newNode) override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    bool MarkHandles() override;
    Authorization AuthorizeInteractionWith(const Agent_ZHdl& other, Interaction kind) override { return NoAnswer; }

    /// Null once it has left its game.
    CreaturesMove_G* GetMover() const;
    /// Null until an animation has asked for one.
    InGameCreatures_G* GetWeaponTrail() const;
    /// Whether its state has one of these properties.
    bool IsInState(u32 properties) const;
    /// Only players have one; null for other creatures.
    CreaturesBoneManip* GetBoneManip() const;

    // ---- What it is and may do
    bool IsPlayer() const { return IsKind(AgentKind::Player); }
    virtual bool IsEnemy() const { return false; }
    virtual bool IsInWrath() const { return false; }
    virtual bool HasBoneManipulator() const { return false; }
    bool HasJump() const { return abilities & CreatureCan::Jump; }
    bool HasDoubleJump() const { return abilities & CreatureCan::DoubleJump; }
    bool HasBumper() const { return abilities & CreatureCan::Bumper; }
    bool HasRope() const { return abilities & CreatureCan::Rope; }
    bool HasPelo() const { return abilities & CreatureCan::Pelo; }
    bool HasFennimar() const { return abilities & CreatureCan::Fennimar; }
    bool HasSticky() const { return abilities & CreatureCan::Sticky; }
    bool HasFishing() const { return abilities & CreatureCan::Fishing; }
    bool HasDash() const { return abilities & CreatureCan::Dash; }
    bool HasChaseAnim() const { return abilities & CreatureCan::ChaseAnim; }
    bool HasActionHelpers() const { return abilities & CreatureCan::ActionHelpers; }
    bool HasBallImpactable() const { return abilities & CreatureCan::BallImpactable; }

    // ---- Tuning
    static constexpr s32 FirstParamBlock = 10'000;
    f32 Tuning(Slot slot) const;
    s32 GetParamBase() const { return ParamBase; }
    virtual State GetStartingState() const;
    virtual s32 GetAnimationWait() const;
    virtual f32 GetPersoHeight() const { return 0.7f; }
    virtual f32 GetParameterSPEED() const { return 1.4f; }
    virtual f32 GetParameterRUNANIMSPEED() const { return 1; }
    virtual f32 GetRunAnimSpeed() const { return 1; }
    virtual f32 GetWalkAnimSpeed() const { return 1; }
    virtual f32 GetRunningGravity() const { return Tuning(Slot::Gravity); }

    // ---- Being hit
    /// Subtracts `count` from the hits that the creature can still take. Answers whether any are left.
    virtual bool DecreaseNbImpacts(s32 count) { return (NbImpacts -= count) > 0; }
    void SetImpactSound();
    // For creatures with particles of their own; at present, there are none. After most steps, StopParticles is called
    // if the creature is inactive, and UpdateParticles if it isn't.
    virtual void UpdateParticles() {}
    virtual void StopParticles() {}
    /// Gives an enemy its first order, once its texts have been read.
    virtual void CheckDefaultCommand() {}

    // ---- Hiding and coming back
    void HideCreature();
    void UnHideCreature();
    /// Resets it: it is unhurt and visible again.
    void RegenerateCreature();
    void Sleep() override;
    void WakeUp() override;
    /// Notes which creatures are hidden when a cutscene starts. Its end leaves these hidden. `duringAnother`: while
    /// another cutscene is playing, which may have hidden some for a while. These don't count.
    static void NoteHiddenBeforeRtc(bool duringAnother);
    /// Hides all creatures except players. With `hide` false, shows them again, but not those that were hidden before.
    /// Doesn't suspend them. At present, it is only called with `hide` false.
    static void HideAllCreaturesForRtc(bool hide);
    static void SetPointToAvoid(const Vec3f& point, f32 distance) { PointToAvoid = Sphere_Z(point, distance); }
    /// Makes this place the player's checkpoint, and sends him there. Does nothing for other creatures.
    void DoTeleportTo(const Vec3f& position, const Quat& rotation);

    // ---- Objects from the program's libraries that follow its bones. Removing one only hides it, so that it can be
    // added again.
    /// Does nothing when there is no such bone or object.
    void AddLinkedObject(s32 boneIndex, const Name_Z& name);
    void RemoveLinkedObject(const Name_Z& name);
    void RemoveLinkedObjects();
    /// Hides them until UpdateLinkedObjects places them again.
    void HideLinkedObjects();
    void DeleteLinkedObjects();
    /// Also true when there is no such object.
    bool IsLinkedObjectHidden(const Name_Z& name) const;
    void UpdateLinkedObjects();
    /// Places an object at its bone, and shows it. `offset` leads from the bone to the object, along the axes of the
    /// world; `rotation` is relative to the bone. With `absolute`, they are the object's position and rotation in the
    /// world.
    void UpdateLinkedObject(const BoneNode_Z& bone, Node_Z& linked, Vec3f offset, Quat rotation, bool floating,
                            bool absolute);

    // ---- Behaviours
    virtual void AnimChange();
    virtual void Contact();
    virtual void NoteTrackSample();
    /// Lets a scripted cutscene continue when this creature's animation has ended. The cutscene switches this function
    /// on when it begins to wait.
    virtual void CheckRtcScriptMessage();
    virtual void ExecuteTeleportZone();
    virtual void EnterTeleportZone();
    virtual void FX_WeaponBlur();
    virtual void CheckFootOnGround();
    virtual void CheckFootPrintOnGround();
    virtual void CheckStartMission();
    virtual void ParticlesEfx();

    static inline constinit std::optional<Sphere_Z> PointToAvoid; ///< cutscenes set it; nothing reads it yet

    f32 Life = 1;      ///< for enemies: the fraction that is left
    s32 NbImpacts = 1; ///< how many hits it can still take; always 1, because nothing calls DecreaseNbImpacts today
    f32 LinkedObjectScale = 1;
    DynArray_Z<ObjectLinked_Z, 8> LinkedObjects;
    bool TeleportPending = false; ///< a teleport, not a death, is sending him to his checkpoint

protected:
    virtual const char* GetMoverClass() const { return "CreaturesMove_G"; }

    u32 abilities = CreatureCan::Dash;

private:
    void FindParamBase();
    void SetPlayerSoundRange();
    void PlayFootstep(bool landed);
    void LeaveFootPrint(const BoneNode_Z& foot);

    s32 ParamBase = FirstParamBlock;
    f32 LinkedBobPhase = 0; ///< seconds; a floating object bobs once in 2 seconds
    bool HiddenBeforeRtc = false;
    BaseObject_ZHdl WeaponTrail, BoneManip;
};
