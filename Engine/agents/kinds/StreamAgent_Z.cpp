/*
 * Passes commands on to a StreamFile_Z and turns the messages about its progress into calls of
 * virtual functions. OpenBigFile switches on cat_running_stream, in which those messages are
 * handled; End and Aborted switch it off again by default.
 */
#include "StreamAgent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Paths_Z.h"

void StreamAgent_Z::OpenBigFile(const char* path) {
    loader = StreamFile_ZHdl(gData.ClassMgr->NewObject(Name_Z("StreamFile_Z"), Name_Z(path)));
    StreamFile_Z* file = loader.Get();
    // Without a loader, Start isn't called and the category isn't switched on.
    if (!file) return;
    char system[256];
    PathKDBToSys(path, system, sizeof system);
    file->Start(system, ABC_AgentHdl(GetHandle()));
    Start();
    ActivateCategory(cat_running_stream);
}

void StreamAgent_Z::CloseBigFile() {
    if (StreamFile_Z* file = loader.Get()) file->LetGo();
}

bool StreamAgent_Z::HasLoaded(const BaseObject_ZHdl& resource) const {
    const StreamFile_Z* file = loader.Get();
    return file && file->HasLoaded(resource);
}

void StreamAgent_Z::Resume() {
    if (StreamFile_Z* file = loader.Get()) file->Resume();
}

void StreamAgent_Z::Abort() {
    if (StreamFile_Z* file = loader.Get()) file->Abort();
}

bool StreamAgent_Z::MarkHandles() {
    if (!ABC_Agent::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(loader);
    return true;
}

void StreamAgent_Z::StreamEnd() {
    if (Message(msg_stream_end)) End();
}

void StreamAgent_Z::StreamAborted() {
    if (Message(msg_stream_aborted)) Aborted();
}

void StreamAgent_Z::StreamError() {
    // Resume is virtual, so a subclass can answer an error differently, for example by calling
    // Abort.
    if (Message(msg_stream_error)) Resume();
}

void StreamAgent_Z::StreamResumed() {
    if (Message(msg_stream_resumed)) Resumed();
}
