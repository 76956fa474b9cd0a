/// Writes the link block of an object. It has the same fields for all kinds of objects.
///
///     ObjectHeader bulb{.name = "BULB", .type = MESH_Z, .halfExtents = {0.1f, 0.2f, 0.1f}};
///     attic.Add("Mesh_Z", "ATTIC>BULB", bulb, mesh);
#pragma once

#include "ArchiveWriter.h"
#include "Flags_Z.h"
#include "Object_Z.h"

/// The flags of a level's scenery. The lights that the game adds for figures (PersoLight_G) don't light it.
inline constexpr u32 SceneryFlags = ObjectFlag::HasBox | ObjectFlag::Draws | ObjectFlag::LightGroups;

struct ObjectHeader {
    std::string name{};               ///< the object's name
    std::vector<std::string> needs{}; ///< resources that the object links to
    std::string defaultData{};        ///< copied for each node that needs its own
    GeometryType_Z type = NO_GEOMETRY;
    u32 flags = ObjectFlag::HasBox | ObjectFlag::Draws;
    /// The box around the object, along the axes. Its sphere goes around the box.
    Vec3f centre = VEC3F_NULL, halfExtents = VEC3F_NULL;
    f32 fadeOut = 0;

    operator ByteWriter() const {
        const f32 radius = halfExtents.GetNorm();
        ByteWriter out = LinkBlock(name, needs);
        out.Link(defaultData).V3(centre).F32(radius);
        out.V3({1, 0, 0}).F32(centre.x).V3({0, 1, 0}).F32(centre.y).V3({0, 0, 1}).F32(centre.z);
        return out.V3(halfExtents).F32(radius).F32(fadeOut).U32(flags).U16(type);
    }
};
