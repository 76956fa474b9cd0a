/// The graphics processor: every call the renderer may draw with.
///
/// What always holds
///  - The frame has 640 x 480 pixels, row 0 on top: 8 bits each of red, green, blue and alpha, and a depth of 24 bits.
///    On the graphics card it may have more, as many as the window shows (video_output.h); only the pictures that are
///    read from it tell.
///  - State calls fill a record and cost next to nothing. A draw sends what differs from the draw before.
///  - When a call returns, it has read all the memory it was given. There is nothing to flush or to wait for, and the
///    memory may be freed or rewritten at once. (So the console's calls that only wait, flush, filter or dither have no
///    counterpart here.)
///  - A triangle's front is the side from which its corners run clockwise on the screen.
///  - Clip depth runs from -w (near) to 0 (far).
///  - Bad data is never read out of bounds. It is left out or drawn as a pink checkerboard, and reported once.
///
/// Display lists
/// A list is a row of commands, each one byte (GXPrimitive plus the number of a vertex format), a 16-bit count and the
/// vertices. A vertex holds position, normal, colour, texture 0 and texture 1 in this order, as far as describeVertex
/// names them, each as an index into a bound array or as the value itself. Everything in a list is big-endian; bound
/// arrays are in the machine's own order. Zeros between the commands do nothing.
///
/// Main thread only, after VIInit or openVideo.
#pragma once

#include "NumberTypes.h"
#include "matrices.h"
#include <span>
#include <vector>

inline namespace television {
struct Picture;
}

inline constexpr u32 FrameWidth = 640;
inline constexpr u32 FrameHeight = 480;

struct GXColor {
    u8 r = 0, g = 0, b = 0, a = 255;
    bool operator==(const GXColor&) const = default;
};

// ---- Pixel state

enum class GXCompare : u8 { Always, LessEqual, Greater };
enum class GXCullMode : u8 { None, Front, Back };
enum class GXBlendMode : u8 { None, Blend, Subtract }; ///< Subtract: destination - source, without factors
enum class GXBlendFactor : u8 { Zero, One, SourceAlpha, InverseSourceAlpha, DestinationAlpha };

/// Always or LessEqual. The depth is written only where the test passes.
void GXSetZMode(GXCompare test, bool write);
/// A pixel is dropped unless its alpha is greater than the reference; with Always none is.
void GXSetAlphaCompare(GXCompare test, u8 reference);
void GXSetBlendMode(GXBlendMode mode, GXBlendFactor source, GXBlendFactor destination);
void GXSetColorUpdate(bool write);
void GXSetAlphaUpdate(bool write);
void GXSetCullMode(GXCullMode cull);
/// On: every pixel written stores the constant as its alpha, while blending still uses the real one. Off: the stored
/// alpha is blended like the colour.
void GXSetDstAlpha(bool on, u8 constant);

// ---- Where and how vertices land on the screen

void GXSetProjection(const GXMatrix44& projection);
void GXSetViewport(s32 x, s32 y, s32 width, s32 height, f32 near, f32 far);
void GXSetScissor(u32 x, u32 y, u32 width, u32 height);
/// Every depth becomes depth * scale + offset: (1, 0) as computed, (0, 1) the farthest everywhere.
void GXSetZScaleOffset(f32 scale, f32 offset);

inline constexpr u32 IdentitySlot = 60; ///< this matrix slot always holds the identity
void loadPositionMatrix(const GXMatrix34& matrix);
void loadNormalMatrix(const GXMatrix34& matrix);
/// IdentitySlot, or any other slot for the matrices loaded last.
void selectMatrix(u32 slot);
/// Turns texture coordinate 0 (s, t, 1, 1) by the first two rows.
void loadTextureMatrix(const GXMatrix34& matrix);

// ---- Vertices

enum class GXAttributeType : u8 { F32, S16, S8 };
struct GXAttributeFormat {
    GXAttributeType type = GXAttributeType::F32;
    u8 fractionBits = 0;
    bool operator==(const GXAttributeFormat&) const = default;
};
/// Positions have three components, texture coordinates two. The others are the same in every format: a normal is three
/// signed bytes of any length, a colour the bytes R, G, B, A.
struct GXVertexFormat {
    GXAttributeFormat position = {}, texture0 = {}, texture1 = {};
    bool operator==(const GXVertexFormat&) const = default;
};
inline constexpr u32 VertexFormatCount = 8;
void defineVertexFormat(u32 number, const GXVertexFormat& format);

enum class GXSource : u8 { Absent, Direct, Index8, Index16 };
/// Absent colours are white, absent normals and coordinates 0.
struct GXVertexDescription {
    GXSource position = GXSource::Absent;
    GXSource normal = GXSource::Absent;
    GXSource color = GXSource::Absent;
    GXSource texture0 = GXSource::Absent;
    GXSource texture1 = GXSource::Absent;
    bool operator==(const GXVertexDescription&) const = default;
};
void describeVertex(const GXVertexDescription& description);

enum class GXAttribute : u8 { Position, Normal, Color, Texture0, Texture1 };
/// The array that indices of this attribute lead into: `count` elements, `stride` bytes from one to the next.
void bindArray(GXAttribute attribute, const void* data, u32 stride, u32 count);

enum class GXPrimitive : u8 { Quads = 0x80, Triangles = 0x90, TriangleStrip = 0x98, TriangleFan = 0xA0, Lines = 0xA8 };

inline constexpr u32 CommandHeadSize = 3; ///< the command byte and the count
inline constexpr u32 ListAlignment = 32;

/// The vertices of one display list, converted once and kept on the graphics card. Keep it beside a list that is drawn
/// again and again, and release it whenever the list or one of its arrays changes in place or is freed; other arrays or
/// another vertex description are noticed by themselves.
class KeptVertices {
public:
    KeptVertices() = default;
    KeptVertices(KeptVertices&& other) noexcept : entry(other.entry) { other.entry = -1; }
    KeptVertices& operator=(KeptVertices&& other) noexcept;
    ~KeptVertices() { Release(); }
    void Release();

private:
    friend void callList(std::span<const u8>, KeptVertices*);
    friend void callBentList(std::span<const u8>, KeptVertices&);
    s32 entry = -1;
};

/// Draws a display list with the state of this moment.
void callList(std::span<const u8> commands, KeptVertices* kept = nullptr);
/// The same for a list that stays while its positions and normals change in place from call to call. How its vertices
/// are joined is kept, and what else they have.
void callBentList(std::span<const u8> commands, KeptVertices& kept);

/// Records what is drawn from now on into the block, instead of drawing it.
void beginList(std::span<u8> block);
/// Ends the recording. The length used, with zeros up to the next multiple of 32; 0 when the block was too small.
u32 endList();

/// One primitive, vertex by vertex: for each vertex the attributes of its description, in order. `end` draws it, or
/// ends its command in the list being recorded.
void begin(GXPrimitive primitive, u32 format, u16 count);
void vertexF32(f32 a, f32 b);
void vertexF32(f32 a, f32 b, f32 c);
void vertexColor(const GXColor& color);
void vertexIndex8(u8 index);
void vertexIndex16(u16 index);
void end();

// ---- Colour: channels, lights, fog, stages

/// Channel 0 carries the colour of the vertex, channel 1 the light that falls on it.
enum class GXChannelID : u8 { Vertex, Lit };

/// The material colour that the light is multiplied with. The vertex channel needs none and ignores it.
void GXSetChanMatColor(GXChannelID channel, const GXColor& color);
void setChannelAmbient(GXChannelID channel, const GXColor& color);
/// The lights that the lit channel adds up: bit n stands for light slot n.
void setChannels(u32 lightMask);

/// A light, in camera space. With c the cosine between its direction and the ray to the vertex, and d the distance, it
/// shines with max(0, a0 + a1 c + a2 c²) / (k0 + k1 d + k2 d²).
struct GXLightObj {
    GXColor color = {};
    GXVec position = {0, 0, 0};
    GXVec direction = {0, 0, -1};
    f32 angle[3] = {1, 0, 0};    ///< a0 to a2
    f32 distance[3] = {1, 0, 0}; ///< k0 to k2
};
/// A cone with a bright middle that fades out towards its edge, `cone` degrees from the axis.
void setSpotShape(GXLightObj& light, f32 cone);
/// Full brightness at the light, `brightness` (0 to 1) at the reference distance, falling with the square.
void setDistanceShape(GXLightObj& light, f32 referenceDistance, f32 brightness);
inline constexpr u32 LightSlotCount = 4;
void loadLight(const GXLightObj& light, u32 slot);

/// Mixes in the fog colour from nothing at `start` to all at `end`, by horizontal distance from the camera: turning the
/// camera doesn't change the fog.
void setFog(f32 start, f32 end, const GXColor& color);
void setFogOff();

enum class GXOperand : u8 {
    Zero,
    One,
    Previous,    ///< result of the stage before
    VertexColor, ///< channel 0
    LitColor,    ///< channel 1
    Register0,
    Register1,
    Register2,
    Texture0, ///< texture unit 0 at coordinate 0
    Texture1, ///< texture unit 1 at coordinate 1
};
enum class GXStageOp : u8 { Add, Subtract, Multiply };
/// a op b, doubled when `twice` is set, then held between 0 and 1.
struct GXFormula {
    GXOperand a = GXOperand::Zero;
    GXStageOp op = GXStageOp::Add;
    GXOperand b = GXOperand::Zero;
    bool twice = false;
    bool operator==(const GXFormula&) const = default;
};
/// One step of a pixel's colour: `color` works on the red, green and blue of its operands, `alpha` on their alpha.
struct GXStage {
    GXFormula color, alpha;
    bool operator==(const GXStage&) const = default;
};
inline constexpr u32 StageCount = 8; ///< at most so many
void setStages(std::span<const GXStage> stages);
/// A single stage for movies: texture units 0 to 2 hold luminance, blue and red difference of a picture in video range;
/// the result is its colour times twice the vertex colour.
void setMovieStage();

/// How many coordinates the stages read, and whether the first one goes through the texture matrix.
void setTextureCoordinates(u32 count, bool throughMatrix);
void GXSetTevColor(u32 number, const GXColor& color);

// ---- Textures

enum class GXTexFmt : u8 { I8, RGB565, RGB5A3, RGBA8, C4, C8, CMPR };
enum class GXTlutFmt : u8 { RGB565, RGB5A3 };
enum class GXTexWrapMode : u8 { Clamp, Repeat };
/// Mipmapped: linear, and what is far away shows smaller copies, or it would flicker. For shrinking only. What is drawn
/// without perspective keeps to the picture itself.
enum class GXTexFilter : u8 { Nearest, Linear, Mipmapped };
enum class GXTexMapID : u8 { Map0, Map1, Map2 };

/// A palette: 16-bit big-endian entries, which stay the caller's.
struct GXTlutObj {
    std::span<const u8> entries = {};
    GXTlutFmt format = GXTlutFmt::RGB565;
};

/// Describes a texture and remembers where it lies on the graphics card. A plain value: copies name the same texture,
/// and releaseTexture ends it for all of them.
struct GXTexObj {
    std::span<const u8> texels = {}; ///< stay the caller's
    u16 width = 0, height = 0;
    GXTexFmt format = GXTexFmt::RGBA8;
    GXTexWrapMode wrapS = GXTexWrapMode::Clamp, wrapT = GXTexWrapMode::Clamp;
    GXTexFilter minFilter = GXTexFilter::Linear, magFilter = GXTexFilter::Linear;
    bool letters = false;              ///< it gets finer texels where the frame has finer pixels than 640 x 480
    u32 resident = 0;                  ///< the driver's name of the texture; 0: not loaded yet
    const void* usedPalette = nullptr; ///< the palette it was decoded with
    bool refined = false;              ///< it has the finer texels
};

/// The texels are tiles in the console's order, big-endian, and are decoded when the texture is loaded first.
/// The formats C4 and C8 use the palette that is loaded at that time. What the object held on the graphics card is
/// freed.
void GXInitTexObj(GXTexObj& texture, std::span<const u8> texels, u16 width, u16 height, GXTexFmt format,
                  GXTexWrapMode wrapS, GXTexWrapMode wrapT);
void GXInitTexObjLOD(GXTexObj& texture, GXTexFilter minFilter, GXTexFilter magFilter);
void GXInitTlutObj(GXTlutObj& palette, std::span<const u8> entries, GXTlutFmt format);
void GXLoadTlut(const GXTlutObj& palette);
/// Binds the texture for the following draws. One without texels shows the pink checkerboard.
void GXLoadTexObj(GXTexObj& texture, GXTexMapID map);
/// Frees what the graphics card holds; the next load decodes the texels again. Must be called before an object is
/// dropped and when its texels have changed.
void releaseTexture(GXTexObj& texture);

/// Bytes of a picture in whole tiles.
u64 GXGetTexBufferSize(u32 width, u32 height, GXTexFmt format);
/// Decodes tiles into a picture; false, and nothing written, when the size doesn't fit the bytes.
bool decodeTexels(const GXTexObj& texture, const GXTlutObj& palette, Picture& picture);

/// Puts a plane of a movie picture (one byte a pixel, rows from the top) into the texture, in place when the size
/// stays.
void updatePlane(GXTexObj& texture, const u8* pixels, u32 width, u32 height, u32 bytesPerRow);

// ---- The finished frame

/// What GXCopyDisp leaves in the frame; depth 0 to 0xFFFFFF.
void GXSetCopyClear(const GXColor& color, u32 depth);
/// Delivers the frame under the address of a frame buffer (see video_output.h), then clears it when asked to. Ends the
/// frame for the clock.
void GXCopyDisp(const void* buffer, bool clear);
/// Copies a rectangle of the frame, with its alpha, into the texture; half size averages 2 x 2 pixels. The texture
/// clamps, shrinks linearly and grows by whole pixels.
void copyToTexture(GXTexObj& texture, u32 x, u32 y, u32 width, u32 height, bool halfSize);
/// How many pixels a list would change now: those that pass the depth test. Nothing is written. The graphics card is
/// waited for, so ask few such questions.
u32 countVisiblePixels(std::span<const u8> commands);

// ---- What happened: for tests, benchmarks and logs

/// Called with a line of text for each piece of bad data, once for every place. Without a hook it is reported
/// as debug text.
void setGraphicsReport(void (*report)(const char* text));

/// Totals since the start.
struct GraphicsCounts {
    u64 drawCalls, triangles;
    u64 stateChanges;      ///< state records that differed from the draw before and were sent
    u64 programChanges;    ///< shaders switched
    u64 textureChanges;    ///< textures bound
    u64 convertedVertices; ///< vertices read out of lists; kept ones count once
    u64 builtPrograms;     ///< shaders compiled
};
const GraphicsCounts& graphicsCounts();

struct GXPixelState {
    GXCompare depthTest = GXCompare::LessEqual;
    bool depthWrite = true, colorWrite = true, alphaWrite = true;
    GXCullMode cull = GXCullMode::Back;
    GXBlendMode blend = GXBlendMode::None;
    GXBlendFactor source = GXBlendFactor::One, destination = GXBlendFactor::Zero;
    bool constantAlpha = false; ///< the value is in DrawRecord
    bool alphaTest = false;
    bool operator==(const GXPixelState&) const = default;
};

/// One draw, as it was sent.
struct DrawRecord {
    GXPixelState pixels;
    u8 alphaReference, storedAlpha;
    u8 stages, textureCoordinates;
    u8 lightMask;
    bool fog;
    u32 vertices;
    const void* texels[2]; ///< of texture units 0 and 1
};
/// Appends every draw to the list until it is called with null.
void recordDraws(std::vector<DrawRecord>* draws);

/// Planes of the frame being drawn, as large as on the graphics card, rows from the top. Depth is 0 near and 1 far.
Picture readFrame();
std::vector<f32> readFrameDepth();
