/// How the program paddles a raft around a course.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class Node_Z;
struct PCommand_Z;

/// Paddles for one frame along the spline of the node. A creature ahead of the first player paddles more slowly.
void PaddleAlong(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, Node_Z& course);
