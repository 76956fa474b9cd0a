/*
 * Connects the command console to the renderer. A typed command runs one of these functions, which
 * reads its words from `gData.Cons` and changes `gData.MainRdr`, so both must be set by then. Word
 * 0 is the command itself: a count of 2 means one argument. RegisterRendererCommands hands the
 * table of names and functions to the console, and the renderer's constructor calls it.
 */
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"

static bool SetSplitType() {
    // The number needs no check here, because InitViewport ignores anything but 1 to 4.
    if (gData.Cons->GetNbParam() == 2) gData.MainRdr->InitViewport(TruncToU32(gData.Cons->GetParamFloat(1)));
    return true;
}

static bool SetWorldToSplit() {
    if (gData.Cons->GetNbParam() != 3) return true;
    const World_ZHdl world(gData.ClassMgr->GetObjectByName(Name_Z("World_Z"), Name_Z(gData.Cons->GetParamStr(1))));
    const s32 viewport = gData.Cons->GetParamInt(2);
    // SetWorldToVp indexes the viewports without a check, so the range is tested first. With two
    // players, only 0 and 1 pass.
    if (world.IsValid() && viewport >= 0 && viewport < gData.MainRdr->GetNbViewport())
        gData.MainRdr->SetWorldToVp(viewport, world);
    return true;
}

static bool SetLodRender() {
    constexpr s32 Finest = 8;
    const s32 level = gData.Cons->GetParamInt(1);
    if (gData.Cons->GetNbParam() == 2 && level >= 1 && level <= Finest) gData.MainRdr->SetLodPatchMax(level);
    return true;
}

/// Sets a quality setting. Takes exactly one number, and clamps it to the range from 0 to Most.
template <u32 Renderer_Z::Quality::*Setting, u32 Most>
static bool SetQuality() {
    if (gData.Cons->GetNbParam() != 2 || !gData.Cons->IsParamFloat(1)) return false;
    // The setting is a template argument, so each setting gets a plain function that fits the
    // table. With a Most of 4, 9 becomes 4.
    gData.MainRdr->quality.*Setting = Min(TruncToU32(gData.Cons->GetParamFloat(1)), Most);
    return true;
}

static bool FitOnObject() {
    const Console_Z& words = *gData.Cons;
    if (words.GetNbParam() < 2) return false;
    // Without a third word, or when it isn't a number, viewport 0 is used.
    const s32 viewport = words.GetNbParam() == 3 && words.IsParamFloat(2) ? words.GetParamInt(2) : 0;
    if (viewport < 0 || viewport >= gData.MainRdr->GetNbViewport()) return false;
    gData.MainRdr->GetViewport(viewport).FitOnObject(Name_Z(words.GetParamStr(1)));
    return true;
}

static bool DisplayImage() {
    if (gData.Cons->GetNbParam() < 2) return false;
    String_Z<256> path;
    path.Sprintf("DB:>%s.TGA", gData.Cons->GetParamStr(1));
    const Bitmap_ZHdl image(gData.ClassMgr->GetResourceObject(path));
    if (!image.IsValid()) return false;
    // Comes after the check, so that a wrong name leaves the flag as it was.
    gData.MainRdr->DisableEffectFlag(EffectFlag::ImagesOff);
    gData.MainRdr->DrawImage(image);
    return true;
}

static bool MakeAVI() {
    gData.MainRdr->MakeAVI();
    return true;
}

static bool CloseAVI() {
    gData.MainRdr->CloseAVI();
    return true;
}

static bool StartRenderBench() { return true; }

void RegisterRendererCommands() {
    using Quality = Renderer_Z::Quality;
    // The highest u32, so that Min never lowers the number.
    constexpr u32 Any = 0xFFFFFFFF;
    constexpr CommandEntry_Z Commands[] = {
        {"SetSplitType", SetSplitType},
        {"SetWorldToSplit", SetWorldToSplit},
        {"SetLodRender", SetLodRender},
        {"SetLIghtingType", SetQuality<&Quality::lightingType, 4>, " [Pixel=0 Vertex=1]"},
        {"SetLodTexture", SetQuality<&Quality::lodTexture, Any>, "[Max=0,Min=max(level-1)]"},
        {"SetMaxAnisotropy", SetQuality<&Quality::maxAnisotropy, Any>, "[Min=1,Max=caps]"},
        {"SetTExtureFiltering", SetQuality<&Quality::textureFiltering, 3>, "[Bilinear=0,Trilinear=1,Anisotropic=2]"},
        {"FitOnObject", FitOnObject, " [ObjectName] [VpId=0]"},
        {"DisplayImage", DisplayImage, " [DB ImageName]"},
        {"MakeAVI", MakeAVI, "FrameBuffer - Fps"},
        {"CloseAVI", CloseAVI},
        {"StartRenderBench", StartRenderBench},
    };
    gData.Cons->AddCommands(Commands);
}
