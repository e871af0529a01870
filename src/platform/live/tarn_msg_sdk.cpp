/*
 * Turns requests about chat groups into JSON commands for the kit and carries the kit's messages
 * back to the scripts. Every command passes through `MsgSDKExecute`, which fetches right after
 * sending, so replies already waiting are delivered in the same call. A fetched batch is checked,
 * handed to Lua as the raw text and logged. Errors on this path end in the log and don't reach the
 * caller.
 */
#include "platform/live/tarn_msg_sdk.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/live/zhi_bo_mgr.h"

namespace Live::Engine::XTarnMsg
{

using Game::IM::ZhiBoMgr;

namespace
{

constexpr char RoomChatPrefix[] = "roomchat_", GameChatPrefix[] = "gamechat_";

// Both groups of a channel are joined or left in one command: `sub` with 42 names `roomchat_42`
// and `gamechat_42`.
std::string GroupCommand(const char* command, int cid)
{
    const std::string id = std::to_string(cid);
    return Json::Object({{"cmd", command}, {"groups", Json::List({RoomChatPrefix + id, GameChatPrefix + id})}}).Write();
}

/// Throws for a batch whose published messages have the wrong shape.
void ProcessMsgSKDFetchData(std::string_view json)
{
    // This pass only checks and keeps nothing. Elements that aren't `pub`, or lack a list or a
    // group, are skipped without an error.
    for (const Json& element : Json::Parse(json).TakeItems()) {
        if (element.Text("cmd") != "pub") continue;
        const Json& data = element["data"];
        if (!data.Find("list") || !data.Find("group")) continue;
        const std::string& group = data["group"].AsText();
        // `roomchat_42` leaves `42`, which parses, while `gamechat_x` leaves `x` and throws.
        if (!ParseInt(Replace(group, group.starts_with(RoomChatPrefix) ? RoomChatPrefix : GameChatPrefix, "")))
            throw JsonError("the chat group " + group + " names no channel");
        for (const Json& message : data["list"].Items()) {
            if (!message.Find("nick") || !message.Find("msg_body")) throw JsonError("a chat message lacks its sender or text");
        }
    }
}

}

void TarnMsgSDKClient::MsgSDKExecute(std::string_view json, int context)
{
    ZhiBoMgr::Inst().Log(Format("MsgSDK:{0}", json));
    // Guarded by itself, so that a command that fails still lets the fetch below run.
    ZhiBoMgr::Logged([&] { TarnMsgSDKInterface::Control(json, context); });
    MsgSDKFetch();
}

void TarnMsgSDKClient::MsgSDKFetch()
{
    ZhiBoMgr::Logged([] {
        const std::string batch = TarnMsgSDKInterface::FetchMessage();
        if (batch.empty()) return;
        // The inner guard keeps a malformed batch from stopping the delivery: the error is logged
        // and the scripts still get the text. The outer one covers the fetch and the Lua call.
        ZhiBoMgr::Logged([&] { ProcessMsgSKDFetchData(batch); });
        AppFacade::instance().CallLuaFunc("dz.cmd.onGetMsgFromTarnSDK", batch);
        ZhiBoMgr::Inst().Log("MsgSDK:" + batch);
    });
}

void TarnMsgSDKClient::MsgSDKConfig(std::string_view url)
{
    MsgSDKExecute(Json::Object({{"cmd", "config-http"}, {"address", url}}).Write());
}

void TarnMsgSDKClient::MsgSDKRegist(uint64_t playerId, std::string_view gameName)
{
    // The name goes through `Json` so that its quotes are escaped, while the id is written as bare
    // digits: player 7 gives `"uid":7`.
    MsgSDKExecute(R"({"cmd":"regist","info":{"uid":)" + std::to_string(playerId) + R"(,"game_name":)" + Json(gameName).Write() +
                  "}}");
}

void TarnMsgSDKClient::MsgSDKSub(int cid)
{
    MsgSDKExecute(GroupCommand("sub", cid));
}

void TarnMsgSDKClient::MsgSDKUnSub(int cid)
{
    MsgSDKExecute(GroupCommand("unsub", cid));
}

void TarnMsgSDKInterface::Describe(TypeBuilder<TarnMsgSDKInterface>& t)
{
    t.Name("Live.Engine.XTarnMsg.TarnMsgSDKInterface").Base<Shared>();
    t.Constructor<>();
}

void TarnMsgSDKClient::Describe(TypeBuilder<TarnMsgSDKClient>& t)
{
    t.Name("Live.Engine.XTarnMsg.TarnMsgSDKClient").Base<Shared>();
    t.Property("Inst", &TarnMsgSDKClient::Inst, nullptr);
    t.Method("MsgSDKExecute", &TarnMsgSDKClient::MsgSDKExecute);
    t.Method("MsgSDKFetch", &TarnMsgSDKClient::MsgSDKFetch);
}

static const Registered<TarnMsgSDKInterface, TarnMsgSDKClient> registered;

}
