#include "RendererOverlay_Z.h"
#include "DrawInfo_Z.h"
#include "Renderer_Z.h"

void RendererOverlay_Z::Draw(Renderer_Z& renderer, DrawInfo_Z& info) {
    // To build: statistics and console messages.
}
