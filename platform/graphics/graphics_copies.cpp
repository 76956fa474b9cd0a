// Copies out of the frame: pictures for the television, textures for effects, and planes for tests.
#include "clock.h"
#include "graphics_internal.h"
#include "host_settings.h"

#include <algorithm>

namespace {

GXColor clearColor;
// In OpenGL's range from 0 to 1, where 1 is the farthest.
f32 clearDepth = 1;
// Made at the first copy and then reused; each copy attaches its own texture to it.
GLuint copyTarget = 0;

} // namespace

void clearFrame() {
    const WholeTarget whole;
    glClearColor(clearColor.r / 255.f, clearColor.g / 255.f, clearColor.b / 255.f, clearColor.a / 255.f);
    glClearDepth(clearDepth);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void GXSetCopyClear(const GXColor& color, u32 depth) {
    clearColor = color;
    // 0xFFFFFF becomes exactly 1, the farthest depth.
    clearDepth = f32(depth) / 0xFFFFFF;
}

void GXCopyDisp(const void* buffer, bool clear) {
    if (hostSettings().draws) {
        storeFrame(buffer);
        if (clear) {
            // A new size loses what was drawn, so it is set only here, when the frame has been
            // stored and is about to be cleared anyway.
            resizeFrame(bestFrameSize());
            clearFrame();
        }
    }
    // Also called when nothing is drawn, so that the clock still learns of each frame.
    frameEnded();
}

void copyToTexture(GXTexObj& texture, u32 x, u32 y, u32 width, u32 height, bool halfSize) {
    // The position is limited first, so that the subtractions below can't wrap around. With x =
    // 600 and a width of 100, 40 columns are left.
    x = std::min(x, FrameWidth);
    y = std::min(y, FrameHeight);
    const Rectangle from =
        toCard({s32(x), s32(y), s32(std::min(width, FrameWidth - x)), s32(std::min(height, FrameHeight - y))});
    const s32 divisor = halfSize ? 2 : 1;
    // An odd size loses its last column or row: 101 pixels at half size give 50. The blit then
    // reads only 50 * 2 = 100, which keeps the ratio at exactly 2.
    const s32 copiedWidth = from.width / divisor, copiedHeight = from.height / divisor;
    if (copiedWidth == 0 || copiedHeight == 0) return;

    texture.magFilter = GXTexFilter::Nearest;
    prepareTexture(texture, u32(copiedWidth), u32(copiedHeight), GL_RGBA8);
    if (!hostSettings().draws) return;
    if (copyTarget == 0) glGenFramebuffers(1, &copyTarget);

    const WholeTarget whole;
    readFrom(from, GL_COLOR_BUFFER_BIT);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, copyTarget);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.resident, 0);
    // Linear filtering at exactly half size is the average of 2 x 2 pixels. At full size it would only slow a
    // software driver down.
    glBlitFramebuffer(from.x, from.y, from.x + copiedWidth * divisor, from.y + copiedHeight * divisor, 0, 0,
                      copiedWidth, copiedHeight, GL_COLOR_BUFFER_BIT, halfSize ? GL_LINEAR : GL_NEAREST);
}

Picture readPixels(const FrameSize& size) {
    Picture picture = {u32(size.width), u32(size.height), {}};
    picture.pixels.resize(size_t(picture.width) * picture.height * 4);
    // Rows of 4-byte pixels are multiples of 4 bytes long, so OpenGL's default row alignment adds
    // no padding.
    glReadPixels(0, 0, size.width, size.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    return picture;
}

Picture readFrame() {
    const WholeTarget whole;
    // The empty braces stand for Rectangle's default, the whole frame of 640 x 480.
    readFrom(toCard({}), GL_COLOR_BUFFER_BIT);
    return readPixels(frameSize());
}

std::vector<f32> readFrameDepth() {
    const WholeTarget whole;
    readFrom(toCard({}), GL_DEPTH_BUFFER_BIT);
    const FrameSize& size = frameSize();
    std::vector<f32> depth(size_t(size.width) * size_t(size.height));
    glReadPixels(0, 0, size.width, size.height, GL_DEPTH_COMPONENT, GL_FLOAT, depth.data());
    return depth;
}
