/*
 * Resets an agent first, and then its mover if there is one.
 */
#include "BaseAgent_G.h"
#include "Message_G.h"

void BaseAgent_G::CheckReset() {
    if (!Message(msg_reset)) return;
    Reset();
    if (ObjectMove_Z* mover = GetObjectMove().Get()) mover->Reset();
}
