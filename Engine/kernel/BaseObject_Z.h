/// The base class of everything that has a name and a handle: resources, manipulators, agents.
/// The class manager creates the objects. Only the garbage collection deletes them, when nothing has marked them.
#pragma once

#include "Handle_Z.h"
#include "Memory_Z.h"

class ABC_Agent;
class DataReader_Z;

/// The parameter of a message that needs none.
constexpr f32 NoParam = -1612.0f;

class BaseObject_Z : public HeapObject_Z {
public:
    /// Called as soon as the object has its handle and name.
    virtual void Init() {}
    virtual ~BaseObject_Z() { handle = BaseObject_ZHdl(); }

    // How a new resource is loaded:
    // - LoadLinks runs, then Load.
    // - When all resources of the archive are there, EndLoad runs for each of them, then AfterEndLoad for each, then
    //   LoadDone.
    // For some resources, Load waits until their data is needed. Then Load, EndLoadLinks and AfterEndLoad run. This can
    // happen many times, so Load must replace what was there.
    virtual void Load(DataReader_Z& in) {}
    /// Turns the names of other resources into handles and pointers. Before this, links can't be followed.
    virtual void EndLoad() {}
    /// Called when every resource of the archive has run EndLoad, and after each EndLoadLinks.
    virtual void AfterEndLoad() {}
    virtual void LoadDone() {}
    /// Reads the object's own name. Subclasses read more, such as the names of what they refer to.
    virtual void LoadLinks(DataReader_Z& in);
    /// Does the work of EndLoad for data that is loaded when it is needed.
    virtual void EndLoadLinks() {}
    /// Frees what Load has read, for example when it hasn't been used for some frames. In that case, the next use loads
    /// it again from auxiliary RAM.
    virtual void Clean() {}
    /// Marks this object and everything that it keeps alive. False when the object was marked already; an override then
    /// returns at once.
    virtual bool MarkHandles();

    void SetHandle(s32 index, u8 key) { handle = BaseObject_ZHdl(index, key); }
    const BaseObject_ZHdl& GetHandle() const { return handle; }
    const Name_Z& GetName() const { return name; }
    /// `rename`: also changes the name in the handle table.
    void SetName(const Name_Z& newName, bool rename);
    /// The name as text, for messages (see NameText). The fourth call after this one may overwrite the text.
    const char* GetDebugName() const;
    /// The id of the object's name in the handle table, written as a number.
    const char* GetDebugRscName() const;

    /// Sends a message to an agent, with this object as the sender. The agent handles it at its next update. Does
    /// nothing when `target` is null.
    void Send(s32 message, ABC_Agent* target, f32 param = NoParam) const;
    /// Delivers a message after a delay in seconds, without a sender.
    void SendTimed(s32 message, ABC_Agent* target, f32 delay, f32 param = NoParam) const;

private:
    Name_Z name;
    BaseObject_ZHdl handle;
};
