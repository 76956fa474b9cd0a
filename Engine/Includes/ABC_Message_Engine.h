/// The numbers of the messages that agents get. Animations and levels contain them, too, so they must never change.
/// Nearly all of the game's own messages have numbers from 100 on.
#pragma once

#include "NumberTypes.h"

enum EngineMessage_Z : s32 {
    msg_bones_touch = 29, ///< to a figure that a striking bone touches; the parameter is the number of a SkelMessage_Z

    msg_rtc_started = 43, ///< a cutscene starts; the parameter is its viewport, the sender its agent
    msg_rtc_ended = 44,   ///< a cutscene has ended; the parameter is its viewport, the sender its agent

    // From a mover to its agent, while the mover goes to a place by itself.
    msg_goto_step = 52,   ///< sent in each step; the parameter is the distance from the start of the current segment
    msg_goto_corner = 53, ///< sent once, when the mover leaves the first segment of its track
    msg_goto_ended = 54,  ///< sent whether or not the mover has reached its goal; the target node's agent gets it, too

    // From a volume to a mover's agent, unless the volume has messages of its own.
    msg_entered_volume = 55,
    msg_left_volume = 56,
    msg_is_in_volume = 57, ///< replaces msg_entered_volume for a mover that is found inside without having come in
    msg_reset_volume = 58, ///< to a volume: sets its node animations back to their start

    // Carrying and throwing.
    msg_carries = 61,       ///< to the carrier, from the thing that it takes
    msg_let_go = 62,        ///< to the carrier, from the thing that it carried
    msg_taken = 63,         ///< to the thing that is taken
    msg_in_hand = 64,       ///< to the thing that is taken: it has reached the hand
    msg_thrown = 65,        ///< to the thing that is thrown
    msg_throw_ended = 66,   ///< to the thing that was thrown, when it has come to rest or was stopped
    msg_struck_target = 67, ///< to the thrown thing and to its thrower, from the target
    msg_struck_partner = 68,
    msg_struck_other = 69,
    msg_struck = 70,       ///< to a mover's agent: it has hit something; sent by that thing or by the agent itself
    msg_throw_struck = 72, ///< to the thrower: the thrown thing has hit something
    msg_way_free = 73,     ///< to a mover's agent: the mover was stuck, and now nothing touches it any more
    msg_struck_by_throw = 74,

    msg_act = 75, ///< makes a figure play its animation ActAnim once
    msg_act_played = 76,
    msg_in_water = 77, ///< to a character that is in water, from the agent of that water

    // To a camera that follows the camera zones of a level. The capture messages make it draw a map of these zones
    // (ZoneCapture_Z): they start and end the drawing, and set its parameters.
    msg_capture_0 = 78,
    msg_capture_1 = 79,
    msg_capture_2 = 80,
    msg_capture_end = 81,
    msg_capture_param_0 = 82,
    msg_capture_param_1 = 83,
    msg_capture_param_2 = 84,
    msg_camera_target_clear = 85,

    // To the agent that has asked for an archive.
    msg_stream_end = 86,
    msg_stream_error = 88,
    msg_stream_resumed = 90, ///< after an interruption, loading has reached the point where it stopped
    msg_stream_aborted = 93, ///< the archive couldn't be loaded, or only a part of it was

    // To the agents of a game.
    msg_game_activated = 94,
    msg_game_deactivated = 95,
    msg_game_reset = 96,
    msg_sublevel_added = 97,
    msg_sublevel_loaded = 99,
};
