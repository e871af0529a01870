#pragma once

#include "app/const/services.h"
#include "core/file_util.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/net/scripted_transport.h"
#include "host/object/json.h"
#include "update/launcher/init_scene_manager.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_confirm.h"

#include <filesystem>
#include <optional>

/// What the launcher needs of the world when nobody sits in front of it: an update server, and somebody to answer its boxes.
namespace LauncherUser
{

inline constexpr char SiteUrl[] = "https://patch.game.example/";  // as in the sample's "update.json"

/// Has the scripted network serve the folder "site" that lies beside the application, also where that names a server of its own.
/// The real network is left alone.
inline void ServeSiteBeside(const std::filesystem::path& application)
{
    using namespace Draxen;
    const auto network = std::dynamic_pointer_cast<host::ScriptedTransport>(host::HttpTransport::current());
    if (!network) return;
    const std::string site = (application / "../site").lexically_normal().string();
    network->Serve(SiteUrl, site);
    const auto bytes = host::ReadWholeFile((application / "update.json").string());
    if (!bytes) return;
    const host::Json config = host::Json::Parse(
        host::DecodeText(Utility::FileUtil::AESDecrypt(*bytes, Const::GameConst::AES_KEY, Const::GameConst::AES_IV)));
    for (const char* address : {"patchListUrl", "patchURL"}) {
        if (const std::string url = config.Text(address); !url.empty()) network->Serve(url, site);
    }
}

/// Agrees to a download, and gives up after a failure unless a player decides that. Returns what was asked and answered.
inline std::optional<std::string> AnswerBox(bool hasPlayer = false)
{
    using namespace Draxen::InitScene;
    if (!InitSceneManager::Instance().IsInitUIValid()) return std::nullopt;
    if (UpdateConfirm& confirm = UpdateConfirm::Instance(); confirm.CheckShow()) {
        const std::string question = confirm.question();
        confirm.OnConfirmClick();
        return question + " -> yes";
    }

    const MessageBoxProxy::Context* box = MessageBoxProxy::Instance().CurrentContext();
    if (!box || box->enableLoadingMode || hasPlayer) return std::nullopt;
    const bool hasLeft = !box->leftBtnLabel.empty();
    const std::string told = host::Format("{0} -> {1}", box->content, hasLeft ? box->leftBtnLabel : box->rightBtnLabel);
    MessageBoxProxy::Instance().OnButtonEvent(hasLeft ? ButtonEvent::LeftBtnClick : ButtonEvent::RightBtnClick);
    return told;
}

}
