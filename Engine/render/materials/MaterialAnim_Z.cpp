/*
 * Moves a material along keyframe tracks. Load reads tracks and state, EndLoad resolves the links,
 * and AfterEndLoad hands the animation to the material manager. From then on Update advances the
 * time and gives it to SetAnimTime, which writes the values straight into the material's fields.
 * The material's own setters are bypassed, so SetAnimTime has to bring its derived state up to
 * date itself.
 */
#include "MaterialAnim_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "MaterialManager_Z.h"
#include "TrackPlayback.h"

/// State, duration, twelve tracks, material.
void MaterialAnim_Z::Load(DataReader_Z& in) {
    state = in.U8();
    duration = in.F32();
    bitmap.Load(in);
    tracks.offset.Load(in);
    tracks.scale.Load(in);
    tracks.rotation.Load(in);
    tracks.diffuse.Load(in);
    tracks.emissive.Load(in);
    tracks.opacity.Load(in);
    tracks.auxParams.Load(in);
    tracks.params.Load(in);
    tracks.colFlag.Load(in);
    tracks.rdrFlag.Load(in);
    tracks.auxFlag.Load(in);
    material.Load(in);
    // A failed read leaves an empty animation instead of half of one: without a material,
    // SetAnimTime returns at once.
    if (!in.IsFailed()) return;
    state = 0, duration = 0;
    bitmap = {};
    tracks = {};
    material = {};
}

void MaterialAnim_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    bitmap.UpdateLinks();
    material.Update();
}

void MaterialAnim_Z::AfterEndLoad() { gData.MaterialMgr->AddMaterialAnim(MaterialAnim_ZHdl(GetHandle())); }

bool MaterialAnim_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    bitmap.MarkHandles();
    material.MarkHandles();
    return true;
}

MaterialAnim_ZHdl MaterialAnim_Z::Clone() {
    MaterialAnim_ZHdl copy(gData.ClassMgr->NewObject(Name_Z("MaterialAnim_Z"), GetName()));
    MaterialAnim_Z* animation = copy.Get();
    if (!animation) return {};
    animation->SetName(GetName(), false);
    if (Material_Z* source = material.Get()) animation->material = source->Clone();
    animation->tracks = tracks;
    animation->state = state;
    animation->time = time;
    animation->duration = duration;
    return copy;
}

void MaterialAnim_Z::Update(f32 dt) {
    if (!HasState(MaterialAnimFlag::Playing)) return;
    time += dt;
    // The end itself still counts as inside. With a duration of 2, a step from 1.9 to 2.1 sets an
    // animation with Once back to exactly 2, and SetAnimTime below still applies that last state.
    if (time > duration) {
        if (HasState(MaterialAnimFlag::Once)) {
            state = u8((state | MaterialAnimFlag::Finished) & ~MaterialAnimFlag::Playing);
            time = duration;
        } else {
            time = WrapTime(time, duration);
        }
    }
    SetAnimTime(time);
    Material_Z* target = material.Get();
    if (target && target->user) target->user->Update(target);
}

void MaterialAnim_Z::SetAnimTime(f32 at) {
    Material_Z* target = material.Get();
    if (!target) return;
    tracks.offset.GetValue(at, target->TexOffset);
    tracks.scale.GetValue(at, target->TexScale);
    tracks.rotation.GetValue(at, target->TexRotation);
    tracks.diffuse.GetValue(at, target->Diffuse);
    tracks.emissive.GetValue(at, target->Emissive);
    tracks.auxParams.GetValue(at, target->AuxParams);
    // The track holds percentages, so a key of 50 becomes 0.5. Without this check, a material
    // without such keys would have its x divided again at each step.
    if (!tracks.params.IsEmpty()) {
        constexpr f32 Percent = 100;
        tracks.params.GetValue(at, target->Params);
        target->Params.x /= Percent;
    }
    tracks.colFlag.GetValue(at, target->ColFlag);
    tracks.auxFlag.GetValue(at, target->AuxFlag);

    if (!bitmap.IsEmpty()) {
        BaseObject_ZHdl picture;
        bitmap.GetValue(at, picture);
        // The track can hold handles to other classes, so the class is checked before the handle
        // is converted. Anything else leaves the material without a first picture.
        const bool isPicture = gData.ClassMgr->GetClassName(picture) == Name_Z("Bitmap_Z");
        target->bitmaps[0] = isPicture ? Bitmap_ZHdl(picture) : Bitmap_ZHdl();
    }
    tracks.opacity.GetValue(at, target->Opacity);
    tracks.rdrFlag.GetValue(at, target->RdrFlag);
    // This has to follow the opacity and flag tracks: Changed derives the blend bits from them and
    // from the picture, and a new RdrFlag may have overwritten those bits.
    if (!bitmap.IsEmpty() || !tracks.opacity.IsEmpty() || !tracks.rdrFlag.IsEmpty()) target->Changed();
    target->UpdateTMatrix();
}

void MaterialAnim_Z::DoStart() {
    using namespace MaterialAnimFlag;
    // Only an animation with Once can have run to its end. For example, state 0x06 (Once,
    // Finished) becomes 0x05 (Once, Playing), while 0x0E, which adds NoRestart, is left alone.
    const bool hasRun = HasState(Finished) && HasState(Once);
    if (hasRun ? HasState(NoRestart) : HasState(Playing)) return;
    state = u8((state | Playing) & ~Finished);
    time = 0;
}

void MaterialAnim_Z::Reset() {
    using namespace MaterialAnimFlag;
    SetAnimTime(0);
    time = 0;
    state &= Once | NoRestart | StartOnReset;
    // An animation without a duration isn't started, as Update would have to wrap its time over a
    // length of zero.
    if (HasState(StartOnReset) && duration != 0) state |= Playing;
}
