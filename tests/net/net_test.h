/*
 * Gives the network tests a running game whose requests go to a scripted transport, with helpers
 * that catch a result and play until no task is left.
 */
#pragma once

#include "host/jobs/workers.h"
#include "host/net/scripted_transport.h"
#include "host/scene/frame_loop.h"
#include "net/http_manager.h"
#include "programs/client/launcher_user.h"
#include "support/sample_game.h"

#include <thread>

/// The booted game on a scripted network.
class NetTest : public SampleGame
{
protected:
    using Result = DraXen::Http::WebResultBase;

    void SetUp() override
    {
        SampleGame::SetUp();
        host::HttpTransport::Use(network);
        LauncherUser::ServeSiteBeside(getenv("GAME_APPLICATION"));  // a restart looks for patches
    }
    void TearDown() override
    {
        // Jobs still running may use the transport, so they end before it is taken away.
        host::Workers::Finish();
        host::HttpTransport::Use(nullptr);
    }

    static Draxen::Manager::HttpManager& http() { return *Draxen::AppFacade::httpManager; }
    // Copies the result, but refers to the optional, which must outlive the request.
    static Draxen::Manager::HttpManager::ResultCallback Into(std::optional<Result>& kept)
    {
        return [&kept](host::Held<Result> result) { kept = *result; };
    }

    /// Plays until the queues are empty, giving the workers time.
    static void Settle()
    {
        // Gives up after 20000 frames, at least 20 seconds, and then fails.
        for (int frame = 0; frame < 20000 && http().taskCount(); ++frame) {
            host::FrameLoop::Step(FRAME);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(http().taskCount(), 0u);
    }

    const std::shared_ptr<host::ScriptedTransport> network = std::make_shared<host::ScriptedTransport>();
};
