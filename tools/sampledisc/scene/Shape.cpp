/*
 * Builds up one mesh from calls that each add a shape, then writes it to the disc with its header.
 * Flat and curved faces go through AddSheet, which makes the visible strips; AddFace adds two
 * solid triangles on top of that, while AddPiece and AddStar write their strips themselves.
 * Everything is linked by index: a vertex and its texture coordinate share one, and so do a
 * picture, its display list and its material. New code must therefore append to these lists
 * together. AddTo changes nothing in the shape, so it comes last but can be repeated for other
 * groups.
 */
#include "Shape.h"
#include "Exact_Z.h"
#include "ObjectHeader.h"

/// Large faces are divided into parts of about this size, in units, because lamps light only the corners.
constexpr f32 LargestQuad = 0.5f;
/// Texture coordinates go from -32 to this.
constexpr f32 LastCoordinate = 32;

u32 Shape::UsePicture(const Picture& picture) {
    // Pictures are told apart by address, not by content. The shape keeps only the pointer, so a
    // picture must live until AddTo has run.
    const auto known = std::ranges::find(pictures, &picture);
    if (known != pictures.end()) return u32(known - pictures.begin());
    pictures.push_back(&picture);
    drawing.lists.push_back({DisplayListWriter(), u32(pictures.size() - 1)});
    return drawing.lists.back().material;
}

void Shape::Enclose(const Vec3f& centre, const Vec3f& halfExtents) {
    // An empty vertex list marks the start of the bounds, so callers that add a vertex must call
    // this before they push it.
    if (mesh.vertices.empty()) min = max = centre;
    min = Min(min, centre - halfExtents), max = Max(max, centre + halfExtents);
}

u16 Shape::AddSheet(s32 nbAcross, s32 nbDown, const Vec2f& size, const Picture& picture, const Sheet& sheet) {
    // A picture that covers 0 in a direction is stretched over the whole length once.
    const auto repeat = [](f32 length, f32 covers) { return covers > 0 ? length / covers : 1; };
    Vec2f repeats = {repeat(size.x, picture.covers.x), repeat(size.y, picture.covers.y)};
    // The range from -32 to 32 has room for fewer than 64 repeats here. Beyond that the picture is
    // remembered for GetTooSmall and shown once instead.
    if (Max(repeats.x, repeats.y) >= 2 * LastCoordinate) tooSmall = &picture, repeats = VEC2F_ONE;
    // Long runs start below zero to fit the range: 40 repeats go from -20 to 20, and 63 from -32
    // to 31. Rounding to a whole number keeps the picture's edge on the face's edge.
    const auto findFirst = [](f32 count) { return count < LastCoordinate ? 0 : -std::ceil(count / 2); };
    const Vec2f firstCoordinate = {findFirst(repeats.x), findFirst(repeats.y)};
    const u32 material = UsePicture(picture);
    const u16 first = u16(mesh.vertices.size());

    std::vector<DisplayListWriter::Vertex> corners;
    for (s32 y = 0; y <= nbDown; ++y)
        for (s32 x = 0; x <= nbAcross; ++x) {
            const f32 u = f32(x) / f32(nbAcross), v = f32(y) / f32(nbDown);
            auto [place, out] = sheet(u, v);
            // Sheets may give normals of any length; AddFace passes a plain cross product.
            out.Normalize();
            // Only the latest normal is compared, which is enough for a flat face to store a
            // single one for all its points.
            if (drawing.normals.empty() || drawing.normals.back() != out) drawing.normals.push_back(out);
            const u16 vertex = u16(mesh.vertices.size());
            corners.push_back({vertex, u16(drawing.normals.size() - 1), vertex});
            Enclose(place, VEC3F_NULL);
            mesh.vertices.push_back(place);
            drawing.coordinates.push_back(firstCoordinate + Vec2f(u * repeats.x, v * repeats.y));
        }
    // Each column becomes one strip from top to bottom. With 2 across and 1 down, the vertices are
    // 0 1 2 and 3 4 5, and the strips 0 1 3 4 and 1 2 4 5.
    for (s32 x = 0; x < nbAcross; ++x) {
        std::vector<DisplayListWriter::Vertex> strip;
        for (s32 y = 0; y <= nbDown; ++y)
            for (s32 column : {x, x + 1}) strip.push_back(corners[size_t(y * (nbAcross + 1) + column)]);
        drawing.lists[material].commands.Strip(strip);
    }
    return first;
}

void Shape::AddFace(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture, f32 leftHeight,
                    f32 rightHeight) {
    const Vec2f size = {right.GetNorm(), down.GetNorm()};
    // Rounds to the nearest number of parts, but at least one: a length of 1.2 gives 2 parts of
    // 0.6, and 0.2 gives 1.
    const s32 nbAcross = Max(s32(size.x / LargestQuad + 0.5f), 1), nbDown = Max(s32(size.y / LargestQuad + 0.5f), 1);
    const u16 a = AddSheet(nbAcross, nbDown, size, picture, [&](f32 u, f32 v) {
        const f32 height = leftHeight + (rightHeight - leftHeight) * u;
        // The bottom edge stays at `down` and only the top sinks. At height 0 the top and bottom
        // points of that edge coincide.
        return std::pair(topLeft + right * u + down * (1 - height + height * v), down ^ right);
    });
    // The four outer corners of the sheet. With 2 parts across and 1 down, starting at vertex 0,
    // they are 0, 2, 3 and 5. Two solid triangles are enough however finely the visible face is
    // divided.
    const u16 b = u16(a + nbAcross), c = u16(a + nbDown * (nbAcross + 1)), d = u16(c + nbAcross);
    const u16 material = u16(UsePicture(picture));
    // At height 0, a and c are the same place, so this triangle would have no area. The same goes
    // for b and d below.
    if (leftHeight > 0) mesh.triangles.push_back({a, c, b, material});
    if (rightHeight > 0) mesh.triangles.push_back({b, c, d, material});

    Face& face = faces.emplace_back(Face{{}, &picture});
    // A side of height 0 adds no upper corner, so the outline of a ramp's side has three corners
    // instead of four.
    if (leftHeight > 0) face.corners.push_back(topLeft + down * (1 - leftHeight));
    if (rightHeight > 0) face.corners.push_back(topLeft + right + down * (1 - rightHeight));
    face.corners.insert(face.corners.end(), {topLeft + right + down, topLeft + down});
}

void Shape::AddPiece(const std::vector<Corner>& corners, const Vec3f& normal, const Picture& picture) {
    const u32 material = UsePicture(picture);
    // The normal is stored as given, without the normalizing that AddSheet does.
    drawing.normals.push_back(normal);
    const u16 first = u16(mesh.vertices.size()), facing = u16(drawing.normals.size() - 1);
    for (const Corner& corner : corners) {
        Enclose(corner.place, VEC3F_NULL);
        mesh.vertices.push_back(corner.place);
        drawing.coordinates.push_back(corner.coordinate);
    }
    // The strip zigzags between the two sides of the outline.
    std::vector<DisplayListWriter::Vertex> strip;
    for (size_t i = 0; i < corners.size(); ++i) {
        // Odd steps count up from corner 1 and even steps count down from the end, so five corners
        // come out as 0 1 4 2 3. The remainder turns the first step's 5 into 0.
        const u16 vertex = u16(first + (i % 2 ? (i + 1) / 2 : (corners.size() - i / 2) % corners.size()));
        strip.push_back({vertex, facing, vertex});
    }
    drawing.lists[material].commands.Strip(strip);
}

void Shape::AddPanel(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture) {
    AddFace(topLeft, right, down, picture, 1, 1);
}

void Shape::AddBox(const Vec3f& size, const Faces& faces) {
    const struct {
        Vec3f out, down;
        const Picture* picture;
    } Sides[] = {
        {VEC3F_BACK, VEC3F_DOWN, faces.front}, {VEC3F_FRONT, VEC3F_DOWN, faces.sides},
        {VEC3F_LEFT, VEC3F_DOWN, faces.sides}, {VEC3F_RIGHT, VEC3F_DOWN, faces.sides},
        {VEC3F_UP, VEC3F_BACK, faces.top},     {VEC3F_DOWN, VEC3F_FRONT, faces.sides},
    };
    const auto scaled = [&](const Vec3f& v) { return Vec3f(v.x * size.x, v.y * size.y, v.z * size.z); };
    for (const auto& side : Sides) {
        // Taking `right` as out ^ down makes AddFace's down ^ right point along `out` again, so
        // each side faces outwards.
        const Vec3f down = scaled(side.down), right = scaled(side.out ^ side.down);
        // Half of `out` leads from the middle of the box to the middle of the side, and half of
        // `right` and `down` back to its top left corner.
        AddPanel((scaled(side.out) - right - down) * 0.5f, right, down, *side.picture);
    }
}

void Shape::AddRamp(const Vec3f& size, const Faces& faces) {
    // `low` is the corner with the smallest coordinates, which centres the ramp on the origin. The
    // other three are its full edges.
    const Vec3f x = VEC3F_RIGHT * size.x, y = VEC3F_UP * size.y, z = VEC3F_FRONT * size.z, low = size * -0.5f;
    // The slope hangs from the high edge at +Z down to the low edge at -Z, where the ramp has no
    // height and needs no wall.
    AddPanel(low + x + y + z, -x, -y - z, *faces.top);
    AddPanel(low + y + z, x, -y, *faces.front);
    AddPanel(low + x, -x, z, *faces.sides);
    // The two sides are seen from opposite directions, so the low end is on the left of this one
    // and on the right of the next.
    AddFace(low + y, z, -y, *faces.sides, 0, 1);
    AddFace(low + x + y + z, -z, -y, *faces.sides, 1, 0);
}

void Shape::AddStar(const Vec3f& size, const Faces& faces) {
    constexpr s32 NbCorners = 10;
    constexpr f32 Waist = 0.5f; // distance of the star's inner corners from its middle; its points are at 1
    const auto addSide = [&](f32 z, const Picture& picture) {
        const auto corner = [&](s32 i) {
            const f32 out = i % 2 ? Waist : 1, angle = FullTurn * f32(i) / NbCorners;
            // Multiplying by z mirrors the second side, so that both run the same way round when
            // seen from outside. For a size of 1, points are 0.5 from the middle and inner corners
            // 0.25.
            return Vec3f(z * ExactSin(angle) * out * size.x, ExactCos(angle) * out * size.y, 0) * 0.5f;
        };
        const u16 material = u16(UsePicture(picture));
        for (s32 i = 0; i < NbCorners; ++i) {
            // The rim lies at depth 0 and only the middle is raised. After the last corner,
            // corner(10) comes round to the first point again.
            const Vec3f places[] = {{0, 0, z * size.z / 2}, corner(i), corner(i + 1)};
            Vec3f out = (places[2] - places[0]) ^ (places[1] - places[0]);
            out.Normalize();
            drawing.normals.push_back(out);
            std::vector<DisplayListWriter::Vertex> face;
            // Triangles share no vertices, since each facet has its own normal.
            for (const Vec3f& place : places) {
                const u16 vertex = u16(mesh.vertices.size());
                face.push_back({vertex, u16(drawing.normals.size() - 1), vertex});
                Enclose(place, VEC3F_NULL);
                mesh.vertices.push_back(place);
                // z cancels the mirroring in `corner`, so the picture is the right way round on
                // both sides.
                drawing.coordinates.push_back({0.5f + z * place.x / size.x, 0.5f - place.y / size.y});
            }
            drawing.lists[material].commands.Strip(face);
            // Solid triangles list their corners in the opposite order to the visible strip, as in
            // AddFace.
            mesh.triangles.push_back({face[0].position, face[2].position, face[1].position, material});
        }
    };
    addSide(-1, *faces.front);
    addSide(1, *faces.sides);
    if (faces.top == faces.sides) return;

    constexpr f32 Reach = 1.9f; // the size of the light around it, as a multiple of the star's size
    // The glow is two upright sheets that cross in the middle, both as wide as the star. They are
    // not solid, but they do enlarge the bounds.
    for (const Vec3f& across : {VEC3F_RIGHT * size.x, VEC3F_FRONT * size.x})
        AddSheet(1, 1, VEC2F_ONE, *faces.top, [&](f32 u, f32 v) {
            return std::pair((across * (u - 0.5f) + VEC3F_UP * (size.y * (0.5f - v))) * Reach, VEC3F_UP);
        });
}

void Shape::AddSolid(const MeshWriter::Box& box) {
    mesh.boxes.push_back(box);
    Enclose(box.centre, box.halfExtents);
}

constexpr s32 NbSectors = 16;

/// The horizontal direction away from an upright axis, turned from +Z towards +X. `turns`: 1 is a full turn.
static Vec3f GetOutward(f32 turns) { return {ExactSin(FullTurn * turns), 0, ExactCos(FullTurn * turns)}; }

void Shape::AddSolid(const MeshWriter::Cylinder& cylinder, const Picture* picture) {
    // The picture is laid out as if the wall were unrolled, so its width is the circumference.
    const f32 radius = cylinder.radius, round = FullTurn * radius;
    const Vec3f up = VEC3F_UP * cylinder.height;
    mesh.cylinders.push_back(cylinder);
    Enclose(cylinder.base + up * 0.5f, {radius, cylinder.height / 2, radius});
    if (!picture) return;
    AddSheet(NbSectors, 1, {round, cylinder.height}, *picture, [&](f32 u, f32 v) {
        return std::pair(cylinder.base + GetOutward(u) * radius + up * (1 - v), GetOutward(u));
    });
    // The top cap runs from the middle to the rim, and its whole first row lies in the middle. The
    // bottom cap runs from rim to middle, which turns it to face downwards.
    AddSheet(NbSectors, 1, {round, radius}, *picture,
             [&](f32 u, f32 v) { return std::pair(cylinder.base + up + GetOutward(u) * (radius * v), VEC3F_UP); });
    AddSheet(NbSectors, 1, {round, radius}, *picture,
             [&](f32 u, f32 v) { return std::pair(cylinder.base + GetOutward(u) * (radius * (1 - v)), VEC3F_DOWN); });
}

void Shape::AddSolid(const MeshWriter::Sphere& sphere, const Picture* picture) {
    mesh.spheres.push_back(sphere);
    Enclose(sphere.centre, VEC3F_ONE * sphere.radius);
    if (!picture) return;
    // u goes round the sphere and v from the top pole to the bottom one, so the sheet is twice as
    // wide as it is high.
    AddSheet(NbSectors, NbSectors / 2, Vec2f(2, 1) * (HalfTurn * sphere.radius), *picture, [&](f32 u, f32 v) {
        const Vec3f out = GetOutward(u) * ExactSin(HalfTurn * v) + VEC3F_UP * ExactCos(HalfTurn * v);
        return std::pair(sphere.centre + out * sphere.radius, out);
    });
}

// The radius is half the diagonal of the bounding box, so the sphere holds the whole box: half
// extents of 0.2 each give about 0.35.
Sphere_Z Shape::GetSphere() const { return {GetCentre(), GetHalfExtents().GetNorm()}; }

void Shape::AddTo(DiscContents& disc, const std::string& archive, const std::string& group,
                  const std::string& name) const {
    MeshWriter record = mesh;
    // Materials are added to a copy, in the order of `pictures`, because triangles and display
    // lists refer to them by that index. This has to happen before the header takes the list as
    // its needs.
    for (const Picture* picture : pictures) record.materials.push_back(picture->GetMaterial(group));
    const ObjectHeader header{.name = name,
                              .needs = record.materials,
                              .defaultData = group + ">MESH_DATA",
                              .type = MESH_Z,
                              .flags = ObjectFlag::Mesh | SceneryFlags,
                              .centre = GetCentre(),
                              .halfExtents = GetHalfExtents()};
    disc.Add(archive, "Mesh_Z", group + ">" + name + "_OBJECT", header, ByteWriter(record).Append(drawing));
}
