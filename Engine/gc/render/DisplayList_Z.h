/// Vertices and primitives in the graphics processor's own form (see graphics.h), drawn with one call.
#pragma once

#include "Memory_Z.h"
#include "Numbers_Z.h"
#include "graphics.h"
#include <utility>

class DataReader_Z;

/// Anything that can be drawn as a display list.
class BaseDisplayList_Z {
public:
    virtual ~BaseDisplayList_Z() = default;
    virtual u32 GetSize() const { return 0; }    ///< bytes of storage
    virtual u32 GetCurSize() const { return 0; } ///< bytes of commands
    virtual const u8* GetData() const { return nullptr; }
    virtual void Call() { callList({GetData(), GetCurSize()}); }
};

/// A list that owns its commands: loaded with a resource, or recorded.
class DisplayList_Z final : public BaseDisplayList_Z {
public:
    using Relocatable_Z = void;
    DisplayList_Z() = default;
    DisplayList_Z(DisplayList_Z&& other) noexcept { *this = std::move(other); }
    DisplayList_Z& operator=(DisplayList_Z&& other) noexcept;
    ~DisplayList_Z() override;

    /// The storage for one primitive whose vertices take `vertexBytes`, with its head and the padding behind it.
    static constexpr u32 SizeFor(u32 vertexBytes) {
        return AlignUp(CommandHeadSize + vertexBytes, ListAlignment) + ListAlignment;
    }

    // The record: size of the storage, length of the commands, the storage.
    void Load(DataReader_Z& in);
    /// Makes room for a recording; what was recorded is lost. False when the heap is full.
    bool SetSize(u32 bytes);
    /// Records what is drawn until EndRecord, instead of drawing it. A list that is too small for it stays empty.
    void BeginRecord();
    void EndRecord();

    /// Marks a loaded list as one whose positions and normals change from call to call.
    void MakeBent() { life = Life::Bent; }

    u32 GetSize() const override { return size; }
    u32 GetCurSize() const override { return used; }
    const u8* GetData() const override { return data; }
    /// Draws the list. The vertices of a loaded list are converted once and kept. So the arrays that they refer to must
    /// not change before the next SetSize or BeginRecord, except as MakeBent allows.
    void Call() override;

private:
    enum class Life : u8 { Fleeting, Lasting, Bent };

    u8* data = nullptr;
    u32 size = 0;
    u32 used = 0;
    Life life = Life::Lasting;
    KeptVertices kept;
};
