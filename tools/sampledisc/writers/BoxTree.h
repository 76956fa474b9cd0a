/// Sorts the triangles of a mesh into the tree of boxes by which queries find them.
#pragma once

#include "MeshWriter.h"

/// The root comes first. The triangles are put into the order of the leaves.
std::vector<MeshWriter::TreeNode> BuildBoxTree(std::vector<MeshWriter::Triangle>& triangles,
                                               const std::vector<Vec3f>& vertices);
