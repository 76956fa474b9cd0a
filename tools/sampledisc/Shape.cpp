/*
 * Cuts flat rectangles into a grid of small quads for drawing, and covers the same rectangle with
 * two large triangles for collisions. AddBox hands its six faces to AddPanel, which asks
 * UsePicture for the material index that strips and triangles share. Panels also widen the bounds,
 * which give the sphere and the object's header their sizes, so AddTo must come after the last
 * panel.
 */
#include "Shape.h"
#include "ObjectHeader.h"

/// Lamps light corners only, so large faces have corners in between. Units.
constexpr f32 LargestQuad = 0.5f;

u32 Shape::UsePicture(const Picture& picture) {
    // Pictures are compared by address and kept as pointers, so they must outlive the shape. One
    // index serves `pictures`, `drawing.lists` and the materials in AddTo, so their order must
    // stay the same.
    const auto known = std::ranges::find(pictures, &picture);
    if (known != pictures.end()) return u32(known - pictures.begin());
    pictures.push_back(&picture);
    drawing.lists.push_back({DisplayListWriter(), u32(pictures.size() - 1)});
    return drawing.lists.back().material;
}

void Shape::AddPanel(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture) {
    const f32 width = right.GetNorm(), height = down.GetNorm();
    // Rounds to the nearest count: a width of 1.2 gives 1.2 / 0.5 + 0.5 = 2.9, so 2 quads of 0.6.
    // The counts are divisors below, so they must not be 0.
    const s32 nbAcross = Max(s32(width / LargestQuad + 0.5f), 1), nbDown = Max(s32(height / LargestQuad + 0.5f), 1);
    const auto repeat = [](f32 length, f32 covers) { return covers > 0 ? length / covers : 1; };
    const Vec2f repeats = {repeat(width, picture.covers.x), repeat(height, picture.covers.y)};
    const u32 material = UsePicture(picture);
    const u16 first = u16(mesh.vertices.size()), normal = u16(drawing.normals.size());

    Vec3f out = (down ^ right);
    out.Normalize();
    drawing.normals.push_back(out);
    for (s32 y = 0; y <= nbDown; ++y)
        for (s32 x = 0; x <= nbAcross; ++x) {
            const f32 u = f32(x) / f32(nbAcross), v = f32(y) / f32(nbDown);
            const Vec3f place = topLeft + right * u + down * v;
            // The bounds start at the origin, so the first corner must replace them. Otherwise a
            // shape between x = 3 and x = 4 would get a box from 0 to 4.
            if (mesh.vertices.empty()) min = max = place;
            min = {Min(min.x, place.x), Min(min.y, place.y), Min(min.z, place.z)};
            max = {Max(max.x, place.x), Max(max.y, place.y), Max(max.z, place.z)};
            mesh.vertices.push_back(place);
            drawing.coordinates.push_back({u * repeats.x, v * repeats.y});
        }

    const auto at = [&](s32 x, s32 y) { return u16(first + y * (nbAcross + 1) + x); };
    for (s32 x = 0; x < nbAcross; ++x) {
        std::vector<DisplayListWriter::Vertex> strip;
        for (s32 y = 0; y <= nbDown; ++y)
            for (u16 vertex : {at(x, y), at(x + 1, y)}) strip.push_back({vertex, normal, vertex});
        // Places and texture coordinates are added in pairs, so one index serves for both.
        drawing.lists[material].commands.Strip(strip);
    }

    const u16 a = at(0, 0), b = at(nbAcross, 0), c = at(0, nbDown), d = at(nbAcross, nbDown);
    mesh.triangles.push_back({a, c, b, u16(material)});
    mesh.triangles.push_back({b, c, d, u16(material)});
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
        const Vec3f down = scaled(side.down), right = scaled(side.out ^ side.down);
        // Half of `out` leads to the middle of the face; going back by half of `right` and `down`
        // leads to its top left corner.
        AddPanel((scaled(side.out) - right - down) * 0.5f, right, down, *side.picture);
    }
}

Sphere_Z Shape::GetSphere() const { return {GetCentre(), GetHalfExtents().GetNorm()}; }

void Shape::AddTo(DiscContents& disc, const std::string& archive, const std::string& group,
                  const std::string& name) const {
    // The materials go into a copy, so the shape can be added again under another group.
    MeshWriter record = mesh;
    for (const Picture* picture : pictures) record.materials.push_back(picture->GetMaterial(group));
    const ObjectHeader header{.name = name,
                              .needs = record.materials,
                              .defaultData = group + ">MESH_DATA",
                              .type = MESH_Z,
                              .flags = ObjectFlag::Mesh | ObjectFlag::HasBox | ObjectFlag::Draws,
                              .centre = GetCentre(),
                              .halfExtents = GetHalfExtents()};
    disc.Add(archive, "Mesh_Z", group + ">" + name + "_OBJECT", header, ByteWriter(record).Append(drawing));
}
