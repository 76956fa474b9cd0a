/// What the sources of graphics.h share. A draw goes through them in this order: lists (vertices), state (raster state
/// and matrices), shaders (program and its values), textures.
#pragma once

#include "graphics.h"
#include "video_output.h"
#include <epoxy/gl.h>

GraphicsCounts& counts();

/// True when the record differs from what was sent before; it is then taken as sent.
template <typename Record>
bool needsSending(Record& sent, const Record& wanted) {
    if (sent == wanted) return false;
    sent = wanted;
    counts().stateChanges++;
    return true;
}

// ---- The frame on the graphics card

/// How many pixels the frame has there. Everybody else counts 640 x 480.
struct FrameSize {
    s32 width = FrameWidth, height = FrameHeight;
    s32 samples = 1; ///< of each pixel, or edges have stairs
    bool operator==(const FrameSize&) const = default;
};
const FrameSize& frameSize();
/// What was drawn is lost.
void resizeFrame(const FrameSize& size);
/// What the video output can show of a frame.
FrameSize bestFrameSize();
/// Edges without stairs, and floors that stay sharp: a graphics card does it in passing, a processor has no time for
/// it.
bool drawsSmoothly();
bool hasGraphicsCard();

struct Rectangle {
    s32 x = 0, y = 0, width = FrameWidth, height = FrameHeight;
    bool operator==(const Rectangle&) const = default;
};
/// Where a rectangle of the frame lies on the graphics card. Neighbours stay neighbours.
Rectangle toCard(const Rectangle& rectangle);
/// Makes this part of the frame (as toCard gives it) what is read from next. While a WholeTarget lives.
void readFrom(const Rectangle& part, GLbitfield planes);

// ---- State

/// Once, with the OpenGL context that lasts to the end of the program.
void openGraphics();

void applyState();
GXPixelState& pixelState();
void describeState(DrawRecord& record);

/// While it lives, clears and copies reach every pixel of any target. Then the frame is the target again.
class WholeTarget {
public:
    WholeTarget();
    ~WholeTarget();
    WholeTarget(const WholeTarget&) = delete;
    WholeTarget& operator=(const WholeTarget&) = delete;
};

/// Formats a line about bad data and hands it to the report hook, once for each place.
[[gnu::format(printf, 3, 4)]] void reportOnce(const void* data, u32 offset, const char* format, ...);

// ---- Shaders

/// The values that shaders read, in groups that change together. A program is sent only the groups that changed since
/// it drew last.
enum class ValueGroup : u8 { Transform, Projection, TextureMatrix, Colors, Alpha, Lights, Fog, Count };
void setValues(ValueGroup group, u32 firstRow, const f32 (*rows)[4], u32 rowCount);

void applyShader(const GXPixelState& pixels);
void describeShading(DrawRecord& record);

// ---- Textures and copies

void openTextures();
void applyTextures();
const void* loadedTexels(u32 unit);
/// Unit 0 holds letters with finer texels, often finer than the pixels.
bool hasRefinedLetters();
/// Makes room on the graphics card for a picture that doesn't come from texels, and binds it for filling.
void prepareTexture(GXTexObj& texture, u32 width, u32 height, GLint storage);

void clearFrame();
/// The colours of what is being read from.
Picture readPixels(const FrameSize& size);

/// Keeps the frame as the picture of this frame buffer; video output shows it when asked to.
void takeDelivery(const void* buffer);

// ---- Lists

void openLists();
