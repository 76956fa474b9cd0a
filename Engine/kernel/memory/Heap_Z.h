/// The allocator: boundary-tag blocks tile one region without gaps; free blocks are listed in ten size classes, largest
/// first. Best fit in the lower four fifths of the heap, lowest address above that. Freed neighbours join at once.
/// Headers hold offsets from the heap's start, so that they stay 8 bytes. `Memory_Z.h` is the door for everybody else.
#pragma once

#include "NumberTypes.h"

void s_Init(void* base, u32 size);
/// Null when no block fits.
void* s_malloc(u32 size, u32 align);
/// From the top of the largest free block.
void* s_malloc_end(u32 size, u32 align);
void s_free(void* block);
/// Moves the block whenever another fits; in place only when the heap is too full. Null leaves the block as it was.
void* s_realloc(void* block, u32 size);

// Diagnostics. What they show goes to the log.
/// Every block and every list agree with each other.
bool s_VerifyMem();
/// Sets or clears the mark of every allocated block; new blocks start without.
void s_MarkMem(u32 mark);
/// Shows and counts the blocks allocated since the last marking.
s32 s_ShowUnMarkedMem();
/// The allocated blocks that touch a range of addresses, both ends included.
s32 s_getnbfindalloc(const void* from, const void* to);
/// Tells the sizes of the i-th of them; an i beyond the last leaves the text as it is.
void s_getfindalloc(s32 i, char* text, u32 textSize, const void* from, const void* to);
/// Shows them all.
void s_findalloc(const void* from, const void* to);
u32 s_GetFreeMem(); ///< headers included, like every size of a free block
s32 s_GetNbFreeBlocks();
s32 s_GetNbAllocatedBlocks();
u32 s_GetLargestFree();
/// How many allocated blocks are the allocator's own: one, once its lists have outgrown their first place.
s32 s_GetNbIndexBlocks();
/// Shows the free blocks, largest first, counted by size.
void s_ShowMostNbMalloc();
