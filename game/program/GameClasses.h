/// The game's two tables of classes: levels, scripts and code create objects by these names.
#pragma once

/// The agents. The others come with the engine's hook, RegisterGameClasses.
void InitGameScriptClasses();
