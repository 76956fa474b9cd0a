/// Changes a material over time: moving textures, fading colours, pictures that take turns.
/// The material manager plays every animation that is loaded; one that is DrivenByOwner waits for its owner to call
/// Update, DoStart, Stop and Reset.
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
    /// A copy with a material of its own, for its maker to drive; null when the heap is full. Its pictures don't
    /// change.
    virtual MaterialAnim_ZHdl Clone();

    /// Moves on by some seconds, when playing.
    void Update(f32 dt);
    /// Gives the material the state of that moment.
    void SetAnimTime(f32 at);
    /// From the beginning; nothing shows before the next update. An animation that plays goes on as it is.
    void DoStart();
    /// Time and material stay as they are.
    void Stop() { state &= u8(~MaterialAnimFlag::Playing); }
    /// Back to the first state.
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
