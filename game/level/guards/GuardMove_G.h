/// How a guard takes it: he notices the hero and follows him with his head; then he either catches, holds and releases
/// him, or gives up, and goes on with his round. It is active only meanwhile.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class GuardAgent_G;

class GuardMove_G : public Manipulator_Z {
public:
    void SetGuard(const GuardAgent_G& owner);
    void Reset() override { episode = {}; }
    void Update(f32 dt) override;

    /// Nothing new while he is noticing.
    void SeesPlayer();
    /// He gives up, unless he has only just noticed.
    void End();
    void CatchPlayer();
    /// Back to the start of his round at once, if he has left it.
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
        f32 roundTime = 0; ///< at which he has left his round
        s32 part = 0;      ///< of it
        bool catching = false, holding = false;
        f32 releaseTime = 0; ///< left; it ends below 0, and his head then stays straight
        bool givingUp = false, turnedAway = false;
        f32 giveUpTime = 0, turnAwayTime = 0; ///< since he began; left of its animation
        bool headReset = true;
        Vec3f headDirection = VEC3F_NULL;
    } episode;
    Handle_Z<GuardAgent_G> guard;
};
