/// The class of stream agent that the game asks for when it opens the archives of its levels and characters.
#pragma once

#include "StreamAgent_Z.h"

class StreamGameAgent_G : public StreamAgent_Z {
    AGENT_Z(StreamGameAgent_G, StreamAgent_Z);
};
