/// Finds the nodes of a world by their position on the ground (X and Z).
///
/// A grid lists each node in all cells that the square around its sphere touches. A query fills a zone: a list of the
/// nodes near a rectangle, each once, in memory that the zone's owner provides. While a zone lists a node, the node has
/// the flag NodeFlag::InZone, and no other zone takes it. When the zone is destroyed, other zones can list its nodes
/// again.
///
///     LocalZone_Z<64> zone(NodeFlag::Collides, NodeFlag::Hidden);
///     zone.ValidZone(world->GetCollisionGrid(), min, max);
///     for (const SeadZoneData_Z& found : zone) if (found.inside) ...
#pragma once

#include "BitArray_Z.h"
#include "Node_Z.h"
#include "OmniStruct_Z.h"

class SeadHandle_Z;

struct SeadZoneData_Z {
    Node_Z* node;
    ObjectDatas_Z* objectDatas;
    bool inside; ///< whether the circle around the node overlaps the one around the zone's rectangle
};

class SeadZone_Z {
public:
    SeadZone_Z();
    ~SeadZone_Z();
    SeadZone_Z(const SeadZone_Z&) = delete;
    SeadZone_Z& operator=(const SeadZone_Z&) = delete;

    /// Empties the zone and gives it this storage. From now on, it lists nodes that have all `required` flags and none
    /// of the `excluded` ones.
    void Init(SeadZoneData_Z* storage, s32 newCapacity, u32 required, u32 excluded);
    /// Sets the rectangle, but doesn't search the grid.
    void SetZone(const Vec2f& newMin, const Vec2f& newMax);
    /// Makes the zone cover this rectangle, too. Searches the grid only if the zone didn't cover the rectangle yet.
    void ValidZone(const SeadHandle_Z& grid, const Vec2f& from, const Vec2f& to);
    void ValidSegment(const SeadHandle_Z& grid, const Segment_Z& segment);
    /// Adds a node; null when the zone is full.
    SeadZoneData_Z* AddNode(Node_Z* node);
    /// Empties the zone, so that others can list its nodes.
    void Flush();

    s32 GetSize() const { return count; }
    SeadZoneData_Z& operator[](s32 index) { return records[index]; }
    SeadZoneData_Z* begin() { return records; }
    SeadZoneData_Z* end() { return records + count; }

    /// How many zones exist. A zone can't find the nodes that another zone lists, so there should be at most two at a
    /// time. The log reports a third one.
    static constinit s32 SeadZonesCount;

private:
    friend class SeadHandle_Z;
    bool Widen(const Vec2f& from, const Vec2f& to);
    void FindInside();

    SeadZoneData_Z* records = nullptr;
    s32 count = 0;
    s32 capacity = 0;
    u32 required = 0;
    u32 excluded = 0;
    Vec2f min = VEC2F_NULL, max = VEC2F_NULL;
    bool valid = false; ///< whether the rectangle has been set
};

/// A zone with its own storage, for use on the stack.
template <s32 Capacity = 1024>
class LocalZone_Z : public SeadZone_Z {
public:
    LocalZone_Z(u32 required, u32 excluded) { Init(storage, Capacity, required, excluded); }
    ~LocalZone_Z() { Flush(); } // while the storage still exists

private:
    SeadZoneData_Z storage[Capacity];
};

class SeadHandle_Z {
public:
    /// Takes only the layout from the record. The nodes enter the grid after they have been loaded.
    void Load(DataReader_Z& in);
    void GetSize(Vec2f& outMin, Vec2f& outMax) const { outMin = min, outMax = max; }
    /// Finds the cells under a rectangle of the world; false when it misses the grid.
    bool GetGridRect(const Vec2f& from, const Vec2f& to, Rect_Z& cells) const;

    /// Enters the node in the cells under its world sphere, or updates its cells. A node that has moved outside the
    /// grid's area stays in its old cells.
    void Ref(Node_Z* node, GridPlace_Z& place);
    /// Takes the node out of the grid, if it is there, and clears `place`.
    void UnRef(Node_Z* node, GridPlace_Z& place);

    /// Sets a node that SetZone adds first, wherever the node is.
    void SetEverywhere(const Node_ZHdl& node) { everywhere = node; }
    /// Adds the nodes near the zone's rectangle that have all `required` flags and none of the `excluded` ones. Answers
    /// the size of the zone, or 0 when the rectangle misses the grid.
    s32 SetZone(SeadZone_Z& zone, u32 required, u32 excluded) const;

protected:
    /// A node in a cell. Free entries have no node and are linked by `nextOfNode`.
    struct Entry {
        s32 next;       ///< the next entry in the cell
        s32 previous;   ///< the previous entry in the cell
        s32 nextOfNode; ///< the same node in another cell
        s32 cell;
        Node_Z* node;
    };
    /// Calls `visit(node)` for each node of a cell that has the right flags and is in no zone.
    template <class Visit>
    void WalkCell(s32 cell, u32 required, u32 excluded, Visit visit) const {
        for (s32 i = cells[cell]; i >= 0; i = entries[i].next) {
            Node_Z* node = entries[i].node;
            if ((node->GetFlag() & required) == required && !node->HasFlag(excluded | NodeFlag::InZone)) visit(node);
        }
    }

    Vec2f min = VEC2F_NULL, max = VEC2F_NULL;
    Vec2f cellsPerUnit = VEC2F_NULL;
    s32 nbX = 0, nbZ = 0;
    DynArray_Z<s32> cells; ///< the first entry of each, -1 when empty; row by row along X

private:
    bool IsEntered(const Node_Z* node, const GridPlace_Z& place) const;
    void Enter(Node_Z* node, GridPlace_Z& place, const Rect_Z& rect);
    s32 GetFreeEntry();

    DynArray_Z<Entry, 16> entries;
    s32 freeHead = -1;
    Node_ZHdl everywhere;
};

/// The grid for drawing a world. It can also find what a camera sees.
class OccludedSeadHandle_Z : public SeadHandle_Z {
public:
    /// Sorts the nodes of the cells in view into two zones. `others` gets the point lights and the nodes that the
    /// occluder hides; `drawn` gets the rest. Also collects the point lights that are on, touch the view and aren't
    /// hidden. Answers how many nodes there are to draw.
    s32 SetFrustrum(OmnisInView& omnis, SeadZone_Z& drawn, SeadZone_Z& others, DrawInfo_Z& info, u32 required,
                    u32 excluded) const;

private:
    class Sorter;

    mutable BitArray_Z visited; ///< marks cells under the view during a query; kept to reuse its memory
};
