/// Resources are everything that is loaded from an archive. This file defines them and the links between them.
///
/// In an archive, a link is the name of its target. It is read with the record and resolved in EndLoad, when the whole
/// archive is loaded. So resources can refer to each other in any order. A link whose target isn't loaded stays empty.
///
///     class Sky_Z : public ResourceObject_Z {
///         void Load(DataReader_Z& in) override { stars.Load(in); }
///         void EndLoad() override { ResourceObject_Z::EndLoad(); stars.Update(); }
///         Link_Z<Mesh_Z> stars;
///     };
#pragma once

#include "BaseObject_Z.h"
#include "DataReader_Z.h"
#include "DynArray_Z.h"
#include "LinkKind_Z.h"

/// Whether the object is of one of the kinds in `kind` (LinkKind). False for a stale handle.
bool IsOfKind(const BaseObject_ZHdl& handle, u64 kind);
/// Finds the loaded resource of that name. Null when there is none, or when it isn't of that kind. A `kind` of 0
/// accepts any resource.
BaseObject_ZHdl FindResource(const Name_Z& name, u64 kind = 0);
/// Like FindResource, but answers the object itself, without fetching its data from auxiliary RAM.
BaseObject_Z* FindResourcePtr(const Name_Z& name, u64 kind = 0);
/// Marks the object of a handle and everything that it keeps alive.
void MarkLink(const BaseObject_ZHdl& handle);

template <class T>
constexpr u64 LinkKind() {
    constexpr u64 Kind = LinkTargets_Z::Of<T>();
    static_assert(Kind != 0 || std::is_same_v<T, BaseObject_Z>, "name this class in LinkTargets_Z");
    return Kind;
}

/// A link that may outlive its target.
template <class T>
class Link_Z {
public:
    Link_Z() = default;
    Link_Z(const Handle_Z<T>& target) : handle(target) {}

    void Load(DataReader_Z& in) { name = in.Name(), handle = Handle_Z<T>(); }
    /// Finds the target. The link is empty if no such resource is loaded, or if it isn't of this `kind` (LinkKind).
    void Update(u64 kind = LinkKind<T>()) { handle = Handle_Z<T>(FindResource(name, kind)); }

    T* Get() const { return handle.Get(); }
    const Handle_Z<T>& GetHandle() const { return handle; }
    operator const Handle_Z<T>&() const { return handle; }
    const Name_Z& GetName() const { return name; } ///< the target's name, as Load has read it
    void MarkHandles() const { MarkLink(handle); }

private:
    Name_Z name;
    Handle_Z<T> handle;
};

/// A link as a plain pointer, for those that are followed many times in a frame. The owner must mark the target to keep
/// it alive.
template <class T>
class PtrLink_Z {
public:
    PtrLink_Z() = default;
    PtrLink_Z(T* target) : target(target) {}

    void Load(DataReader_Z& in) { name = in.Name(), target = nullptr; }
    void Update() { target = static_cast<T*>(FindResourcePtr(name, LinkKind<T>())); }

    T* Get() const { return target; }
    operator T*() const { return target; }
    T* operator->() const { return target; }
    const Name_Z& GetName() const { return name; }

private:
    Name_Z name;
    T* target = nullptr;
};

/// Reads a count and that many links.
template <class T, u32 Grow>
void LoadLinks(DynArray_Z<Link_Z<T>, Grow>& links, DataReader_Z& in) {
    links.SetSize(in.Count(4));
    for (Link_Z<T>& link : links) link.Load(in);
}
template <class T, u32 Grow>
void UpdateLinks(DynArray_Z<Link_Z<T>, Grow>& links) {
    for (Link_Z<T>& link : links) link.Update();
}

class ResourceObject_Z : public BaseObject_Z {
public:
    /// Reads the object's own name, then the names of the resources that it needs.
    void LoadLinks(DataReader_Z& in) override;
    /// Resolves the links. Overriding classes call this first.
    void EndLoad() override;
    bool MarkHandles() override;

    /// Finds the resource's first link (in the file's order) to something with this name. Without one, answers false
    /// and leaves `out` as it was.
    bool UpdateLinkFromId(BaseObject_ZHdl& out, const Name_Z& name) const;
    const DynArray_Z<Link_Z<BaseObject_Z>>& GetLinks() const { return links; }

private:
    DynArray_Z<Link_Z<BaseObject_Z>> links; ///< in the reverse of the file's order
};
