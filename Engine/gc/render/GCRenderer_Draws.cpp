#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Log_Z.h"
#include <algorithm>

// ---- Recording

/// The number to sort a draw by. It grows towards the camera; things behind the camera count as nearest.
static u16 SortValue(f32 depth) { return TruncTo<u16>(65535 / (1 + Max(depth, 0.0f))); }

s32 GCRenderer_Z::PushADraw(StreamList_Z* streams, BaseDisplayList_Z* list, RenderContext context) {
    if (deferredDraws.GetSize() >= MaxDeferredDraws) {
        if (!std::exchange(saidTooMuch, true))
            LogLine("More than %d draws are in view that wait for others: the rest isn't seen", MaxDeferredDraws);
        return -1;
    }
    const s32 index = deferredDraws.Add();
    if (index < 0) return -1;
    if (pushOrder == DrawGroup::ShadowVolume) ++nbShadowVolumes;
    deferredDraws[index] = {.order = pushOrder,
                            .drawState = pushState,
                            .sortValue = SortValue(pushDepth),
                            .context = context == RenderContext::Current ? renderContext : context,
                            .blend = blendOp,
                            .matrix = matrix,
                            .lighting = lighting,
                            .fog = fog,
                            .material = activeMaterial,
                            .streams = streams,
                            .list = list,
                            .previousLinked = -1,
                            .nextLinked = -1};
    return index;
}

s32 GCRenderer_Z::PushLinkedDraw(s32 previous, StreamList_Z* streams, BaseDisplayList_Z* list) {
    const s32 index = PushADraw(streams, list);
    if (index < 0 || previous < 0) return index;
    deferredDraws[previous].nextLinked = index;
    deferredDraws[index].previousLinked = previous;
    return index;
}

void GCRenderer_Z::ForgetDeferredDraws() {
    deferredDraws.Empty();
    nbVizQueries = 0;
    nbShadowVolumes = 0;
}

// ---- Drawing

void GCRenderer_Z::DrawTransparent(DrawInfo_Z& info) {
    ReplayDeferredDraws(info);
    NoFog();
    NoOmnis();
    draw2D.End(*this);
    StartDrawing();

    ForgetDeferredDraws();
    frameBlocks.InitBlock(info.viewportIndex == 0 && info.flags & DrawFlag::Scene);
}

/// Whether a group is drawn now. Shadows, effects and the group AfterScene belong to the world of a viewport
/// (DrawFlag::Scene). They are left out while the sky or an overlay is drawn, and while the screen is still black. The
/// viewport for menus and movies, which covers the whole screen, has no shadows and effects at all.
bool GCRenderer_Z::IsGroupDrawn(const DrawInfo_Z& info, u8 order) const {
    const bool isShownScene = info.flags & DrawFlag::Scene && !blanked;
    switch (order) {
    case DrawGroup::ShadowVolume:
    case DrawGroup::Effects: return isShownScene && info.viewportIndex < FullScreen;
    case DrawGroup::AfterScene: return isShownScene;
    case DrawGroup::Never:
    case DrawGroup::Never + 1: return false;
    default: return true;
    }
}

void GCRenderer_Z::ReplayDeferredDraws(const DrawInfo_Z& info) {
    // Sort by group, then from far to near, then in the order of recording. One number holds all of this, with the
    // index in the low bits.
    u64 sorted[MaxDeferredDraws];
    s32 count = 0;
    if (frameCount >= 2) { // in the first frame, nothing is set up yet
        for (s32 i = 0; i < deferredDraws.GetSize(); ++i) {
            const ExtPrimitiveInfo_Z& draw = deferredDraws[i];
            if (draw.previousLinked >= 0 || !IsGroupDrawn(info, draw.order)) continue;
            sorted[count++] = u64(draw.order) << 32 | u64(draw.sortValue) << 16 | u64(i);
        }
    }
    std::sort(sorted, sorted + count);

    drawnOrder = DrawGroup::First;
    for (s32 i = 0; i < count; ++i) {
        s32 index = u16(sorted[i]);
        DrawOrder(info, deferredDraws[index].order);
        while (index >= 0 && DrawExtPrimitive(deferredDraws[index])) index = deferredDraws[index].nextLinked;
    }
    DrawOrder(info, DrawGroup::Count);
}

void GCRenderer_Z::DrawOrder(const DrawInfo_Z& info, u8 order) {
    while (drawnOrder < order) {
        ForgetMaterial();
        ++drawnOrder;
        const bool hasShadows = nbShadowVolumes > 0 && IsGroupDrawn(info, DrawGroup::ShadowVolume);
        if (drawnOrder == DrawGroup::Opaque && hasShadows) ShadowPass(info);
        if (drawnOrder == DrawGroup::AfterEffects && IsGroupDrawn(info, DrawGroup::Effects)) SceneEffects(info);
    }
}

bool GCRenderer_Z::DrawExtPrimitive(const ExtPrimitiveInfo_Z& draw) {
    if (draw.matrix.id != matrix.id) {
        matrix = draw.matrix;
        if (matrix.slot != IdentitySlot) {
            loadPositionMatrix(matrix.position);
            loadNormalMatrix(matrix.normal);
        }
        selectMatrix(matrix.slot);
    }
    if (draw.streams) {
        draw.streams->SetVtxDesc();
        draw.streams->SetStream();
    }
    ForgetMaterial();
    RestoreLighting(draw.lighting);
    if (draw.material)
        SetMaterial(draw.material, GXChannelID::Lit);
    else
        SetActiveMaterial(nullptr);

    if (draw.order == DrawGroup::ShadowVolume && draw.blend == RenderFlag::Add) {
        // Add the alpha of the shadow volume as it is. The usual blending would multiply it by itself.
        GXSetBlendMode(GXBlendMode::Blend, GXBlendFactor::One, GXBlendFactor::One);
        blendOp = UnknownBlendOp;
    } else {
        SetRenderBlendOp(draw.blend);
    }
    DrawState(draw.drawState);
    RestoreFog(draw.fog);
    SetRenderContext(draw.context);
    if (draw.context == RenderContext::VizQuery) return RunVizQuery(draw);
    draw.list->Call();
    return true;
}
