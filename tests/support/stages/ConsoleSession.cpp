/*
 * Runs a console against a temporary disc folder and steps it frame by frame. Lines and scripts
 * reach the commands registered here, and Say gathers its words in one string that all sessions
 * share, so two sessions at once would mix their records.
 */
#include "ConsoleSession.h"
#include "ConsoleInterp_Z.h"
#include "clock.h"
#include "disc.h"
#include "host_settings.h"

static std::string heard;

static bool Say() {
    // Parameter 0 is skipped. "Say a b" and then "Say c" give "a|b, c".
    if (!heard.empty()) heard += ", ";
    for (s32 i = 1; i < gData.Cons->GetNbParam(); ++i)
        heard += (i > 1 ? "|" : "") + std::string(gData.Cons->GetParamStr(i));
    return true;
}

static bool Wait() {
    gData.Cons->EnableFlag(ConsoleFlag::Wait);
    return true;
}

ConsoleSession::ConsoleSession() {
    heard.clear();
    startClock(ClockMode::Virtual, 60);
    hostSettings().disc = disc.path;
    // Writing a file also calls DVDInit, so the disc's path has to be set before.
    WriteScript("Start.tsc", "// nothing to do\n");
    gData.StreamMgr = new StreamManager_Z;
    gData.StreamMgr->Init();
    RegisterGlobalCommands();
    gData.Cons->AddCommand("Say", Say);
    gData.Cons->AddCommand("Wait", Wait);
    Type("SouRCe Start.tsc"); // the first script creates the object that runs scripts
    Run(5);
}

ConsoleSession::~ConsoleSession() {
    // The world and its heap end only after this body, so both objects can still be freed here.
    world.Delete(gData.Cons->GetInterp()->GetHandle());
    delete gData.StreamMgr;
    gData.StreamMgr = nullptr;
}

void ConsoleSession::WriteFile(const std::string& name, const std::string& content) {
    disc.Write(name, content);
    DVDInit(); // reads the disc's table of contents again
}

void ConsoleSession::RunText(const std::string& script) {
    gData.Cons->InterpFileBuffer(script.c_str(), s32(script.size()));
    Run();
}

void ConsoleSession::Run(s32 frames) {
    for (; frames > 0; --frames) {
        waitForRetrace();
        gData.StreamMgr->Update(1.0f / 60.0f);
        world.Run();
    }
}

// A console that is already free costs no frame.
bool ConsoleSession::RunUntilReady(s32 maxFrames) {
    while (IsWaiting() && maxFrames-- > 0) Run();
    return !IsWaiting();
}

std::string ConsoleSession::Heard() { return std::exchange(heard, {}); }
