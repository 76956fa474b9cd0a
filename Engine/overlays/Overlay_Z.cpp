/*
 * Keeps an overlay's active state and its place on a viewport's list in step. The viewport index
 * is set before RecalcPositions, which may read it.
 */
#include "Overlay_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"

Overlay_Z::~Overlay_Z() {
    if (IsActive() && gData.MainRdr) VpUnRegister();
}

void Overlay_Z::ActivateDatas(s32 viewport) {
    if (IsActive() || !CHECK_Z(viewport >= 0 && viewport < Renderer_Z::NbViewports, "no such viewport")) return;
    viewportIndex = viewport;
    RecalcPositions();
    VpRegister();
    Activate();
}

void Overlay_Z::DeactivateDatas() {
    if (!IsActive()) return;
    VpUnRegister();
    Deactivate();
}
