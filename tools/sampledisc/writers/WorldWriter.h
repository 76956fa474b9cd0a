/// Writes a level: its nodes, its grids, its animations, and what else belongs to it.
///
///     WorldWriter world{.nodes = {"ATTIC>ROOT", "ATTIC>LAMP"}, .root = "ATTIC>ROOT"};
///     attic.Add("World_Z", "ATTIC", LinkBlock("ATTIC"), world);
#pragma once

#include "ByteWriter.h"

/// An empty grid. Nodes enter it when the level has been loaded.
struct GridWriter {
    Vec2f min = {-8, -8}, max = {8, 8}; ///< x and z
    s32 across = 8, along = 8;
    s32 cells = -1; ///< -1: as many as the grid needs; other numbers make broken grids, for tests

    operator ByteWriter() const {
        const s32 nbCells = cells < 0 ? across * along : cells;
        ByteWriter out;
        out.V2(min).V2(max).F32(1 / (max.x - min.x)).F32(1 / (max.y - min.y)).S32(across).S32(along).S32(-1).S32(0);
        out.S32(nbCells);
        for (s32 i = 0; i < nbCells; ++i) out.S32(-1);
        return out.U32(0);
    }
};

/// An area of the ground.
struct RangeWriter {
    std::vector<Vec2f> polygon{}; ///< x and z

    operator ByteWriter() const {
        Vec2f min = VEC2F_NULL, max = VEC2F_NULL;
        if (!polygon.empty()) min = max = polygon[0];
        for (const Vec2f& p : polygon) min = Min(min, p), max = Max(max, p);
        ByteWriter out;
        out.V2(min).V2(max).Zeros(8).U32(u32(polygon.size()));
        for (const Vec2f& p : polygon) out.V2(p);
        return out.U32(0);
    }
};

/// An entry in the table of parts that can be loaded while the level runs.
struct SubLevelWriter {
    s32 kind = 1; ///< the command that loads the part. 1: LoadSubLevel; 2: LoadSubData
    s32 id = 0;
    RangeWriter range{};
    std::string text{};
    std::vector<s32> companions{}, covered{}, further{}; ///< indices of other entries; see SubWorldData_Z

    operator ByteWriter() const {
        ByteWriter out;
        out.S32(kind).S32(id).Zeros(16).Append(range).U32(u32(text.size())).Bytes(text);
        for (const std::vector<s32>* list : {&further, &companions, &covered}) {
            out.U32(u32(list->size()));
            for (s32 index : *list) out.S32(index);
        }
        return out;
    }
};

/// A sub-level in its own archive: one tree of nodes, and their animations.
struct SubWorldWriter {
    std::string node{};   ///< the top of the tree, which has no parent yet
    std::string parent{}; ///< the node of the level to which the tree will be attached
    RangeWriter range{};
    std::vector<std::string> animations{};

    operator ByteWriter() const {
        return ByteWriter().Zeros(20).U32(1).Link(parent).Link(node).U32(0).Zeros(4).Append(range).Links(animations);
    }
};

struct WorldWriter {
    std::vector<std::string> nodes{};
    std::string root{};
    GridWriter drawGrid{}, collisionGrid{};
    std::vector<std::string> animations{}, cameraZones{}, graphs{}, occluders{}, zones{};
    std::vector<SubLevelWriter> subLevels{};
    std::string warp{}, objectLibrary{}, backgrounds[2]{};

    operator ByteWriter() const {
        ByteWriter out;
        out.Links(nodes).Link(root).Append(drawGrid).Append(collisionGrid);
        out.Links(animations).Links(cameraZones).Links(graphs).Links(occluders).Links(zones);
        out.U32(u32(subLevels.size()));
        for (const SubLevelWriter& part : subLevels) out.Append(part);
        return out.Link(warp).Link(objectLibrary).Link(backgrounds[0]).Link(backgrounds[1]);
    }
};
