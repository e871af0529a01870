#include "app/app_facade.h"
#include "app/game_manager.h"
#include "host/render/shader_globals.h"
#include "host/scene/scenes.h"
#include "world/stream_manager.h"

using namespace Draxen;

TEST(SceneHooks, RememberTheActiveSceneAndItsBakedLight)
{
    const Held<JobStream::StreamManager> stream = Make<JobStream::StreamManager>();
    AppFacade::jobStreamManager = stream;
    stream->lightmapMode = 5;
    const Ref<Scene> scene = Scenes::Create("town");
    Scenes::SetActive(*scene);
    const Ref<Manager::GameManager> manager = GameObject::Create("manager")->AddComponent<Manager::GameManager>();
    manager->OnEnterScene("harbour");
    EXPECT_EQ(manager->currentSceneName, "town");
    EXPECT_EQ(ShaderGlobals::GetInt("draxen_LightmapConfig"), 5);

    AppFacade::jobStreamManager = nullptr;
    manager->OnLeaveScene("harbour");
    EXPECT_EQ(ShaderGlobals::GetInt("draxen_LightmapConfig"), 0);
    Scenes::UnloadAll();
    FreeEnded();
}
