/*
 * Answers two kinds of queries on a grid of voxels: which patches lie near a sphere, and which lie
 * along a line. Both turn their input into the grid's own space, work out the voxels it touches
 * and hand each to AddHitVoxel, which copies new patches to `found`. The bits in `seen` keep a
 * patch that touches several voxels from being added twice, and EndQuery clears them. Load checks
 * the patch lists once, so that queries can read them without further tests.
 */
#include "SeadIndex_Z.h"
#include "DataReader_Z.h"

/// The record has 208 bytes. Queries don't need the bytes that are skipped.
void SeadIndex_Z::Frame::Load(DataReader_Z& in) {
    in.Skip(48);
    ToLocal = in.M44();
    HalfExtents = in.V3();
    in.Skip(4);
    LastVoxel = in.V3();
    in.Skip(4);
    Origin = in.V3();
    in.Skip(20);
    InverseSize = in.V3();
    in.Skip(8);
    for (s32& count : NbVoxels) {
        count = in.S32();
        if (count < 0 || count > 0x7FFF) in.Fail("a grid of impossible size");
    }
    LastVoxel = {Min(LastVoxel.x, f32(NbVoxels[0])), Min(LastVoxel.y, f32(NbVoxels[1])),
                 Min(LastVoxel.z, f32(NbVoxels[2]))};
}

/// Voxels, items, frame, number of patches.
void SeadIndex_Z::Load(DataReader_Z& in) {
    LoadArray(in, voxels, 4, [](DataReader_Z& from) { return Voxel{from.S16(), from.S16()}; });
    LoadArray(in, items, 2, &DataReader_Z::S16);
    frame.Load(in);
    const u32 nbPatches = in.U32();

    // Three counts of up to 0x7FFF can give a product near 2^45, so the multiplication is done in
    // 64 bits.
    const s64 nbVoxels = s64(frame.NbVoxels[0]) * frame.NbVoxels[1] * frame.NbVoxels[2];
    if (nbVoxels != voxels.GetSize()) in.Fail("a grid of another size than its voxels");
    for (const Voxel& voxel : voxels)
        if (voxel.Count > 0 && (voxel.First < 0 || voxel.First + voxel.Count > items.GetSize()))
            in.Fail("a voxel without its patches");
    for (s16 item : items)
        if (item < 0 || u32(item) >= nbPatches) in.Fail("a voxel with a patch that isn't there");
    // Patches have 16-bit numbers.
    if (nbPatches > 0x8000 || !seen.SetSize(s32(nbPatches)) || !found.SetSize(s32(nbPatches)))
        in.Fail("too many patches");
    if (in.IsFailed()) Flush();
    seen.ClearAllBits();
    nbFound = 0;
}

void SeadIndex_Z::Flush() { *this = {}; }

void SeadIndex_Z::SetZone(const Sphere_Z& sphere) {
    nbFound = 0;
    const Vec3f local = frame.ToLocal.MulWithoutTrans(sphere.Centre - frame.Origin) + frame.HalfExtents;
    const f32 centre[3] = {local.x, local.y, local.z};
    const f32 inverse[3] = {frame.InverseSize.x, frame.InverseSize.y, frame.InverseSize.z};
    s32 low[3], high[3]; // `high` is exclusive
    for (s32 i = 0; i < 3; ++i) {
        low[i] = Max(TruncToS32((centre[i] - sphere.Radius) * inverse[i]), 0);
        // The 1 is added before truncation, which rounds towards zero. A centre of 5, a radius of
        // 1 and an inverse size of 0.5 give low 2 and high 4, so voxels 2 and 3. If the sphere
        // ends at -0.5 voxels, high is 0 and nothing is visited; truncating first would give 1 and
        // visit voxel 0.
        high[i] = Min(TruncToS32(1.0f + (centre[i] + sphere.Radius) * inverse[i]), frame.NbVoxels[i]);
    }
    for (s32 x = low[0]; x < high[0]; ++x)
        for (s32 z = low[2]; z < high[2]; ++z)
            for (s32 y = low[1]; y < high[1]; ++y) AddHitVoxel(frame.GetIndex(x, y, z));
    EndQuery();
}

bool SeadIndex_Z::RayCasted(const Segment_Z& segment, Segment_Z& out) const {
    constexpr f32 Parallel = 1e10f;
    const Vec3f origin = frame.ToLocal.MulWithoutTrans(segment.Origin - frame.Origin);
    const Vec3f direction = frame.ToLocal.MulWithoutTrans(segment.Direction);
    f32 enter = 0.0f, leave = segment.Length;
    const auto clip = [&](f32 from, f32 way, f32 half) {
        // A line parallel to a pair of sides gets a huge factor in place of a division by zero.
        // With a half extent of 4, a start at 1 gives -5e10 and 3e10, which limit nothing. A start
        // at 6 gives two negative numbers, so `leave` falls below `enter`: a miss.
        const f32 inverse = way == 0.0f ? Parallel : 1.0f / way;
        const f32 a = (-half - from) * inverse, b = (half - from) * inverse;
        enter = Max(enter, Min(a, b));
        leave = Min(leave, Max(a, b));
    };
    clip(origin.x, direction.x, frame.HalfExtents.x);
    clip(origin.y, direction.y, frame.HalfExtents.y);
    clip(origin.z, direction.z, frame.HalfExtents.z);
    if (enter > leave) return false;
    out.Origin = origin + direction * enter;
    out.Length = leave - enter;
    out.Direction = direction;
    return true;
}

bool SeadIndex_Z::RayCast(const Segment_Z& segment) {
    nbFound = 0;
    Segment_Z inside;
    if (!RayCasted(segment, inside)) return false;

    const auto split = [](const Vec3f& v, f32(&out)[3]) { out[0] = v.x, out[1] = v.y, out[2] = v.z; };
    f32 start[3], end[3], last[3], inverse[3], direction[3];
    split(inside.Origin + frame.HalfExtents, start);
    split(inside.GetEnd() + frame.HalfExtents, end);
    split(inside.Direction * inside.Length, direction);
    split(frame.LastVoxel, last);
    split(frame.InverseSize, inverse);
    s32 voxel[3], difference[3];
    // After this loop, `start` is the position within the first voxel, `difference` the signed
    // number of voxel boundaries to cross, and `direction` the whole way inside the grid, in
    // voxels.
    for (s32 i = 0; i < 3; ++i) {
        const f32 from = Clamp(start[i] * inverse[i], 0.0f, last[i]);
        voxel[i] = TruncToS32(from);
        difference[i] = TruncToS32(Clamp(end[i] * inverse[i], 0.0f, last[i])) - voxel[i];
        start[i] = from - f32(voxel[i]);
        direction[i] *= inverse[i];
    }
    VoxelTrace(voxel, start, difference, direction);
    EndQuery();
    return true;
}

/// The axis to step along next: the one whose next voxel boundary is nearest. In a tie, the answer is z if the line
/// crosses a boundary along z, and y otherwise.
static s32 GetNextAxis(const s32 (&difference)[3], const f32 (&ways)[3]) {
    const bool x = difference[0] != 0, y = difference[1] != 0, z = difference[2] != 0;
    if (x && (!y || ways[0] < ways[1]) && (!z || ways[0] < ways[2])) return 0;
    if (y && (!x || !z || ways[1] < ways[0]) && (!z || ways[1] < ways[2])) return 1;
    return z ? 2 : y ? 1 : 0;
}

void SeadIndex_Z::VoxelTrace(const s32 (&voxel)[3], f32 (&fraction)[3], const s32 (&difference)[3],
                             const f32 (&direction)[3]) {
    // These must agree with Frame::GetIndex. In a grid of 4 by 3 by 5 voxels (x, y, z), a step
    // along y moves the index by 20, and one along z by 4.
    const s32 strides[3] = {1, frame.NbVoxels[0] * frame.NbVoxels[2], frame.NbVoxels[0]};
    s32 index = frame.GetIndex(voxel[0], voxel[1], voxel[2]);
    AddHitVoxel(index);
    for (s32 left = std::abs(difference[0]) + std::abs(difference[1]) + std::abs(difference[2]); left > 0; --left) {
        f32 ways[3];
        // A way is a share of the whole segment: at 0.25 in a voxel, with direction 3, the next
        // boundary is (1 - 0.25) / 3 = 0.25 away. An axis without a difference may divide by zero
        // here, but GetNextAxis ignores its way.
        for (s32 i = 0; i < 3; ++i) ways[i] = ((difference[i] > 0 ? 1.0f : 0.0f) - fraction[i]) / direction[i];
        const s32 axis = GetNextAxis(difference, ways);
        for (s32 i = 0; i < 3; ++i)
            if (difference[i] != 0) fraction[i] += ways[axis] * direction[i];
        // Puts the position exactly on the side where the line enters the next voxel, so that
        // rounding errors don't add up.
        fraction[axis] = difference[axis] > 0 ? 0.0f : 1.0f;
        index += difference[axis] > 0 ? strides[axis] : -strides[axis];
        AddHitVoxel(index);
    }
}

void SeadIndex_Z::AddHitVoxel(s32 index) {
    if (index < 0 || index >= voxels.GetSize()) return;
    const Voxel& voxel = voxels[index];
    for (s32 i = 0; i < voxel.Count; ++i) {
        const s16 item = items[voxel.First + i];
        if (seen.GetBit(item)) continue;
        seen.SetBit(item);
        // `found` has room for all patches and gets each at most once, so it can't overflow.
        found[nbFound++] = item;
    }
}

void SeadIndex_Z::EndQuery() {
    if (nbFound > 0) seen.ClearAllBits();
}
