/// Loads individual resources as an archive would, such as the parts of surfaces, shapes, flares and skies.
#pragma once

#include "MaterialWriter.h"
#include "Records.h"
#include "SceneryWriters.h"
#include "SurfaceWriter.h"
#include "World.h"

template <class T>
T& LoadResource(const char* cls, const std::string& name, const ByteWriter& record, const ByteWriter& links) {
    T& object = *Handle_Z<T>(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name.c_str()))).Get();
    DataReader_Z in = ReadFrom(links);
    object.LoadLinks(in);
    LoadRecord(object, record);
    object.EndLoad();
    object.AfterEndLoad();
    return object;
}
template <class T = BaseObject_Z>
T& LoadResource(const char* cls, const std::string& name, const ByteWriter& record) {
    return LoadResource<T>(cls, name, record, LinkBlock(name));
}
template <class T>
T& LoadObject(const char* cls, const ObjectHeader& header, const ByteWriter& record) {
    return LoadResource<T>(cls, header.name, record, header);
}

/// Loads a material animation of that name, and its material.
inline Material_Z& LoadLook(const std::string& name, const MaterialWriter& material = {},
                            MaterialAnimWriter animation = {}) {
    animation.material = name + "_MATERIAL";
    Material_Z& loaded = LoadResource<Material_Z>("Material_Z", animation.material, material);
    LoadResource("MaterialAnim_Z", name, animation);
    return loaded;
}
