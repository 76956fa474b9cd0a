/// The console's second memory: 16 MB that only transfers reach. Its addresses are offsets, never pointers.
/// Transfers are done when their call returns.
#pragma once

#include "NumberTypes.h"
#include <mutex>
#include <span>

enum class ARDirection : u8 { ToAuxiliary, ToMain };
enum class ARQPriority : u8 { Low, High };

struct ARQRequest;
using ARQCallback = void (*)(ARQRequest* request);
struct ARQRequest {
    u32 owner = 0; ///< the caller's own number
};

inline void ARInit(const void*, u32) {}
inline void ARQInit() {}
/// The first address that the program may use.
u32 ARGetBaseAddress();

/// A transfer that reaches past either end of the memory is reported and does nothing.
void ARStartDMA(ARDirection direction, void* mainMemory, u32 address, u32 length);
/// The callback runs once, before this returns, also for a transfer that was refused.
void ARQPostRequest(ARQRequest* request, u32 owner, ARDirection direction, ARQPriority priority, void* mainMemory,
                    u32 address, u32 length, ARQCallback callback);
inline void ARQFlushQueue() {}

/// All of it, for those who play sound from it. Hold the lock: the sound device reads on a thread of its own.
std::span<const u8> auxiliaryRam();
std::mutex& auxiliaryRamLock();
