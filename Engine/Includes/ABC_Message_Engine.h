/// The numbers of the messages that agents receive. Animations and levels carry them too, so they stay as they are.
/// The game's own begin at 100.
#pragma once

#include "NumberTypes.h"

enum EngineMessage_Z : s32 {
    msg_bones_touch = 29, ///< from the agent whose bone strikes; the parameter names a SkelMessage_Z

    msg_rtc_started = 43, ///< a cutscene begins; the parameter is its viewport, the sender its agent
    msg_rtc_ended = 44,   ///< the same when it is over

    // A mover to its agent, while it goes to a place by itself.
    msg_goto_step = 52,    ///< the parameter is the length of the way
    msg_goto_corner = 53,  ///< the first piece of its track lies behind it
    msg_goto_aborted = 54, ///< also when it has arrived; the one it went to hears it too

    // To who moves, from a volume that names no messages of its own.
    msg_entered_volume = 55,
    msg_left_volume = 56,
    msg_is_in_volume = 57, ///< from the start
    msg_reset_volume = 58, ///< to a volume: its animations go back to their start

    // Carrying and throwing.
    msg_carries = 61,       ///< to the carrier, from what it takes
    msg_let_go = 62,        ///< to the carrier, from what it carried
    msg_taken = 63,         ///< to what is taken
    msg_in_hand = 64,       ///< to what is taken: it has reached the hand
    msg_thrown = 65,        ///< to what is thrown
    msg_throw_ended = 66,   ///< to what was thrown
    msg_struck_target = 67, ///< to what was thrown and to its thrower, from the target
    msg_struck_partner = 68,
    msg_struck_other = 69,
    msg_struck = 70,       ///< to what moves, from what it ran into
    msg_throw_struck = 72, ///< to the thrower
    msg_way_free = 73,     ///< to what moves: it collides again, as nothing is in its place
    msg_struck_by_throw = 74,

    msg_act = 75, ///< a figure plays its act once
    msg_act_played = 76,
    msg_on_ground_of = 77, ///< to a character, from the ground that it stands on

    // To the camera that zones guide.
    msg_capture_0 = 78,
    msg_capture_1 = 79,
    msg_capture_2 = 80,
    msg_capture_end = 81,
    msg_capture_param_0 = 82,
    msg_capture_param_1 = 83,
    msg_capture_param_2 = 84,
    msg_camera_target_clear = 85,

    // To the agent that has an archive loaded.
    msg_stream_end = 86,
    msg_stream_error = 88,
    msg_stream_resumed = 90, ///< a load that was held has caught up
    msg_stream_aborted = 93, ///< an archive could not be loaded, or not all of it

    // To everyone in a game.
    msg_game_activated = 94,
    msg_game_deactivated = 95,
    msg_game_reset = 96,
    msg_sublevel_added = 97,
    msg_sublevel_loaded = 99,
};
