/// Registers the game's classes, so that levels, scripts and code can create objects by name.
#pragma once

/// Registers the agents. All other classes come with RegisterGameClasses, which the engine calls.
void InitGameScriptClasses();
