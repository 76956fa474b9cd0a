/*
 * Gives a thing its mover, and on being taken hides it and sends it msg_vanish.
 */
#include "ObjectAgent_G.h"
#include "Message_G.h"

void ObjectAgent_G::Init() {
    BaseAgent_G::Init();
    NewObjectMove("IT_COLLECTMove_G");
    EnableKind(AgentKind::Object);
}

void ObjectAgent_G::Collected(Player_G&) {
    if (Node_Z* own = GetNode().Get()) own->Hide(false);
    Send(msg_vanish, this);
}
