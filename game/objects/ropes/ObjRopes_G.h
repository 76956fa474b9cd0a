/// One rope, beam or pole: a line of vertices along the spline of a node, in that node's space. A place on it is a
/// ratio of its length, from 0 to 1. Each segment of the spline sags by itself.
///
/// Sources: ObjRopes_G.cpp (building, places, sag), ObjRopes_Read.cpp, ObjRopes_Draw.cpp.
#pragma once

#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "Sound_G.h"
#include "Sphere_Z.h"

class MaterialAnim_Z;
class Node_Z;
class Spline_Z;
struct DrawInfo_Z;
class WordList_G;

enum class ROPE_TYPE : s32 { None = -1, Balance, Climb, Pole };

struct ObjRopesVertex_G {
    void SetTangent(const Vec3f& direction);

    f32 ratio;
    Vec3f position, rest, sagged;
    Vec3f tangent;
    Vec3f flatTangent; ///< horizontal, unless the rope is vertical there
};

struct ObjRopesSegment_G {
    s32 first, last; ///< indices of vertices; the last is also the first of the next segment
    f32 curveLength = 0, chordLength = 0;
    f32 sag = 0; ///< 0: its rest shape, 1: its sagged shape
    f32 target = 0, speed = 0, acceleration = 0;
    bool loaded = false; ///< the hero's weight is on it in this frame
};

/// A place on a rope.
struct ColRopeInfo_G {
    Vec3f position = VEC3F_NULL;
    Vec3f direction = VEC3F_FRONT; ///< towards the rope's end
    s32 vertex = 0;                ///< the last vertex before the place
    f32 ratio = 0;
    Vec3f localPosition = VEC3F_NULL; ///< in the node's space; only GetRopePos sets it
};

class ObjRopes_G {
public:
    static void TellWords(WordList_G& words);

    using Relocatable_Z = void;
    using Ratios = DynArray_Z<f32, 4>;

    /// Reads the rope from the node's text. `signs` gets the positions of the signs that the text asks for, as
    /// fractions of the rope's length. False for a node that isn't a rope, for a rope without a length, which is also
    /// logged, and when the heap is full.
    bool Read(Node_Z& ropeNode, Ratios& signs);

    /// Whether the hero can walk on it without having to keep his balance.
    bool IsBeam() const { return !canFall; }
    /// Finds the place at `ratio`. `margin` keeps the place away from the ends of the rope: the ratios 0 and 1 are then
    /// half of `margin` from the ends. A closed rope, and one with DONTUSEMARGIN in its text, ignores `margin`. If the
    /// ratio isn't from 0 to 1, or the rope's node is gone, answers false and leaves `info` as it is.
    bool GetRopePos(f32 ratio, ColRopeInfo_G& info, f32 margin) const;
    /// Finds the place on the rope that is nearest to `pos`. False when there is none, because `pos` isn't beside any
    /// part of the rope, or because of these limits:
    /// - `eye`: if the rope has TESTCOLLISIONS in its text, only places that can be seen from this point count.
    /// - `bound`: the square of a distance; only places nearer to `pos` than that count. 0 or less for no limit.
    bool GetNearestRopeInfos(const Vec3f& pos, ColRopeInfo_G& info, const Vec3f* eye = nullptr, f32 bound = -1) const;

    /// Makes it sag under somebody who is at `place` in this frame; `weight` is usually 1.
    void PressDown(const ColRopeInfo_G& place, f32 weight);
    void LetGo();
    /// One step of its springs.
    void Swing(f32 dt);
    void Draw(const DrawInfo_Z& info) const;

    Handle_Z<Node_Z> node;
    ROPE_TYPE kind = ROPE_TYPE::None;
    bool hidden = false; ///< its node is hidden or gone
    bool closed = false;
    f32 length = 0;
    Sphere_Z sphere = {VEC3F_NULL, 0};

    // For the hero who is on it
    bool canFall = true;
    bool useMargin = true;
    bool noCollide = false; ///< he walks through whatever is in his way
    bool testCollisions = false;
    bool blockAtStart = false, blockAtEnd = false;
    s32 sound = Sound::StepRope;

    // Its look
    Handle_Z<MaterialAnim_Z> material; ///< without one it isn't drawn
    Color color = COLOR_GREY;
    f32 radius = 0.025f;
    bool fadeAlpha = false; ///< makes it transparent when it gets thin in the distance

    // Its sag
    f32 rigidity = 1; ///< 0: it sags fully under the hero; 1 or more: it doesn't sag
    f32 stretch = 1;  ///< multiplies how deep it sags
    f32 spring = 10, friction = 1;

private:
    /// False when the heap has no room for two vertices.
    bool InitRope(const Spline_Z& spline);
    void AddVertex(const Spline_Z& spline, f32 ratio);
    void InitAllSegments();
    void ShapeSag(const ObjRopesSegment_G& segment, f32 apex);
    f32 PartOf(const ObjRopesSegment_G& segment, f32 ratio) const;
    /// The place between vertex k and the next one, in the node's space. `part` is 0 at k and 1 at the next.
    ColRopeInfo_G Between(s32 k, f32 part) const;

    DynArray_Z<ObjRopesSegment_G, 4> segments;
    DynArray_Z<ObjRopesVertex_G, 8> vertices;
};

/// Whether scenery or a solid thing stands between two points of the node's world.
bool IsSightBlocked(const Node_Z& node, const Vec3f& eye, const Vec3f& point);
