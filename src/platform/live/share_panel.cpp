/*
 * Shares a link to the current room through the messenger, with a picture that is downloaded
 * first. A tap on either button leads to Share with its channel; that checks for the messenger,
 * starts the download, and the finished download writes the picture to disk and calls the kit.
 * OnStart must have run before, since it sets the picture's address and connects the buttons.
 */
#include "platform/live/share_panel.h"

#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/button.h"
#include "host/ui/image.h"
#include "net/http_helper.h"
#include "platform/kit/rer_e3d.h"
#include "platform/live/live_to_game.h"
#include "platform/live/zhi_bo_mgr.h"
#include "ui/widgets/ui_button.h"

namespace Live::UGUI
{

using Adapter::LiveToGame;
using Game::IM::ZhiBoMgr;
using KrHubSdk::RerE3d;

static bool HasMessenger()
{
    return RerE3d::krHasPlatform("Weixin");
}

static void ShareCurrentRoom(int channel, const std::string& picture)
{
    // Looked up only after the download, as the player may have left the room meanwhile; then
    // nothing is shared.
    const auto* room = ZhiBoMgr::Inst().CurrentLiveInfo();
    if (!room) return;
    const std::string path = Draxen::Utility::PUtil::persistentDataPath() + "/APPicon0822.png";
    // The kit takes a path and not bytes. Each share overwrites the same file.
    Draxen::Utility::FileUtil::WriteFile(path, picture);
    const LiveToGame& game = LiveToGame::Inst();
    const std::string text = Draxen::Format(game.DoLocalString("我正在观看{0}的直播，点我进入吧"), room->nickName);
    RerE3d::krShareLink(channel, ZhiBoMgr::Inst().zhiboPlatform->getZhiboWebUrl(), game.DoLocalString("Velmara手游"), text, path,
                        false);
}

void SharePanel::OnEnable()
{
    // Checked on each enabling, so a messenger installed meanwhile is noticed. Only the red
    // component differs between the two cases.
    const Color tint{HasMessenger() ? 255.0f : 0.0f, 255, 255, 1};
    for (const Ref<Image>& image : {webChatImage, friendImage}) {
        if (image) image->SetColor(tint);
    }
}

void SharePanel::OnStart()
{
    imageUrl = LiveToGame::Inst().DoLocalString("ShareImageUrl");
    // The three buttons are used without a check, so the template must set them all.
    closeBtn->actionClick = Call(this, &SharePanel::CloseSharePanel);
    WebChatShareBtn->onClick.Add(this, &SharePanel::WebChatShare);
    FriendShareBtn->onClick.Add(this, &SharePanel::FriendShare);
}

void SharePanel::CloseSharePanel()
{
    gameObject().SetActive(false);
}

void SharePanel::Share(int channel)
{
    LiveToGame& game = LiveToGame::Inst();
    if (!HasMessenger()) return game.NoticeDisPlay(game.DoLocalString("尚未安装该软件"), 0);
    // A tap during a running download is ignored, so one picture is fetched at a time.
    if (!IsEmpty()) return;
    // The callback captures the channel alone and nothing of the panel, so it still works after
    // the panel is closed or destroyed. A failed download shares nothing, and the next tap tries
    // again.
    download = game.StartCoroutine(
        Draxen::Common::HTTPHelper::DownloadImage(imageUrl, [channel](bool success, const std::string& bytes) {
            if (success) ShareCurrentRoom(channel, bytes);
        }));
}

void SharePanel::Describe(TypeBuilder<SharePanel>& t)
{
    t.Name("Live.UGUI.SharePanel").Base<Component>();
    t.Saved<Access::None>("closeBtn", &SharePanel::closeBtn);
    t.Saved<Access::None>("WebChatShareBtn", &SharePanel::WebChatShareBtn);
    t.Saved<Access::None>("FriendShareBtn", &SharePanel::FriendShareBtn);
    t.Saved<Access::None>("webChatImage", &SharePanel::webChatImage);
    t.Saved<Access::None>("friendImage", &SharePanel::friendImage);
}

static const Registered<SharePanel> registered;

}
