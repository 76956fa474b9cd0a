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
    Vec3f flatTangent; ///< level, unless the rope is upright there
};

struct ObjRopesSegment_G {
    s32 first, last; ///< vertices; the last is the first of the next segment
    f32 curveLength = 0, chordLength = 0;
    f32 sag = 0; ///< 0: its rest shape, 1: its sagged shape
    f32 target = 0, speed = 0, acceleration = 0;
    bool loaded = false; ///< the hero weighs on it in this frame
};

/// A place on a rope.
struct ColRopeInfo_G {
    Vec3f position = VEC3F_NULL;
    Vec3f direction = VEC3F_FRONT; ///< towards the rope's end
    s32 vertex = 0;                ///< the one before it
    f32 ratio = 0;
    Vec3f localPosition = VEC3F_NULL; ///< only from GetRopePos
};

class ObjRopes_G {
public:
    static void TellWords(WordList_G& words);

    using Relocatable_Z = void;
    using Ratios = DynArray_Z<f32, 4>;

    /// From the node's own text; `signs` are the places that it wants marked. False for a node that is no rope, and,
    /// with a line in the log, for one that can't be.
    bool Read(Node_Z& ropeNode, Ratios& signs);
    void InitRope(const Spline_Z& spline);

    /// A rope to walk on that nobody has to balance on.
    bool IsBeam() const { return !canFall; }
    /// Half of `margin` stays free at each end. False, and `info` as it was, beyond the ends or when its node is gone.
    bool GetRopePos(f32 ratio, ColRopeInfo_G& info, f32 margin) const;
    /// The place nearest to `pos`; false when that lies beside no stretch of it. With an `eye`, a rope that tests
    /// collisions offers only what is seen from there. A `bound` above 0 is the squared distance to beat.
    bool GetNearestRopeInfos(const Vec3f& pos, ColRopeInfo_G& info, const Vec3f* eye = nullptr, f32 bound = -1) const;

    /// Somebody stands there in this frame; `weight` is 1 as a rule.
    void PressDown(const ColRopeInfo_G& place, f32 weight);
    void LetGo();
    /// One step of its springs.
    void Swing(f32 dt);
    void Draw(const DrawInfo_Z& info) const;

    Handle_Z<Node_Z> node;
    ROPE_TYPE kind = ROPE_TYPE::None;
    bool hidden = false; ///< with its node
    bool closed = false;
    f32 length = 0;
    Sphere_Z sphere = {VEC3F_NULL, 0};

    // For who is on it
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
    bool fadeAlpha = false; ///< when it gets thin in the distance

    // Its sag
    f32 rigidity = 1; ///< from 1 on there is none
    f32 stretch = 1;  ///< of the depth
    f32 spring = 10, friction = 1;

private:
    void AddVertex(const Spline_Z& spline, f32 ratio);
    void InitAllSegments();
    void ShapeSag(const ObjRopesSegment_G& segment, f32 apex);
    f32 PartOf(const ObjRopesSegment_G& segment, f32 ratio) const;
    /// In the node's space, that part of the way from vertex k to the next.
    ColRopeInfo_G Between(s32 k, f32 part) const;

    DynArray_Z<ObjRopesSegment_G, 4> segments;
    DynArray_Z<ObjRopesVertex_G, 8> vertices;
};

/// Whether scenery or a solid thing stands between two points of the node's world.
bool IsSightBlocked(const Node_Z& node, const Vec3f& eye, const Vec3f& point);
