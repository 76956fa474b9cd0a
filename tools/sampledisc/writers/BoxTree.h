/// Sorts the triangles of a mesh into a tree of boxes, which lets the game find them quickly.
#pragma once

#include "MeshWriter.h"

/// The nodes of the tree, the root first. The triangles are put into the order of its leaves.
std::vector<MeshWriter::TreeNode> BuildBoxTree(std::vector<MeshWriter::Triangle>& triangles,
                                               const std::vector<Vec3f>& vertices);
