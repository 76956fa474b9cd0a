/*
 * Ends the collected draws: draw3D first, then draw2D once the opaque state is set and fog and
 * omnis are off. Both push calls answer -1.
 */
#include "GCRenderer_Z.h"

s32 GCRenderer_Z::PushADraw(StreamList_Z* streams, BaseDisplayList_Z* list, RenderContext context) { return -1; }

s32 GCRenderer_Z::PushLinkedDraw(s32 previous, StreamList_Z* streams, BaseDisplayList_Z* list) { return -1; }

void GCRenderer_Z::DrawTransparent(DrawInfo_Z& info) {
    draw3D.End();
    // To build: records, sorting, draw groups, replay.
    DrawState(OpaqueState);
    NoFog();
    NoOmnis();
    draw2D.End(*this);
    frameBlocks.InitBlock();
}
