/// How the machine paddles a raft round a course.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class Node_Z;
struct PCommand_Z;

/// One frame of the order RaceRaft, on the spline that the node shows. Who leads the first player eases off.
void PaddleAlong(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, Node_Z& course);
