// The state record, and sending what changed in it to OpenGL before a draw.
#include "console_os.h"
#include "graphics_internal.h"

#include <array>
#include <cmath>
#include <cstdarg>
#include <cstdio>

namespace {

struct DepthRange {
    f32 near = 0, far = 1;
    bool operator==(const DepthRange&) const = default;
};

// The part of the state that OpenGL keeps outside of shaders. Each record is compared and sent as a whole.
struct RasterState {
    // `test` and `write` are compared as a pair, so a change to one sends both.
    struct Depth {
        GXCompare test;
        bool write;
        bool operator==(const Depth&) const = default;
    } depth;
    struct Masks {
        bool color, alpha;
        bool operator==(const Masks&) const = default;
    } masks;
    struct Blending {
        GXBlendMode mode;
        GXBlendFactor source, destination;
        bool constantAlpha;
        bool operator==(const Blending&) const = default;
    } blending;
    GXCullMode cull;
    Rectangle viewport, scissor;
    DepthRange range;
};

struct State {
    GXPixelState pixels;
    // The reference stays on the 0 to 255 scale; `takeAlphaValues` divides the stored alpha by
    // 255, so 0x7F reaches the shader as about 0.498.
    u8 alphaReference = 0, storedAlpha = 0x7F;
    Rectangle viewport, scissor;
    DepthRange viewportRange;
    f32 depthScale = 1, depthOffset = 0;
    GXMatrix34 position = IdentityMatrix34, normal = IdentityMatrix34;
    u32 matrixSlot = 0;

    // What OpenGL was last told, in the card's pixels for the rectangles. Code that changes these
    // OpenGL settings elsewhere must put them back, as `WholeTarget` does, or later comparisons
    // will skip calls that are needed.
    RasterState sent;
    struct Frame {
        GLuint name = 0, colors = 0, depths = 0;
    } frame, merged; // `merged` has one sample for each pixel; only used when the frame has several
    FrameSize size;
};
State state;

GraphicsCounts totals;

// While this is null, `reportOnce` passes its text to `reportProblem`.
void (*reportHook)(const char* text) = nullptr;
// The places that were reported last. So a fault in a list that is drawn in every frame is reported once, not in every
// frame.
std::array<const void*, 64> reported;
u32 reportedCount = 0;

// The factor's numeric value is the index, so both tables must keep the order of GXBlendFactor.
GLenum blendFactor(GXBlendFactor factor) {
    // With two alphas, the shader's output 0 may contain the constant one. The real one is in output 1 (SRC1).
    constexpr GLenum one[] = {GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_DST_ALPHA},
                     two[] = {GL_ZERO, GL_ONE, GL_SRC1_ALPHA, GL_ONE_MINUS_SRC1_ALPHA, GL_DST_ALPHA};
    return (hasTwoAlphas() ? two : one)[u8(factor)];
}

void sendBlending(const RasterState::Blending& blending) {
    // With blending off, the shader's output 0 is stored as it is. This is how a constant alpha
    // reaches the frame even without a second output.
    if (blending.mode == GXBlendMode::None) {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    // Subtract ignores the caller's factors and computes frame minus source: 0.8 in the frame and
    // 0.3 from the shader leave 0.5.
    const bool subtract = blending.mode == GXBlendMode::Subtract;
    const GLenum equation = subtract ? GL_FUNC_REVERSE_SUBTRACT : GL_FUNC_ADD;
    const GLenum source = subtract ? GL_ONE : blendFactor(blending.source);
    const GLenum destination = subtract ? GL_ONE : blendFactor(blending.destination);
    if (blending.constantAlpha) {
        glBlendEquationSeparate(equation, GL_FUNC_ADD);
        // With two alphas, output 0 carries the constant, and the factors one and zero store it
        // unblended. Otherwise its alpha is the real one, needed for blending the colour, so zero
        // and one keep the alpha that is already in the frame.
        const bool stores = hasTwoAlphas();
        glBlendFuncSeparate(source, destination, stores ? GL_ONE : GL_ZERO, stores ? GL_ZERO : GL_ONE);
    } else {
        glBlendEquation(equation);
        glBlendFunc(source, destination);
    }
}

void sendCulling(GXCullMode cull) {
    if (cull == GXCullMode::None) {
        glDisable(GL_CULL_FACE);
        return;
    }
    glEnable(GL_CULL_FACE);
    glCullFace(cull == GXCullMode::Back ? GL_BACK : GL_FRONT);
}

// Compares each group of settings with `sent` and calls OpenGL only for those that differ.
// `needsSending` also records the new value, which is why the viewport and scissor calls can read
// their numbers from `sent`.
void sendRasterState() {
    const GXPixelState& pixels = state.pixels;
    RasterState& sent = state.sent;
    if (needsSending(sent.depth, {pixels.depthTest, pixels.depthWrite})) {
        glDepthFunc(pixels.depthTest == GXCompare::LessEqual ? GL_LEQUAL : GL_ALWAYS);
        glDepthMask(pixels.depthWrite);
    }
    if (needsSending(sent.masks, {pixels.colorWrite, pixels.alphaWrite})) {
        glColorMask(pixels.colorWrite, pixels.colorWrite, pixels.colorWrite, pixels.alphaWrite);
    }
    const RasterState::Blending blending = {pixels.blend, pixels.source, pixels.destination, pixels.constantAlpha};
    if (needsSending(sent.blending, blending)) sendBlending(blending);
    if (needsSending(sent.cull, pixels.cull)) sendCulling(pixels.cull);
    // The comparison uses converted rectangles, so a new frame size causes a resend even when the
    // caller's viewport stays the same.
    if (needsSending(sent.viewport, toCard(state.viewport))) {
        glViewport(sent.viewport.x, sent.viewport.y, sent.viewport.width, sent.viewport.height);
    }
    if (needsSending(sent.scissor, toCard(state.scissor))) {
        glScissor(sent.scissor.x, sent.scissor.y, sent.scissor.width, sent.scissor.height);
    }
    // Scale and offset are applied here rather than in the setters, so it doesn't matter which
    // setter is called first. For example, near 0 and far 1 with scale 0.5 and offset 0.25 give
    // 0.25 to 0.75.
    const DepthRange range = {state.viewportRange.near * state.depthScale + state.depthOffset,
                              state.viewportRange.far * state.depthScale + state.depthOffset};
    if (needsSending(sent.range, range)) glDepthRange(range.near, range.far);
}

// Sends everything once, so that the record of what was sent is right from the start.
void sendFirstState() {
    // This stays on for good, because OpenGL writes no depths while the test is disabled. Drawing
    // without a comparison uses GL_ALWAYS instead.
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_SCISSOR_TEST);
    // This means clockwise on the screen, since the frame is stored with its top row first.
    glFrontFace(GL_CCW);
    // Rows of pixels are packed without padding. With OpenGL's default of 4, a row of 3 bytes
    // would be taken to occupy 4.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);

    const GXPixelState& pixels = state.pixels;
    // Each record gets at least one member that differs from the wanted value, so that every
    // comparison in `sendRasterState` fails and everything is sent.
    state.sent = {{pixels.depthTest, !pixels.depthWrite},
                  {!pixels.colorWrite, pixels.alphaWrite},
                  {pixels.blend, pixels.source, pixels.destination, !pixels.constantAlpha},
                  pixels.cull == GXCullMode::None ? GXCullMode::Back : GXCullMode::None,
                  {-1, -1, 0, 0},
                  {-1, -1, 0, 0},
                  {-1, -1}};
    sendRasterState();
}

// Fills rows 0 to 2 of the transform group with the position matrix and rows 3 to 5 with the
// normal matrix. Matrices loaded while the identity slot is selected are kept in `state` and take
// effect once another slot is selected. All other slots share the one loaded pair.
void takeMatrices() {
    const bool identity = state.matrixSlot == IdentitySlot;
    setValues(ValueGroup::Transform, 0, identity ? IdentityMatrix34.rows : state.position.rows, 3);
    setValues(ValueGroup::Transform, 3, identity ? IdentityMatrix34.rows : state.normal.rows, 3);
}

// The shader rounds its alpha to 0 to 255 before comparing, so the reference is passed unscaled.
// With reference 128, an alpha of 0.5 rounds to 128 and the pixel is discarded, since only greater
// values pass.
void takeAlphaValues() {
    const f32 values[1][4] = {{f32(state.alphaReference), f32(state.storedAlpha) / 255, 0, 0}};
    setValues(ValueGroup::Alpha, 0, values, 1);
}

// Attaches to whichever framebuffer is bound, so `openFrame` must bind its own first. The plane
// has no storage until `allocateFrame` runs.
void attachPlane(GLuint& plane, GLenum attachment) {
    glGenRenderbuffers(1, &plane);
    glBindRenderbuffer(GL_RENDERBUFFER, plane);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, plane);
}

void openFrame(State::Frame& frame) {
    glGenFramebuffers(1, &frame.name);
    glBindFramebuffer(GL_FRAMEBUFFER, frame.name);
    attachPlane(frame.colors, GL_COLOR_ATTACHMENT0);
    attachPlane(frame.depths, GL_DEPTH_ATTACHMENT);
}

// Gives the existing planes new storage, so their attachments stay valid after a resize, but the
// old picture is lost. Both planes need the same number of samples for the framebuffer to be
// complete; 0 asks for ordinary storage.
void allocateFrame(const State::Frame& frame, s32 samples) {
    const auto allocate = [samples](GLuint plane, GLenum format) {
        glBindRenderbuffer(GL_RENDERBUFFER, plane);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, state.size.width,
                                         state.size.height);
    };
    allocate(frame.colors, GL_RGBA8);
    allocate(frame.depths, GL_DEPTH_COMPONENT24);
}

void allocateFrames() {
    allocateFrame(state.frame, state.size.samples);
    if (state.size.samples > 1) allocateFrame(state.merged, 1);
    // Lines grow with the frame: at three times FrameHeight they are 3 pixels wide.
    glLineWidth(f32(state.size.height) / FrameHeight);
}

} // namespace

GraphicsCounts& counts() { return totals; }
const GraphicsCounts& graphicsCounts() { return totals; }
// Callers may change the record through this reference; the change reaches OpenGL at the next
// `applyState`.
GXPixelState& pixelState() { return state.pixels; }

void openGraphics() {
    // `openFrame` leaves its framebuffer bound, so the frame that is drawn into must be opened
    // last.
    openFrame(state.merged);
    openFrame(state.frame);
    allocateFrames();
    sendFirstState();
    // The shader values start as zeros, so the initial matrices and alphas must be handed over
    // before anything is drawn.
    takeMatrices();
    takeAlphaValues();
    openTextures();
    openLists();
    clearFrame();
}

// The version is asked for once, at the first call, which therefore needs a current OpenGL
// context.
bool hasTwoAlphas() {
    static const bool has = epoxy_gl_version() >= 33;
    return has;
}

const FrameSize& frameSize() { return state.size; }

void resizeFrame(const FrameSize& size) {
    if (size == state.size) return;
    // The size must be stored first, because `allocateFrames` reads it from `state`.
    state.size = size;
    allocateFrames();
}

// Rounds the edges, not the width and height, so that neighbouring rectangles still meet. At a
// scale of 1.5, columns 0 to 1 become 0 to 2 and columns 1 to 2 become 2 to 3, with no gap or
// overlap.
Rectangle toCard(const Rectangle& rectangle) {
    const auto column = [](s32 x) { return s32(std::lround(f32(x) * f32(state.size.width) / FrameWidth)); };
    const auto row = [](s32 y) { return s32(std::lround(f32(y) * f32(state.size.height) / FrameHeight)); };
    const s32 left = column(rectangle.x), top = row(rectangle.y);
    return {left, top, column(rectangle.x + rectangle.width) - left, row(rectangle.y + rectangle.height) - top};
}

// Binds a framebuffer with one sample per pixel for reading; `part` is in the card's pixels. With
// several samples, `part` is first merged by a blit, which obeys the scissor test and leaves
// `merged` bound for drawing until the frame is bound again.
void readFrom(const Rectangle& part, GLbitfield planes) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, state.frame.name);
    if (state.size.samples == 1) return;
    const s32 right = part.x + part.width, bottom = part.y + part.height;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, state.merged.name);
    glBlitFramebuffer(part.x, part.y, right, bottom, part.x, part.y, right, bottom, planes, GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, state.merged.name);
}

// Clears obey the scissor test and the write masks, and blits obey the scissor test, so these are
// opened up for the object's lifetime.
WholeTarget::WholeTarget() {
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(true);
    glColorMask(true, true, true, true);
}

WholeTarget::~WholeTarget() {
    glBindFramebuffer(GL_FRAMEBUFFER, state.frame.name);
    glEnable(GL_SCISSOR_TEST);
    // The constructor left `sent` alone, so it still holds the masks to restore, and afterwards it
    // matches OpenGL again.
    const RasterState& sent = state.sent;
    glDepthMask(sent.depth.write);
    glColorMask(sent.masks.color, sent.masks.color, sent.masks.color, sent.masks.alpha);
}

void applyState() {
    sendRasterState();
    // The shader needs the pixel state too, because it performs the alpha test and outputs the
    // constant alpha.
    applyShader(state.pixels);
    applyTextures();
}

void describeState(DrawRecord& record) {
    record.pixels = state.pixels;
    record.alphaReference = state.alphaReference;
    record.storedAlpha = state.storedAlpha;
}

void setGraphicsReport(void (*report)(const char* text)) {
    reportHook = report;
    // Forgetting the known places lets a new receiver hear of faults that were already reported.
    reportedCount = 0;
    reported = {};
}

void reportOnce(const void* data, u32 offset, const char* format, ...) {
    const void* place = static_cast<const u8*>(data) + offset;
    for (const void* known : reported) {
        // A null place is never treated as known, so such reports always go through.
        if (known == place && place) return;
    }
    // The array is used as a ring: the 65th report goes into slot 0 and replaces the oldest, which
    // can then be reported again.
    reported[reportedCount++ % reported.size()] = place;

    char text[256];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (reportHook) {
        reportHook(text);
    } else {
        reportProblem("Graphics: %s\n", text);
    }
}

// ---- Calls

void GXSetZMode(GXCompare test, bool write) {
    state.pixels.depthTest = test;
    state.pixels.depthWrite = write;
}

void GXSetAlphaCompare(GXCompare test, u8 reference) {
    // Only Greater turns the test on; with any other comparison no pixel is discarded.
    state.pixels.alphaTest = test == GXCompare::Greater;
    state.alphaReference = reference;
    takeAlphaValues();
}

void GXSetBlendMode(GXBlendMode mode, GXBlendFactor source, GXBlendFactor destination) {
    state.pixels.blend = mode;
    state.pixels.source = source;
    state.pixels.destination = destination;
}

void GXSetColorUpdate(bool write) { state.pixels.colorWrite = write; }
void GXSetAlphaUpdate(bool write) { state.pixels.alphaWrite = write; }
void GXSetCullMode(GXCullMode cull) { state.pixels.cull = cull; }

// The switch affects both the choice of shader and the blend factors, while the constant is a
// shader value and can change without a new shader.
void GXSetDstAlpha(bool on, u8 constant) {
    state.pixels.constantAlpha = on;
    state.storedAlpha = constant;
    takeAlphaValues();
}

void GXSetViewport(s32 x, s32 y, s32 width, s32 height, f32 near, f32 far) {
    state.viewport = {x, y, width, height};
    state.viewportRange = {near, far};
}

void GXSetScissor(u32 x, u32 y, u32 width, u32 height) { state.scissor = {s32(x), s32(y), s32(width), s32(height)}; }

void GXSetZScaleOffset(f32 scale, f32 offset) {
    state.depthScale = scale;
    state.depthOffset = offset;
}

void loadPositionMatrix(const GXMatrix34& matrix) {
    state.position = matrix;
    takeMatrices();
}

void loadNormalMatrix(const GXMatrix34& matrix) {
    state.normal = matrix;
    takeMatrices();
}

void selectMatrix(u32 slot) {
    state.matrixSlot = slot;
    takeMatrices();
}

// Two rows are enough, since the vertex shader computes just two coordinates.
// `setTextureCoordinates` decides whether the matrix is used.
void loadTextureMatrix(const GXMatrix34& matrix) { setValues(ValueGroup::TextureMatrix, 0, matrix.rows, 2); }
