/*
 * Keeps the second memory as a static array and copies to or from it under one lock, so that
 * whoever holds the lock never sees half a transfer.
 */
#include "auxiliary_ram.h"
#include "console_os.h"
#include "event_log.h"

#include <cstring>

namespace {

constexpr u32 Size = 16u << 20;
constexpr u32 BaseAddress = 0x4000;

alignas(32) u8 memory[Size];
std::mutex memoryLock;

} // namespace

u32 ARGetBaseAddress() { return BaseAddress; }
std::span<const u8> auxiliaryRam() { return memory; }
std::mutex& auxiliaryRamLock() { return memoryLock; }

void ARStartDMA(ARDirection direction, void* mainMemory, u32 address, u32 length) {
    const bool write = direction == ARDirection::ToAuxiliary;
    logEvent(LogKind::Transfers, "%s 0x%x %u", write ? "write" : "read", address, length);
    // Once address > Size is ruled out, Size - address can't wrap. At 0xFFFFF0, 16 bytes still fit
    // and 17 are refused.
    if (address < BaseAddress || address > Size || length > Size - address) {
        reportProblem("Auxiliary RAM: no transfer of %u bytes at 0x%x\n", length, address);
        return;
    }
    std::lock_guard guard(memoryLock);
    if (write)
        std::memcpy(memory + address, mainMemory, length);
    else
        std::memcpy(mainMemory, memory + address, length);
}
