/// The console's second memory: 16 MB that can only be reached by transfers. Its addresses are offsets, never pointers.
/// A transfer is complete when its call returns.
#pragma once

#include "NumberTypes.h"
#include <mutex>
#include <span>

enum class ARDirection : u8 { ToAuxiliary, ToMain };

/// The first address that the program may use.
u32 ARGetBaseAddress();

/// Copies between the two memories. A transfer that begins below the base address or goes beyond the end is reported
/// and does nothing.
void ARStartDMA(ARDirection direction, void* mainMemory, u32 address, u32 length);

/// The whole memory, for code that plays sound from it. Hold the lock while reading: transfers run on another thread
/// than the sound device.
std::span<const u8> auxiliaryRam();
std::mutex& auxiliaryRamLock();
