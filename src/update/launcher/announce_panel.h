#pragma once

#include "app/base_manager.h"
#include "net/web_result_base.h"

#include <limits>

namespace Draxen
{
class RichText;
class UIButton;
class UITab;
class UIText;
class VideoPlayerController;
}

namespace Draxen::Manager
{
class TextureGetInfo;
}

namespace Draxen::InitScene
{

class InitUIView;

/// The slides beside a long download: a video if there is one, the announcement, then pictures. Without an announcement it
/// closes.
class AnnouncePanel : public DZ::Core::DZBehaviour
{
public:
    static constexpr int AUTO_CHANGE_DURATION = 5;  // seconds

    Ref<UIText> titleText;
    Ref<RichText> contentText;
    Ref<GameObject> bannerPrefab, smallPointPrefab;  // for a slide's picture and for its dot
    Ref<UIButton> toLeftButton, toRightButton;
    Ref<GameObject> buttonBkg, videoGroup, videoRender, bannerGroup, smallPointGroup, announceCountent;

    void UpdateAnnounceContent(InitUIView* uiView);  // fetches the slides
    void OnLeftButtonClick() { Turn(-1); }
    void OnRightButtonClick() { Turn(1); }
    void ClosePanel();

    static void Describe(TypeBuilder<AnnouncePanel>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    using Answer = Held<DraXen::Http::WebResultBase>;

    void OnHttpVideoResult(Answer result);
    void OnHttpAnnounceResult(Answer result);
    void OnHttpPictureResult(Answer result);
    void OnImageDloadCallback(Held<Manager::TextureGetInfo> info);
    void OnScrollRectValueChanged(Vector2 position);
    void OnVideoPlayEnd();

    bool TryToPlayVideo(const std::string& url);
    void ReplayVideo();
    void StopVideo();

    void Turn(int step);
    void InsertSmallPoint();
    void RefreshBannerSmallPoint();
    void RefreshBannerButton();
    void RefreshBannerContent();

    Ref<InitUIView> initView;
    Ref<VideoPlayerController> vpc;
    std::vector<Ref<GameObject>> bannerList;  // in the order in which their pictures came
    std::vector<std::string> pictureUrls;     // of the textures to give back
    std::vector<Ref<UITab>> smallPointList;   // one for each slide
    int bannerIndex = 0;
    bool hasVideo = false, playingVideo = false;
    double lastAutoChangeTime = std::numeric_limits<double>::max();
};

}
