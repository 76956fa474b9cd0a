/*
 * Stores the clock's time on request, and frees the data of all descriptors when it is destroyed.
 */
#include "NetManager_Z.h"
#include "Globals_Z.h"

NetManager_Z::~NetManager_Z() {
    for (s32 i = 0; i < NbDescriptors; ++i) KillDescriptor(i);
}

void NetManager_Z::FixNetTime() { netTime = GetAbsoluteTime(); }

void NetManager_Z::KillDescriptor(s32 index) {
    Z_Free(descriptors[index].data);
    descriptors[index] = NetObjectDescriptor_Z();
}
