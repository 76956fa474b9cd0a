/// The classes of the characters that can be played. Scripts give one to a figure: "CloneClass NIB P_PELO".
#pragma once

void RegisterCharacters();
