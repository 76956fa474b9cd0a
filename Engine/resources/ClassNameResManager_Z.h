/// Tables in which each kind of object finds its resources by keyword: "jump" can be a different animation and a
/// different sound for each kind.
/// A table belongs to a pair of names, usually the object's own name and its name in the handle table. Objects with the
/// same pair share it. The animation manager and the sound manager each keep such tables.
#pragma once

#include "HashTable_Z.h"
#include "HoleArray_Z.h"
#include "ResourceObject_Z.h"

class ClassNameResManager_Z : public HeapObject_Z {
public:
    virtual ~ClassNameResManager_Z() = default;
    virtual void Shut();
    virtual void MarkHandles();
    virtual void Minimize();

    /// Sets `index` to the pair's table; false when there was none. With `create`, `index` is then a new table, but the
    /// answer is still false.
    bool GetClassID(const Name_Z& first, const Name_Z& second, s32& index, bool create);
    /// Adds the keywords of a record to the pair's table. A keyword that is already there keeps its resource.
    void Load(const Name_Z& first, const Name_Z& second, DataReader_Z& in);
    /// Resolves the links to the resources. Call it in the owner's EndLoad.
    void UpdateLinks(const Name_Z& first, const Name_Z& second);
    /// `key`: a number or a name id. Null when the table doesn't have the key, or the resource isn't loaded.
    BaseObject_ZHdl GetObjectInClass(s32 index, u32 key) const;
    /// Call it in the owner's MarkHandles.
    void MarkHandlesFromClass(const Name_Z& first, const Name_Z& second);
    /// Call it in the owner's destructor. The table is then gone for all objects that share it.
    void RemoveClassId(const Name_Z& first, const Name_Z& second);

private:
    struct Word {
        u32 key;
        Link_Z<BaseObject_Z> resource;
        u32 HashBase() const { return key; }
    };
    struct ClassNameRes_Z {
        using Relocatable_Z = void;
        void MarkHandles();

        Name_Z first;
        Name_Z second;
        HashTableBase_Z<Word> words;
    };
    HoleArray_Z<ClassNameRes_Z> classes;
};
