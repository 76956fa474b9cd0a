/// How one kind of object passes its vertices to the graphics processor. A deferred draw keeps a stream list beside its
/// display list; to draw at once, call both of the stream list's operations first.
#pragma once

#include "graphics.h"

/// The renderer's vertex formats. Display lists name them by number.
/// (10) and (12) mark 16-bit numbers with that many fraction bits.
namespace VertexFormat {
enum : u32 {
    Patch = 0,       ///< float position, normal, colour, two coordinates (10)
    Mesh = 1,        ///< position (10), normal, two coordinates (10)
    Skin = 2,        ///< position (12), normal, coordinate (10)
    RotShape = 3,    ///< position (10), colour, coordinate (10)
    ColorUV = 4,     ///< float position, colour, float coordinate: vertices built by code
    ColorOnly = 5,   ///< float position, colour
    UVOnly = 6,      ///< the same as ColorUV, in spite of its name; for flares
    PositionOnly = 7 ///< float position
};
}

class StreamList_Z {
public:
    virtual ~StreamList_Z() = default;
    /// Binds the arrays that the vertices' indices refer to.
    virtual void SetStream() {}
    /// Tells which attributes a vertex has, and whether they are values or indices.
    virtual void SetVtxDesc() = 0;
};

/// Vertices that code builds: each carries its own position, colour and texture coordinate.
class DirectStreamList_Z final : public StreamList_Z {
public:
    static constexpr u32 VertexSize = 24; ///< bytes in a display list

    void SetVtxDesc() override {
        describeVertex({.position = GXSource::Direct, .color = GXSource::Direct, .texture0 = GXSource::Direct});
    }
};
inline constinit DirectStreamList_Z DirectStreams;
