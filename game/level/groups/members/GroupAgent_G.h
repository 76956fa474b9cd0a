/// One small creature of a group. Its zone places it and tells it when to rest; nothing collides with it.
#pragma once

#include "BaseAgent_G.h"

class CreaturesGroupMove_G;

class GroupAgent_G : public BaseAgent_G {
    AGENT_Z(GroupAgent_G, BaseAgent_G);

public:
    GroupAgent_G() { DisableFlag(AgentFlag::CharacterMover); }
    void Init() override;
    void Reset() override;

    /// Null once the member has left its game.
    CreaturesGroupMove_G* GetMover() const;

    // ---- Called by its zone
    /// Makes the member stand still until Thaw.
    void Freeze();
    void Thaw();
    void Hide() const;
    /// Shows the member, unless it has been crushed.
    void Show() const;
};
using GroupAgent_GHdl = Handle_Z<GroupAgent_G>;
