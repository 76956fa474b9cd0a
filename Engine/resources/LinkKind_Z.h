/// The classes that links can lead to, one bit for each. A link to a resource of another class stays empty, so that a
/// damaged archive can't pass off a text as a node.
#pragma once

#include "NumberTypes.h"
#include <type_traits>

class AnimFrame_Z;
class Animation_Z;
class Bitmap_Z;
class CameraZone_Z;
class GameObj_Z;
class Graph_Z;
class HFogData_Z;
class LightData_Z;
class LodData_Z;
class MaterialAnim_Z;
class Material_Z;
class MeshData_Z;
class Mesh_Z;
class Node_Z;
class ObjectDatas_Z;
class Object_Z;
class Occluder_Z;
class ParticlesData_Z;
class ResourceObject_Z;
class Skel_Z;
class Sound_Z;
class SplineZone_Z;
class UserDefine_Z;
class Warp_Z;

template <class... Targets>
struct LinkKinds_Z {
    static_assert(sizeof...(Targets) <= 64);
    /// The bit of a target; 0 when it isn't listed.
    template <class T>
    static constexpr u64 Of() {
        u64 bit = 1, found = 0;
        ((found |= std::is_same_v<T, Targets> ? bit : 0, bit <<= 1), ...);
        return found;
    }
    /// The bits of all listed classes that `Class` is or derives from.
    template <class Class>
    static constexpr u64 All() {
        u64 bit = 1, found = 0;
        ((found |= std::is_base_of_v<Targets, Class> ? bit : 0, bit <<= 1), ...);
        return found;
    }
};
/// `Link_Z<T>` and `PtrLink_Z<T>` need T in this list, unless T is BaseObject_Z.
using LinkTargets_Z =
    LinkKinds_Z<AnimFrame_Z, Animation_Z, Bitmap_Z, CameraZone_Z, GameObj_Z, Graph_Z, HFogData_Z, LightData_Z,
                LodData_Z, MaterialAnim_Z, Material_Z, MeshData_Z, Mesh_Z, Node_Z, ObjectDatas_Z, Object_Z, Occluder_Z,
                ParticlesData_Z, ResourceObject_Z, Skel_Z, Sound_Z, SplineZone_Z, UserDefine_Z, Warp_Z>;
