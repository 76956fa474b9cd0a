/// The root of everything that has a name and a handle: resources, manipulators, agents.
/// An object is created by the class manager and deleted by the collection once nobody marks it; no one else deletes
/// it.
#pragma once

#include "Handle_Z.h"
#include "Memory_Z.h"

class ABC_Agent;
class DataReader_Z;

/// Sent along with a message by who has nothing to say.
constexpr f32 NoParam = -1612.0f;

class BaseObject_Z : public HeapObject_Z {
public:
    /// Runs when the object has its handle and name.
    virtual void Init() {}
    virtual ~BaseObject_Z() { handle = BaseObject_ZHdl(); }

    // The life of a resource: LoadLinks and Load for each, then three passes over all new ones, EndLoad, AfterEndLoad
    // and LoadDone. Late data runs Load, EndLoadLinks and AfterEndLoad, again and again if it lives in auxiliary RAM:
    // Load replaces what was there.
    virtual void Load(DataReader_Z& in) {}
    /// Names become handles and pointers here; links are followed from now on only.
    virtual void EndLoad() {}
    /// Every resource of the archive has resolved its links.
    virtual void AfterEndLoad() {}
    virtual void LoadDone() {}
    /// Reads the object's own name.
    virtual void LoadLinks(DataReader_Z& in);
    virtual void EndLoadLinks() {}
    /// The main-RAM copy of the data is being dropped.
    virtual void Clean() {}
    /// Marks what this object keeps alive. False when it was marked already: then nothing more is to do.
    virtual bool MarkHandles();

    void SetHandle(s32 index, u8 key) { handle = BaseObject_ZHdl(index, key); }
    const BaseObject_ZHdl& GetHandle() const { return handle; }
    const Name_Z& GetName() const { return name; }
    /// `rename` also changes the name under which the handle table knows the object.
    void SetName(const Name_Z& newName, bool rename);
    /// The name as text, for messages (NameText). It lasts until the fourth call after.
    const char* GetDebugName() const;
    /// The id under which the handle table knows the object.
    const char* GetDebugRscName() const;

    /// Delivers a message to an agent at once, with this object as the sender. Null hears nothing.
    void Send(s32 message, ABC_Agent* target, f32 param = NoParam) const;
    /// Delivers it after a delay in seconds, without a sender.
    void SendTimed(s32 message, ABC_Agent* target, f32 delay, f32 param = NoParam) const;

private:
    Name_Z name;
    BaseObject_ZHdl handle;
};
