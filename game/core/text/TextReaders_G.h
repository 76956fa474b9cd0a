/// The game's agents, and what the texts of their things may say. A class that has words declares them:
///
///     static void TellWords(WordList_G& words);
///
/// Those of the class that it comes from hold for it, too. To be known by its name, a class is registered; its words
/// come along.
#pragma once

#include "ABC_Agent.h"
#include "ScriptManager_G.h"
#include "Words_G.h"

template <class Agent>
TextReader_G MakeTextReader() {
    if constexpr (requires(WordList_G & words) { Agent::TellWords(words); })
        return {Agent::GetClass().name, Agent::TellWords};
    else
        return {Agent::GetClass().name, [](WordList_G&) {}};
}

/// As RegisterAgents does for the engine's.
template <class... Agents>
void RegisterGameAgents() {
    RegisterAgents<Agents...>();
    (ScriptMgr().TextReaders.Add(MakeTextReader<Agents>()), ...);
}
