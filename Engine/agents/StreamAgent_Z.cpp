/*
 * Creates a loader by class name, starts it on an archive with this agent as the listener, and
 * turns the loader's messages into calls of virtual hooks. While streaming, a message goes
 * straight to its hook and isn't queued for behaviours. The base End and Aborted finish the
 * streaming, after which messages are ignored.
 */
#include "StreamAgent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Messages_Z.h"
#include "Paths_Z.h"

void StreamAgent_Z::OpenBigFile(const char* path) {
    loader = StreamFile_ZHdl(gData.ClassMgr->NewObject(Name_Z("StreamFile_Z"), Name_Z(path)));
    StreamFile_Z* file = loader.Get();
    if (!file) return;
    char system[256];
    PathKDBToSys(path, system, sizeof system);
    file->Start(system, ABC_AgentHdl(GetHandle()));
    Start();
    isStreaming = true;
}

void StreamAgent_Z::Resume(s32) {
    if (StreamFile_Z* file = loader.Get()) file->Resume();
}

void StreamAgent_Z::Abort() {
    if (StreamFile_Z* file = loader.Get()) file->Abort();
}

bool StreamAgent_Z::MarkHandles() {
    if (!ABC_Agent::MarkHandles()) return false;
    // The loader is marked only after the base class agrees to go on.
    gData.ClassMgr->MarkHandles(loader);
    return true;
}

void StreamAgent_Z::Receive(s32 message, const BaseObject_ZHdl&, f32) {
    if (!isStreaming) return;
    switch (message) {
    case Message::StreamEnd: End(); break;
    case Message::StreamError: Resume(0); break;
    case Message::StreamResumed: Resumed(); break;
    case Message::StreamAborted: Aborted(); break;
    }
}
