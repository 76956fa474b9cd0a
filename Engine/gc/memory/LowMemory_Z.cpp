#include "Memory_Z.h"
#include "console_os.h"

void MemoryManager_Z::Init() {
    constexpr u32 LeftToTheSystem = 64'000; // bytes at the top of the console's free memory
    u8* base = OSGetArenaLo();
    Init(base, u32(OSGetArenaHi() - base) - LeftToTheSystem);
}
