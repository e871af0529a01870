/*
 * Draws the launcher's progress screen from the updater's model and handles its login, scan and
 * announcement parts. The Looks table says what each update step shows. ChangeState applies a row
 * by switching the panels, and has to be called when the step changes, because Update only
 * refreshes texts and figures within the panels already showing. The texts and figures last
 * written are remembered, so labels are formatted again only when something changed. OnCreate must
 * come first, since it finds the parts that the other methods write to.
 */
#include "update/launcher/init_ui_view.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "app/coroutine_manager.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/render/textures/texture.h"
#include "host/scene/random.h"
#include "host/ui/image.h"
#include "platform/device/user_permission_manager.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/announce_panel.h"
#include "update/launcher/init_scene_ui_manager.h"
#include "update/launcher/message_box_proxy.h"

namespace Draxen::InitScene
{

using Utility::PUtil;
using Step = UpdaterModel::UPDATE_STATE;

namespace
{

constexpr char DownloadArea[] = "DownloadPanel/DownloadArea";
constexpr char NoticeLabel[] = "DownloadPanel/DownloadArea/RightText", LimitText[] = "DownloadPanel/DownloadArea/LimitText";
constexpr char GiftNode[] = "DownloadPanel/GiftBkg";

// Text and Percent both use the middle label, but only the percent kinds are rewritten by Update
// as the work goes on.
enum class Shows { Nothing, Button, Area, Text, Percent, PercentOnly };  // the last changes no panel
// Stays leaves the gift as it is and doesn't bring one up; only ShowGift with a reward does that.
enum class Gift { Stays, Goes };

struct Look {
    Step state;
    Shows shows;
    Gift gift;
    LanguageText text{""};
};

// A step without a row here leaves the panels and the middle text as the previous step left them.
constexpr Look Looks[] = {
    {Step::None, Shows::Nothing, Gift::Goes},
    {Step::CHECK_VERSION, Shows::Text, Gift::Goes, Language::CHECK_UPDATE},
    {Step::DOWNLOAD_PATCH, Shows::Area, Gift::Stays},
    {Step::CHECK_PATCH_MD5, Shows::Percent, Gift::Stays, Language::MD5CHECKING},
    {Step::APPLY_PATCH, Shows::Percent, Gift::Stays, Language::DECOMPRESSIONING},
    {Step::CHECK_RES_PACK_VERSION, Shows::Text, Gift::Goes, Language::CHECK_MINI_MODE},
    {Step::DOWNLOAD_RES_PACK, Shows::Area, Gift::Stays},
    {Step::DEPLOY_RES_PACK, Shows::Percent, Gift::Goes, Language::DEPLOY_DZ},
    {Step::REMOVE_UNUSED_FILES, Shows::Text, Gift::Stays, Language::REMOVE_UNUSED_FILES},
    {Step::REPAIR_CLIENT_CHECK, Shows::Percent, Gift::Goes, Language::REPAIR_CLIENT_CHECK},
    {Step::PROCESS_NEXT_PATCH, Shows::Percent, Gift::Goes, Language::PROCESS_NEXT_PATCH},
    {Step::PRE_DOWNLOAD_RES_CHECK_DOWNLOAD_FILE, Shows::Percent, Gift::Goes, Language::PRE_DOWNLOAD_RES_CHECK_DOWNLOAD_FILE},
    {Step::PRE_DOWNLOAD_RES_UNZIP_DOWNLOAD_FILE, Shows::Percent, Gift::Goes, Language::PRE_DOWNLOAD_RES_UNZIP_DOWNLOAD_FILE},
    {Step::PRE_DOWNLOAD_RES_CHECK_RES_PACK_FILE, Shows::Percent, Gift::Goes, Language::PRE_DOWNLOAD_RES_CHECK_RES_PACK_FILE},
    {Step::PRE_DOWNLOAD_RES_DEPLOY_RES_PACK, Shows::Percent, Gift::Goes, Language::PRE_DOWNLOAD_RES_DEPLOY_RES_PACK},
    {Step::DEPLOY_BINARY_PATCH, Shows::Text, Gift::Stays, Language::DEPLOY_BINARY_PATCH},
    {Step::EXTRACT_BINARY_PATCH, Shows::PercentOnly, Gift::Stays, Language::EXTRACT_BINARY_PATCH},
    {Step::BACKUP_PATCH_RES, Shows::Percent, Gift::Goes, Language::BACKUP_PATCH_RES},
    {Step::PROCESS_OLD_PATCH, Shows::Percent, Gift::Goes, Language::PROCESS_OLD_PATCH},
    {Step::CHECK_RES_PACK_MD5, Shows::Percent, Gift::Stays, Language::MD5CHECKING},
    {Step::DEFRAGMENT, Shows::Percent, Gift::Goes, Language::DEFRAGMENT},
    {Step::RES_OP, Shows::Percent, Gift::Goes, Language::RES_OP},
    {Step::WARMUP_SHADERS, Shows::Percent, Gift::Stays, Language::WARMUP_SHADERS},
    {Step::DZ_REPAIR, Shows::Percent, Gift::Goes, Language::DZ_REPAIR},
    {Step::WAIT_DOWNLOAD, Shows::Button, Gift::Goes},
    {Step::DEBUG_WAIT, Shows::Button, Gift::Stays},
};

const Look* LookOf(Step state)
{
    const Look* found = std::ranges::find(Looks, state, &Look::state);
    return found == std::end(Looks) ? nullptr : found;
}

// The backup keeps its own counter, apart from the model's percentage.
int PercentOf(Step state, int ofTheModel)
{
    return state == Step::BACKUP_PATCH_RES ? Update::DzUtil::backupPercentage : ofTheModel;
}

// The template may lack a label, and its text is then dropped.
void Write(const Ref<Text>& label, std::string_view text)
{
    if (label) label->SetText(text);
}

using ScanStatus = KrHubSdk::ConstProp::ScanQRCodeStatus;

void Record(int status)
{
    AppFacade::hubSdkManager->GenLog(KrHubSdk::ConstProp::LogType::ScanQRCode, status, false);
}

/// Otherwise the login begins.
bool IsLoggedIn()
{
    if (!AppFacade::hubSdkManager) return false;
    if (AppFacade::hubSdkManager->HasLogin()) return true;
    Record(ScanStatus::Login);
    AppFacade::hubSdkManager->TryLogin();
    return false;
}

}

void InitUIView::OnCreate()
{
    // Every lookup below goes through this window, so it has to be set first.
    window.go = &gameObject();
    messageLabel = window.Find<Text>("SpeedNodeText");
    importantMessageLabel = window.Find<Text>("DownloadPanel/DownloadArea/ImportentMessage");
    noticeTextMiddle = window.Find<Text>("NoticeTextMiddle");
    totalDownloadSize = window.Find<Text>("DownloadPanel/DownloadArea/SpeedNode/TotalDownloadSize");
    curDownloadSize = window.Find<Text>("DownloadPanel/DownloadArea/SpeedNode/CurDownloadSize");
    downloadSpeed = window.Find<Text>("DownloadPanel/DownloadArea/SpeedNode/DownloadSpeed");
    slider = window.Find<Slider>("DownloadPanel/DownloadArea/DownloadSlider");
    downloadPanel = window.Node("DownloadPanel");

    ShowHubsdkArea(false);
    for (const Ref<Text>& label : {messageLabel, importantMessageLabel, totalDownloadSize, curDownloadSize, downloadSpeed})
        Write(label, "");
    window.SetText(NoticeLabel, Language::DOWNLOAD_NOTICE);
    LocalizeUI();
    if (slider) {
        slider->SetMinValue(0);
        // A range for the start only; RefreshDownloadInfo later replaces the maximum with the
        // total size.
        slider->SetMaxValue(100);
        slider->SetValue(0);
    }
    // While the panel is hidden Update writes just the two messages, not the step text or the
    // figures.
    ShowDownLoadPanel(false);
}

// Holds the fixed captions. The notice label is not among them, because ShowGift switches its
// text.
void InitUIView::LocalizeUI()
{
    window.SetText(LimitText, Language::LIMIT_TIPS);
    window.SetText("ScanCodeArea/ScanBtn/TitleText", Language::SCAN_TITLE_TEXT);
    window.SetText("ScanCodeArea/ScanBtn/MoreText", Language::SCAN_PC_TEXT);
    window.SetText("ScanCodeArea/UserBtn/TitleText", Language::MANAGER_BTN_TEXT);
}

void InitUIView::ChangeState()
{
    const Look* look = updaterModel ? LookOf(updaterModel->updateState) : nullptr;
    // PercentOnly keeps the previous step's panels, and Update alone writes its text.
    if (!look || look->shows == Shows::PercentOnly) return;
    const bool hasText = look->shows == Shows::Text || look->shows == Shows::Percent;
    window.SetActive(DownloadButton, look->shows == Shows::Button);
    window.SetActive(DownloadArea, look->shows == Shows::Area);
    ShowMiddleText(hasText);
    // A new step starts at 0 instead of the model's percentage, except the backup, which shows its
    // own counter.
    if (hasText) ShowStepText(look->text, PercentOf(look->state, 0));
    // This step shows the button, for which Update refreshes no figures, so they are written once
    // here.
    if (look->state == Step::WAIT_DOWNLOAD) RefreshDownloadInfo();
    if (look->gift == Gift::Goes) ShowGift(0);
}

void InitUIView::Update()
{
    if (!updaterModel) return;
    Write(importantMessageLabel, updaterModel->importentMessage());
    Write(messageLabel, updaterModel->message());

    const Look* look = LookOf(updaterModel->updateState);
    // The step text and figures are skipped while the panel is hidden, though the messages above
    // are still written.
    if (!look || !downloadPanel || !downloadPanel->activeSelf()) return;
    if (look->shows == Shows::Area)
        RefreshDownloadInfo();
    else if (look->shows == Shows::Percent || look->shows == Shows::PercentOnly)
        ShowStepText(look->text, PercentOf(look->state, updaterModel->decrompressPercent));
}

void InitUIView::ShowStepText(std::string_view pattern, int percent)
{
    // Compares the text's address and not its characters, which is cheap enough for every frame.
    // The stored pointer is only compared, never read through.
    const std::pair step(pattern.data(), percent);
    if (std::exchange(shownStep, step) != step) Write(noticeTextMiddle, Format(pattern, percent));
}

void InitUIView::RefreshDownloadInfo()
{
    const std::array figures = updaterModel ? std::array{updaterModel->totalDownloadSize, updaterModel->currentDownloadedSize,
                                                         updaterModel->downloadSpeed}
                                            : std::array<int64_t, 3>{102400, 0, 0};
    const auto [total, current, speed] = figures;
    // Comes before the early return because it keeps its own record of what was reported; the same
    // figures may have been shown already in an earlier step.
    if (updaterModel && updaterModel->updateState == Step::DOWNLOAD_PATCH) ReportProgress(current, total);
    if (std::exchange(shownFigures, figures) == figures) return;

    Write(totalDownloadSize, PUtil::FormatByteSize(total));
    Write(curDownloadSize, PUtil::FormatByteSize(current));
    // From 1024 the speed moves to the larger unit: 1536 is shown as 1.5 there, while 1023 stays
    // in the smaller one.
    Write(downloadSpeed, speed > 1023 ? Format(Language::DOWNLOAD_SPEED_M, static_cast<float>(speed) / 1024)
                                      : Format(Language::DOWNLOAD_SPEED_K, speed));
    if (!slider) return;
    // The maximum goes first, so that the value is set against the new range and not the old one.
    slider->SetMaxValue(static_cast<float>(total));
    slider->SetValue(static_cast<float>(current));
}

// Reports a patch download in tenths, each at most once and only upwards. With current 37 and
// total 100, 370 / 100 gives 3 and the code sent is 130; a finished download gives 10 and 200. If
// progress jumps from 3 to 6, the steps between are not sent, and if it falls back nothing is sent
// until it passes the highest tenth so far.
void InitUIView::ReportProgress(int64_t current, int64_t total)
{
    // Small downloads aren't reported. With a threshold of zero or more, this also keeps a zero
    // total out of the division below.
    if (total <= patchDownloadLogThreshold) return;
    const int64_t tenths = std::min<int64_t>(current * 10 / total, 10);
    if (tenths <= patchDownloadPercentageCache) return;
    patchDownloadPercentageCache = tenths;
    AppFacade::hubSdkManager->UpdateClientLog(100 + 10 * static_cast<int>(tenths), 0);
}

void InitUIView::ShowDownLoadPanel(bool show)
{
    if (downloadPanel) downloadPanel->SetActive(show);
}

void InitUIView::ShowMiddleText(bool show)
{
    if (noticeTextMiddle) noticeTextMiddle->gameObject().SetActive(show);
}

// Zero or less means no gift. The gift, its limit text and the notice wording change together, and
// a template without the gift node keeps all three as they are.
void InitUIView::ShowGift(int reward)
{
    if (!window.Node(GiftNode)) return;
    const bool hasReward = reward >= 1;
    window.SetActive(GiftNode, hasReward);
    window.SetActive(LimitText, hasReward);
    if (hasReward) window.SetText("DownloadPanel/GiftBkg/Num", ToText(reward));
    window.SetText(NoticeLabel, hasReward ? Language::DOWNLOAD_NOTICE_GIFT : Language::DOWNLOAD_NOTICE);
}

void InitUIView::GenerateBackgroundImage()
{
    const auto& ids = GameConst::LOADING_IMAGE_ID_LIST;
    // The upper bound is the list's length, one past the last index, so Range has to leave it out.
    currentLoadingImageId = ids[Random::Range(0, static_cast<int>(std::size(ids)))];
    const Ref<Texture> picture = BuiltinContent::Load<Texture>(Format("Textures/{0}", currentLoadingImageId));
    const Ref<RawImage> backgroundImage = window.Find<RawImage>("BackGround");
    // If either is missing, the template's own background stays.
    if (picture && backgroundImage) backgroundImage->SetTexture(picture.Get());
}

void InitUIView::ShowAnnoucePanel(bool show)
{
    // Repeating the current state does nothing, so the announcement isn't fetched twice.
    if (std::exchange(announcePanelActive, show) == show) return;
    window.SetActive("BackGround/RightBkg", show);
    window.SetActive("BackGround/WithoutBannerBkg", !show);
    if (!show) return OnCloseAnnoucePanel();

    // A leftover instance is used again; otherwise one is made under this view. If no template is
    // found, the backgrounds have still been switched.
    if (!announceInstance) {
        if (const auto prefab = InitSceneUIManager::LoadResWithBundle("InitScene/Prefabs/patch_announcement_panel"))
            announceInstance = Instantiate(prefab.Get(), &transform(), false);
    }
    if (const auto panel = announceInstance ? announceInstance->GetComponent<AnnouncePanel>() : nullptr)
        panel->UpdateAnnounceContent(this);
}

// Reached both from ShowAnnoucePanel(false) and from the panel itself when it has no announcement.
// The reference is cleared at once, so a second call does nothing. announcePanelActive is left
// alone, so a panel that closed itself isn't opened again by another ShowAnnoucePanel(true) until
// false has been passed.
void InitUIView::OnCloseAnnoucePanel()
{
    if (announceInstance) DestroyLater(std::exchange(announceInstance, nullptr).Get());
}

void InitUIView::ShowHubsdkArea(bool show)
{
    window.SetActive("ScanCodeArea", show);
    if (!show) return;
    window.OnClick("ScanCodeArea/UserBtn", Call(this, &InitUIView::OnManagerBtnClick));
    window.OnClick("ScanCodeArea/ScanBtn", Call(this, &InitUIView::OnQRCodeBtnClick));
}

void InitUIView::OnManagerBtnClick()
{
    // A click while logged out only starts the login and doesn't open the manager.
    if (!IsLoggedIn()) return;
    Record(ScanStatus::OpenManager);
    AppFacade::hubSdkManager->OpenManager();
}

void InitUIView::OnQRCodeBtnClick()
{
    if (!IsLoggedIn()) return;
    // With the permission the scan starts at once; without it the user is asked first, in a
    // coroutine, since the answer takes time.
    if (AppFacade::userPermissionManager->HasPermission(Manager::UserPermissionManager::PermissionKey::SCAN))
        ScanQRCode();
    else
        AppFacade::coroutineManager->BeginCoroutine(CheckAgreeScanPermission(), this);
}

Routine InitUIView::CheckAgreeScanPermission()
{
    const auto answer = MessageBoxProxy::Instance().Ask({.title = Language::SCAN_CHECK_PERMISSION_TITLE,
                                                         .content = Language::SCAN_CHECK_PERMISSION_TEXT,
                                                         .leftBtnLabel = Language::BTN_CANCEL,
                                                         .rightBtnLabel = Language::BTN_OK});
    // Suspends until the box is answered. Only the right button goes on to the scan; any other
    // answer ends here without one.
    co_await answer;
    if (answer->isRightButtonClicked) ScanQRCode();
}

void InitUIView::ScanQRCode()
{
    Record(ScanStatus::ScanQRCode);
    AppFacade::hubSdkManager->ScanQRCode();
}

// No parts are saved here, because OnCreate finds them by path. Moving or renaming a node in the
// template therefore means changing its path in this code.
void InitUIView::Describe(TypeBuilder<InitUIView>& t)
{
    t.Name("Draxen.InitScene.InitUIView").Base<DZBehaviour>();
}

static const Registered<InitUIView> registered;

}
