/// A guard: a human or a dog. It walks its round, which is its animation 0, and looks for the hero up to ten times a
/// second, in a narrow cone in front of its eyes. If its first child node is a detect volume, it sees the hero only in
/// there. A guard whose text says KILLS sees all around.
///
/// It reports what it sees to the player's Stealth_G, which decides when the hero is caught. GuardMove_G plays the
/// guard's reactions. Enemies that keep watch use the same static functions.
#pragma once

#include "AnimatedAgent_Z.h"
#include "GuardLimits_G.h"
#include "InstanceList.h"
#include "Words_G.h"
#include <optional>

class GuardMove_G;
class MaterialAnim_Z;
class PlayerMove_G;

class GuardAgent_G : public AnimatedAgent_Z {
    AGENT_Z(GuardAgent_G, AnimatedAgent_Z, &GuardAgent_G::CheckSight, &GuardAgent_G::CheckBlind);

public:
    static void TellWords(WordList_G& words);

    static inline constinit InstanceList<GuardAgent_G> instances;

    // ---- Eyesight, for guards and other figures
    static constexpr Words_G WatcherWords{{{"ISDOG"}}};
    struct Gaze {
        Vec3f eye;
        Vec3f direction; ///< horizontal, of length 1
    };
    /// The figure's eyes (its sphere YEUX), and the direction to them from its nape (NUQUE). No value when its skeleton
    /// lacks one of these spheres.
    static std::optional<Gaze> GetGaze(const Node_Z& figure);
    /// The cosine of the angle between `direction` and the direction to the target, ignoring height. 0 when the target
    /// is behind, or at least `distance` away.
    static f32 InSight(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, f32 distance);
    /// Whether the hero's head and legs are both in plain view. Neither his load nor the looker itself can hide them.
    static bool TestEyeCollision(Node_Z& looker, const Vec3f& eye, const PlayerMove_G& player);
    /// False while the node has a detect volume that the hero isn't in.
    static bool CanSee(const Node_Z* node);
    /// A material of the node's detect volume; null when there is none. The first is the watcher's portrait on the HUD.
    static Handle_Z<MaterialAnim_Z> GetVolumeMaterial(const Node_Z* node, s32 index);
    /// Finds where the figure's hand is in the world. Without a hand, answers false and changes nothing.
    static bool GetLinkPosAndRot(Vec3f& position, Quat& rotation, const Node_ZHdl& figure);

    // ---- A guard
    ~GuardAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    bool MarkHandles() override;

    /// Whether its text says KILLS. Such a guard sees the hero even behind its back or behind a wall. Unless it is a
    /// dog, it can catch him again as soon as he breaks free.
    bool Kills() const { return text.kills; }
    /// Seconds that a guard with KILLS needs to recognise the hero.
    f32 GetKillTime() const { return text.killTime; }
    void UpdateGuardParameters(GuardLimits_G& usual) const { text.limits.Override(usual); }
    void CatchRunner();
    /// The part of the round that the guard is in, from 0 to 3, according to the last mark that its animation has
    /// passed. Each part has its own animations for noticing the hero and for giving up.
    s32 GetAnimationPart() const;

    virtual void CheckSight();
    virtual void CheckBlind();

private:
    struct TextWords;
    struct Text {
        f32 seeDistance = 2;
        bool catches = true, kills = false;
        f32 killTime = 0.5f;
        GuardLimits_G limits;
    };
    struct Sighting {
        bool sees = false, inCone = false;
    };

    void ReadText(const Node_Z& own);
    void BeginWatch();
    /// Looks for the hero, and answers the seconds until the guard looks again.
    f32 Watch(Node_Z& own, GuardMove_G& reactions);
    Sighting Look(Node_Z& own, const GuardMove_G& reactions, const PlayerMove_G& player);

    Text text;
    Gaze gaze = {VEC3F_NULL, VEC3F_FRONT};
    f32 sightDistance = 0; ///< grows after the guard has noticed the hero
    bool blind = false;
    Handle_Z<GuardMove_G> move;
};
