/*
 * Runs a carousel of slides that fills up as web answers arrive. The requests form a chain: the
 * video's answer sends for the announcement, and the announcement's answer sends for the pictures,
 * each of which adds a slide when its texture callback comes. There is no single list of slides. A
 * slide's kind follows from bannerIndex, hasVideo and bannerList, while the number of dots in
 * smallPointList serves as the slide count, so each new slide must add exactly one dot. Update
 * turns the slides on a timer that the video holds back.
 */
#include "update/launcher/announce_panel.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/assets/instantiate.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "host/ui/controls/scroll_base.h"
#include "host/ui/image.h"
#include "net/http_manager.h"
#include "net/pictures/texture_manager.h"
#include "platform/videoplayer/video_player_controller.h"
#include "ui/text/rich_text.h"
#include "ui/widgets/ui_button.h"
#include "ui/widgets/ui_tab.h"
#include "update/config/json_record.h"
#include "update/launcher/announce_config.h"
#include "update/launcher/init_ui_view.h"

namespace Draxen::InitScene
{

namespace
{

constexpr int ShownNoticeId = 1;
// A shorter body counts as no video, which also covers the empty text of a failed request.
constexpr size_t ShortestVideoUrl = 6;

void Fetch(std::string url, DraXen::Http::ResultCallback onAnswer)
{
    AppFacade::httpManager->SendGetRequest(std::move(url), std::move(onAnswer), false);
}

// A missing result, a failed request and a missing body all come out as empty text, so callers
// have one case to handle.
std::string BodyOf(const Held<DraXen::Http::WebResultBase>& result)
{
    return result && result->isSuccess ? result->json.value_or("") : "";
}

/// An empty record for a text that doesn't parse.
template <class T>
T ParseOrEmpty(std::string text)
{
    try {
        // Two kinds of failure end in an empty record: a parse that yields no value, and a
        // JsonError, which is also logged.
        return Update::ParseRecord<T>(std::move(text)).value_or(T());
    } catch (const JsonError& error) {
        GameLog::DevError("AnnouncePanel parse error {0}", error.what());
        return {};
    }
}

// The result points into info, so it may be used only while that record lives. With several
// matches the first one wins.
const AnnounceItem* GetLastUpdateAnnounce(const AnnounceInfo& info)
{
    const auto found = std::ranges::find(info.payload, ShownNoticeId, &AnnounceItem::noticeConfigId);
    return found == info.payload.end() ? nullptr : &*found;
}

}

void AnnouncePanel::Start()
{
    RefreshBannerButton();
    bannerGroup->SetActive(false);
    toLeftButton->actionClick = Call(this, &AnnouncePanel::OnLeftButtonClick);
    toRightButton->actionClick = Call(this, &AnnouncePanel::OnRightButtonClick);
    const LauncherWindow window{&gameObject()};
    if (const auto scrollRect = window.Find<ScrollBase>("Window/BannerContent/Banner/AnnounceContent/ScrollViewVertical"))
        scrollRect->onValueChanged.Add(this, &AnnouncePanel::OnScrollRectValueChanged);
}

void AnnouncePanel::Update()
{
    // A playing video holds the timer back for as long as it lasts, but a failed one doesn't, or
    // the carousel would stay on it. Before anything has set lastAutoChangeTime it is the largest
    // double, so the difference is far below zero and no turn comes.
    const bool isVideoRunning = playingVideo && vpc && !vpc->HasFailed();
    if (!isVideoRunning && Time::time - lastAutoChangeTime > AUTO_CHANGE_DURATION) OnRightButtonClick();
}

void AnnouncePanel::OnDestroy()
{
    // The manager may already be gone when the panel is destroyed.
    if (AppFacade::textureManager) AppFacade::textureManager->DestroyTextureList(pictureUrls);
    DZBehaviour::OnDestroy();
}

void AnnouncePanel::UpdateAnnounceContent(InitUIView* uiView)
{
    // Stored before the check below, because ClosePanel reaches the view through it.
    initView = uiView;
    if (AnnounceConfig::OPERATION_CONST_URL.empty()) return ClosePanel();
    Fetch(AnnounceConfig::GetVideoUrl(), Call(this, &AnnouncePanel::OnHttpVideoResult));
}

void AnnouncePanel::ClosePanel()
{
    if (initView) initView->OnCloseAnnoucePanel();
}

void AnnouncePanel::OnHttpVideoResult(Answer result)
{
    // Settled before the announcement is requested, since hasVideo decides which index the text
    // slide has. The chain goes on whether or not there is a video.
    hasVideo = TryToPlayVideo(BodyOf(result));
    if (hasVideo) InsertSmallPoint();
    Fetch(AnnounceConfig::GetAnnounceUrl(), Call(this, &AnnouncePanel::OnHttpAnnounceResult));
}

void AnnouncePanel::OnHttpAnnounceResult(Answer result)
{
    const auto info = ParseOrEmpty<AnnounceInfo>(BodyOf(result));
    const AnnounceItem* item = GetLastUpdateAnnounce(info);
    // Closes the panel even if a video has started, and the pictures are then never requested.
    if (!item) return ClosePanel();

    titleText->SetText(item->tag);
    // Changes the space after the letter in an opening link tag to an equals sign, so "a href"
    // becomes "a=href".
    contentText->SetText(Replace(item->content, "<a ", "<a="));
    lastAutoChangeTime = Time::time;
    // The text slide's dot. A video's dot was added earlier, which keeps the dots in slide order.
    InsertSmallPoint();
    RefreshBannerButton();
    RefreshBannerContent();
    Fetch(AnnounceConfig::GetPictureUrl(), Call(this, &AnnouncePanel::OnHttpPictureResult));
}

void AnnouncePanel::OnHttpPictureResult(Answer result)
{
    const std::string body = BodyOf(result);
    // Wrapping an empty body would give an object without a value, which is not valid JSON.
    if (body.empty()) return;
    // The body is a bare list and the record needs an object around it: [{"url":"u"}] becomes
    // {"pictureList":[{"url":"u"}]}.
    for (const PictureItem& item : ParseOrEmpty<PictureInfo>("{\"pictureList\":" + body + "}").pictureList)
        AppFacade::textureManager->GetTexture(item.url, false, Call(this, &AnnouncePanel::OnImageDloadCallback));
}

void AnnouncePanel::OnImageDloadCallback(Held<Manager::TextureGetInfo> info)
{
    const Ref<GameObject> banner = bannerList.emplace_back(Instantiate(bannerPrefab.Get(), &bannerGroup->transform(), false));
    const auto picture = banner->GetComponent<RawImage>();
    picture->SetTexture(info->texture.Get());
    picture->SetEnabled(static_cast<bool>(info->texture));  // one that didn't come leaves its slide empty, not white
    // Only textures that came are noted, as these are what OnDestroy gives back.
    if (info->texture) pictureUrls.push_back(info->url);
    banner->SetActive(false);  // it would cover the picture that shows
    InsertSmallPoint();
    RefreshBannerButton();
}

void AnnouncePanel::OnScrollRectValueChanged(Vector2)
{
    // Someone reading the text gets a full five seconds after the last scroll before the slide
    // turns.
    lastAutoChangeTime = Time::time;
}

bool AnnouncePanel::TryToPlayVideo(const std::string& url)
{
    if (url.size() < ShortestVideoUrl) return false;
    videoGroup->SetActive(true);
    videoRender->SetActive(false);
    vpc = videoGroup->GetComponent<VideoPlayerController>();
    vpc->PreloadLocalVideoFile(url, true, true);
    vpc->BindToRectTransform(videoGroup->GetComponent<RectTransform>());
    // Without looping the video comes to an end, and OnVideoPlayEnd can then hand over to the
    // timer.
    vpc->SetLoop(false);
    vpc->OnFinishedPlaying = Call(this, &AnnouncePanel::OnVideoPlayEnd);
    vpc->hideImageBeforeVideoAttach = true;
    ReplayVideo();
    return true;
}

void AnnouncePanel::ReplayVideo()
{
    if (!vpc) return;
    vpc->Play();
    playingVideo = true;
}

void AnnouncePanel::StopVideo()
{
    if (!vpc) return;
    vpc->Stop();
    // If this stayed true after leaving the video slide, Update would go on waiting for the video
    // and stop turning.
    playingVideo = false;
}

void AnnouncePanel::OnVideoPlayEnd()
{
    playingVideo = false;
    // At time 100 this stores 96, so Update turns once the time passes 101.
    lastAutoChangeTime = Time::time - AUTO_CHANGE_DURATION + 1;  // a second until the next slide
}

void AnnouncePanel::Turn(int step)
{
    const int bannerCount = static_cast<int>(smallPointList.size());
    if (bannerCount == 0) return;
    // Adding the count first keeps a step back from going negative. With 4 slides, index 0 and
    // step -1 give 3 % 4 = 3, and index 3 and step 1 give 8 % 4 = 0.
    bannerIndex = (bannerCount + bannerIndex + step) % bannerCount;
    // A turn by button restarts the wait as well, so the timer doesn't follow right behind a
    // click.
    lastAutoChangeTime = Time::time;
    RefreshBannerSmallPoint();
    RefreshBannerContent();
}

void AnnouncePanel::InsertSmallPoint()
{
    const Ref<GameObject> dot = Instantiate(smallPointPrefab.Get(), &smallPointGroup->transform(), false);
    dot->SetActive(true);
    smallPointList.push_back(dot->GetComponent<UITab>());
    // A lone slide needs no dots.
    smallPointGroup->SetActive(smallPointList.size() > 1);
    RefreshBannerSmallPoint();
}

void AnnouncePanel::RefreshBannerSmallPoint()
{
    for (int i = 0; i < std::ssize(smallPointList); ++i) smallPointList[i]->Set(i == bannerIndex);
}

// The arrows wait for the first picture slide. With just a video and the text, the timer alone
// does the turning.
void AnnouncePanel::RefreshBannerButton()
{
    for (GameObject* part : {&toLeftButton->gameObject(), &toRightButton->gameObject(), &*buttonBkg})
        part->SetActive(!bannerList.empty());
}

// With a video the order is 0 video, 1 text, 2 and up pictures; without one it is 0 text, 1 and up
// pictures. For example, with a video and bannerIndex 3, the picture shown is bannerList[3 - 1 -
// 1], the second to arrive.
void AnnouncePanel::RefreshBannerContent()
{
    const int textSlide = hasVideo ? 1 : 0;
    const bool showsVideo = bannerIndex < textSlide;
    videoGroup->SetActive(showsVideo);
    announceCountent->SetActive(bannerIndex == textSlide);
    bannerGroup->SetActive(bannerIndex > textSlide);
    for (int i = 0; i < std::ssize(bannerList); ++i) bannerList[i]->SetActive(i == bannerIndex - textSlide - 1);
    if (!showsVideo) return StopVideo();
    videoRender->SetActive(false);
    ReplayVideo();
}

// Only the references to parts are saved; the player, the lists and the index are set while the
// panel runs.
void AnnouncePanel::Describe(TypeBuilder<AnnouncePanel>& t)
{
    t.Name("Draxen.InitScene.AnnouncePanel").Base<DZBehaviour>();
    t.Saved("titleText", &AnnouncePanel::titleText);
    t.Saved("contentText", &AnnouncePanel::contentText);
    t.Saved("bannerPrefab", &AnnouncePanel::bannerPrefab);
    t.Saved("smallPointPrefab", &AnnouncePanel::smallPointPrefab);
    t.Saved("toLeftButton", &AnnouncePanel::toLeftButton);
    t.Saved("toRightButton", &AnnouncePanel::toRightButton);
    t.Saved("buttonBkg", &AnnouncePanel::buttonBkg);
    t.Saved("videoGroup", &AnnouncePanel::videoGroup);
    t.Saved("videoRender", &AnnouncePanel::videoRender);
    t.Saved("bannerGroup", &AnnouncePanel::bannerGroup);
    t.Saved("smallPointGroup", &AnnouncePanel::smallPointGroup);
    t.Saved("announceCountent", &AnnouncePanel::announceCountent);
}

static const Registered<AnnouncePanel> registered;

}
