/// Changes a material over time: moving textures, fading colours, pictures that take turns.
/// The material manager plays every animation that is loaded, except those with the flag DrivenByOwner: other code has
/// to update these.
#pragma once

#include "Keyframer_Z.h"
#include "Material_Z.h"

namespace MaterialAnimFlag {
enum : u8 {
    Playing = 0x01,
    Finished = 0x02,
    Once = 0x04, ///< stops at its end instead of looping
    NoRestart = 0x08,
    StartOnReset = 0x10,
    DrivenByOwner = 0x20,
};
}

class MaterialAnim_Z;
using MaterialAnim_ZHdl = Handle_Z<MaterialAnim_Z>;

class MaterialAnim_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;
    /// A copy with a material of its own; null when the heap is full. The caller has to play the copy. Unlike this
    /// animation, the copy never changes its material's picture.
    virtual MaterialAnim_ZHdl Clone();

    /// Advances the animation by `dt` seconds, if it is playing.
    void Update(f32 dt);
    /// Sets the material as it is at that time of the animation, in seconds.
    void SetAnimTime(f32 at);
    /// Starts the animation from the beginning; the material changes with the next update. Does nothing if the
    /// animation is playing, or if it has ended and has the flag NoRestart.
    void DoStart();
    /// Stops the animation where it is; the material stays as it is.
    void Stop() { state &= u8(~MaterialAnimFlag::Playing); }
    /// Sets time and material back to the beginning. The animation then plays only if it has the flag StartOnReset.
    void Reset();

    void SetMaterial(const Material_ZHdl& newMaterial) { material = newMaterial; }
    const Material_ZHdl& GetMaterial() const { return material; }
    bool HasState(u8 bits) const { return (state & bits) != 0; }
    f32 GetTime() const { return time; }
    const KeyframerVec2fLinear_Z& GetOffsetTrack() const { return tracks.offset; }
    f32 GetDuration() const { return duration; }

private:
    struct Tracks {
        KeyframerVec2fLinear_Z offset, scale;
        KeyframerFloatLinearComp_Z rotation;
        KeyframerVec3fLinear_Z diffuse, emissive;
        KeyframerFloatLinearComp_Z opacity;
        KeyframerVec4fLinear_Z auxParams, params;
        KeyframerFlag_Z colFlag, rdrFlag, auxFlag;
    };

    u8 state = 0; ///< MaterialAnimFlag
    KeyframerHdl_Z bitmap;
    Tracks tracks;
    f32 time = 0; ///< seconds
    f32 duration = 0;
    Link_Z<Material_Z> material;
};
