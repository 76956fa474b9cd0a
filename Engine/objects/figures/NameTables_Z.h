/// The tables that find an object's animations and sounds by number. The animation manager and the sound manager keep
/// these tables, under the names of the object and of its resource, until the NameTables_Z is destroyed.
#pragma once

#include "Name_Z.h"

class BaseObject_Z;
class DataReader_Z;

class NameTables_Z {
public:
    NameTables_Z() = default;
    NameTables_Z(const NameTables_Z&) = delete;
    ~NameTables_Z();

    /// The table of animations, if the record has one, then that of sounds.
    void Load(DataReader_Z& in, const BaseObject_Z& owner, bool hasAnimations);
    void UpdateLinks() const;
    void MarkHandles() const;

private:
    template <class Visit>
    void ForEachManager(Visit visit) const;

    Name_Z own, resource;
    bool isLoaded = false;
};
