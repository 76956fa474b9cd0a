/// Registers the game's agents, together with the words that the texts of their nodes may have. A class that has such
/// words declares them:
///
///     static void TellWords(WordList_G& words);
///
/// The words of its parent class are valid for it, too.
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

/// Registers agent classes of the game, and the words that the texts of their nodes may have.
template <class... Agents>
void RegisterGameAgents() {
    RegisterAgents<Agents...>();
    (ScriptMgr().TextReaders.Add(MakeTextReader<Agents>()), ...);
}
