/*
 * Tests web pages that talk to the game, memory snapshots, and the replacing of whole files and
 * folders. The web view and the snapshot finish their work in a later frame, so those tests step
 * the frame loop before they look at the result. The others work on the disk at once, inside a
 * RunFolder.
 */
#include "host/device/memory_snapshot.h"
#include "host/device/web_view.h"
#include "host/device/whole_file.h"
#include "host/device/whole_folder.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "support/run_folder.h"

using namespace host;

TEST(WebView, PagesSendMessagesAndCloseThemselves)
{
    const Ref<GameObject> browser = GameObject::Create("Browser");
    const Ref<WebView> view = browser->AddComponent<WebView>();
    view->AddScheme("tarn");
    std::string path;
    // The semicolons keep the messages apart, so the text proves both their order and their
    // number.
    view->messageReceived = [&](Ref<WebView> sender, const WebView::Message& message) {
        EXPECT_EQ(sender, view);
        path += message.path + ';';
    };
    view->Load("https://a.com/");
    // The path comes without the scheme and without the query. A link of an added scheme becomes a
    // message and leaves the address alone, whereas an ordinary link changes it.
    view->Follow("tarn://open/shop?id=1");
    view->Follow("tarn://close");
    EXPECT_EQ(path, "open/shop;close;");
    EXPECT_EQ(view->address(), "https://a.com/");
    view->Follow("https://a.com/b");
    EXPECT_EQ(view->address(), "https://a.com/b");

    bool mayClose = false;
    // Close asks this first. A refusal leaves the view alive after the next frame; once it is
    // allowed, the Ref turns false because its object has gone.
    view->shouldClose = [&](Ref<WebView>) { return mayClose; };
    view->Close();
    FrameLoop::Step(0.02f);
    ASSERT_TRUE(view);
    mayClose = true;
    view->Close();
    FrameLoop::Step(0.02f);
    EXPECT_FALSE(view);
    DestroyNow(browser.Get());
}

TEST(MemorySnapshot, CountsWhatStandsInTheScenes)
{
    const RunFolder run;
    const Ref<GameObject> browser = GameObject::Create("Browser");
    browser->AddComponent<WebView>();
    std::string told;
    const auto finished = [&](const std::string& path, bool isWritten) { told += path + (isWritten ? " written" : " failed"); };
    MemorySnapshot::Capture(run.path + "/a.snap", finished);
    // The capture is put off to the next frame, so nothing has been reported yet.
    EXPECT_EQ(told, "");
    FrameLoop::Step(0.02f);
    EXPECT_EQ(told, run.path + "/a.snap written");
    // The line break before the name and the space behind the number make sure that it is this
    // whole name with a count of exactly 1.
    EXPECT_NE(ReadWholeFile(run.path + "/a.snap")->find("\nHost.WebView 1 "), std::string::npos);

    told.clear();
    // The folder doesn't exist. The callback is still called, with false.
    MemorySnapshot::Capture(run.path + "/none/a.snap", finished);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(told, run.path + "/none/a.snap failed");
    DestroyNow(browser.Get());
}

TEST(WholeFile, AStartRemovesWhatAKilledReplacementLeft)
{
    const RunFolder run;
    const std::string file = HostPaths::persistentDataPath() + "/prefs";
    for (const char* ending : {".4711-0.new", ".new"}) ReplaceFile(file + ending, "x");
    // Use does the clearing, so both files have to be there before it. The longer ending is
    // removed, while the plain ".new" is kept as a file like others.
    HostPaths::Use(run.path);
    EXPECT_FALSE(ReadWholeFile(file + ".4711-0.new"));
    EXPECT_TRUE(ReadWholeFile(file + ".new"));
}

TEST(WholeFolder, TwoFoldersTakeEachOthersNameOrBothStay)
{
    const RunFolder run;
    const std::string one = run.path + "/one", other = run.path + "/other";
    for (const std::string& folder : {one, other}) {
        std::filesystem::create_directory(folder);
        ReplaceFile(folder + "/origin", folder);
    }
    ExchangeFolders(one, other);
    EXPECT_EQ(ReadWholeFile(one + "/origin"), other);
    EXPECT_EQ(ReadWholeFile(other + "/origin"), one);
    // After a failed exchange both folders keep their places, so "one" still holds what the first
    // exchange brought.
    EXPECT_THROW(ExchangeFolders(one, run.path + "/none"), std::system_error);
    EXPECT_EQ(ReadWholeFile(one + "/origin"), other);
}
