/// Moves a collectable: it spins and pulses, flies in an arc out of the thing that held it, flies to a player, and
/// becomes almost transparent when he can't use it. Far from the camera, it usually only flies and fades in.
#pragma once

#include "ObjectMove_Z.h"

class IT_COLLECT_G;
class Player_G;

class IT_COLLECTMove_G : public ObjectMove_Z {
public:
    void Init() override;
    /// Puts it where it started, and starts its animation again, but doesn't end a flight, a wait or a fade.
    void Reset() override;
    void Place(const MoveStep_Z& step, f32 dt) override;

    /// Makes it fly to a player. Null ends the flight and puts it back at its place.
    void SetTargetPlayer(const Player_G* player);
    Player_G* GetTargetPlayer() const;
    /// Moves it in an arc from `from` to its place, while it grows to its full size.
    void StartWait(f32 seconds, const Vec3f& from);
    /// Makes it almost transparent. Called in each frame in which a player touches it but can't use it.
    void Refuse();
    void CollectAppear(bool atOnce);
    void AnimObject(f32 dt);
    void PlaceAt(const Vec3f& position);
    bool IsFarFromCamera() const { return farFromCamera; }

private:
    /// Null when its agent is a plain ObjectAgent_G.
    IT_COLLECT_G* GetItem() const;
    void ResetOwn();
    void SetAlpha(f32 alpha);
    void Fly(f32 dt);
    bool IsBeyondCamera() const;
    /// Gives it its size, or less while it grows in StartWait's arc. `swell`: the factor of its pulse.
    void Resize(f32 swell);
    void UpdateRefusal(f32 dt);
    void UpdateWait(IT_COLLECT_G& item, f32 dt);

    bool farFromCamera = true;
    // Clocks are in seconds.
    f32 animationClock = 0;
    f32 fadeClock = 0;
    f32 size = 1;  ///< its full size, as the level, an animation or a cutscene last set it
    f32 scale = 1; ///< the fraction of its full size
    f32 shownSize = 0;

    Vec3f waitStart = VEC3F_NULL;
    f32 waitDuration = 0;
    f32 waitLeft = -1; ///< time left of the flight that StartWait has begun; 0 after it; below 0: there was none

    f32 refusalClock = -1; ///< below 0: it isn't refused
    f32 recoveryClock = 0;

    Handle_Z<Player_G> target;
    Vec3f velocity = VEC3F_NULL;
};
