#pragma once

#include "app/base_manager.h"
#include "host/ui/controls/slider.h"
#include "host/ui/text/text.h"
#include "update/launcher/launcher_window.h"
#include "update/launcher/updater_model.h"

#include <array>
#include <optional>

namespace Draxen::InitScene
{

/// The launcher: what the player sees while the game updates itself. It only reads its model. Each part may be missing.
class InitUIView : public DZ::Core::DZBehaviour
{
public:
    static constexpr char RepairButton[] = "RepairBtn", DownloadButton[] = "DownloadPanel/DownloadBtn";
    static constexpr int64_t patchDownloadLogThreshold = 52428800;  // bytes; the progress of larger patches is reported

    static inline int currentLoadingImageId = 10025;

    Held<UpdaterUIModel> updaterModel;
    LauncherWindow window;  // its own object

    void OnCreate();
    void LocalizeUI();
    void ChangeState();  // follows the model's update state
    void RefreshDownloadInfo();

    void ShowKerrowLogo(bool show) { window.SetActive("KerrowLogoBkg", show); }
    void ShowDownLoadPanel(bool show);
    void ShowMiddleText(bool show);
    void ShowGift(int reward);
    void GenerateBackgroundImage();

    void ShowAnnoucePanel(bool show);
    void OnCloseAnnoucePanel();

    // ---- the platform's account and its scanner
    void ShowHubsdkArea(bool show);
    void OnManagerBtnClick();
    void OnQRCodeBtnClick();
    void ScanQRCode();

    static void Describe(TypeBuilder<InitUIView>& t);

protected:
    void Update() override;

private:
    void ShowStepText(std::string_view pattern, int percent);
    void ReportProgress(int64_t current, int64_t total);
    Routine CheckAgreeScanPermission();

    Ref<Text> messageLabel, importantMessageLabel, noticeTextMiddle;
    Ref<Text> totalDownloadSize, curDownloadSize, downloadSpeed;
    Ref<Slider> slider;
    Ref<GameObject> downloadPanel;

    // What the labels were last made of.
    std::optional<std::pair<const char*, int>> shownStep;
    std::optional<std::array<int64_t, 3>> shownFigures;

    int64_t patchDownloadPercentageCache = 0;  // in tenths
    bool announcePanelActive = false;
    Ref<GameObject> announceInstance;
};

}
