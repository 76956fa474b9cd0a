/// Knows all classes that can be created by name, creates their objects, and opens archives.
/// Archives, scripts and the game refer to classes by their registered names, so these can't change.
///
///     gData.ClassMgr->RegisterClass("Light_Z", "Object_Z", NewObject_Z<Light_Z>);
///     Handle_Z<Light_Z> sun(gData.ClassMgr->NewObject(Name_Z("Light_Z"), Name_Z("SUN")));
#pragma once

#include "BigFileRsc_Z.h"
#include "HandleManager_Z.h"
#include "LinkKind_Z.h"
#include <span>

class File_Z;

/// Creates the objects of a class (`make`), and knows which links may lead to them (`kinds`). A class that can only be
/// a parent has null instead.
struct Factory_Z {
    using Function = BaseObject_Z* (*)();
    constexpr Factory_Z() = default;
    template <class Make>
    requires std::convertible_to<Make, Function>
    constexpr Factory_Z(Make newMake, u64 newKinds = 0) : make(newMake), kinds(newKinds) {}

    Function make = nullptr;
    u64 kinds = 0;
};
template <class T>
BaseObject_Z* MakeObject_Z() {
    return new T;
}
/// The factory of nearly every class.
template <class T>
inline constexpr Factory_Z NewObject_Z(MakeObject_Z<T>, LinkTargets_Z::All<T>());

/// A row of a class table.
struct ClassEntry_Z {
    const char* name;
    const char* parent;
    Factory_Z factory; ///< null for a base class that is never created
};

class ClassManager_Z : public HandleManager_Z {
public:
    ClassManager_Z();
    ~ClassManager_Z() override;

    /// Only the first registration of a name counts. With a null factory, the class can only be a parent.
    void RegisterClass(const char* name, const char* parent, Factory_Z factory);
    void RegisterClasses(std::span<const ClassEntry_Z> table) {
        for (const ClassEntry_Z& entry : table) RegisterClass(entry.name, entry.parent, entry.factory);
    }
    /// Sets some type flags of a class, and clears others (ClassFlag).
    void RegisterClassType(const char* name, u8 setBits, u8 clearBits);
    /// Whether the class derives from `ancestor`. A class is not its own ancestor.
    bool IsObjectInherit(const Name_Z& cls, const Name_Z& ancestor) const;
    /// The class under which the object was created; no name when the handle is stale.
    Name_Z GetClassName(const BaseObject_ZHdl& handle) const;
    u8 GetClassFlags(s16 classId) const { return classes[classId].flags; }
    /// Which links may lead to objects of the class.
    u64 GetLinkKinds(s16 classId) const { return classId < 0 ? 0 : classes[classId].factory.kinds; }

    /// Creates an object. Null when the class isn't registered or can only be a parent, or when the heap is full.
    /// Without a name, the object gets a generated one.
    BaseObject_ZHdl NewObject(const Name_Z& cls, const Name_Z& name);
    BaseObject_ZHdl NewObject(const Name_Z& cls);
    BaseObject_ZHdl NewObject(const char* cls);
    /// A new resource, entered in the resource index.
    BaseObject_ZHdl NewResource(const Name_Z& cls, const Name_Z& name);

    // Lookups by the object's own name. They search the whole table. Null when nothing matches.
    BaseObject_ZHdl GetObjectByName(const Name_Z& name) const;
    BaseObject_ZHdl GetObjectByName(const Name_Z& cls, const Name_Z& name) const;
    /// Finds an object by its name in the handle table (HandleManager_Z::GetHandleName). Null when there is none.
    BaseObject_ZHdl GetHandleByName(const Name_Z& name) const;
    /// Finds all objects of exactly this class; false when it isn't registered.
    bool GetClassHdls(const Name_Z& cls, DynArray_Z<BaseObject_ZHdl>& out) const;

    /// Registers a class under a second name; false when that name is taken or the source isn't registered.
    bool CloneClasses(const Name_Z& newName, const Name_Z& source);
    /// True when `cls` is a clone. Sets `source` to the class that it was made from; for any other class, to `cls`
    /// itself.
    bool IsCloneClass(const Name_Z& cls, Name_Z& source) const;
    s32 GetCloneClass(const Name_Z& source, DynArray_Z<Name_Z>& out) const;

    /// Opens the file behind a data-base path for reading.
    bool GetFile(const char* path, File_Z& file);

    void Minimize() override;

    /// Finds the resource that was made from this file, by its system or data-base path. Null when it isn't loaded.
    BaseObject_ZHdl GetResourceObject(const char* path) const;
    /// Like GetResourceObject, for callers that expect the resource to be loaded.
    BaseObject_ZHdl AssumeGetResourceObject(const char* path) const { return GetResourceObject(path); }

    // Archives, named without their extension.
    /// Loads an archive while the program continues, using a stream agent of this class. False when there is no agent.
    bool OpenBigFile(const char* name, const Name_Z& agentClass);
    /// Lets the garbage collection delete the resources from OpenBigFile that aren't in use. Until then, it keeps them
    /// all. The file itself is closed as soon as it has been read. False before the first OpenBigFile.
    bool CloseBigFile();
    /// Opens the secondary archive, whose resources are read one by one.
    bool OpenBigFileStream(const char* name);
    /// Creates the resource with its links and data, unless its name is taken.
    void LoadResource(BigFileRsc_Z& resource);
    /// Loads the data of `resource.object`, or keeps it in auxiliary RAM or in the archive until it is used.
    void LoadResourceData(BigFileRsc_Z& resource);
    /// True while a primary archive is being loaded.
    bool IsBigFileOpened() const { return streaming; }
    void SetBigFileOpened(bool on) { streaming = on; }
    bool IsBigFileWrite = false;
    bool IsBigFileRead = false;
    /// The command "SetBFPath" sets these two texts. The prefix comes before the name of every archive; nothing uses
    /// the other one.
    char BigFilePrefix[256] = "";
    char BigFileTarget[256] = "";

private:
    struct Class {
        Name_Z name;
        Name_Z parent;
        Factory_Z factory;
        u8 flags;
        u8 nbCreated; ///< used in generated names; wraps around
        s16 cloneOf;  ///< -1 for an ordinary class
    };
    s16 FindClass(const Name_Z& cls) const;
    bool AddClass(const Class& cls);
    BaseObject_ZHdl Create(s16 classId, const Name_Z& name, u8 flags);
    Name_Z GeneratedName(s16 classId) const;
    /// Finds the first object whose record matches.
    template <class Matches>
    BaseObject_ZHdl FindLive(Matches matches) const;

    DynArray_Z<Class, 16> classes; ///< in the order of registration
    HashTableBase_Z<S32Hash_Z> classIndex;
    bool streaming = false;
};

/// Registers all classes: those of the engine, of the console back end and of the game.
void RegisterClasses();
/// Registers the console back end's classes: those for drawing, sound and movies, under the names of the generic
/// classes.
void RegisterLowLevelClasses();
