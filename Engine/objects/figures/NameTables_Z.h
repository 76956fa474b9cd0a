/// Loads the tables in which an object's animations and sounds are found by number. The animation manager and the sound
/// manager keep these tables (ClassNameResManager_Z). The destructor removes them from the managers.
#pragma once

#include "Name_Z.h"

class BaseObject_Z;
class DataReader_Z;

class NameTables_Z {
public:
    NameTables_Z() = default;
    NameTables_Z(const NameTables_Z&) = delete;
    ~NameTables_Z();

    /// Reads the table of animations, if the record has one, and then the table of sounds.
    void Load(DataReader_Z& in, const BaseObject_Z& owner, bool hasAnimations);
    void UpdateLinks() const;
    void MarkHandles() const;

private:
    template <class Visit>
    void ForEachManager(Visit visit) const;

    /// The object's own name and its name in the handle table. The managers find its tables by both together.
    Name_Z own, resource;
    bool isLoaded = false;
};
