/*
 * Collects per-message traffic records by frame and answers queries about them. RecvMsgInfo turns
 * a script table into a record while recording is on; Add stores it, drops the oldest frame when
 * there are too many, and passes the record on to AddToPair, which joins the totals of the two
 * directions to update the extremes. The queries add up the same two total records. All state is
 * static, so there is one recording at a time, and SetRecord clears it at each start.
 */
#include "tools/log/network_flow_debug_kit.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"

#include <limits>

namespace NetworkFlow
{

using namespace host;

namespace
{

using Kit = NetworkFlowDebugKit;

constexpr struct {
    std::string_view key;
    bool isAverage;
} figureKinds[FigureCount] = {{"curLen", false},   {"allLen", false},   {"avgLen", true},
                              {"curCount", false}, {"allCount", false}, {"avgCount", true}};

double StartOfLowest(int figure)
{
    // The start has to be above whatever can come, so that the first total offered replaces it.
    // Averages arrive as floats, the other figures as 32-bit integers.
    if (figureKinds[figure].isAverage) return std::numeric_limits<float>::max();
    return std::numeric_limits<int32_t>::max();
}

void Offer(Kit::Extreme& extreme, bool isHighest, double value, int frame)
{
    // Strict comparisons: of equal totals the one offered first keeps its frame.
    if (isHighest ? value > extreme.value : value < extreme.value) extreme = {value, frame};
}

double Total(const Kit::FrameData& records, Figure figure)
{
    double total = 0;
    for (const char* name : {Kit::NETWORK_FLOW_C2S_MSG_SUM, Kit::NETWORK_FLOW_S2C_MSG_SUM}) {
        // A direction without a total record adds nothing.
        if (const auto found = records.find(name); found != records.end()) total += found->second.figures[figure];
    }
    return total;
}

}

void NetworkFlowDebugKit::SetRecord(bool value)
{
    isRecord = value;
    const int64_t now = (Clock::UtcNow() - Clock::UnixEpoch) / Clock::TicksPerSecond;
    if (value) {
        startRecordTime = now;
        Clear();
    }
    // Zero at the start. At the stop it is the length of the recording: from second 1000 to second
    // 1090 gives 90.
    captureTime = static_cast<int>(now - startRecordTime);
}

void NetworkFlowDebugKit::Clear()
{
    data.clear();
    startFrame = endFrame = 0;
    for (int figure = 0; figure < FigureCount; ++figure) {
        highest[figure] = {0, 0};
        lowest[figure] = {StartOfLowest(figure), 0};
    }
    ClearTmp();
}

void NetworkFlowDebugKit::ClearTmp()
{
    c2sTotal = s2cTotal = std::nullopt;
}

void NetworkFlowDebugKit::RecvMsgInfo(const Draxen::LuaTable& infoTable)
{
    if (!isRecord) return;
    NetworkFlowInfo info{infoTable.Get("name", ""), infoTable.Get("type", ""), infoTable.Get("c2s", false),
                         infoTable.Get("frame", 0)};
    for (int figure = 0; figure < FigureCount; ++figure) {
        const auto [key, isAverage] = figureKinds[figure];
        info.figures[figure] = isAverage ? double{infoTable.Get(key, 0.0f)} : infoTable.Get(key, 0);
    }
    Add(info);
}

void NetworkFlowDebugKit::Add(const NetworkFlowInfo& info)
{
    // Checked before the record is stored, so 65 held frames shrink to 64 even if the record
    // belongs to a frame that is already there.
    if (data.size() > maxRecordCount) DropOldestFrame();
    if (startFrame == 0) startFrame = info.frame;
    endFrame = info.frame;
    // A later record of the same name in the same frame replaces the earlier one.
    data[info.frame][info.name] = info;
    AddToPair(info);
}

void NetworkFlowDebugKit::DropOldestFrame()
{
    if (!data.contains(startFrame)) startFrame = data.begin()->first;  // the scripts' frames have run backwards
    const auto next = data.erase(data.find(startFrame));
    // The frame is already erased, so Recompute sees only what remains. `startFrame` must still
    // name the erased frame here, as the comparison depends on it.
    for (int figure = 0; figure < FigureCount; ++figure) {
        if (highest[figure].frame == startFrame) Recompute(Figure(figure), true);
        if (lowest[figure].frame == startFrame) Recompute(Figure(figure), false);
    }
    // After a restart of the frame count the oldest frame can have the highest number. With 901
    // dropped and 1 and 2 still held, nothing follows it, so the start wraps round to 1.
    startFrame = (next == data.end() ? data.begin() : next)->first;
}

void NetworkFlowDebugKit::Recompute(Figure figure, bool isHighest)
{
    Extreme& extreme = (isHighest ? highest : lowest)[figure];
    extreme.value = isHighest ? 0 : StartOfLowest(figure);
    for (const auto& [frame, records] : data) {
        // A frame with only one direction is passed over, since its half of a total could pass for
        // the lowest.
        if (records.contains(NETWORK_FLOW_C2S_MSG_SUM) && records.contains(NETWORK_FLOW_S2C_MSG_SUM))
            Offer(extreme, isHighest, Total(records, figure), frame);
    }
}

/// A pair is the first total of each direction since the last pair, also from different frames.
void NetworkFlowDebugKit::AddToPair(const NetworkFlowInfo& info)
{
    if (info.name == NETWORK_FLOW_C2S_MSG_SUM && !c2sTotal) c2sTotal = info.figures;
    if (info.name == NETWORK_FLOW_S2C_MSG_SUM && !s2cTotal) s2cTotal = info.figures;
    if (!c2sTotal || !s2cTotal) return;
    for (int figure = 0; figure < FigureCount; ++figure) {
        // With 10 from the client in frame 5 and 30 from the server in frame 7, a total of 40 is
        // offered for frame 7. Another client total between them is ignored.
        const double total = (*c2sTotal)[figure] + (*s2cTotal)[figure];
        Offer(highest[figure], true, total, info.frame);
        Offer(lowest[figure], false, total, info.frame);
    }
    ClearTmp();
}

const NetworkFlowDebugKit::FrameData* NetworkFlowDebugKit::GetFrameData(int frame)
{
    const auto found = data.find(frame);
    return found == data.end() ? nullptr : &found->second;
}

std::optional<int> NetworkFlowDebugKit::NearestFrame(int frame)
{
    auto found = data.upper_bound(frame);
    // One step back from the first later frame: with 10, 20 and 30 held, 25 leads to 20. Frames
    // numbered below the start don't count.
    if (found == data.begin() || (--found)->first < startFrame) return std::nullopt;
    return found->first;
}

int64_t NetworkFlowDebugKit::TotalAt(int frame, Figure figure)
{
    const FrameData* records = GetFrameData(frame);
    return records ? static_cast<int64_t>(Total(*records, figure)) : 0;
}

int64_t NetworkFlowDebugKit::TotalUpTo(int frame, Figure figure)
{
    const std::optional<int> nearest = NearestFrame(frame);
    return nearest ? TotalAt(*nearest, figure) : 0;
}

/// The frames without records since the nearest one count as silent.
float NetworkFlowDebugKit::AverageUpTo(int frame, Figure figure)
{
    const std::optional<int> nearest = NearestFrame(frame);
    if (!nearest) return 0;
    const double before = startFrame - 1.0;
    // The average times its frames gives the sum, which is then spread up to the frame asked for.
    // With a start of 11, an average of 6 at frame 20 becomes 6 * 10 / 20 = 3 at frame 30. The
    // divisor is at least 1, because the nearest frame is never before the start.
    return static_cast<float>(Total(data.at(*nearest), figure) * (*nearest - before) / (frame - before));
}

void NetworkFlowDebugKit::Describe(TypeBuilder<NetworkFlowDebugKit>& t)
{
    t.Name("NetworkFlow.NetworkFlowDebugKit");
    t.Method("RecvMsgInfo", &RecvMsgInfo);
}

static const Registered<NetworkFlowDebugKit> registered;

}
