/// The network that isn't there: every operation answers as a program on its own would be answered. Its one service is
/// to be the clock that the frame steps are measured with.
#pragma once

#include "Memory_Z.h"

/// What a shared object is known by.
struct NetObjectDescriptor_Z {
    u16 id = 0;
    u32 owner = 0, state = 0;
    void* data = nullptr; ///< owned
};

class NetManager_Z : public HeapObject_Z {
public:
    static constexpr s32 NoNetwork = 10;
    static constexpr s32 CantMigrate = 3;
    static constexpr s32 NbDescriptors = 64;

    ~NetManager_Z();
    s32 Init() { return NoNetwork; }
    void Kill() {}

    /// Reads the clock.
    void FixNetTime();
    f32 GetNetTime() const { return netTime; }

    s32 EnterSession(const char*) { return NoNetwork; }
    s32 QuitSession() { return NoNetwork; }
    bool IsInSession() const { return state == InSession; }
    bool IsMasterSession() const { return true; }
    s32 GetMyUserHandle() const { return 0; }
    s32 WaitSynchronisation(u16, f32) { return 0; }
    void AbortSynchronisation() {}

    s32 New_NetObjet(u32, u8*) { return 0; }
    s32 NewLink_NetObjet(u32, u8*, u32) { return 0; }
    void AbortLink_NetObjet() {}
    void SetDataSegment_NetObjet() {}
    void Release_NetObjet() {}
    void Update_NetObjet(u32) {}
    void Update_NetObjet(u32, u32) {}
    s32 Migrate_NetObjet() { return CantMigrate; }
    bool IsMaster_NetObjet() const { return true; }
    bool CanMigrate_NetObjet() const { return false; }
    bool Exist_NetObjet() const { return false; }
    s32 GetUserHandle_NetObjet() const { return 0; }
    void InitScanForNewSlave_NetObjet() {}
    void ScanForNewSlave_NetObjet(u32& object, u32&) { object = 0; }

    /// Frees the record's data and empties it.
    void KillDescriptor(s32 index);

private:
    static constexpr s32 InSession = 2;

    s32 state = 0;
    f32 netTime = 0;
    NetObjectDescriptor_Z descriptors[NbDescriptors];
};
