/*
 * Drives the logic by hand: time moves only when a test advances it, and each CommonUpdate then
 * lets the logic catch up. The fixture puts the managers into the static AppFacade, where the code
 * under test finds them, and initialises them. Tests then start the logic, change its world
 * through Lua and look at the frame counters, the entities and the log.
 */
#include "script/logic/core_manager.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/utils.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/device/sdk_device_info.h"
#include "script/logic/frame_interpolation.h"
#include "script/voxels/voxel_manager.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include "support/script_test.h"

using namespace Draxen;
using Core::CLogType;
using Core::CoreDll;
using Core::CoreManager;
using Utility::FrameInterpolation;

namespace
{

/// The logic on the scripts' virtual machine, driven frame by frame.
class CoreManagerTest : public ScriptTest
{
protected:
    CoreManagerTest()
    {
        // Comes before Init, so that nothing here reads the machine's clock. The destructor
        // switches back last, after both managers are destroyed.
        TimeSource::UseFrames(Clock::UnixEpoch);
        AppFacade::coreManager = core;
        AppFacade::luaManager = luaManager;
        AppFacade::entityManager = entities;
        AppFacade::voxelManager = voxels;
        CoreManager::logicFrame = 0;  // only a start resets it
        core->Init();
        voxels->Init();
    }
    ~CoreManagerTest() override
    {
        voxels->Destroy();
        core->Destroy();
        TimeSource::UseMachine();
    }
    void Play(double seconds, double step = 0.02)
    {
        // Half a step is taken off so that rounding errors in the sum of `t` can't add or lose an
        // update: Play(0.02) runs while t < 0.01, which is one update, and Play(1) makes 50.
        for (double t = 0; t < seconds - step / 2; t += step) {
            TimeSource::Advance(step);
            core->CommonUpdate();
        }
    }

    RunFolder folder;
    Held<CoreManager> core = Make<CoreManager>();
    Held<Manager::LuaManager> luaManager = Make<Manager::LuaManager>();
    Held<Manager::EntityManager> entities = Make<Manager::EntityManager>();
    Held<VoxelManager> voxels = Make<VoxelManager>();
};

}

TEST_F(CoreManagerTest, TheLogicRunsFromItsStartThroughRestarts)
{
    // Without InitStart, updates don't count logic frames.
    Play(1);
    EXPECT_EQ(CoreManager::logicFrame, 0);
    // Each round expects 150 again, so a start has to reset the counter, and Destroy must leave
    // `core` fit for another InitStart without a new Init.
    for (int start = 0; start < 3; ++start) {
        core->InitStart();
        Play(5);
        core->InitStart();  // does nothing
        // Ten seconds divided by 66.66667 ms is a hair below 150 frames. The extra 0.02 s puts the
        // end clearly between frames 150 and 151.
        Play(5.02);
        EXPECT_EQ(CoreManager::logicFrame, 150);
        EXPECT_EQ(CoreManager::GetWorldLogicFrame(), 150);
        lua->DoString("world.EnterScene('field')");
        core->Destroy();
        EXPECT_FALSE(Entites::EntityMainPlayer::logicControl);
        // The next start needs a fresh virtual machine. The old one goes only after the logic that
        // ran on it has been destroyed.
        lua->Dispose();
        lua = Make<LuaState>();
    }
}

TEST_F(CoreManagerTest, AFailedStartIsLoggedAndTheFramesGoOn)
{
    // With no virtual machine to run on, the start fails, yet later updates must neither throw nor
    // count frames.
    lua->Dispose();
    CapturedLog log;
    core->InitStart();
    EXPECT_EQ(log.Count(LogType::Error, "CoreDll.coreInit fail"), 1);
    Play(0.5);
    EXPECT_EQ(CoreManager::logicFrame, 0);
}

TEST_F(CoreManagerTest, TheFrameClockNeverGoesBack)
{
    core->InitStart();
    EXPECT_FLOAT_EQ(FrameInterpolation::FixFrameInterval, 66.66667f);
    double last = 0;
    int64_t frames = 0;
    // Holds after every update: the tick time stands still while the logic frame does, and grows
    // strictly when that advances. The interval may stray from 66.66667 ms by about 2 ms.
    const auto check = [&] {
        if (CoreManager::logicFrame == frames) {
            EXPECT_EQ(FrameInterpolation::FrameTickTime, last);
        } else {
            EXPECT_GT(FrameInterpolation::FrameTickTime, last);
        }
        EXPECT_NEAR(FrameInterpolation::FrameInterval, 66.66667, 2.0001);
        last = FrameInterpolation::FrameTickTime;
        frames = CoreManager::logicFrame;
    };
    for (const double step : {0.016, 0.0333, 0.4, 0.001, 0.1, 3.0, 0.02, 0.066}) {  // also several logic frames at one time
        for (int i = 0; i < 60; ++i) {
            TimeSource::Advance(step);
            core->CommonUpdate();
            check();
        }
    }
    // 3e6 s are 3e9 ms, more than 2^31 - 1. A float of that size moves in steps of 256, so the 3
    // ms below would be lost in it.
    TimeSource::Advance(3e6);  // a month: a millisecond still counts
    const int64_t before = CoreManager::GetTickCount();
    TimeSource::Advance(0.003);
    EXPECT_EQ(CoreManager::GetTickCount() - before, 3);
}

TEST_F(CoreManagerTest, WarningsOfTheLibraryReachTheLog)
{
    CapturedLog log;
    CoreDll::Log(CLogType::eLogWarning, {"low", 3, true});
    CoreDll::Log(CLogType::eLogError, {"lost"});
    EXPECT_EQ(log.Count(LogType::Warning, "low\t3\tTrue"), 1);
    // The one line is the warning, its parts joined by tabs; the eLogError message adds none.
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST_F(CoreManagerTest, AnActorsStateReachesItsEntity)
{
    core->InitStart();
    lua->DoString(R"(
        world.EnterScene("field")
        world.CreateActor(10000, 0, 0, 0, 180))");
    EXPECT_TRUE(Entites::EntityMainPlayer::logicControl);

    const Held<Entites::Entity> entity = Make<Entites::Entity>(GameObject::Create("walker").Get());
    entity->id = 10000;
    entity->CreateClientWorldDataPtr();
    // The library is given the address of the entity's data here, so CreateClientWorldDataPtr has
    // to come first.
    ASSERT_TRUE(CoreDll::OnCreateActorRenderFinish(entity->id, entity->clientWorldDataPtr.get()));
    entity->UpdateClientWorldData();
    // The actor's 180 degrees arrive as 128, which is 180 * 256 / 360.
    EXPECT_EQ(entity->clientWorldData.dir, 128);
    // From here on, the updates in Play find the entity by its id and move it; the test itself
    // never touches its position.
    entities->Register(entity->id, entity.Get());

    lua->DoString("world.Walk(10000, {{x = 4, y = 0, z = 0}})");
    Play(1.5);
    EXPECT_EQ(entity->GetVoxelPosition(), VoxelRuntime::VoxelVector3(3600, 5000, 3200));
    EXPECT_EQ(entity->clientWorldData.doing_type, 1);
    EXPECT_EQ(lua->DoString("return Draxen.Core.CoreManager.GetWorldLogicFrame()").As<int>(), CoreManager::logicFrame);
    // The entity ends with this test, before the fixture's manager does, so it must not stay
    // registered.
    entities->UnRegister(entity->id, entity.Get());
    lua->DoString("world.LeaveScene()");
    EXPECT_FALSE(Entites::EntityMainPlayer::logicControl);
}

TEST_F(CoreManagerTest, TheAddressesComeLater)
{
    core->InitStart();
    SDK::SdkDeviceInfo::ipv4Address = "before";
    // The call returns at once and leaves the old address; a later update replaces it.
    EXPECT_TRUE(core->GetIp());
    EXPECT_EQ(SDK::SdkDeviceInfo::ipv4Address, "before");
    Play(0.02);
    EXPECT_EQ(SDK::SdkDeviceInfo::ipv4Address, "");  // there is no connection
}

TEST_F(CoreManagerTest, FileContentsLiveUntilTheyAreReleased)
{
    DZ::Utils::Utils::SetFileIO(Make<VirtualFileSystem::UniversalFileIO>());
    const std::string first = folder.path + "/first", second = folder.path + "/second";
    ReplaceFile(first, "1st");
    ReplaceFile(second, "second");
    int32_t length = 0, other = 0;
    void* const content = CoreManager::ReadFileContentForC(first.c_str(), &length);
    void* const later = CoreManager::ReadFileContentForC(second.c_str(), &other);
    // Read only after the second file was loaded, to show that each call has a buffer of its own.
    EXPECT_EQ(std::string_view(static_cast<const char*>(content), length), "1st");
    EXPECT_EQ(CoreManager::ReadFileContentForC("/none", &other), nullptr);
    // `other` was 6 from the second file, so a failed read must set the length to 0 as well as
    // return null.
    EXPECT_EQ(other, 0);
    KwolFileUtil::GetNativeBytesDeleteFunc()(content);
    KwolFileUtil::GetNativeBytesDeleteFunc()(later);
    DZ::Utils::Utils::SetFileIO(nullptr);
}

TEST_F(CoreManagerTest, TheMainPlayersHeightIsAsked)
{
    // Static because the lambda below captures nothing and so can't reach a local variable.
    static Core::DelegateGetPlayerLogicY ask;
    // Has to be in place before InitStart, which registers the callback.
    CoreDll::RegGetPlayerLogicY.function = [](Core::DelegateGetPlayerLogicY callback) { ask = callback; };
    core->InitStart();
    CoreDll::RegGetPlayerLogicY.function = nullptr;
    // There is no main player yet.
    EXPECT_EQ(ask(), 0);

    const Ref<GameObject> body = GameObject::Create("player");
    body->transform().SetPosition({0, 12.5f, 0});
    const Held<Entites::EntityMainPlayer> player = Make<Entites::EntityMainPlayer>(body.Get());
    player->positionAgent = &body->transform();
    entities->RegisterMainPlayer(player.Get());
    voxels->UpdateSceneSetting(0, -50, 0);
    // The height is measured from the scene's -50, in hundredths: (12.5 + 50) * 100 = 6250.
    EXPECT_EQ(ask(), 6250);
}
