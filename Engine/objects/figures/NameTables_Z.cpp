/*
 * Passes each request on to the managers under the pair of names that Load stores; before Load,
 * the other methods and the destructor do nothing.
 */
#include "NameTables_Z.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "SoundManager_Z.h"

template <class Visit>
void NameTables_Z::ForEachManager(Visit visit) const {
    if (!isLoaded) return;
    // A manager whose global pointer is null is passed over, so these tables can outlive the
    // managers.
    if (gData.AnimMgr) visit(*gData.AnimMgr);
    if (gData.SoundMgr) visit(*gData.SoundMgr);
}

NameTables_Z::~NameTables_Z() {
    ForEachManager([&](ClassNameResManager_Z& manager) { manager.RemoveClassId(own, resource); });
}

void NameTables_Z::Load(DataReader_Z& in, const BaseObject_Z& owner, bool hasAnimations) {
    own = owner.GetName();
    resource = gData.ClassMgr->GetHandleName(owner.GetHandle());
    // Set before the managers read, so the destructor also asks for removal after a failed read.
    isLoaded = true;
    if (hasAnimations) gData.AnimMgr->Load(own, resource, in);
    gData.SoundMgr->Load(own, resource, in);
}

void NameTables_Z::UpdateLinks() const {
    ForEachManager([&](ClassNameResManager_Z& manager) { manager.UpdateLinks(own, resource); });
}

void NameTables_Z::MarkHandles() const {
    ForEachManager([&](ClassNameResManager_Z& manager) { manager.MarkHandlesFromClass(own, resource); });
}
