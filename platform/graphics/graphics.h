/// The graphics processor: all calls with which the renderer draws.
///
/// Rules for all calls
/// - The frame has 640 x 480 pixels, row 0 on top: 8 bits each of red, green, blue and alpha, and a depth of 24 bits.
///   On the graphics card it may have more pixels, as many as the window shows (video_output.h). Callers always give
///   positions and sizes for 640 x 480. Only what is read or copied from the frame has the graphics card's pixels.
/// - State calls only fill a record, which takes almost no time. A draw sends what has changed since the last draw.
/// - When a draw returns, it has read all the memory it needs. There is nothing to flush or to wait for, and lists and
///   arrays may be freed or changed at once, unless their vertices are kept (KeptVertices).
/// - A triangle's front is the side from which its corners run clockwise on the screen.
/// - Clip depth runs from -w (near) to 0 (far).
/// - Bad data is never read out of bounds. It is left out or drawn as a pink checkerboard, and reported once.
///
/// Display lists
/// A list is a series of commands. Each consists of one byte (GXPrimitive plus the number of a vertex format), a 16-bit
/// count and the vertices. A vertex has position, normal, colour, texture 0 and texture 1 in this order, but only those
/// that describeVertex names. Each is an index into a bound array or the value itself. Everything in a list is
/// big-endian; bound arrays are in the machine's own byte order. Zeros between the commands do nothing.
///
/// Only the main thread may call these functions, after VIInit or openVideo.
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

/// Sets the depth test, which is Always or LessEqual. With `write`, the depth is written where the test passes.
void GXSetZMode(GXCompare test, bool write);
/// With Greater, drops each pixel whose alpha isn't greater than the reference. With Always, drops none.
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
/// Every depth becomes depth * scale + offset: (1, 0) changes nothing, (0, 1) puts everything at the farthest depth.
void GXSetZScaleOffset(f32 scale, f32 offset);

inline constexpr u32 IdentitySlot = 60; ///< this matrix slot always holds the identity
void loadPositionMatrix(const GXMatrix34& matrix);
void loadNormalMatrix(const GXMatrix34& matrix);
/// With IdentitySlot, positions and normals are used as they are. With any other number, the loaded matrices transform
/// them.
void selectMatrix(u32 slot);
/// Sets the matrix for texture coordinate 0. Its first two rows transform the coordinate as (s, t, 1, 1).
void loadTextureMatrix(const GXMatrix34& matrix);

// ---- Vertices

enum class GXAttributeType : u8 { F32, S16, S8 };
struct GXAttributeFormat {
    GXAttributeType type = GXAttributeType::F32;
    u8 fractionBits = 0;
    bool operator==(const GXAttributeFormat&) const = default;
};
/// How positions (three components) and texture coordinates (two) are stored. Normals and colours are stored in the
/// same way in every format: a normal as three signed bytes, a colour as the bytes R, G, B, A. A normal's length
/// doesn't matter.
struct GXVertexFormat {
    GXAttributeFormat position = {}, texture0 = {}, texture1 = {};
    bool operator==(const GXVertexFormat&) const = default;
};
inline constexpr u32 VertexFormatCount = 8;
void defineVertexFormat(u32 number, const GXVertexFormat& format);

enum class GXSource : u8 { Absent, Direct, Index8, Index16 };
/// Which attributes a vertex has, and whether they are values or indices. An absent colour counts as white, an absent
/// normal or coordinate as 0.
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
/// Sets the array to which the indices of this attribute refer: `count` elements, `stride` bytes from one to the next.
void bindArray(GXAttribute attribute, const void* data, u32 stride, u32 count);

enum class GXPrimitive : u8 { Quads = 0x80, Triangles = 0x90, TriangleStrip = 0x98, TriangleFan = 0xA0, Lines = 0xA8 };

inline constexpr u32 CommandHeadSize = 3; ///< the command byte and the count
inline constexpr u32 ListAlignment = 32;

/// The converted vertices of a display list, kept for its next draws. Keep it with a list that is drawn often. Release
/// it when the list or one of its arrays is freed or gets new content. It notices by itself when other arrays are bound
/// or the vertex description changes.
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

/// Draws a display list with the current state.
void callList(std::span<const u8> commands, KeptVertices* kept = nullptr);
/// Draws a display list whose positions and normals change between the calls, in the bound arrays. Everything else is
/// kept: how its vertices are connected, their colours and their texture coordinates.
void callBentList(std::span<const u8> commands, KeptVertices& kept);

/// From now on, `begin` to `end` write their primitives into the block instead of drawing them.
void beginList(std::span<u8> block);
/// Ends the recording. Answers the length used, with zeros up to the next multiple of 32; 0 when the block was too
/// small.
u32 endList();

/// One primitive, vertex by vertex: for each vertex the attributes of its description, in order. `end` draws the
/// primitive, or ends its command in the list that is being recorded.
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
/// Makes a cone of light with a bright middle, which fades out towards its edge, `cone` degrees from the axis.
void setSpotShape(GXLightObj& light, f32 cone);
/// Makes the light weaker with the square of the distance: full at the light, `brightness` (0 to 1) at the reference
/// distance.
void setDistanceShape(GXLightObj& light, f32 referenceDistance, f32 brightness);
inline constexpr u32 LightSlotCount = 4;
void loadLight(const GXLightObj& light, u32 slot);

/// Mixes in the fog colour, from none at the distance `start` to all at `end`. The distance is the length of (x, z) in
/// camera space; y doesn't count.
void setFog(f32 start, f32 end, const GXColor& color);
void setFogOff();

enum class GXOperand : u8 {
    Zero,
    One,
    Previous,    ///< the result of the previous stage
    VertexColor, ///< channel 0
    LitColor,    ///< channel 1
    Register0,
    Register1,
    Register2,
    Texture0, ///< texture unit 0, with the first set of texture coordinates
    Texture1, ///< texture unit 1, with the second set of texture coordinates
};
enum class GXStageOp : u8 { Add, Subtract, Multiply };
/// Computes `a op b`, doubled if `twice` is set. The result is limited to the range from 0 to 1.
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
inline constexpr u32 StageCount = 8; ///< the most that can be set
void setStages(std::span<const GXStage> stages);
/// A single stage for movies: texture units 0 to 2 hold luminance, blue and red difference of a picture in video range;
/// the result is its colour times twice the vertex colour, but never brighter than the picture.
void setMovieStage();

/// Says how many coordinates the stages read, and whether the first one goes through the texture matrix.
void setTextureCoordinates(u32 count, bool throughMatrix);
void GXSetTevColor(u32 number, const GXColor& color);

// ---- Textures

enum class GXTexFmt : u8 { I8, RGB565, RGB5A3, RGBA8, C4, C8, CMPR };
enum class GXTlutFmt : u8 { RGB565, RGB5A3 };
enum class GXTexWrapMode : u8 { Clamp, Repeat };
/// Mipmapped: linear, with smaller copies of the texture for what is far away, which would flicker otherwise. Only for
/// minFilter. What is drawn without perspective uses the full texture.
enum class GXTexFilter : u8 { Nearest, Linear, Mipmapped };
enum class GXTexMapID : u8 { Map0, Map1, Map2 };

/// A palette: 16-bit big-endian entries, which belong to the caller.
struct GXTlutObj {
    std::span<const u8> entries = {};
    GXTlutFmt format = GXTlutFmt::RGB565;
};

/// Describes a texture and remembers its place on the graphics card. It is a plain value: copies refer to the same
/// texture, and releaseTexture frees it for all of them.
struct GXTexObj {
    std::span<const u8> texels = {}; ///< belong to the caller
    u16 width = 0, height = 0;
    GXTexFmt format = GXTexFmt::RGBA8;
    GXTexWrapMode wrapS = GXTexWrapMode::Clamp, wrapT = GXTexWrapMode::Clamp;
    GXTexFilter minFilter = GXTexFilter::Linear, magFilter = GXTexFilter::Linear;
    bool letters = false;              ///< shows letters, which get finer texels in a frame of more than 640 x 480
    u32 resident = 0;                  ///< the driver's name for the texture; 0: not loaded yet
    const void* usedPalette = nullptr; ///< the palette it was decoded with
    bool refined = false;              ///< whether it has the finer texels
};

/// Describes a texture. What the object had on the graphics card is freed.
/// The texels are tiles in the console's order, big-endian. They are decoded when the texture is first loaded. The
/// formats C4 and C8 use the palette that is loaded at that time. They are decoded again when the texture is loaded
/// with another palette.
void GXInitTexObj(GXTexObj& texture, std::span<const u8> texels, u16 width, u16 height, GXTexFmt format,
                  GXTexWrapMode wrapS, GXTexWrapMode wrapT);
void GXInitTexObjLOD(GXTexObj& texture, GXTexFilter minFilter, GXTexFilter magFilter);
void GXInitTlutObj(GXTlutObj& palette, std::span<const u8> entries, GXTlutFmt format);
void GXLoadTlut(const GXTlutObj& palette);
/// Binds the texture for the following draws. A texture without content shows the pink checkerboard.
void GXLoadTexObj(GXTexObj& texture, GXTexMapID map);
/// Frees the texture on the graphics card; the next load decodes the texels again. Call it before an object is dropped
/// and after its texels have changed.
void releaseTexture(GXTexObj& texture);

/// The bytes of a picture that is stored in whole tiles.
u64 GXGetTexBufferSize(u32 width, u32 height, GXTexFmt format);
/// Decodes tiles into a picture; false, and nothing written, when the size doesn't fit the bytes.
bool decodeTexels(const GXTexObj& texture, const GXTlutObj& palette, Picture& picture);

/// Copies a plane of a movie picture (one byte for each pixel, rows from the top) into the texture. If the size hasn't
/// changed, no new texture is made.
void updatePlane(GXTexObj& texture, const u8* pixels, u32 width, u32 height, u32 bytesPerRow);

// ---- The finished frame

/// Sets what GXCopyDisp clears the frame to; `depth` is from 0 to 0xFFFFFF.
void GXSetCopyClear(const GXColor& color, u32 depth);
/// Stores the finished frame, then clears it if `clear` is set. `buffer` is only a key: VISetNextFrameBuffer uses the
/// same address to choose this frame for the television (video_output.h). Tells the clock that the frame has ended.
void GXCopyDisp(const void* buffer, bool clear);
/// Copies a rectangle of the frame, with its alpha, into the texture; half size averages 2 x 2 pixels. The texture is
/// clamped. It is filtered when it is drawn smaller, but not when it is drawn larger.
void copyToTexture(GXTexObj& texture, u32 x, u32 y, u32 width, u32 height, bool halfSize);
/// How many pixels a list would change now: those that pass the depth test. Nothing is written. The call waits for the
/// graphics card, so use it rarely.
u32 countVisiblePixels(std::span<const u8> commands);

// ---- What happened: for tests, benchmarks and logs

/// Sets a function that gets a line of text about bad data. Each bad place is reported only once, unless there are very
/// many of them. Without the function, the line goes to the debug text.
void setGraphicsReport(void (*report)(const char* text));

/// Totals since the start.
struct GraphicsCounts {
    u64 drawCalls, triangles;
    u64 stateChanges;      ///< state records that differed from those of the previous draw and were sent
    u64 programChanges;    ///< shaders switched
    u64 textureChanges;    ///< textures bound
    u64 convertedVertices; ///< vertices converted from display lists
    u64 builtPrograms;     ///< shaders compiled
};
const GraphicsCounts& graphicsCounts();

struct GXPixelState {
    GXCompare depthTest = GXCompare::LessEqual;
    bool depthWrite = true, colorWrite = true, alphaWrite = true;
    GXCullMode cull = GXCullMode::Back;
    GXBlendMode blend = GXBlendMode::None;
    GXBlendFactor source = GXBlendFactor::One, destination = GXBlendFactor::Zero;
    bool constantAlpha = false; ///< stores DrawRecord::storedAlpha in place of the pixel's own alpha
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

/// These read the frame that is being drawn, in its size on the graphics card, with rows from the top. Depth is 0 near
/// and 1 far.
Picture readFrame();
std::vector<f32> readFrameDepth();
