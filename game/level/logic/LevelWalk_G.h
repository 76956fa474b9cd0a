/// Visits all nodes below a node, always in the same order. Some missions show their things in this order, so it must
/// not change.
#pragma once

#include "Node_Z.h"

/// Visits all descendants of `top`: first its children, and then, from the last child to the first, the descendants of
/// each in the same way. If the children are A and B, A has the child A1, and B has the child B1, the order is A, B,
/// B1, A1.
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
