/// Buffers of vertices and indices that code fills at run time. The renderer creates them, and deletes those that are
/// left when it shuts down. Locking costs nothing: the storage is in main memory.
#pragma once

#include "Memory_Z.h"

class PrimitiveBuffer_Z : public HeapObject_Z {
public:
    virtual ~PrimitiveBuffer_Z() = default;
    /// Allocates the storage; call it once, right after construction. False when the heap is full.
    virtual bool Create(s32 size) = 0;
    /// The storage from a byte offset on; null when it doesn't hold `size` bytes there.
    virtual void* Lock(u32 offset, u32 size) = 0;
    virtual void Unlock() = 0;
    virtual void Release() = 0;
};
class VertexBuffer_Z : public PrimitiveBuffer_Z {};
class IndexBuffer_Z : public PrimitiveBuffer_Z {}; ///< 16-bit indices

/// A buffer of either kind in a plain block of the heap.
template <class Interface>
class MemoryBuffer_Z final : public Interface {
public:
    ~MemoryBuffer_Z() override { Release(); }
    bool Create(s32 newSize) override {
        data = newSize > 0 ? static_cast<u8*>(Z_Alloc(u32(newSize))) : nullptr;
        size = data ? u32(newSize) : 0;
        return data != nullptr;
    }
    void* Lock(u32 offset, u32 length) override {
        return offset <= size && length <= size - offset ? data + offset : nullptr;
    }
    void Unlock() override {}
    void Release() override {
        Z_Free(data);
        data = nullptr;
        size = 0;
    }

private:
    u8* data = nullptr;
    u32 size = 0;
};
using BaseVertexBuffer_Z = MemoryBuffer_Z<VertexBuffer_Z>;
using BaseIndexBuffer_Z = MemoryBuffer_Z<IndexBuffer_Z>;
