/// Names for the masks that the engine often uses. To change one a little:
///     ThingQuery.With(ColKind::Walls).Without(PrimitiveFlag::Liquid)
#pragma once

#include "Collision_Z.h"

/// Scenery that carries or stops bodies: patches and meshes, but no water.
constexpr ColMasks SceneryQuery = {ColKind::Mesh | PrimitiveFlag::Solid, PrimitiveFlag::Liquid};
/// Scenery, for lines that look down for the ground. This excludes walls, but SceneryQuery doesn't include them either:
/// both find the same.
constexpr ColMasks SceneryGroundQuery = SceneryQuery.Without(ColKind::Walls);
/// What something can be put down on: scenery and things.
constexpr ColMasks GroundQuery = SceneryGroundQuery.With(ColKind::Lod);
/// What stops bodies: scenery, walls and things.
constexpr ColMasks BodyQuery = SceneryQuery.With(ColKind::Walls | ColKind::Lod);
/// Like BodyQuery, but also finds water that has PrimitiveFlag::Solid.
constexpr ColMasks SolidQuery = {ColKind::MergeContacts | ColKind::Lod | ColKind::Mesh | ColKind::Walls |
                                     ColKind::Patches | PrimitiveFlag::Solid,
                                 0};
/// The ground that a shadow falls on, and that an object gets its light from. It leaves out spheres, walls and water.
constexpr ColMasks ShadowQuery = {ColKind::MeshCylinders | ColKind::MeshBoxes | ColKind::LodCylinders |
                                      ColKind::LodBoxes | PrimitiveFlag::Solid,
                                  ColKind::Walls | PrimitiveFlag::Liquid};
/// The surface of water.
constexpr ColMasks LiquidQuery = {ColKind::Mesh | PrimitiveFlag::Liquid, 0};
/// The solid shapes of things. Also finds solid patches, because it doesn't exclude ColKind::Patches.
constexpr ColMasks ThingQuery = {ColKind::Lod | PrimitiveFlag::Solid, 0};
/// The shapes by which things are picked up.
constexpr ColMasks CarryQuery = {ColKind::Lod | PrimitiveFlag::Carry, 0};
/// Touching these shapes of a figure pushes its swinging bones.
constexpr ColMasks PushQuery = {ColKind::Lod | PrimitiveFlag::Push, ColKind::Patches};
/// Trigger volumes.
constexpr ColMasks VolumeQuery = {ColKind::VolumeBoxes, 0};
