/*
 * Checks the launcher's message boxes, its question about the download size and its package
 * download, using windows that are built in code. The fixture registers a builder under each path
 * the dialogs load, and makes the canvas they are placed on. Tests then press buttons, by node
 * path or as button events, step through frames, and read texts, requests and files. The dialogs
 * are singletons that keep state between calls, so the steps of a test depend on those before
 * them.
 */
#include "core/utils.h"
#include "host/assets/builtin_content.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/button.h"
#include "host/ui/text/text.h"
#include "support/update_test.h"
#include "ui/framework/ui_manager.h"
#include "update/language.h"
#include "update/launcher/package_download.h"
#include "update/launcher/update_confirm.h"

using namespace Draxen;
using namespace Draxen::InitScene;
using namespace Draxen::Update;

namespace
{

/// Makes the nodes along the path, and returns the last.
Ref<GameObject> Node(Ref<GameObject> parent, std::string_view path)
{
    // Nodes that exist are reused: after "Window/Text", the path "Window/Icon/Num" adds only Icon
    // and Num. Lookups go through here as well, so a misspelt path yields a new node without
    // components.
    for (const std::string& name : Split(path, '/')) {
        if (!parent->transform().Find(name)) GameObject::Create(name)->transform().SetParent(&parent->transform(), false);
        parent = &parent->transform().Find(name)->gameObject();
    }
    return parent;
}

Ref<Object> Window(std::initializer_list<const char*> labels, std::initializer_list<const char*> buttons)
{
    // The root is itself called Window and the paths start below it, so "Window/Text" lies in a
    // child of the same name.
    const Ref<GameObject> window = GameObject::Create("Window");
    for (const char* path : labels) Node(window, path)->AddComponent<Text>();
    for (const char* path : buttons) Node(window, path)->AddComponent<Button>();
    return window;
}

class LauncherBoxesTest : public UpdateTest
{
protected:
    LauncherBoxesTest()
    {
        BuiltinContent::Add(UpdateConfirm::UPDATE_GIFT_CONFIRM_PATH,
                            [] { return Window({"Window/Text", "Window/Icon/Num"}, {"Window/CancelBtn", "Window/ConfirmBtn"}); });
        BuiltinContent::Add(PackageDownload::PACKAGE_DOWNLOAD_PATH, [] {
            return Window({"Panel/CompleteTips", "Panel/ProgressSlider/ProgressTitle", "Panel/ProgressSlider/RemainTime"},
                          {"Panel/BtnGroup/RightBtn"});
        });
        canvas->AddComponent<Canvas>();
        // On mobile data the dialogs ask before they load, and the tests expect the carrier
        // wording.
        SystemInfo::current().reachability = Reachability::MobileData;
    }
    ~LauncherBoxesTest() override
    {
        // The windows hang below the root and go with it. The members are still alive in this
        // body, so the UI manager is there while the windows are destroyed and the instance is
        // reset.
        DestroyNow(root.Get());
        PackageDownload::TryResetInstance();
    }

    // Takes the first child of the canvas, so a test may have just one window open when it uses
    // this.
    Ref<GameObject> InWindow(std::string_view path) { return Node(&canvas->transform().children().front()->gameObject(), path); }
    std::string TextAt(std::string_view path) { return InWindow(path)->GetComponent<Text>()->text(); }
    void Click(std::string_view path) { InWindow(path)->GetComponent<Button>()->onClick.Raise(); }

    const Ref<GameObject> root = GameObject::Create("UICanvasMulRatio"), canvas = Node(root, "UICanvas");
    ScopedManager<Manager::UIManager> ui{AppFacade::uiManager, false};
    MessageBoxProxy& boxes = MessageBoxProxy::Instance();
};

}

TEST_F(LauncherBoxesTest, BoxesAreAnsweredFromTheTopOfTheirStack)
{
    const auto lower = boxes.Ask({.content = "lower"});
    // The action asks the next question while its own box is being answered, so the stack grows in
    // the middle of an answer.
    const auto upper =
        boxes.Show(MessageBoxProxy::Context{.content = "upper", .rightBtnAction = [&] { boxes.Ask({.content = "next"}); }});
    // The lower box is covered, so dismissing it has no effect, and a click on the mask answers
    // neither.
    boxes.Dismiss(lower);
    boxes.OnButtonEvent(ButtonEvent::MaskBtnClick);
    EXPECT_FALSE(lower->isDone() || upper->isDone());

    // The stack goes from lower, upper to lower, next. The repair button does not answer "next"
    // but puts the repair question above it; declining that brings "next" back to the top, then
    // "lower", then nothing.
    EXPECT_EQ(Answer(ButtonEvent::RightBtnClick), "upper");
    EXPECT_TRUE(upper->isDone() && upper->isRightButtonClicked);
    EXPECT_EQ(Answer(ButtonEvent::RepairBtnClick), "next");
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::REPAIR_CLIENT_CONTENT));
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), "next");
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), "lower");
    EXPECT_TRUE(lower->isLeftButtonClicked && !lower->isRightButtonClicked && !boxes.CheckShow());

    Play(boxes.ShowLoading("a note", 1));
    // This note runs out while another box covers it. It must remove itself and not the box on
    // top, which can still be answered afterwards.
    const RoutineRef covered = Start(boxes.ShowLoading("a note", 1));
    boxes.Ask({.content = "above it"});
    Finish(covered);
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), "above it");
    EXPECT_FALSE(boxes.CheckShow());
}

TEST_F(LauncherBoxesTest, TheSizeQuestionNamesAmountAndGiftAndTheBackKeyConfirms)
{
    UpdateConfirm& confirm = UpdateConfirm::Instance();
    // 3 << 20 is 3145728 bytes, shown as "3.00M". Declining comes before accepting in this test
    // because the consent is kept in a singleton and would still be set.
    const auto declined = confirm.Show(3 << 20, 50, "");
    EXPECT_EQ(TextAt("Window/Text"), Format(Language::NEW_RES_VER_CONTENT_GIFT_CARRIER, "3.00M"));
    EXPECT_EQ(TextAt("Window/Icon/Num"), "50");
    Click("Window/CancelBtn");
    EXPECT_TRUE(declined->isDone() && declined->isLeftButtonClicked);
    EXPECT_FALSE(confirm.CheckShow() || DzManager::Instance().HasConfirmResPatch);

    const auto accepted = confirm.Show(1, 1, "");
    confirm.EscapeClick();
    EXPECT_TRUE(accepted->isRightButtonClicked && DzManager::Instance().HasConfirmResPatch);
}

TEST_F(LauncherBoxesTest, APackageIsDownloadedWhenMobileDataIsAllowedAfterARefusal)
{
    const PackageDownloadUrlItem item{.url = "http://cdn.test/game.apk", .size = 4, .md5 = DZ::Utils::Utils::GetMD5("game")};
    PackageDownload& download = PackageDownload::Instance();
    const RoutineRef routine = Start(download.Show(item));

    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::NEW_RES_VER_CARRIER));
    // Refusing is not the end: the panel offers its right button, which asks the question again.
    ASSERT_TRUE(StepUntil([&] { return InWindow("Panel/BtnGroup/RightBtn")->activeSelf(); }));
    EXPECT_EQ(TextAt("Panel/CompleteTips"), std::string_view(Language::PKG_DOWNLOAD_DISABLE_CELLULAR_DOWNLOAD));

    Click("Panel/BtnGroup/RightBtn");
    // The answer is set before the consent is given, so that the first request already finds it.
    network->Set(item.url, {.frames = 30});
    Answer(ButtonEvent::RightBtnClick);
    network->Set(item.url, {.status = 404});
    const size_t refused = network->requests().size();
    // 250 steps make up the five seconds, so a retry in every step would be 250 requests. Fewer
    // than 20 means that there is a pause between attempts.
    for (int frame = 0; frame < 250; ++frame) Step();
    EXPECT_LT(network->requests().size() - refused, 20u) << "in five seconds, and from every phone";

    network->Set(item.url, {.body = "game", .frames = 30});
    // A progress line may show for a few frames only, so all that appear are collected. The 4
    // bytes of the file are displayed as "1KB", not as 0.
    std::set<std::string> lines;
    ASSERT_TRUE(StepUntil([&] {
        download.OnUpdate();
        lines.insert(TextAt("Panel/ProgressSlider/ProgressTitle") + TextAt("Panel/ProgressSlider/RemainTime"));
        return download.resultCode == DownloadResult::Success;
    }));
    EXPECT_TRUE(lines.contains(
        Format(Language::PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD, "1KB", "1KB", Format(Language::DOWNLOAD_SPEED_K, 0)) +
        Format(Language::PKG_DOWNLOAD_REMAIN_TIME, 0, 0, 0)));
    EXPECT_NE(network->requests().back().url.find("key2="), std::string::npos) << "signed when it is used, as that doesn't last";
    EXPECT_EQ(ReadWholeFile(Sandbox("temp/game.apk")), "game");
    EXPECT_TRUE(TextAt("Panel/CompleteTips").ends_with("/temp/game.apk"));
    // Success does not end the routine, so the test has to stop it before it shows the package
    // again.
    EXPECT_FALSE(routine.finished());

    Routines::Stop(routine);  // the next start finds the file, which has filled the disk
    // No space at all is reported. The finished file needs none, so the panel must show 100
    // percent within one step and send no request.
    JavaHost::Define("com.draxen.plugin.DiskUtils").Method("availableSpace", [](bool) { return 0; });
    const size_t asked = network->requests().size();
    Start(download.Show(item));
    Step();
    EXPECT_EQ(TextAt("Panel/ProgressSlider/ProgressTitle"),
              Format(Language::PKG_DOWNLOAD_PROGRESS_TITLE_CHECK_SUCCESS, "1KB", "1KB", 100));
    EXPECT_EQ(network->requests().size(), asked);
    // Takes the full disk away again, so that it does not reach other tests.
    JavaHost::Reset();
}
