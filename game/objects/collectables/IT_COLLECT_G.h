/// A thing to collect. It may fly to a player who comes near. When he touches it, it is gone; with NEEDSAVE, for good.
#pragma once

#include "InstanceList.h"
#include "ObjectAgent_G.h"

class IT_COLLECTMove_G;
class WordList_G;
struct LevelBits_G;

class IT_COLLECT_G : public ObjectAgent_G {
    AGENT_Z(IT_COLLECT_G, ObjectAgent_G);

public:
    static void TellWords(WordList_G& words);

    // ---- All collectables that are in a game and awake
    static inline constinit InstanceList<IT_COLLECT_G> instances;
    /// Null for a node without one.
    static IT_COLLECT_G* GetCollect(const Node_Z* node);
    /// The number of the collectable's bit in the save; -1 for a node without a collectable.
    static s32 GetIdFromCollect(const Node_Z* node);
    /// Makes it fly from `start` to its place. It can't be taken until it arrives.
    static void WaitBeforeToTake(const Node_Z* node, f32 seconds, const Vec3f& start);
    /// Puts those that are flying to this player back at their places.
    static void ResetAllGotoPlayer(const Player_G& player);
    static void ResetAllNotSavedCollect();
    /// Called when a level has been set up, and after a reset: numbers them, and removes those that were collected
    /// before.
    static void SetCollectedFromSave(const LevelBits_G& collected);

    // ---- One collectable
    IT_COLLECT_G() { EnableKind(AgentKind::Collectable); }
    ~IT_COLLECT_G() override { RemoveFromStaticList(); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Sleep() override { RemoveFromStaticList(); }
    void WakeUp() override { AddToStaticList(); }
    /// Brings it back if it was taken. If it is flying to a player, puts it back at its place.
    void Reset() override;

    /// Whether the player can take the collectable. `taking`: true when he touches it, false to ask whether it should
    /// start to fly to him. If he touches it but can't use it, it becomes almost transparent for a moment.
    bool CanTakeThisCollect(const Player_G* player, bool taking);
    void Collected(Player_G& player) override;
    void Collected(Player_G* player, bool fromSave);
    void GotoPlayer(Player_G& player);
    /// Shows it. With `atOnce`, it doesn't fade in.
    void CollectAppear(bool atOnce);
    /// Gives it another place, and puts it there.
    void ChangePos(const Vec3f& position);

    bool IsCollected() const { return collected; }
    bool NeedsSave() const { return needsSave; }
    /// How near a player must be for it to fly to him; below 0: it never does.
    f32 GetAttractionRadius() const { return attractionRadius; }
    bool CollectFarFormCamera() const;

private:
    friend class IT_COLLECTMove_G;
    struct TextWords;

    /// Null once it has left its game.
    IT_COLLECTMove_G* GetMover() const;
    void ReadTexts(Node_Z& own);
    void AddToStaticList();
    void RemoveFromStaticList() { instances.Remove(this); }

    static inline constinit s32 nextId = 0;
    s32 id = -1;
    bool animated = true; ///< it spins, pulses and fades in
    bool collected = false;
    bool takeable = true;
    bool needsSave = false;
    f32 attractionRadius = -1;
    Vec3f home = VEC3F_NULL;
    DynArray_Z<Node_ZHdl> goneWithIt; ///< its descendants that were visible when it was taken
};
