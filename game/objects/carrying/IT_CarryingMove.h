/// Moves an IT_Carrying like anything else that is thrown. Also runs its glow, its fuse and its fade, and notices when
/// it has landed. After a second at rest, it only runs while the thing is in view.
#pragma once

#include "ObjectThrow_Z.h"
#include "ThingTools_G.h"
#include <optional>

class IT_Carrying;

class IT_CarryingMove : public ObjectThrow_Z {
public:
    void Init() override;
    void Reset() override;
    void Update(f32 dt) override;

    /// Called when the thing leaves its carrier's hands. When it lands, this mover tells the missions.
    void BeginFlight();
    bool IsInFlight() const { return inFlight; }
    /// Sends it back to its start once it has landed, unless it lies in an end volume: a mission may want it there.
    void FallIntoAbyss();

    // ---- The fuse
    void Light(f32 seconds);
    void PutOut() { fuseTime = -1; }
    bool IsLit() const { return fuseTime > 0; }

    // ---- Its opacity. NoColor makes it invisible. From then on, the game doesn't suspend it until it has faded in or
    // is reset.
    void NoColor();
    /// Makes it fade in within a second.
    void RespawnColor();

    // ---- Called by the engine's step
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    void UpdateDepth(SeadZone_Z& zone, const Vec3f& position) override;
    f32 GetDepthAdd() const override;
    void SetDepthOrigin(f32 height) override { waterLevel = height; }
    void SetDepthValue(f32 value) override { depth = value; }

private:
    static constexpr f32 NoFade = -1;

    void Start();
    void SetAlpha(f32 alpha) const;
    void Glow() const;
    void FadeIn(IT_Carrying& thing, f32 dt);
    void WatchFall(IT_Carrying& thing, f32 dt);
    void WatchRest(IT_Carrying& thing, f32 dt);
    bool LiesOnTrapOrSpring() const;
    bool LiesInEndVolume();

    Vec3f lastPosition = VEC3F_NULL;
    bool inFlight = false, inAbyss = false;
    f32 flightTime = 0, restTime = 0;
    f32 timeOverNothing = 0;             ///< how long it has fallen with no ground below
    f32 fuseTime = 0, fadeTime = NoFade; ///< seconds left
    Pulse_G glow;
    std::optional<f32> waterLevel; ///< found by the last step; empty when there was no water
    f32 depth = 0;                 ///< how far it is under water
};
