/// The allocator of the engine heap. Other code uses the functions of `Memory_Z.h`.
/// - The heap is one region that is divided into blocks without gaps. Free neighbours are joined at once.
/// - Free blocks are listed in ten size classes, the largest first. An allocation takes the smallest block that fits.
///   If that is in the top fifth of the heap, it takes the one at the lowest address that fits.
/// - Block headers hold offsets from the heap's start in place of pointers, so that they need only 8 bytes.
#pragma once

#include "NumberTypes.h"

void s_Init(void* base, u32 size);
/// Null when no block fits.
void* s_malloc(u32 size, u32 align);
/// Allocates at the top of the largest free block.
void* s_malloc_end(u32 size, u32 align);
void s_free(void* block);
/// Changes the size of a block. Moves it if another block fits; only if there is none, changes it in place. Null when
/// that fails, too: the block is then as it was.
void* s_realloc(void* block, u32 size);

// Diagnostics. What they show is written to the log.
/// Whether all block headers and lists of free blocks are consistent.
bool s_VerifyMem();
/// Marks every allocated block (1) or clears all marks (0). New blocks have no mark.
void s_MarkMem(u32 mark);
/// Shows and counts the allocated blocks without a mark.
s32 s_ShowUnMarkedMem();
/// How many allocated blocks touch a range of addresses. Both ends are included.
s32 s_getnbfindalloc(const void* from, const void* to);
/// Writes the usable and the whole size of the i-th allocated block that touches the range to `text`. If there is no
/// such block, `text` stays as it is.
void s_getfindalloc(s32 i, char* text, u32 textSize, const void* from, const void* to);
/// Shows the sizes of all allocated blocks that touch the range.
void s_findalloc(const void* from, const void* to);
u32 s_GetFreeMem(); ///< bytes in free blocks; like s_GetLargestFree, it counts their headers, too
s32 s_GetNbFreeBlocks();
s32 s_GetNbAllocatedBlocks();
u32 s_GetLargestFree();
/// How many of the allocated blocks belong to the allocator itself: 1 when its lists have outgrown their initial
/// storage, otherwise 0.
s32 s_GetNbIndexBlocks();
/// Shows how many free blocks there are of each size, for the 50 largest sizes.
void s_ShowMostNbMalloc();
