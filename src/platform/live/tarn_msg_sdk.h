#pragma once

#include "core/singleton.h"
#include "host/object/callback.h"

#include <string>

namespace Live::Engine::XTarnMsg
{

/// The boundary to the chat kit. The game has none: it is inert until these are set.
class TarnMsgSDKInterface : public Shared
{
public:
    static inline Callback<int(std::string_view json, int context)> Control;
    static inline Callback<std::string()> FetchMessage;  // the pending messages as one batch, or an empty text

    static void Describe(TypeBuilder<TarnMsgSDKInterface>& t);
};

/// Joins the chat groups of live rooms and hands their messages to the scripts.
class TarnMsgSDKClient : public Draxen::Utility::Singleton<TarnMsgSDKClient>
{
public:
    static TarnMsgSDKClient& Inst() { return Instance(); }

    void MsgSDKExecute(std::string_view json, int context = 0);  // and fetches
    void MsgSDKFetch();

    void MsgSDKConfig(std::string_view url);
    void MsgSDKRegist(uint64_t playerId, std::string_view gameName);
    void MsgSDKSub(int cid);
    void MsgSDKUnSub(int cid);
    void MsgSDKClose() { MsgSDKExecute(R"({"cmd":"close"})"); }

    static void Describe(TypeBuilder<TarnMsgSDKClient>& t);
};

}
