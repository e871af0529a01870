#pragma once

#include "core/names.h"

#include <array>
#include <map>
#include <optional>
#include <string>

namespace Draxen
{
class LuaTable;
}

namespace NetworkFlow
{

/// Bytes (`Len`) and messages (`Count`): of one frame, of all so far, and on average in a frame.
enum Figure { CurLen, AllLen, AvgLen, CurCount, AllCount, AvgCount, FigureCount };

/// The traffic of one message in one frame, as the scripts have counted it.
struct NetworkFlowInfo {
    std::string name, type;
    bool c2s = false;
    int frame = 0;
    std::array<double, FigureCount> figures{};  // a double holds the scripts' integers and their sums exactly
};

/// Keeps the network traffic of the latest frames while a recording is on, with the highest and lowest totals.
class NetworkFlowDebugKit
{
public:
    static constexpr char NETWORK_FLOW_C2S_MSG_SUM[] = "c2s_msg_sum", NETWORK_FLOW_S2C_MSG_SUM[] = "s2c_msg_sum";
    static constexpr int maxRecordCount = 64;  // frames; one more is held until the next record comes

    using FrameData = std::map<std::string, NetworkFlowInfo, std::less<>>;
    struct Extreme {
        double value;
        int frame;
    };

    inline static bool isRecord = false;
    inline static int startFrame = 0, endFrame = 0;                      // a start of 0 is not set yet
    inline static int captureTime = 0;                                   // seconds of the last recording
    inline static std::array<Extreme, FigureCount> highest{}, lowest{};  // of both directions together
    static int64_t captureFrame() { return int64_t{endFrame} - startFrame + 1; }

    static void SetRecord(bool value);
    static void RecvMsgInfo(const Draxen::LuaTable& infoTable);
    static void Add(const NetworkFlowInfo& info);
    static void Clear();
    static void ClearTmp();  // forgets a total that waits for that of the other direction

    static const FrameData* GetFrameData(int frame);  // null for a frame without records

    // Both directions together: of exactly that frame, and of the nearest one up to it.
    static int64_t GetCurLen(int frame) { return TotalAt(frame, CurLen); }
    static int64_t GetCurCount(int frame) { return TotalAt(frame, CurCount); }
    static int64_t GetAllLen(int frame) { return TotalUpTo(frame, AllLen); }
    static int64_t GetAllCount(int frame) { return TotalUpTo(frame, AllCount); }
    static float GetAvgLen(int frame) { return AverageUpTo(frame, AvgLen); }
    static float GetAvgCount(int frame) { return AverageUpTo(frame, AvgCount); }

    static void Describe(host::TypeBuilder<NetworkFlowDebugKit>& t);

private:
    static void DropOldestFrame();
    static void AddToPair(const NetworkFlowInfo& info);
    static void Recompute(Figure figure, bool isHighest);
    static std::optional<int> NearestFrame(int frame);
    static int64_t TotalAt(int frame, Figure figure);
    static int64_t TotalUpTo(int frame, Figure figure);
    static float AverageUpTo(int frame, Figure figure);

    inline static std::map<int, FrameData> data;
    inline static int64_t startRecordTime = 0;                                        // seconds
    inline static std::optional<std::array<double, FigureCount>> c2sTotal, s2cTotal;  // the halves of a pair
};

}
