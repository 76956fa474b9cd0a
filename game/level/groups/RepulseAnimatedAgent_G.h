/// An animated figure that pushes the hero aside and is highlighted in the special vision.
#pragma once

#include "Flags_G.h"
#include "InstanceList.h"
#include "LightVolAnimatedAgent_Z.h"

class RepulseAnimatedAgent_G : public LightVolAnimatedAgent_Z {
    AGENT_Z(RepulseAnimatedAgent_G, LightVolAnimatedAgent_Z);

public:
    static inline constinit InstanceList<RepulseAnimatedAgent_G> instances;

    RepulseAnimatedAgent_G() { EnableKind(AgentKind::Repulsing); }
    ~RepulseAnimatedAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;

private:
    void Highlight() const;
};
