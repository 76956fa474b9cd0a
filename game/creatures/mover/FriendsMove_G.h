/// The mover of friends and enemies, and the base of the players'.
#pragma once

#include "CreaturesMove_G.h"

class FriendsMove_G : public CreaturesMove_G {};
