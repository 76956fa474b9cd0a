/*
 * Switches the fog on and off, and turns the omnis off for each object. The on flag spares the
 * graphics library calls that would change nothing.
 */
#include "GCRenderer_Z.h"

bool GCRenderer_Z::SetLights(const DrawInfo_Z& info, const Color& color) {
    SetOmnis(info);
    return SetLight(info, color);
}

bool GCRenderer_Z::SetLight(const DrawInfo_Z& info, const Color& color) { return false; }
void GCRenderer_Z::SetOmnis(const DrawInfo_Z& info) { NoOmnis(); }
void GCRenderer_Z::SetRadiosity(const Node_Z* node) {}
void GCRenderer_Z::SetFog(const DrawInfo_Z& info) {}
// To build: lights and fog of an object.

void GCRenderer_Z::EnableFog() {
    if (fog.on || !fog.source) return;
    fog.on = true;
    setFog(fog.start, fog.end, fog.color);
}

void GCRenderer_Z::DisableFog() {
    if (!fog.on) return;
    fog.on = false;
    setFogOff();
}

// Forgets the stored fog values too, while DisableFog keeps them for the next EnableFog.
void GCRenderer_Z::NoFog() {
    fog = {};
    setFogOff();
}
