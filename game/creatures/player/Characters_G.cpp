/*
 * Turns a table of characters into agent classes that differ in data, not in code.
 * RegisterCharacters goes through the rows in order, fills the class of each one and registers it
 * with its own factory, which makes a Character_G that knows its row. The character then takes its
 * abilities, first state, name and height from that row. The row number ties table, classes and
 * objects together.
 */
#include "Characters_G.h"
#include "AnimationManager_Z.h"
#include "Bones_G.h"
#include "CreaturesBoneManip.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "States_G.h"
#include <string_view>

namespace {
enum Extra : u32 {
    Poses = 1,         ///< his hips follow slopes, his head turns, and he leans in curves
    ComputerPlays = 2, ///< the program plays him, in races on rafts
};

struct Character {
    const char* name;
    const char* parent; ///< the class that it derives from: an earlier row, or null for Player_G
    u32 abilities = CreatureCan::Dash;
    State start = State::WAIT;
    s32 nameText = 0;
    u32 extras = 0;
    f32 height = 0; ///< used instead of the tuning value, unless 0
};

constexpr u32 Dashes = CreatureCan::Dash, Puppet = CreatureCan::Fennimar;
constexpr u32 AllMoves = CreatureCan::Jump | CreatureCan::DoubleJump | CreatureCan::Bumper | CreatureCan::Rope |
                         CreatureCan::Pelo | CreatureCan::Sticky | CreatureCan::Dash;
constexpr u32 Hero = AllMoves | CreatureCan::ActionHelpers;

// The numbers of the texts with their names.
constexpr s32 PeloName = 5750, TovalName = 5751, BunoName = 5752, GampName = 5753;

// A row takes nothing over from its parent's row: P_BUNO_M has the parent P_PELO and still repeats
// Hero and Poses. What a row leaves out gets the defaults of Character, so P_PELO_S can dash and
// starts in WAIT. Parents must stand above their children, because FindClass sees just the rows
// registered so far.
constexpr Character Characters[] = {
    // The hero, his companions and their twins for races
    {"P_PELO", nullptr, Hero, State::WAIT, PeloName, Poses},
    {"P_PELO_R", nullptr, Hero, State::WAIT, PeloName},
    {"P_PELO_C", nullptr, AllMoves | CreatureCan::ChaseAnim},
    {"P_PELO_S", nullptr},
    {"P_PELO_T", nullptr},
    {"P_TOVAL", "P_PELO", Hero, State::WAIT, TovalName, Poses},
    {"P_BUNO_M", "P_PELO", Hero, State::WAIT, BunoName, Poses},
    {"P_AITOVA", "P_TOVAL", Hero, State::WAIT, TovalName, Poses | ComputerPlays},
    {"P_AIGAMP", "P_AITOVA", Hero, State::WAIT, GampName, Poses | ComputerPlays},
    {"P_AIBUNO", "P_AITOVA", Hero, State::WAIT, BunoName, Poses | ComputerPlays},

    // The apprentice, in several versions. Most of these stand still until a mission moves them
    {"P_FENNIM", nullptr, Puppet},
    {"P_F_PELO", "P_FENNIM", Puppet},
    {"P_F_CAKE", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_F_WASH", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_F_WASH2", "P_F_WASH", Puppet, State::STATIC_WAIT},
    {"P_F_CREP", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_F_POTA", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_PLAT01", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_SOUP01", "P_FENNIM", Puppet, State::STATIC_WAIT},
    {"P_P_COL", "P_FENNIM", Puppet, State::STATIC_WAIT},

    // The hero in mini-games
    {"P_P_BUT", nullptr},
    {"P_P_BKD", nullptr, Dashes, State::STATIC_WAIT},
    {"P_P_SOUP", nullptr, Dashes, State::STATIC_WAIT},
    {"P_P_SWMK", nullptr},
    {"P_P_SWKN", nullptr},
    {.name = "P_P_WCCT", .parent = nullptr, .height = 0.2f},
    {"P_FISH", nullptr, Dashes | CreatureCan::Fishing, State::FISHING_WAIT},
};
constexpr size_t NbCharacters = std::size(Characters);

/// One for each row; filled when they are registered.
constinit AgentClass_Z classes[NbCharacters] = {};

class Character_G : public Player_G {
public:
    // The abilities are copied into a field of the base class once; the other values are read from
    // the row whenever they are asked for.
    explicit Character_G(size_t newRow) : row(newRow) { abilities = Own().abilities; }

    const AgentClass_Z& GetAgentClass() const override { return classes[row]; }
    State GetStartingState() const override { return Own().start; }
    bool IsIAControlled() const override { return Own().extras & ComputerPlays; }
    const char* namePerso() const override { return Own().nameText ? TT(Own().nameText) : Player_G::namePerso(); }
    f32 GetPersoHeight() const override { return Own().height > 0 ? Own().height : Player_G::GetPersoHeight(); }

    void RegisterWithGame(const Game_ZHdl& newGame) override {
        Player_G::RegisterWithGame(newGame);
        if (CreaturesBoneManip* bones = GetBoneManip(); bones && Own().extras & Poses) {
            bones->AddBone(Bone::Pelvis);
            bones->AddBone(Bone::Neck);
            bones->AddBone(gData.AnimMgr->GetNodeByName(Name_Z(LeanBone)));
        }
        if (PlayerMove_G* mover = GetPlayerMove(); mover && IsIAControlled()) mover->PCom_RaceRaft(true);
    }

private:
    const Character& Own() const { return Characters[row]; }

    // Index into both Characters and classes.
    size_t row;
};

const AgentClass_Z& FindClass(const char* name) {
    // Rows that aren't registered yet have a null name and are skipped. A null or unknown name
    // gives the class of Player_G, so a misspelt parent causes no error here.
    for (const AgentClass_Z& cls : classes)
        if (name && cls.name && std::string_view(cls.name) == name) return cls;
    return Player_G::GetClass();
}

void Register(size_t row, BaseObject_Z* (*factory)()) {
    // The parent is kept as a pointer, which works for other rows because classes is a static
    // array whose entries don't move. The entry is filled before RegisterAgent receives it.
    classes[row] = {Characters[row].name, &FindClass(Characters[row].parent), {}};
    RegisterAgent(classes[row], factory);
}

// A factory is a plain function pointer without arguments and can't be told its row, so the row is
// a template argument and each row gets its own function.
template <size_t Row>
BaseObject_Z* NewCharacter() {
    return new Character_G(Row);
}

// The comma fold runs from the first row to the last, so P_PELO is registered by the time P_TOVAL
// looks for it.
template <size_t... Rows>
void RegisterRows(std::index_sequence<Rows...>) {
    (Register(Rows, NewCharacter<Rows>), ...);
}
} // namespace

void RegisterCharacters() { RegisterRows(std::make_index_sequence<NbCharacters>()); }
