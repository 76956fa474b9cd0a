#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "DiscBuilder.h"
#include "Play.h"
#include "Renderer_Z.h"
#include "VectorMatchers.h"
#include "WorldManager_Z.h"
#include "World_Z.h"
#include "video_output.h"
#include <gtest/gtest.h>

namespace {
World_Z* FindWorld(const char* name) {
    return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z(name)));
}
} // namespace

TEST(SampleDisc, Look) {
    Play play(SAMPLE_DISC);
    ASSERT_TRUE(play.Until([] { return FindWorld("ATTIC") != nullptr; }));
    World_Z* attic = FindWorld("ATTIC");
    Node_ZHdl node(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z("EYE")));
    Camera_ZHdl lens(gData.ClassMgr->NewObject(Name_Z("Camera_Z"), Name_Z("LENS")));
    node.Get()->SetObject(lens.Get());
    Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
    gData.MainRdr->InitViewport(1);
    viewport.SetWorld(World_ZHdl(attic->GetHandle()));
    viewport.SetCamera(node);
    node.Get()->SetTranslation(attic->GetNodeByName(Name_Z("Start_Base")).Get()->GetWorldTranslation());
    node.Get()->Changed();
    node.Get()->Update();
    for (int i = 0; i < 3; ++i) {
        attic->Update(1 / 60.0f);
        if (i == 1) viewport.FitOnObject(Name_Z("BOX"));
        node.Get()->Changed();
        node.Get()->Update();
        viewport.UpdateFrustrum();
        play.Frames(3);
        writePng(shownPicture(), std::filesystem::path("/tmp/wt/disc-" + std::to_string(i) + ".png"));
    }
    printf("%s\n", play.report.c_str());
}
