/// Declarations that the source files behind graphics.h share. A draw goes through them in this order: lists
/// (vertices), state (raster state and matrices), shaders (program and its values), textures.
#pragma once

#include "graphics.h"
#include "video_output.h"
#include <epoxy/gl.h>

GraphicsCounts& counts();

/// Whether the record differs from what was sent before. If so, it counts as sent from now on.
template <typename Record>
bool needsSending(Record& sent, const Record& wanted) {
    if (sent == wanted) return false;
    sent = wanted;
    counts().stateChanges++;
    return true;
}

// ---- The frame on the graphics card

/// The size of the frame on the graphics card. Callers of graphics.h draw as if it had 640 x 480.
struct FrameSize {
    s32 width = FrameWidth, height = FrameHeight;
    s32 samples = 1; ///< for each pixel; several make edges smooth
    bool operator==(const FrameSize&) const = default;
};
const FrameSize& frameSize();
/// Changes the size of the frame. What was drawn is lost.
void resizeFrame(const FrameSize& size);
/// The frame size that suits the window or the settings best.
FrameSize bestFrameSize();
/// Whether edges are smooth and floors stay sharp in the distance. Without a window or a graphics card, only if the
/// settings ask for it.
bool drawsSmoothly();
/// Whether the driver uses a graphics card that is fast enough for a higher resolution than the console's.
bool hasGraphicsCard();

struct Rectangle {
    s32 x = 0, y = 0, width = FrameWidth, height = FrameHeight;
    bool operator==(const Rectangle&) const = default;
};
/// Converts a rectangle of the frame to the frame's size on the graphics card. Rectangles that touch still touch
/// afterwards.
Rectangle toCard(const Rectangle& rectangle);
/// Prepares this part of the frame (as toCard answers it) for reading. Call it only while a WholeTarget exists.
void readFrom(const Rectangle& part, GLbitfield planes);

// ---- State

/// Call once, with the OpenGL context that stays until the program ends.
void openGraphics();

/// Whether a draw can blend with one alpha and store another. Drivers that only have OpenGL 3.1 can't, or they need an
/// extra shader for each such draw. There, these draws leave the frame's alpha as it was.
bool hasTwoAlphas();
void applyState();
GXPixelState& pixelState();
void describeState(DrawRecord& record);

/// Switches the scissor and the write masks off while it exists, so that clears and copies reach every pixel. Its
/// destructor also binds the frame again, in case another framebuffer was bound.
class WholeTarget {
public:
    WholeTarget();
    ~WholeTarget();
    WholeTarget(const WholeTarget&) = delete;
    WholeTarget& operator=(const WholeTarget&) = delete;
};

/// Formats a line about bad data and reports it, unless its place is among the last 64 that were reported.
[[gnu::format(printf, 3, 4)]] void reportOnce(const void* data, u32 offset, const char* format, ...);

// ---- Shaders

/// The values that shaders read, in groups that change together. A program gets only the groups that have changed since
/// it last drew.
enum class ValueGroup : u8 { Transform, Projection, TextureMatrix, Colors, Alpha, Lights, Fog, Count };
void setValues(ValueGroup group, u32 firstRow, const f32 (*rows)[4], u32 rowCount);

void applyShader(const GXPixelState& pixels);
void describeShading(DrawRecord& record);

// ---- Textures and copies

void openTextures();
void applyTextures();
const void* loadedTexels(u32 unit);
/// Whether texture unit 0 has letters that were enlarged (finer_letters.h). Their texels are often smaller than a
/// pixel, so the shader averages several.
bool hasRefinedLetters();
/// Creates a texture of this size on the graphics card, unless `texture` already has one, and binds it. Used for copies
/// of the frame and for movies.
void prepareTexture(GXTexObj& texture, u32 width, u32 height, GLint storage);

void clearFrame();
/// Reads the colours of the framebuffer that is bound for reading.
Picture readPixels(const FrameSize& size);

/// Copies the finished frame for the video output, which finds the copy by the address `buffer`.
void storeFrame(const void* buffer);

// ---- Lists

void openLists();
