/// The reactions of a guard. It notices the hero and follows him with its head. Then it either catches, holds and
/// releases him, or gives up, and continues its round. The manipulator is active only during such an episode.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class GuardAgent_G;

class GuardMove_G : public Manipulator_Z {
public:
    void SetGuard(const GuardAgent_G& owner);
    void Reset() override { episode = {}; }
    void Update(f32 dt) override;

    /// Makes the guard notice the hero, unless it already has.
    void SeesPlayer();
    /// Makes the guard give up, unless it has only just noticed the hero or is catching him.
    void End();
    void CatchPlayer();
    /// If the guard has left its round, puts it back to the start of the round at once.
    void Abandon();

    bool IsNoticing() const { return episode.noticingTime > 1e-6f; }
    bool IsCatching() const { return episode.catching; }

private:
    void Hold(GuardAgent_G& owner);
    void GiveUp(GuardAgent_G& owner, f32 dt);
    void ResumeRound(GuardAgent_G& owner);

    /// Times in seconds.
    struct Episode {
        f32 noticingTime = 0;
        f32 roundTime = 0; ///< the time in the round's animation when the guard left it
        s32 part = 0;      ///< the part of the round in which the guard left it
        bool catching = false, holding = false;
        /// Seconds left of the animation with which the guard lets the hero go: 0 before it starts, negative after its
        /// end. The guard's head follows the hero only while this is 0.
        f32 releaseTime = 0;
        bool givingUp = false, turnedAway = false;
        /// `giveUpTime`: seconds since the guard began to give up. `turnAwayTime`: seconds left of the animation that
        /// it plays for this.
        f32 giveUpTime = 0, turnAwayTime = 0;
        bool headReset = true;
        Vec3f headDirection = VEC3F_NULL;
    } episode;
    Handle_Z<GuardAgent_G> guard;
};
