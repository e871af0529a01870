#pragma once

#include "core/text.h"
#include "host/net/scripted_transport.h"
#include "update/launcher/init_scene_manager.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_confirm.h"

#include <filesystem>
#include <optional>

/// What the launcher needs of the world when nobody sits in front of it: an update server, and somebody to answer its boxes.
namespace LauncherUser
{

inline constexpr char SiteUrl[] = "https://patch.game.example/";  // as in the sample's "update.json"

/// Has the scripted network serve the folder "site" that lies beside the application. The real network is left alone.
inline void ServeSiteBeside(const std::filesystem::path& application)
{
    if (const auto network = std::dynamic_pointer_cast<host::ScriptedTransport>(host::HttpTransport::current()))
        network->Serve(SiteUrl, (application / "../site").lexically_normal().string());
}

/// Agrees to a download, and gives up after a failure. Returns what was asked and answered.
inline std::optional<std::string> AnswerBox()
{
    using namespace Draxen::InitScene;
    if (!InitSceneManager::Instance().IsInitUIValid()) return std::nullopt;
    if (UpdateConfirm& confirm = UpdateConfirm::Instance(); confirm.CheckShow()) {
        const std::string question = confirm.question();
        confirm.OnConfirmClick();
        return question + " -> yes";
    }

    const MessageBoxProxy::Context* box = MessageBoxProxy::Instance().CurrentContext();
    if (!box || box->enableLoadingMode) return std::nullopt;
    const bool hasLeft = !box->leftBtnLabel.empty();
    const std::string told = host::Format("{0} -> {1}", box->content, hasLeft ? box->leftBtnLabel : box->rightBtnLabel);
    MessageBoxProxy::Instance().OnButtonEvent(hasLeft ? ButtonEvent::LeftBtnClick : ButtonEvent::RightBtnClick);
    return told;
}

}
