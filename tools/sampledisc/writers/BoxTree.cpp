#include "BoxTree.h"
#include <algorithm>
#include <span>

namespace {

struct Bounds {
    Vec3f min = VEC3F_ONE * 1e9f, max = VEC3F_ONE * -1e9f;

    Bounds& operator+=(const Bounds& other) { return *this = {Min(min, other.min), Max(max, other.max)}; }
    /// Half of the box's surface. The larger the surface, the more rays hit the box.
    f32 GetSurface() const {
        const Vec3f size = max - min;
        return size.x * size.y + size.y * size.z + size.z * size.x;
    }
};

struct Item {
    MeshWriter::Triangle triangle;
    Bounds bounds;
};
using Items = std::span<Item>;

void SortAlong(Items items, const Vec3f& axis) {
    std::ranges::stable_sort(items, {}, [&](const Item& item) { return (item.bounds.min + item.bounds.max) * axis; });
}

/// Sorts the items, and answers where to divide them so that queries are fastest. Each part gets at least `fewest`
/// items.
size_t Split(Items items, size_t fewest) {
    f32 lowest = std::numeric_limits<f32>::max();
    size_t split = items.size() / 2;
    Vec3f along = VEC3F_RIGHT;
    std::vector<f32> costAfter(items.size());
    for (const Vec3f& axis : {VEC3F_RIGHT, VEC3F_UP, VEC3F_FRONT}) {
        SortAlong(items, axis);
        Bounds before, after;
        for (size_t i = items.size(); i-- > 0;)
            costAfter[i] = (after += items[i].bounds).GetSurface() * f32(items.size() - i);
        for (size_t i = 1; i + fewest <= items.size(); ++i) {
            const f32 cost = (before += items[i - 1].bounds).GetSurface() * f32(i) + costAfter[i];
            if (i >= fewest && cost < lowest) lowest = cost, split = i, along = axis;
        }
    }
    SortAlong(items, along);
    return split;
}

/// Adds the node for these items, and all nodes below it. `first`: the number of their first triangle.
u16 AddNode(std::vector<MeshWriter::TreeNode>& nodes, Items items, size_t first) {
    constexpr size_t LargestLeaf = 3;
    Bounds bounds;
    for (const Item& item : items) bounds += item.bounds;
    const u16 index = u16(nodes.size());
    nodes.push_back({bounds.min, bounds.max});
    if (items.size() <= LargestLeaf) {
        nodes[index].firstTriangle = u16(first), nodes[index].nbTriangles = u16(items.size());
        return index;
    }
    // With at least a third of the items on each side, the tree of the largest mesh is less than 32 nodes deep. With
    // two or more in a leaf, 16 bits are enough to count the nodes.
    const size_t split = Split(items, Max<size_t>(items.size() / 3, 2));
    // Add the children in the order in which queries visit them: `second`, then `first`.
    const u16 second = AddNode(nodes, items.first(split), first);
    const u16 other = AddNode(nodes, items.subspan(split), first + split);
    nodes[index].first = other, nodes[index].second = second;
    return index;
}

} // namespace

std::vector<MeshWriter::TreeNode> BuildBoxTree(std::vector<MeshWriter::Triangle>& triangles,
                                               const std::vector<Vec3f>& vertices) {
    std::vector<Item> items;
    for (const MeshWriter::Triangle& triangle : triangles) {
        Bounds& bounds = items.emplace_back(Item{triangle, {}}).bounds;
        for (const u16 corner : {triangle.a, triangle.b, triangle.c})
            if (corner < vertices.size()) bounds += {vertices[corner], vertices[corner]};
    }
    std::vector<MeshWriter::TreeNode> nodes;
    if (!items.empty()) AddNode(nodes, items, 0);
    std::ranges::transform(items, triangles.begin(), &Item::triangle);
    return nodes;
}
