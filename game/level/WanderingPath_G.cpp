/*
 * Collects the splines that are marked for wandering and draws the next one for a walker at
 * random. ParseHierarchy goes through the nodes, lets the keyword table fill one WayReader per
 * wandering spline, evens out the probabilities at both ends and stores the result in `splines`.
 * GetNextSpline adds up the probabilities as they stand, so it depends on NormalizeProba having
 * replaced each -1 first.
 */
#include "WanderingPath_G.h"
#include "ConditionObj.h"
#include "Keywords_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "Spline_Z.h"
#include "World_Z.h"

WanderingPath_G& WanderingPath() { return ScriptMgr().GetWanderingPath(); }

namespace {

constexpr Words_G WayWord({{"WANDERING"}});

bool IsWay(const Node_Z& node) { return Spline_Z::Of(&node) && FindLine(node.GetUserDefine(), WayWord["WANDERING"]); }

struct WayReader {
    /// Adds a spline to the choices. A wrong name keeps its probability, but leads to no spline.
    void AddChoice(const EditorLine& line) {
        Node_ZHdl next = node.GetWorld() ? node.GetWorld()->GetNodeByName(line.Name(1)) : Node_ZHdl();
        if (!next.IsValid() || next.Get() == &node || !IsWay(*next.Get())) {
            LogLine("Node %s: %s isn't another wandering spline", node.GetDebugName(), line.Word(1));
            next = {};
        }
        // -1 marks a choice without a number of its own. NormalizeProba replaces it once all lines
        // are read.
        end->next.Add({.probability = line.Has(2) ? line.Number(2) : -1, .spline = next});
    }
    const MissionDef_G* Mission(const EditorLine& line) const { return ConditionObj::GetMission(line.Word(1), node); }

    const Node_Z& node;
    WanderingSpline_G way{};
    WanderingSpline_G::End unsaid{}; ///< what the lines before the first START or END set; nothing uses it
    // This points into the reader itself. A copied reader would still write to the ends of the one
    // it was copied from.
    WanderingSpline_G::End* end = &unsaid;
};

using Line = const EditorLine&;
// START and END only move the reader's pointer, and the other words write to the end that it
// points to. So the order of the lines in the text matters.
constexpr Keyword<WayReader> EndWords[] = {
    {"START", [](WayReader& r, Line) { r.end = &r.way.start; }},
    {"END", [](WayReader& r, Line) { r.end = &r.way.end; }},
    {"ANIM", [](WayReader& r, Line l) { r.end->anim = l.Int(1); }, Takes::Number},
    {"WAIT", [](WayReader& r, Line l) { r.end->wait = l.Number(1); }, Takes::Number},
    {"WAIT_M_OPEN", [](WayReader& r, Line l) { r.end->openMission = r.Mission(l); }, Takes::Mission},
    {"WAIT_M_WON", [](WayReader& r, Line l) { r.end->wonMission = r.Mission(l); }, Takes::Mission},
    {"SPLINE", [](WayReader& r, Line l) { r.AddChoice(l); }, Takes::WanderingSpline},
};

} // namespace

void WanderingPath_G::TellWords(WordList_G& words) {
    words.Add(WayWord);
    words.Add(EndWords);
}

void WanderingPath_G::SharedDataInit(const Game_ZHdl& game) {
    // Drop the earlier splines first, because ParseHierarchy only adds to the list.
    Minimize();
    if (Node_Z* root = RootOf(game)) ParseHierarchy(*root);
}

void WanderingPath_G::ParseHierarchy(Node_Z& top) {
    for (const Node_Z* node = top.GetFollowing(&top); node; node = node->GetFollowing(&top)) {
        if (!IsWay(*node)) continue;
        WayReader reader{*node};
        reader.way.spline = Node_ZHdl(node->GetHandle());
        ReadKeywords(*node, node->GetUserDefine(), EndWords, reader);
        WanderingSpline_G::NormalizeProba(reader.way.end.next);
        WanderingSpline_G::NormalizeProba(reader.way.start.next);
        splines.Add(reader.way);
    }
}

void WanderingSpline_G::NormalizeProba(NextSplineArray& choices) {
    f32 left = 1, sharers = 0;
    for (const WanderingNextSpline_G& choice : choices) {
        left -= Max(choice.probability, 0.0f);
        // The choices without a probability share what is left. This also counts choices with a probability of 0, so
        // each share is then too small.
        if (choice.probability <= 0) ++sharers;
    }
    // The division is sound: a choice below 0 was also counted above, so `sharers` is at least 1
    // here.
    for (WanderingNextSpline_G& choice : choices)
        if (choice.probability < 0) choice.probability = left / sharers;
}

Node_ZHdl WanderingSpline_G::GetNextSpline(const NextSplineArray& choices) {
    if (choices.IsEmpty()) return {};
    const f32 drawn = Random();
    // The last choice isn't compared, so rounding can't leave a draw without a result. With 0.25
    // and 0.75, a draw of 0.1 gives the first, and 0.6 falls through to the last.
    const s32 last = choices.GetSize() - 1;
    f32 sum = 0;
    for (s32 i = 0; i < last; ++i) {
        sum += choices[i].probability;
        if (drawn < sum) return choices[i].spline;
    }
    return choices[last].spline;
}
