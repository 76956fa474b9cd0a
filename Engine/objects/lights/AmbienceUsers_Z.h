/// The nodes whose object is a certain light or fog. The light or fog keeps this list, to write its values into the
/// data of each node.
#pragma once

#include "Node_Z.h"

class AmbienceUsers_Z {
public:
    /// Adds `node` to the list, and removes the nodes that are gone or have another object by now. Passes each node in
    /// the list and its data to `write`. `object`: the light or fog.
    template <class Data, class Write>
    void Update(const Object_Z* object, Node_Z* node, ObjectDatas_Z* data, Write write) {
        write(*node, static_cast<Data&>(*data));
        bool known = false;
        for (s32 i = nodes.GetSize(); i-- > 0;) {
            Node_Z* user = nodes[i].Get();
            if (user == node)
                known = true;
            else if (!user || user->GetObject() != object)
                nodes.Remove(i);
            else if (user->GetObjectDatas())
                write(*user, static_cast<Data&>(*user->GetObjectDatas()));
        }
        if (!known) nodes.Add(Node_ZHdl(node->GetHandle()));
    }
    void Empty() { nodes.Empty(); }
    s32 GetSize() const { return nodes.GetSize(); }

private:
    NodeArray nodes;
};
