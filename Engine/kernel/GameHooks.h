/// Functions of the game that the engine calls, most of them at start-up. The game library defines them.
#pragma once

/// Sets `gData.GameFlags`.
void GetFlagsFromGame();
/// Creates the script managers, and defines the game's input actions.
void GameProgramInit();
void GameProgramClose();
void RegisterGameClasses();
void RegisterGameCommands();
/// Replaces the placeholders in a text that contains "STR_", in place. `capacity`: the size of its buffer in bytes.
void LanguageHandleSTR(char* text, unsigned capacity);
