// Finds what a body touches. Once in a step, each body gets bounds with a margin. In the sub-steps, it is tested only
// against things that overlap these bounds.

#include "PhysicObj_G.h"

// ---- Once in a step

static bool BoxesOverlap(const FastBox_Z& a, const FastBox_Z& b) {
    // Boxes that overlap usually do so deeply. Then testing the sphere inside the first box is enough.
    const Sphere_Z inside(Vec3f(a.Centre), Min(a.HalfExtents.x, Min(a.HalfExtents.y, a.HalfExtents.z)));
    if (FastSphereClipVsBox(inside, b)) return true;
    BoxContacts_Z test;
    test.OnlyTest = true;
    // The sphere checks come first because they are much cheaper than comparing the boxes
    // themselves.
    return FastBoxClipVsBox(a, b) && FastBoxVsFastBox(a, b, test) > 0;
}

// Must run before ChooseCandidates and MayTouch, which read these bounds. BodyBox isn't updated
// for a body without hard boxes, so check HardBoxes before using it.
void PhysicObj_G::UpdateMarginShapes() {
    BoundSphere = GetMarginSphere();
    if (HardBoxes.IsEmpty()) return;
    // The box is symmetric about its centre, so each half extent takes the larger side. Bounds
    // from -1 to 3 with a margin of 0.2 give 3.2.
    BodyBox.Set(State.Rot * VEC3F_RIGHT, State.Rot * VEC3F_UP, State.Rot * VEC3F_FRONT, BoundSphere.Centre,
                Max(-BoundMin, BoundMax) + VEC3F_ONE * Margin);
}

// Replaces the body's candidates with those shapes of the group's scenery that overlap its bounds.
// The pointers lead into `scenery`, so the candidates are valid only until its next Gather.
void PhysicObj_G::ChooseCandidates(const NearScenery& scenery) {
    const bool isRound = HardBoxes.IsEmpty();
    const auto choose = [&](auto& chosen, const auto& all, auto isNear) {
        chosen.Empty();
        // Shapes of creatures count only for a body with ExploTouch; others pass through them.
        for (const auto& candidate : all)
            if ((ExploTouch || !candidate.ofCreature) && isNear(*candidate.shape)) chosen.Add(candidate);
    };
    choose(CandidateBoxes, scenery.boxes, [&](const FastBox_Z& box) {
        // For a body without boxes the sphere is the whole bound, and BodyBox may be out of date.
        return FastSphereClipVsBox(BoundSphere, box) && (isRound || BoxesOverlap(BodyBox, box));
    });
    choose(CandidateSpheres, scenery.spheres,
           [&](const Sphere_Z& sphere) { return SphereVsSphere(BoundSphere, sphere); });
    choose(CandidateTriangles, scenery.triangles, [&](const CollisionFastTriangle_Z& triangle) {
        PENETRATION unused;
        BoxContacts_Z test;
        test.OnlyTest = true;
        return SphereVsFastTriPen(BoundSphere, triangle, unused, true) &&
               (isRound || FastBoxVsTriangle(BodyBox, triangle, test) > 0);
    });
    // Being within the bounds, margin included, is enough here; no contact is needed.
    // ExitIntegrator can turn this into an ExplodeRequest. InitUpdateDT clears the flag, so it
    // must run earlier in the step.
    for (const Candidate<Sphere_Z>& sphere : CandidateSpheres) ExploTouchHit |= sphere.ofCreature;
}

// Compares the bounds of the last UpdateMarginShapes, not the current positions. Both bodies must
// therefore have been updated in this step. The answer is the same whichever body asks.
bool PhysicObj_G::MayTouch(const PhysicObj_G& other) const {
    if (!SphereVsSphere(BoundSphere, other.BoundSphere)) return false;
    if (HardBoxes.IsEmpty()) return other.HardBoxes.IsEmpty() || FastSphereClipVsBox(BoundSphere, other.BodyBox);
    return other.HardBoxes.IsEmpty() ? FastSphereClipVsBox(other.BoundSphere, BodyBox)
                                     : BoxesOverlap(BodyBox, other.BodyBox);
}

// ---- In every sub-step

namespace {

/// Tests the shapes of a body against those of another body or of the scenery, and adds the contacts.
class Meeting {
public:
    explicit Meeting(PhysicObj_G& body) : body(body), coefs(body.ContactCoefs) {}
    // If either body has HadBodyContact or FixedStep set, the pair passes through each other:
    // Commit still notes the touch but adds no contacts.
    Meeting(PhysicObj_G& body, PhysicObj_G& other, bool mirrored)
        : body(body), other(&other), coefs(body.ContactCoefs.With(other.ContactCoefs)), mirrored(mirrored),
          passesThrough(body.HadBodyContact || body.FixedStep || other.HadBodyContact || other.FixedStep) {}

    void WithScenery();
    void WithBody();

private:
    // Each of these adds the contacts between a shape of the body and another shape.
    void Test(const Sphere_Z& own, const Sphere_Z& theirs) {
        if (PENETRATION hit; CompColSphereVSSphere(own, theirs, hit)) Commit(hit);
    }
    void Test(const Sphere_Z& own, const FastBox_Z& theirs) {
        if (PENETRATION hit; DynSphereVsBox(own, theirs, hit)) Commit(hit);
    }
    void Test(const Sphere_Z& own, const CollisionFastTriangle_Z& theirs) {
        if (PENETRATION hit; SphereVsFastTriPen(own, theirs, hit, false)) Commit(hit);
    }
    void Test(const FastBox_Z& own, const Sphere_Z& theirs) {
        // The test's normal points to the sphere, which is the other side's here, so it is turned
        // round to point to the body.
        if (PENETRATION hit; DynSphereVsBox(theirs, own, hit)) Commit({hit.Depth, hit.Point, -hit.Normal});
    }
    void Test(const FastBox_Z& own, const FastBox_Z& theirs) {
        // The sphere around the body's current position has no margin, so it rejects boxes that
        // were candidates only because of the margin.
        if (!FastSphereClipVsBox({body.State.Pos, body.Radius}, theirs) || !FastBoxClipVsBox(theirs, own)) return;
        BoxContacts_Z hits;
        // The body's box is passed second, so the normal already points to the body. The triangle
        // test below takes it first and needs the opposite sign.
        for (s32 i = 0, count = FastBoxVsFastBox(theirs, own, hits); i < count; ++i)
            Commit({hits.Depths[i], hits.Points[i], hits.Normal});
    }
    void Test(const FastBox_Z& own, const CollisionFastTriangle_Z& theirs) {
        if (PENETRATION unused; !SphereVsFastTriPen({body.State.Pos, body.Radius}, theirs, unused, true)) return;
        BoxContacts_Z hits;
        for (s32 i = 0, count = FastBoxVsTriangle(own, theirs, hits); i < count; ++i)
            Commit({hits.Depths[i], hits.Points[i], -hits.Normal});
    }
    template <class Own>
    void Test(const Own& own, const DYN_SPECIALSPH& theirs) {
        if (!theirs.Active) return;
        spinCentre = PivotOf(own, theirs), spin = -theirs.WorldSpin;
        Test(own, theirs.WorldSphere);
        // Without this, the ordinary shapes tested next would get a surface speed, too. Once the
        // spin is null, spinCentre has no effect.
        spin = VEC3F_NULL;
    }
    template <class Own, class Shape>
    void Test(const Own& own, const Candidate<Shape>& theirs) {
        // Remembered for Commit, which stores it as the body's GroundNode. In a meeting of two
        // bodies it stays null.
        ground = theirs.node;
        Test(own, *theirs.shape);
    }
    static Vec3f PivotOf(const Sphere_Z& own, const DYN_SPECIALSPH&) { return own.Centre; }
    static Vec3f PivotOf(const FastBox_Z&, const DYN_SPECIALSPH& theirs) { return theirs.WorldSphere.Centre; }

    /// Tests each of the body's shapes against each shape of `lists`, one list after the other.
    template <class Own, class... Lists>
    void TestAll(const Own& ownShapes, const Lists&... lists) {
        const auto against = [&](const auto& list) {
            for (const auto& own : ownShapes)
                for (const auto& theirs : list) Test(own, theirs);
        };
        (against(lists), ...);
    }

    void Commit(const PENETRATION& hit);

    PhysicObj_G& body;
    PhysicObj_G* other = nullptr;
    const Node_Z* ground = nullptr;
    ContactCoefs_G coefs;
    Vec3f spinCentre = VEC3F_NULL, spin = VEC3F_NULL;
    bool mirrored = false, passesThrough = false;
};

// Answers false when the owner's buffer is full. Shapes that are tested earlier therefore have the
// better chance of a place.
bool AddContact(PhysicObj_G& owner, const Contact_G& contact) {
    if (size_t(owner.ContactCount) >= owner.ContactBuffer.size()) return false;
    owner.ContactBuffer[size_t(owner.ContactCount++)] = contact;
    return true;
}

void Meeting::Commit(const PENETRATION& hit) {
    // Set before the early return, so that bodies that pass through each other are marked as well.
    // While BodyContact keeps being set, ExitIntegrator holds NoContactTimer at 0 and
    // HadBodyContact isn't cleared, so they stay passable until they have been apart for more than
    // a second.
    if (other) body.BodyContact = other->BodyContact = body.Rolling = other->Rolling = true;
    // The surface speed is null without spin. A point 0.5 from the centre, at right angles to a
    // spin of 4, gets a speed of 2.
    Contact_G contact = {hit, &body, other, (hit.Point - spinCentre) ^ spin, coefs};
    if (passesThrough || !AddContact(body, contact)) return;
    if (ground) body.GroundNode = Node_ZHdl(ground->GetHandle());
    if (!mirrored) return;
    // Only the normal is reversed; Body and Other keep their roles. The neighbour's own sums, as
    // in ComputeIntegratorAccel, then use a normal that points to it.
    contact.Normal = -hit.Normal;
    AddContact(*other, contact);
}

void Meeting::WithScenery() {
    for (const DYN_SPECIALSPH& special : body.SpecialSpheres) {
        if (!special.Active) continue;
        coefs = special.Coefs;
        TestAll(std::span(&special.WorldSphere, 1), body.CandidateBoxes, body.CandidateSpheres,
                body.CandidateTriangles);
    }
    // The loop above leaves the coefficients of the last active special sphere behind, and the
    // hard shapes need the body's own.
    coefs = body.ContactCoefs;
    TestAll(body.HardSpheres, body.CandidateBoxes, body.CandidateSpheres, body.CandidateTriangles);
    TestAll(body.HardBoxes, body.CandidateBoxes, body.CandidateTriangles, body.CandidateSpheres);
}

void Meeting::WithBody() {
    TestAll(body.HardSpheres, other->HardSpheres, other->SpecialSpheres, other->HardBoxes);
    TestAll(body.HardBoxes, other->HardSpheres, other->SpecialSpheres, other->HardBoxes);
    // Comes last because it leaves coefs and spin changed. Special spheres of the two bodies
    // aren't tested against each other.
    for (const DYN_SPECIALSPH& special : body.SpecialSpheres) {
        if (!special.Active) continue;
        coefs = special.Coefs.With(other->ContactCoefs);
        spinCentre = special.WorldSphere.Centre, spin = special.WorldSpin;
        TestAll(std::span(&special.WorldSphere, 1), other->HardSpheres, other->HardBoxes);
    }
}

bool IsOneSphere(const BodyShapes& shapes) {
    return shapes.HardSpheres.GetSize() == 1 && shapes.HardBoxes.IsEmpty() && shapes.SpecialSpheres.IsEmpty();
}

} // namespace

// Appends to the contacts already in the buffer and doesn't reset ContactCount. With `mirrored`,
// one call serves both bodies of a pair; if the neighbour tested this body as well, their contacts
// would be doubled.
void PhysicObj_G::FindContacts(bool mirrored) {
    Meeting(*this).WithScenery();
    const bool isBall = IsOneSphere(*this);
    for (PhysicObj_G* other : Neighbours) {
        // For two balls this check would cost about as much as the test that it might save.
        const bool near =
            (isBall && IsOneSphere(*other)) || SphereVsSphere({State.Pos, Radius}, {other->State.Pos, other->Radius});
        if (near && MayTouch(*other)) Meeting(*this, *other, mirrored).WithBody();
    }
}

// Lifts the body out of what it has sunk into by changing its position directly, without giving it
// any speed.
void PhysicObj_G::StabilizeHeight() {
    constexpr f32 MaxLift = 0.05f;
    f32 lift = 0;
    // Takes the largest lift, not the sum: four corners sunk 0.01 into a level floor need 0.01,
    // not 0.04. Starting from 0 means that contacts from above don't push the body down.
    for (const Contact_G& contact : GetContacts()) lift = Max(lift, contact.Depth * contact.Normal.y);
    // A depth of 0.1 with a normal whose y is 0.8 asks for 0.08 but gets 0.05, which limits the
    // visible jump.
    State.Pos.y += Min(lift, MaxLift);
}
