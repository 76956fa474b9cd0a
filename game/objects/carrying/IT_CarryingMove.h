/// Moves an IT_Carrying like any thing that is thrown, and keeps its time: the glow, the fuse, the fading in, the
/// landing. After a second at rest it stops itself.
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

    /// It has left the hands; the missions will hear where it lands.
    void BeginFlight();
    bool IsInFlight() const { return inFlight; }

    // ---- The fuse
    void Light(f32 seconds);
    void PutOut() { fuseTime = -1; }
    bool IsLit() const { return fuseTime > 0; }

    // ---- Being seen. From NoColor until it is whole again, nothing holds it still.
    void NoColor();
    /// It fades in within a second.
    void RespawnColor();

    // ---- What the engine's step asks and tells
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

    Vec3f lastPosition = VEC3F_NULL;
    bool inFlight = false;
    f32 flightTime = 0, restTime = 0;
    f32 timeOverNothing = 0;             ///< for which it has fallen where no ground is below
    f32 fuseTime = 0, fadeTime = NoFade; ///< seconds left
    Pulse_G glow;
    std::optional<f32> waterLevel; ///< as the last step found it
    f32 depth = 0;                 ///< under water
};
