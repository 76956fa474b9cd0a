/// What the start-up script defines for the menus: languages, levels, movies, briefings, party games. No menu uses the
/// briefings, party games and championships, and the sample disc defines none.
#pragma once

#include "DynArray_Z.h"
#include "Name_Z.h"

class LevelData_G;
class MissionDef_G;

/// A language that the disc offers.
struct langDefine {
    s32 NameTextId = 0;
    s32 TextLanguage = 0, WaveLanguage = 0, MpegLanguage = 0; ///< the numbers of its texts, speech and movie sound
    s32 Code = -1;                                            ///< LanguageEnum_Z; -1 for any other language
};

/// The label of a line on the page "Extras": a text, or the number of one of the disc's texts.
struct MenuLabel_G : public String_Z<32> {
    const char* GetShown() const;
};

/// A line of the page "Extras" that starts a level.
struct LevelMenu_G {
    static constexpr s32 MaxCharacters = 4;

    String_Z<128> GetCommand() const;

    MenuLabel_G Label;
    String_Z<36> Level;
    String_Z<9> Characters[MaxCharacters];
    MissionDef_G* Mission = nullptr; ///< the mission that is opened before the level starts; null for none
};

/// A line of the page "Extras" that plays a movie.
struct MovieMenu_G {
    MenuLabel_G Label;
    String_Z<16> Movie;
};

struct Brief {
    Name_Z Name;
    s32 Number = 0;
    Name_Z Picture;
    MissionDef_G *MissionToWin = nullptr, *OtherMission = nullptr;
};

/// A game for several players.
struct MultiGame {
    using Relocatable_Z = void;

    Name_Z Name;
    s32 ShopNumbers[2] = {-1, -1};
    DynArray_Z<LevelData_G*> Levels;
    s32 IAPlayers = 0; ///< the number of players that the computer plays
};

/// Several party games that are played one after the other.
struct Championship {
    using Relocatable_Z = void;

    Name_Z Name;
    s32 ShopNumbers[3] = {-1, -1, -1};
    DynArray_Z<Name_Z> Games;
};

struct MenuDefinitions_G : public HeapObject_Z {
    // Null for a name that wasn't defined.
    Brief* GetBriefFromName(const Name_Z& name);
    const MultiGame* GetMultiGame(const Name_Z& name);
    const Championship* GetChampionship(const Name_Z& name);

    DynArray_Z<langDefine> ArrayLang;
    DynArray_Z<LevelMenu_G> LevelMenus, LevelDemoMenus;
    DynArray_Z<MovieMenu_G> MpegMenus;
    DynArray_Z<Brief> BriefData;
    DynArray_Z<MultiGame> MultiGames;
    DynArray_Z<Championship> Championships;
};

/// The only instance; it exists for the whole run.
MenuDefinitions_G& MenuDefinitions();
