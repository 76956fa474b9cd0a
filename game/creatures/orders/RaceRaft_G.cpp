#include "RaceRaft_G.h"
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"
#include "LevelAgent_G.h"
#include "MissionManager_G.h"
#include "Mission_Multi_Race.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"
#include "Spline_Z.h"
#include "Trigo_Z.h"

bool RaceRaft(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z&) {
    const Mission_Multi_Race* race = Missions().GetActive<Mission_Multi_Race>();
    const bool racing = race && !LevelAgent().PlayerInteractionsFreezed();
    if (c->NewCommand) c->PaddleTimer = 0;
    if (c->NewCommand || !racing) c->CommandTimer = 0;
    if (Node_Z* course = racing ? race->GetSplineInfo().node.Get() : nullptr) PaddleAlong(c, dt, pad, *course);
    return false;
}

void PaddleAlong(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, Node_Z& course) {
    constexpr f32 ReactionTime = 0.1f, LookAhead = 1;
    // The time between two strokes, in seconds, is Stroke. It varies by up to Mood in a slow wave, grows by up to
    // EasesOff with the lead over the player, and shrinks by up to Chance at random. MoodRate is in radians per second.
    constexpr f32 Stroke = 0.6f, Mood = 0.2f, EasesOff = 0.2f, Chance = 0.2f, MoodRate = 0.5f;
    const Node_ZHdl place(course.GetHandle());
    const Spline_Z* spline = SplineOf(&course);
    const f32 length = spline ? spline->GetBestLength(place) : 0;
    c->CommandTimer += dt;
    if (c->CommandTimer < ReactionTime || length <= 0) return;

    const f32 ratio = NearestRatio(*spline, course, c->Position), ahead = ratio + LookAhead / length;
    Vec3f target = VEC3F_NULL;
    spline->GetValueOnTrack(place, ahead > 1 ? ahead - 1 : ahead, target);
    pad.WantedMove = target - c->Position;
    pad.WantedMove.CNormalize();

    Vec3f rival;
    const f32 lead =
        GetPlayerPos(rival) ? Clamp(length * (ratio - NearestRatio(*spline, course, rival)), 0.0f, 1.0f) : 0;
    c->PaddleTimer += dt;
    if (c->PaddleTimer <= Stroke + Mood * O_Sin(MoodRate * c->CommandTimer) + EasesOff * lead) return;
    pad.Buttons[Button::Context].Pressed = true; // for this frame only, so that it counts as a press
    c->PaddleTimer = Chance * Random();
}
