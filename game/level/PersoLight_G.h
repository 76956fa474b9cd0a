/// Gives the hero and the actors of a cutscene two lights each, so that they stand out: a warm one from behind, as the
/// camera sees them, and a black one from above, which only casts their shadow. These lights don't light any other
/// figure.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class Game_Z;
class Node_Z;
class RtcPlayer_Z;
class WordList_G;

class PersoLight_G : public Manipulator_Z {
public:
    static void TellWords(WordList_G& words);

    static constexpr s32 NbSlots = 10;
    enum OMNI_TYPE { BackLight, TopLight, NbOmniTypes };

    PersoLight_G() : Manipulator_Z(GroupOverlay) {}
    /// Adds the lights to the level, switched off. Removes those of an earlier call. Also gives the things with the
    /// word VOLUMELIGHT the light of the volume around them.
    void GameActivated(const Handle_Z<Game_Z>& newGame);
    void GameRemoved();
    void Update(f32 dt) override;

    /// The node of one light. The hero has slot 0. Null without a level.
    Node_Z* GetOmniNode(s32 slot, OMNI_TYPE type) const;

private:
    void CreateOmni(Node_Z& root, s32 slot, OMNI_TYPE type);
    void MoveOmni(s32 slot, OMNI_TYPE type, const Vec3f& position);
    /// Lights the figure with the next free pair of lights.
    void UseOmni(const Vec3f& eye, const Vec3f& position, Node_Z& figure);
    void LightActors(const RtcPlayer_Z& cutscene, const Vec3f& eye, f32 dt);

    Handle_Z<Node_Z> omnis[NbSlots][NbOmniTypes];
    s32 nbUsedSlots = 0; ///< in this frame
};

/// The only instance, which exists for the whole run.
PersoLight_G& PersoLight();
