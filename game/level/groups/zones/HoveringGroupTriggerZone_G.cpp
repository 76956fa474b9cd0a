/*
 * Reads the durations before any flyer starts, and does so again at each reset.
 */
#include "HoveringGroupTriggerZone_G.h"
#include "CreaturesGroupMove_G.h"

void HoveringGroupTriggerZone_G::InitialParameters() {
    wandering = {GetFloatParam(1), GetFloatParam(2)};
    perched = {GetFloatParam(3), GetFloatParam(4)};
    StartEach(GetMembers(), [](CreaturesGroupMove_G& flyer) {
        flyer.BeginHovering();
        flyer.RedrawSpeedFactor();
    });
}
