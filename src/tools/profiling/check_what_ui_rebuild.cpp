/*
 * Records which interface elements wait for a rebuild, and why, and writes the result as two
 * tables. StartRecord resets the tallies and hooks CommonUpdate to Canvas::willRender; each call
 * then adds the pending layout and graphic queues to one tally by element and one by canvas.
 * StopRecord unhooks it, writes the file and clears the tallies. All state is global to this file,
 * so there is one recording at a time.
 */
#include "tools/profiling/check_what_ui_rebuild.h"

#include "core/date.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_updates.h"

#include <set>

namespace Draxen
{

namespace
{

struct RebuildLogItem {
    std::string name, canvasName, path;
    int rebuildCount = 0;  // of a canvas: frames
    int layoutRebuildCount = 0, graphicCount = 0;
};
using Tally = std::map<std::string, RebuildLogItem>;

bool isRecording = false;
Tally logItems;   // by path
Tally logCanvas;  // by name
double startTimestamp = 0;
int startFrameCount = 0;

std::string GetTreePath(const Transform& node)
{
    // Recursion puts the root first, as in "Root/Panel/Button". Elements with equal paths share a
    // row of the tally.
    return node.parent() ? GetTreePath(*node.parent()) + "/" + node.name() : node.name();
}

// The pointer to member picks the counter to raise beside the total, so an element in both queues
// of a frame gets a rebuildCount of 2, one for each reason.
void Count(const std::vector<Ref<UiComponent>>& queue, int RebuildLogItem::* reason, std::set<std::string>& countedCanvases)
{
    for (const Ref<UiComponent>& element : queue) {
        if (!element) continue;
        const Ref<Canvas> canvas = element->gameObject().InParents<Canvas>(true);
        const std::string path = GetTreePath(element->transform()), canvasName = canvas ? canvas->name() : "";
        // An existing row keeps its counts; the new item is used only when the path is first seen.
        RebuildLogItem& item = logItems.try_emplace(path, RebuildLogItem{element->name(), canvasName, path}).first->second;
        ++item.rebuildCount;
        ++(item.*reason);

        if (!canvas) continue;
        const auto [canvasPath, isFirst] = countedCanvases.insert(GetTreePath(canvas->transform()));
        if (isFirst) ++logCanvas.try_emplace(canvasName, RebuildLogItem{"", canvasName, *canvasPath}).first->second.rebuildCount;
    }
}

/// The most rebuilt first. The pattern gets the row's number and then the fields in their order.
std::string Rows(const Tally& tally, std::string_view pattern)
{
    // A multimap keeps rows with equal counts, in the order of their keys. It points into the
    // tally, which mustn't change meanwhile.
    std::multimap<int, const RebuildLogItem*, std::greater<>> sorted;
    for (const auto& [key, item] : tally) sorted.emplace(item.rebuildCount, &item);
    std::string rows;
    for (int number = 1; const auto& [count, item] : sorted)
        rows += Format(pattern, number++, item->name, item->canvasName, item->path, count, item->layoutRebuildCount,
                       item->graphicCount);
    return rows;
}

void DumpRebuildLogs()
{
    const auto seconds = static_cast<float>(Time::realtimeSinceStartup() - startTimestamp);
    const int frames = Time::frameCount - startFrameCount;
    std::string text = Format("duringTime:{0},,,duringFrameCount:{1}\n", seconds, frames);
    // Canvas rows have no element name, so the pattern leaves out {1}; {4} is the rebuild count.
    text += "no,canvasName,canvasPath,rebuildFrameCount\n" + Rows(logCanvas, "{0},{2},{3},{4}\n");
    text += std::string(104, '-') + Format("\nduringTime:{0}, duringFrameCount:{1}\n", seconds, frames);
    text += "no,name,canvasName,rebuildCount,layoutReasonCount,graphicReasonCount,path\n";
    text += Rows(logItems, "{0},{1},{2},{4},{5},{6},{3}\n");
    ReplaceFile(
        Format("{0}/record_ui_build_{1}.csv", Utility::PUtil::persistentDataPath(), FormatDate(Clock::Now(), "yyyyMMddHHmmss")),
        text);
}

void ClearTallies()
{
    logItems.clear();
    logCanvas.clear();
}

}

void CheckWhatUIRebuild::StartRecord()
{
    isRecording = true;
    ClearTallies();
    startTimestamp = Time::realtimeSinceStartup();
    startFrameCount = Time::frameCount;
    // Removing first keeps a second start without a stop from counting every frame twice.
    Canvas::willRender.Remove(&CommonUpdate);
    Canvas::willRender.Add(&CommonUpdate);
}

void CheckWhatUIRebuild::StopRecord()
{
    isRecording = false;
    Canvas::willRender.Remove(&CommonUpdate);
    // Must come before the clearing. If writing throws, the old counts stay until the next start
    // clears them.
    DumpRebuildLogs();
    ClearTallies();
}

void CheckWhatUIRebuild::CommonUpdate()
{
    if (!isRecording) return;
    // New for each call and shared by both queues, so a canvas with elements in both is counted
    // once.
    std::set<std::string> countedCanvases;
    Count(CanvasUpdates::pendingLayout(), &RebuildLogItem::layoutRebuildCount, countedCanvases);
    Count(CanvasUpdates::pendingGraphics(), &RebuildLogItem::graphicCount, countedCanvases);
}

void CheckWhatUIRebuild::Destroy()
{
    // StopRecord doesn't test the flag itself and would write a file even when nothing was
    // recorded.
    if (isRecording) StopRecord();
}

}
