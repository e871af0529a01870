#pragma once

#include "platform/live/zhi_bo_mgr.h"

namespace Live::Engine::Broadcast
{

/// Decides when the player may begin to broadcast the game.
class BroadcastManager
{
public:
    using LivePlatform = Game::IM::ZhiBoMgr::LivePlatform;
    enum Verdict : int { Accepted = 0, Unavailable = 2, AlreadyStarted, TooSoon };

    static inline LivePlatform currentPlatform = LivePlatform::Null;
    static inline bool m_IsTarnBroadcastLiveStarted = false;  // or starting

    static int ShowBroadcastLive(int liveType);                // returns a `Verdict`
    static void ShowTarnBroadcastLive(LivePlatform livetype);  // shows a refusal as a notice
    static void StopTarnbBroiadcastLive();
    static bool TarnBroadcastLiveEnabled() { return GetSystemVersion() >= 5; }
    static double GetSystemVersion();  // the API level

    static void Describe(TypeBuilder<BroadcastManager>& t);

private:
    static float SecondsToWait();

    static inline float lastSengMsgTime = -11;  // real time of the last start
};

/// Speaks to the live kit behind the platform kit's command channel.
class TarnBroadcastLive : public Draxen::Utility::Singleton<TarnBroadcastLive>
{
public:
    static TarnBroadcastLive& Inst() { return Instance(); }

    void ShowBroadcastLive();
    void StopBroiadcastLive();
    void OnHubsdkOnExtendFuncCall(int code, std::string_view jsonStr);

private:
    enum class Ticket { None, AskedToStart, AskedToRenew, Unwanted };

    void TarnBroadcastLiveGetUserTicket(Ticket use);
    void TarnBroadCastLiveOpen(std::string_view userTicket);
    void UpLoadInfo();
    void OnLiveMessage(const Json& message);

    Ticket ticket = Ticket::None;  // unwanted from a stop to the next start, though the kit may take a while to close
};

}
