/*
 * Lets a script ask ImageUtils for five addresses and checks that only real pictures reach its
 * callback. The scripts, coroutine manager and network are set up by hand, so the two globals are
 * reset at the end.
 */
#include "net/pictures/image_utils.h"
#include "app/coroutine_manager.h"
#include "host/jobs/workers.h"
#include "host/net/scripted_transport.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"

using namespace Draxen;

TEST(ImageUtilsTest, DeliversOnlyPictures)
{
    RunningScripts game;
    game.Start();
    AppFacade::coroutineManager = game.holder->AddComponent<Manager::CoroutineManager>();
    const auto network = std::make_shared<ScriptedTransport>();
    HttpTransport::Use(network);
    // The width 3 turns up in the expected text.
    const std::vector<std::byte> png = Texture2D(3, 2).EncodeToPng();
    network->Set("http://a/ok.png", {.body = std::string(reinterpret_cast<const char*>(png.data()), png.size())});
    network->Set("http://a/gone.png", {.status = 404});
    network->Set("http://a/page.png", {.body = "<html>"});

    // The callback adds the tab's name and the picture's width, "ok3" for example. A failed
    // address adds nothing.
    game.scripts->DoString(
        "dz = {cmd = {}} got = '' function dz.cmd.getNewWelfareImage(info) got = got .. info.tabId .. info.tex.width end "
        "local images = Draxen.ImageUtils.instance for _, name in ipairs({'ok', 'gone', 'page'}) do "
        "images:GetImageByURL('http://a/' .. name .. '.png', name) end "
        "images:GetImageByURL('http://a/ok.png', 'again') images:GetImageByURL('', 'none')");
    const CapturedLog log;
    FrameLoop::Step(0.1f);
    FrameLoop::Step(0.1f);
    Workers::Finish();
    FrameLoop::Step(0.1f);
    const auto got = game.scripts->DoString<std::string>("return got");
    EXPECT_TRUE(got == "ok3again3" || got == "again3ok3") << got;  // whichever was decoded first
    // One error for the 404 and one for the page that is no picture.
    EXPECT_EQ(log.Count(LogType::Error), 2);
    // The repeated address is fetched again, while the empty one sends nothing.
    EXPECT_EQ(network->requests().size(), 4u);
    HttpTransport::Use(nullptr);
    AppFacade::coroutineManager = nullptr;
}
