/// Has an archive loaded and hears how it goes. The command that opens an archive may name a subclass of it.
#pragma once

#include "ABC_Agent.h"
#include "StreamFile_Z.h"

class StreamAgent_Z : public ABC_Agent {
public:
    void OpenBigFile(const char* path);

    virtual void Start() {}
    virtual void End() { isStreaming = false; }
    virtual void Resume(s32);
    virtual void Resumed() {}
    virtual void Abort();
    virtual void Aborted() { isStreaming = false; }
    bool MarkHandles() override;

    /// While an archive is being loaded.
    bool IsStreaming() const { return isStreaming; }
    // To build: the behaviours that wait for these messages.
    void Receive(s32 message, const BaseObject_ZHdl& sender, f32 param) override;

private:
    StreamFile_ZHdl loader;
    bool isStreaming = false;
};
