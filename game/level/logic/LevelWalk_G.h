/// The order in which a level's things are gathered. Saves number things by it, so it stays as it is.
#pragma once

#include "Node_Z.h"

/// Everything below `top`: a row of brothers first, then the sons of the last of them, and so back to the first.
template <class Visit>
void WalkBelow(const Node_Z& top, Visit visit) {
    DynArray_Z<Node_Z*, 64> rows;
    if (top.GetHeadSon()) rows.Add(top.GetHeadSon());
    while (!rows.IsEmpty()) {
        Node_Z* node = rows[rows.GetSize() - 1];
        rows.Remove(rows.GetSize() - 1);
        for (; node; node = node->GetNext()) {
            if (node->GetHeadSon()) rows.Add(node->GetHeadSon());
            visit(*node);
        }
    }
}
