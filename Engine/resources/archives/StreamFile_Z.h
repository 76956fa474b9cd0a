/// Loads an archive from the disc while the game continues. It reads the resources block by block. When all are there,
/// it links them to each other and makes them ready for use (see LoadedResources_Z). Until the load has ended, scripts
/// and queued console lines wait. The agent that has started the load then gets a message.
///
/// If a resource is damaged or of an unknown class, the log says so, and the load goes on. If the archive is missing,
/// cut short or not an archive of this version, the load ends early: the resources that have been read are still made
/// ready, and the agent gets msg_stream_aborted.
#pragma once

#include "ABC_Agent.h"
#include "BigFileRsc_Z.h"
#include "GCStream_Z.h"
#include "Manipulator_Z.h"

class StreamFile_Z : public Manipulator_Z {
public:
    StreamFile_Z() : Manipulator_Z(GroupStreaming) {}
    ~StreamFile_Z() override { Release(); }

    void Start(const char* newPath, const ABC_AgentHdl& newAgent);
    void Update(f32 dt) override;
    /// Continues a load that stopped because this loader was deactivated. If necessary, repeats the last read. The
    /// agent gets msg_stream_resumed when the load has reached the state in which it stopped.
    void Resume();
    /// Lets the garbage collection delete what was loaded, if it isn't in use. Until then, everything stays, because
    /// the next lines of a script may use it.
    void LetGo();
    /// Whether this load has created the resource, and still keeps it.
    bool HasLoaded(const BaseObject_ZHdl& resource) const { return loaded.Contains(resource); }
    /// Makes the load end early (see above).
    void Abort() { aborted = true; }
    bool IsLoading() const { return state != State::Ended; }
    bool MarkHandles() override;

private:
    enum class State : u8 { Open, ReadHeader, CheckHeader, ReadBlock, LoadBlock, Passes, Ended };
    struct Block {
        u32 nbResources;
        u32 nbSectors;
        u32 offset; ///< in the shared buffer
    };

    void CheckHeader();
    Block GetBlock(u32 index) const;
    void ReadBlock();
    void LoadBlock();
    void NextBlock();
    void BeginPasses();
    void End();
    /// Frees everything that a load has in use.
    void Release();
    /// Ends the load early and logs why.
    void Fail(const char* why);
    void Tell(s32 message) const;

    State state = State::Ended;
    /// The state in which a resumed load had stopped. When `state` reaches it again, the agent gets msg_stream_resumed,
    /// and this becomes Ended.
    State resumedAt = State::Ended;
    bool aborted = false;
    bool keepsLoaded = false; ///< from Start to LetGo
    bool hadVSync = false;    ///< whether VSync was on before the load, and must be switched on again after it
    u32 nbTries = 0;          ///< failed attempts to read the header
    String_Z<256> path;
    ABC_AgentHdl agent;
    GCStream_Z stream;
    LoadedResources_Z loaded;

    u32 nbBlocks = 0;
    u32 blockIndex = 0;
    u32 sector = 0;        ///< where the current block begins
    bool isShared = false; ///< whether all blocks share one buffer, each with its own place in it
    u32 bufferSize = 0;
    u8* buffer = nullptr;
    u8* block = nullptr; ///< the current one, in the buffer
    u8 header[BigFileSector];
};
using StreamFile_ZHdl = Handle_Z<StreamFile_Z>;
