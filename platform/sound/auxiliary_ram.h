/// The console's second memory: 16 MB that only transfers reach. Its addresses are offsets, never pointers.
/// Transfers are done when their call returns.
#pragma once

#include "NumberTypes.h"
#include <mutex>
#include <span>

enum class ARDirection : u8 { ToAuxiliary, ToMain };

/// The first address that the program may use.
u32 ARGetBaseAddress();

/// A transfer that reaches past either end of the memory is reported and does nothing.
void ARStartDMA(ARDirection direction, void* mainMemory, u32 address, u32 length);

/// All of it, for those who play sound from it. Hold the lock: the sound device reads on a thread of its own.
std::span<const u8> auxiliaryRam();
std::mutex& auxiliaryRamLock();
