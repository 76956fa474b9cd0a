/// Loads an archive, and gets messages about its progress. The command that opens an archive may name a subclass.
#pragma once

#include "ABC_Agent.h"
#include "StreamFile_Z.h"

class StreamAgent_Z : public ABC_Agent {
    AGENT_Z(StreamAgent_Z, ABC_Agent, {&StreamAgent_Z::StreamEnd, cat_running_stream},
            {&StreamAgent_Z::StreamAborted, cat_running_stream}, {&StreamAgent_Z::StreamError, cat_running_stream},
            {&StreamAgent_Z::StreamResumed, cat_running_stream});

public:
    StreamAgent_Z() { EnableFlag(AgentFlag::AlwaysRuns); }

    void OpenBigFile(const char* path);
    void CloseBigFile();
    /// Whether the resource comes from the last archive, and CloseBigFile hasn't been called since.
    bool HasLoaded(const BaseObject_ZHdl& resource) const;

    virtual void Start() {}
    virtual void End() { DeactivateCategory(cat_running_stream); }
    virtual void Resume();
    virtual void Resumed() {}
    virtual void Abort();
    virtual void Aborted() { DeactivateCategory(cat_running_stream); }
    bool MarkHandles() override;

    // Behaviours while an archive is being loaded.
    virtual void StreamEnd();
    virtual void StreamAborted();
    virtual void StreamError(); ///< tries again
    virtual void StreamResumed();

private:
    StreamFile_ZHdl loader;
};
