/*
 * Passes drawing on to the object of the current level of detail, and shadows to a separate caster
 * if it accepts the shadow data.
 */
#include "LodGC_Z.h"
#include "DrawInfo_Z.h"
#include "RenderStates_Z.h"

void LodGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    if (GetNbLevels() == 0) return;
    Lod_Z::Draw(info, data);
    if (info.alpha < MinDrawnAlpha) return;
    const Level level = UseLevel(info.lodLevel, data);
    if (!level.object) return;

    // The level borrows DeferDraws from this object for one draw, and loses it afterwards unless
    // it had the flag itself.
    const bool defersByItself = level.object->HasFlag(ObjectFlag::DeferDraws);
    level.object->EnableFlag(flags & ObjectFlag::DeferDraws);
    level.object->Draw(info, level.data);
    if (!defersByItself) level.object->DisableFlag(ObjectFlag::DeferDraws);
}

void LodGCData_Z::Draw(DrawInfo_Z& info) {
    const Lod_Z* lod = Lod_Z::Of(info.node);
    if (!lod || HasFlag(ObjectDataFlag::NoShadow)) return;
    Object_Z* caster = lod->GetShadowObject().Get();
    if (caster && caster->Accepts(GetShadowData())) caster->DrawCastingShadow(info, GetShadowData());
}
