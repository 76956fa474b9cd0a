/// A human who walks his round, which is his animation 0, and watches for the hero: ten times a second, in a narrow
/// cone before his eyes, and only while the hero is in the detect volume that is his first son, if he has one.
///
/// What he sees goes to the player's Stealth_G, which decides on the catch; GuardMove_G plays how he takes it.
/// Enemies that keep watch look with the same static functions.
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

    // ---- How any figure looks
    static constexpr Words_G WatcherWords{{{"ISDOG"}}};
    struct Gaze {
        Vec3f eye;
        Vec3f direction; ///< level, and 1 long
    };
    /// From its sphere NUQUE through YEUX; nothing when its skeleton lacks one.
    static std::optional<Gaze> GetGaze(const Node_Z& figure);
    /// Seen from above, the cosine between the direction and the way to the target; 0 behind, or from that distance on.
    static f32 InSight(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, f32 distance);
    /// Whether both his head and his legs are in plain view. Neither his load nor the one who looks is in the way.
    static bool TestEyeCollision(Node_Z& looker, const Vec3f& eye, const PlayerMove_G& player);
    /// False while the node has a detect volume that the hero isn't in.
    static bool CanSee(const Node_Z* node);
    /// Of the node's detect volume; the first is the watcher's portrait on the HUD. Null when there is none.
    static Handle_Z<MaterialAnim_Z> GetVolumeMaterial(const Node_Z* node, s32 index);
    /// Its hand, in the world; false, and both as they were, when it has none.
    static bool GetLinkPosAndRot(Vec3f& position, Quat& rotation, const Node_ZHdl& figure);

    // ---- One of them
    ~GuardAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    bool MarkHandles() override;

    /// Such a one needs no cone and no clear view, and gives no time to flee.
    bool Kills() const { return text.kills; }
    /// Seconds until he has made the hero out.
    f32 GetKillTime() const { return text.killTime; }
    void UpdateGuardParameters(GuardLimits_G& usual) const { text.limits.Override(usual); }
    void CatchRunner();
    /// 0 to 3: the last of these marks that his round has passed. Each part has its own way to notice and to give up.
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
    /// Answers the seconds until he looks again.
    f32 Watch(Node_Z& own, GuardMove_G& reactions);
    Sighting Look(Node_Z& own, const GuardMove_G& reactions, const PlayerMove_G& player);

    Text text;
    Gaze gaze = {VEC3F_NULL, VEC3F_FRONT};
    f32 sightDistance = 0; ///< grows while he is after the hero
    bool blind = false;
    Handle_Z<GuardMove_G> move;
};
