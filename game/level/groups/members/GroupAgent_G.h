/// One small creature of a group. Its zone makes it, places it and tells it when to rest; nothing collides with it.
#pragma once

#include "BaseAgent_G.h"

class CreaturesGroupMove_G;

class GroupAgent_G : public BaseAgent_G {
    AGENT_Z(GroupAgent_G, BaseAgent_G);

public:
    GroupAgent_G() { DisableFlag(AgentFlag::CharacterMover); }
    void Init() override;
    void Reset() override;

    /// Null once it has left its game.
    CreaturesGroupMove_G* GetMover() const;

    // ---- For its zone
    /// Makes it stand still, even in plain view.
    void Freeze();
    void Thaw();
    void Hide() const;
    /// A member that was crushed stays hidden.
    void Show() const;
};
using GroupAgent_GHdl = Handle_Z<GroupAgent_G>;
