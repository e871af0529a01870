/*
 * Drives one video controller through stopped, paused and running states and keeps the game's
 * music in step. Init picks the platform and makes the controller; the play methods then hand it
 * an address, and its two callbacks supply the render texture and report the start. LateUpdate
 * polls it for definitions, shape and decoder and passes changes to the scripts' callbacks. Tarn
 * streams take their definitions from the player's back end, other platforms from the current
 * room's address table. A list shared by all panels decides whether the game may be heard.
 */
#include "platform/live/player_ctrl.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "platform/live/live_setting.h"
#include "platform/live/live_to_game.h"

namespace Live::UGUI
{

using Adapter::LiveToGame;
using Game::IM::ZhiBoMgr;

void PlayerCtrl::Init(LivePlatform liveType)
{
    if (Transform* line = showText ? showText->transform().parent() : nullptr)
        line->gameObject().SetActive(LiveToGame::Inst().showDecode());
    playerPlatform = liveType;
    // A repeated Init keeps the controller and only switches the platform and forgets the
    // definition. The other methods check for the controller, which is why they do nothing before
    // this.
    if (!controller) controller = Player::VideoPlayerController::AddTo(gameObject(), yuv_shader);
    currentVbr.clear();
    needUpdateVbr = isVbrChanging = false;
}

// ---- Playing

void PlayerCtrl::PlayVideo(std::string address)
{
    Stop();
    if (!controller) return;
    url = std::move(address);
    controller->aspectRatio = Player::AspectRatio::Stretch;
    controller->onSetRenderTextureAction = Call(this, &PlayerCtrl::SetRenderTexture);
    controller->onVideoStartPlayAction = Call(this, &PlayerCtrl::ProcessVideoReadyToPlay);
    if (isTarn())
        PlayTarnStream();
    else
        controller->Play(url);
    // Makes the next due UpdateVbr report the definitions even if they equal those of the previous
    // video.
    needUpdateVbr = true;
    SetState(State::Running);
}

void PlayerCtrl::Play(std::string address)
{
    PlayVideo(std::move(address));
    // Must follow PlayVideo, because the room's table is searched for the url stored there.
    if (controller && !isTarn()) TakeRoomDefinitions();
}

void PlayerCtrl::PlayTarnStream()
{
    controller->Play(Player::PlayRequest{.url = url,
                                         .src = LiveSetting::src,
                                         .ezk = LiveSetting::Ezk(),
                                         .uid = static_cast<int64_t>(LiveSetting::Uid),
                                         .sid = LiveSetting::Device_id(),
                                         .strVbr = currentVbr,
                                         .strLogExtraInfo = LiveSetting::Desc()});
}

/// With another definition. A stopped stream gets it when it is played.
void PlayerCtrl::PlayTarnStreamAgain()
{
    if (state == State::Stopped) return;
    PlayTarnStream();
    // The new request starts playing, so a paused panel is paused again; its state never changed,
    // and the game's music stays on.
    if (state == State::Paused) controller->Pause();
}

void PlayerCtrl::Stop()
{
    if (!controller) return;
    controller->Stop();
    SetState(State::Stopped);
}

void PlayerCtrl::Pause()
{
    if (!controller) return;
    controller->Pause();
    // Only a running stream becomes paused. A stopped one stays stopped, so a later Resume can't
    // mark it as running.
    if (state == State::Running) SetState(State::Paused);
}

void PlayerCtrl::Resume()
{
    if (!controller) return;
    controller->Resume();
    if (state == State::Paused) SetState(State::Running);
}

void PlayerCtrl::SetMute(bool mute)
{
    if (!controller) return;
    isMute = mute;
    // Sets the same state again so that the game's music is reconsidered with the new mute flag.
    SetState(state);
    controller->MuteAudio(mute);
}

void PlayerCtrl::SetState(State value)
{
    state = value;
    SilenceGame(state == State::Running && !isMute);
}

void PlayerCtrl::SilenceGame(bool silent)
{
    // Drops destroyed panels and this one before adding it again, so no panel is listed twice.
    // With A and B running, stopping A leaves {B} and the game silent; stopping B empties the list
    // and the music returns.
    std::erase_if(silencers, [this](const Ref<PlayerCtrl>& panel) { return !panel || panel == this; });
    if (silent) silencers.emplace_back(this);
    silencers.empty() ? LiveToGame::Inst().OpenGameMusic() : LiveToGame::Inst().CloseGameMusic();
}

void PlayerCtrl::LateUpdate()
{
    if (!IsPlaying()) return;
    UpdateVbr();
    if (!ended()) UpdateVideoProportion();  // any listener may destroy the panel
    if (!ended()) UpdateDecode(false);
}

void PlayerCtrl::OnDestroy()
{
    Engine::TarnPlayer::Discard(renderTexture);
    // The music calls go through the audio manager, which may already be gone when the game shuts
    // down.
    if (AppFacade::audioManager) SilenceGame(false);
}

// ---- Definitions

void PlayerCtrl::TakeRoomDefinitions()
{
    auto* room = ZhiBoMgr::Inst().CurrentLiveInfo();
    if (!room) return;
    vbrList.clear();
    for (const auto& [name, address] : room->urls) {
        // The name whose address is being played becomes the room's current one; without a match
        // the room keeps its old choice.
        if (address == url) room->currentVbr = name;
        // Each name is followed by a comma, the last one too: "high" and "ultra" give
        // "high,ultra,".
        vbrList += name + ",";
    }
    currentVbr = room->currentVbr;
}

bool PlayerCtrl::BeginVbrChange(std::string vbr)
{
    if (!controller || vbr == currentVbr) return false;
    currentVbr = std::move(vbr);
    // The assignment is also the result: true tells the caller to restart the stream. UpdateVbr
    // clears the flag once the player names a definition.
    return isVbrChanging = true;
}

void PlayerCtrl::SetVbrValue(std::string vbr, std::string address)
{
    if (!BeginVbrChange(std::move(vbr))) return;
    if (isTarn())
        PlayTarnStreamAgain();  // the phone's players can't change a running stream
    else
        PlayVideo(std::move(address));
}

void PlayerCtrl::SetVbrName(std::string vbr)
{
    if (!BeginVbrChange(std::move(vbr))) return;
    if (isTarn()) return PlayTarnStreamAgain();
    // currentVbr already holds the requested name here. A name the room doesn't list starts
    // nothing.
    if (const auto* room = ZhiBoMgr::Inst().CurrentLiveInfo(); room && room->urls.contains(currentVbr))
        Play(room->urls.at(currentVbr));
}

std::optional<std::string> PlayerCtrl::GetVbr(std::string_view key) const
{
    static constexpr std::pair<std::string_view, const char*> VbrDict[] = {
        {"blueray", "蓝光"}, {"ultra", "超清"}, {"high", "高清"}, {"standard", "标准"}};
    // Other platforms' names are shown as they are. For Tarn "high" gives "高清", and an unknown key
    // gives no value.
    if (!isTarn()) return std::string(key);
    for (const auto& [name, shown] : VbrDict) {
        if (name == key) return shown;
    }
    return {};
}

void PlayerCtrl::UpdateVbr()
{
    constexpr double UpdateInterval = 3;  // seconds
    if (isVbrChanging) {
        const std::string current = GetCurrentVbr();
        // While the new stream has not named its definition, periodic reports wait as well.
        if (current.empty()) return;
        isVbrChanging = false;  // also when the new stream lacks the definition
        // Returns at once because the listener may destroy the panel. If the player settled on
        // another definition, the code goes on to the regular report instead.
        if (current == currentVbr) return OnVbrCompleted();
    }
    const double now = Time::realtimeSinceStartup();
    if (now - lastUpdateTime <= UpdateInterval) return;
    lastUpdateTime = now;

    if (isTarn()) {
        const std::string list = GetVbrList(), current = GetCurrentVbr();
        // For Tarn the player's answer wins over the stored one, so a switch it made by itself is
        // reported too, within about three seconds.
        needUpdateVbr = needUpdateVbr || list != vbrList || current != currentVbr;
        vbrList = list;
        currentVbr = current;
    }
    // The flag is cleared before the call, so a listener that starts a new video can set it again.
    // The copies keep the arguments valid if the listener changes the definitions or destroys the
    // panel.
    if (std::exchange(needUpdateVbr, false)) OnVbrInfoUpdated(std::string(currentVbr), std::string(vbrList));
}

// ---- The picture

void PlayerCtrl::SetRenderTexture(int width, int height)
{
    if (!controller) return;
    if (!renderTexture) {
        const Rect rect = m_Texture->rectTransform().rect();
        // Sized once, from the first video and the image's rectangle. The lower bound of 1 covers
        // a layout or video without a size yet.
        const auto [across, up] = Player::GetRectSize(width, height, Mathx::ToInt(rect.width), Mathx::ToInt(rect.height));
        renderTexture = New<RenderTexture>(std::max(across, 1), std::max(up, 1), 0);
        renderTexture->name = "VideoRenderTexture";
    }
    controller->renderTexture = renderTexture;
    m_Texture->SetTexture(renderTexture.Get());
}

void PlayerCtrl::ProcessVideoReadyToPlay(const std::string&)
{
    if (!controller) return;
    m_Texture->SetTexture(controller->renderTexture.Get());
    UpdateDecode(true);
    // Comes last, since a listener may destroy the panel.
    OnBeginPlay();
}

void PlayerCtrl::UpdateVideoProportion()
{
    const int width = controller->GetWidth(), height = controller->GetHeight();
    if (height <= 0) return;
    const float proportion = static_cast<float>(width) / static_cast<float>(height);
    // 1920x1080 is 1.7778 and within 0.01 of the initial value, so nothing is reported; 1080x1920
    // is 0.5625 and is.
    if (std::abs(proportion - VideoProportion) <= 0.01f) return;
    VideoProportion = proportion;
    OnSizeChanged();
}

void PlayerCtrl::UpdateDecode(bool init)
{
    const bool isHardware = controller->GetMediaCodec();
    // The first video must write the label even when it decodes in software, as lastDecode starts
    // out false; init forces that.
    if ((lastDecode == isHardware && !init) || !LiveToGame::Inst().showDecode()) return;
    lastDecode = isHardware;
    if (showText)
        showText->SetText(Draxen::Format("当前图形接口为：{0}{1}", DeviceCaps::current().api,
                                         isHardware ? "解码方式为硬解码" : "解码方式为软解码"));
}

void PlayerCtrl::Describe(TypeBuilder<PlayerCtrl>& t)
{
    // These strings are the names by which members are reached from outside C++, so they must stay
    // even if a member is renamed.
    t.Name("Live.UGUI.PlayerCtrl").Base<Component>();
    t.Saved<Access::None>("m_Texture", &PlayerCtrl::m_Texture);
    t.Saved<Access::None>("yuv_shader", &PlayerCtrl::yuv_shader);
    t.Saved<Access::None>("showText", &PlayerCtrl::showText);
    t.Saved<Access::None>("yuv_material", &PlayerCtrl::yuv_material);
    t.Field("VideoProportion", &PlayerCtrl::VideoProportion);
    t.Property("player", [](const PlayerCtrl&) { return Ref<Object>(); }, nullptr);  // scripts never get the back end
    t.Field<Access::Write>("OnVbrInfoUpdated", &PlayerCtrl::OnVbrInfoUpdated);
    t.Field<Access::Write>("OnBeginPlay", &PlayerCtrl::OnBeginPlay);
    t.Field<Access::Write>("OnVbrCompleted", &PlayerCtrl::OnVbrCompleted);
    t.Field<Access::Write>("OnSizeChanged", &PlayerCtrl::OnSizeChanged);
    t.Method("Init", &PlayerCtrl::Init);
    t.Method("IsPlaying", &PlayerCtrl::IsPlaying);
    t.Method("PlayVideo", &PlayerCtrl::PlayVideo);
    t.Method("Play", &PlayerCtrl::Play);
    t.Method("Stop", &PlayerCtrl::Stop);
    t.Method("SetVbrValue", &PlayerCtrl::SetVbrValue);
    t.Method("GetVbrList", &PlayerCtrl::GetVbrList);
    t.Method("GetCurrentVbr", &PlayerCtrl::GetCurrentVbr);
    t.Method("Pause", &PlayerCtrl::Pause);
    t.Method("Resume", &PlayerCtrl::Resume);
    t.Method("SetMute", &PlayerCtrl::SetMute);
}

static const Registered<PlayerCtrl> registered;

}
