// Contacts and links change the speeds of bodies by impulses, one after the other. Each impulse disturbs the others, so
// this is repeated.

#include "PhysicObj_G.h"

namespace {

/// A direction at the point where a body touches, or is tied to, another body or the scenery. GetSpeed tells how fast
/// the two move apart along this direction, and AddSpeed changes that. If the direction isn't a unit vector, these
/// speeds are multiplied by its length. Once one of the two has moved, make a new Axis.
class Axis {
public:
    Axis() = default;
    Axis(PhysicObj_G& a, PhysicObj_G* b, const Vec3f& point, const Vec3f& direction)
        : a(&a), b(b), direction(direction), leverA((point - a.State.Pos) ^ direction), turnA(a.InvInertiaW * leverA) {
        f32 give = a.InvMass * direction.GetNorm2() + leverA * turnA;
        if (b) {
            leverB = (point - b->State.Pos) ^ direction;
            turnB = b->InvInertiaW * leverB;
            give += b->InvMass * direction.GetNorm2() + leverB * turnB;
        }
        inertia = give > 0 ? 1 / give : 0;
    }

    f32 GetSpeed() const {
        const f32 own = direction * a->State.Speed + a->State.RotSpeed * leverA;
        return b ? own - direction * b->State.Speed - b->State.RotSpeed * leverB : own;
    }
    void AddSpeed(f32 change) const {
        const f32 impulse = change * inertia;
        a->State.Speed += direction * (impulse * a->InvMass);
        a->State.RotSpeed += turnA * impulse;
        if (!b) return;
        b->State.Speed -= direction * (impulse * b->InvMass);
        b->State.RotSpeed -= turnB * impulse;
    }

private:
    PhysicObj_G *a, *b;
    Vec3f direction, leverA, turnA, leverB, turnB;
    f32 inertia; ///< the impulse that changes the speed by 1
};

// ApplyFriction and ApplyPressure answer by how much they have changed the speed.

f32 ApplyFriction(const Contact_G& contact, const Axis& normal) {
    const f32 limit = contact.Coefs.friction * -normal.GetSpeed();
    if (contact.Coefs.friction <= 0 || limit <= 0) return 0;
    Vec3f relative = contact.Body->GetLocalSpeed3(contact.Point) + contact.SurfaceSpeed;
    if (contact.Other) relative -= contact.Other->GetLocalSpeed3(contact.Point);
    const Vec3f sliding = relative - contact.Normal * (relative * contact.Normal);
    if (sliding.GetNorm2() <= 1e-6f) return 0;

    // Don't normalize `sliding` for the axis: the processor can then compute the axis and the square root at the same
    // time.
    const Axis tangent(*contact.Body, contact.Other, contact.Point, sliding);
    const f32 length = sliding.GetNorm();
    const f32 change = Clamp(-tangent.GetSpeed(), -limit * length, limit * length);
    tangent.AddSpeed(change);
    return Abs(change) / length;
}

void NoteImpact(const Contact_G& contact, f32 approach) {
    PhysicObj_G *body = contact.Body, *other = contact.Other;
    if (other && (body->NoImpactRecord || other->NoImpactRecord)) return;
    body->ImpactStrength = Max(body->ImpactStrength, approach);
    if (other) other->ImpactStrength = Max(other->ImpactStrength, approach);
}

f32 ApplyPressure(const Contact_G& contact, const Axis& normal) {
    constexpr f32 AllowedDepth = 0.001f;
    /// The most speed that a contact takes from two things that move apart, so that they come to rest.
    constexpr f32 Clinging = 0.02f;
    const f32 parting = normal.GetSpeed();
    NoteImpact(contact, -parting - contact.SurfaceSpeed * contact.Normal);
    const f32 change = (contact.Coefs.absorption - 2) * parting + Max(contact.Depth - AllowedDepth, 0.0f);
    if (change <= -Clinging) return 0;
    normal.AddSpeed(change);
    return Abs(change);
}

} // namespace

void PhysicObj_G::ComputeImpacts() {
    constexpr s32 MaxPasses = 20;
    constexpr f32 Settled = 0.01f;
    struct {
        const Contact_G* contact;
        Axis normal;
    } pressing[MaxContacts];
    size_t count = 0;
    for (const Contact_G& contact : GetContacts()) {
        if (!(contact.Depth > 0) || contact.Coefs.absorption < 0) continue;
        Rolling = true;
        pressing[count++] = {&contact, Axis(*contact.Body, contact.Other, contact.Point, contact.Normal)};
    }

    for (s32 pass = 0; pass < MaxPasses; ++pass) {
        f32 largest = 0;
        for (const auto& [contact, normal] : std::span(pressing, count)) {
            largest = Max(largest, ApplyFriction(*contact, normal));
            largest = Max(largest, ApplyPressure(*contact, normal));
        }
        if (largest < Settled) break;
    }
}

void PhysicObj_G::ComputeLinkImpacts() {
    constexpr f32 Stiffness = 50; ///< how fast a link pulls its two points together, for each unit between them
    constexpr Vec3f Directions[] = {VEC3F_UP, VEC3F_LEFT, VEC3F_FRONT};
    for (const PointLink_G& tie : Links) {
        PhysicObj_G* other = tie.LinkedBody.Get();
        if (!tie.LinkedBody.IsNull() && (!other || other->GroupIndex != GroupIndex)) continue;
        const Vec3f own = State.Pos + State.Rot * tie.AnchorA;
        const Vec3f gap = own - (other ? other->State.Pos + other->State.Rot * tie.AnchorB : tie.AnchorB);

        // Compute the changes of speed along all three axes before applying any of them: each change also affects the
        // other two speeds.
        Axis axes[3];
        f32 changes[3];
        for (s32 i = 0; i < 3; ++i) {
            axes[i] = Axis(*this, other, own - gap * 0.5f, Directions[i]);
            changes[i] = -(axes[i].GetSpeed() + Stiffness * (gap * Directions[i]));
        }
        for (s32 i = 0; i < 3; ++i) axes[i].AddSpeed(changes[i]);
    }
}
