/*
 * Prepares several cutscenes from the same data at once and checks that none of them disturbs the
 * others or the data. Each gets its own environment with a canvas, a post-processing volume and a
 * weather profile, and a change made through one environment must reach neither the shared assets
 * nor the other environment. A null environment in the getters stands for the cutscene prepared
 * last. The second test destroys cutscenes in different orders and follows which weather profile
 * the weather system holds.
 */
#include "support/cutscene_test.h"

#include "cutscene/environment_handle.h"
#include "cutscene/story_utils.h"
#include "host/render/camera.h"
#include "host/ui/canvas.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

using namespace Draxen;
using namespace Draxen::Timeline;
using StoryTelling::EnvironmentHandle;

namespace
{

using CutsceneEnvironments = CutsceneTest;

TEST_ALONE(CutsceneEnvironments, EachHasItsOwnEnvironmentAndLeavesItsAssetsAlone)
{
    using namespace PostProcessing;
    data->pps = New<PostProcessProfile>();
    data->pps->AddSettings<Bloom>()->intensity.Override(3);
    data->weather = New<Weather::WeatherProfile>();

    Prepare(false);
    // Load puts another cutscene into cut, so the first one has to be kept here.
    const auto first = cut;
    Load("Arrival");
    UseSampleActors();
    cut->Preload();
    const auto env = first->initializer->env;
    EXPECT_EQ(EnvironmentHandle::Peek(), cut->initializer->env);
    EXPECT_FALSE(EnvironmentHandle::GetCamera(env));
    const Ref<Camera> second = EnvironmentHandle::GetCamera(nullptr)->InitSecondCamera();
    EXPECT_EQ(second->targetDisplay, 12);
    first->SwitchCanvasRenderMode(true);
    EXPECT_EQ(EnvironmentHandle::GetUI(env)->canvas->renderMode(), CanvasMode::Camera);
    const auto bars = StoryTelling::Utils::CreateSubCanvas(env, "Bars", 0);
    EXPECT_EQ(bars->transform().localPosition().z, 0) << "an overlay again, it wouldn't show";
    // The first canvas went over to the camera above, while the one of the newer cutscene must
    // still be an overlay.
    EXPECT_EQ(EnvironmentHandle::GetUI(nullptr)->canvas->renderMode(), CanvasMode::Overlay);

    const auto pps = EnvironmentHandle::GetPPS(env);
    const auto volume = pps->ppv;
    EXPECT_EQ(volume->priority, 20);
    EXPECT_EQ(volume->profile()->GetSettings<Bloom>()->intensity.value, 3);
    pps->ModifyBloom({});
    pps->ModifyColorFilter({});
    const auto weather = EnvironmentHandle::GetWeather(env);
    weather->ModifyFogNotSave(1, 2, 3);
    const auto ownWeather = weather->profile;
    EXPECT_EQ(ownWeather->fog.settings.fog.fogWeight, 3);

    AppFacade::cutsceneManager->DestroyCutscene(first);
    EXPECT_EQ(EnvironmentHandle::Peek(), cut->initializer->env);
    Destroy();
    // These references were taken while the objects lived, so they turn false only if the objects
    // really went with their cutscenes.
    EXPECT_FALSE(volume || second || ownWeather || GameObject::Find("STORY_CANVAS"));
    // The colour filter was changed on the volume's own profile, so the asset still has Bloom as
    // its one entry.
    EXPECT_EQ(data->pps->settings.size(), 1u);
    EXPECT_EQ(data->pps->GetSettings<Bloom>()->intensity.value, 3);
    EXPECT_NE(data->weather->fog.settings.fog.fogWeight, 3);
}

TEST_ALONE(CutsceneEnvironments, TheWeatherOfACutsceneOutlastsTheOthers)
{
    data->weather = New<Weather::WeatherProfile>();
    const auto manager = AppFacade::cutsceneManager;
    const auto weatherOf = [](const auto& cutscene) {
        return EnvironmentHandle::GetWeather(cutscene->initializer->env)->profile;
    };
    // A reference, so that it shows what the weather system holds at each check and not what it
    // held here.
    const auto& shown = Weather::WeatherSystem::instance().timelineProfile;
    UseSampleActors();
    Prepare(false);
    const auto first = cut;
    const auto prepare = [&](const char* name) {
        Load(name);
        cut->Preload();
        return cut;
    };
    manager->DestroyCutscene(prepare("Arrival"));
    EXPECT_EQ(shown, weatherOf(first));
    manager->DestroyCutscene(prepare("DefaultSplash"));
    EXPECT_EQ(shown, weatherOf(first));
    const auto next = prepare("DefaultSplash");
    // The older one goes first this time, and its end mustn't take away the weather of the one
    // still there.
    manager->DestroyCutscene(first);
    Play(0.1);
    // Without the first half, two null profiles would count as equal.
    EXPECT_TRUE(shown && shown == weatherOf(next));
    manager->DestroyCutscene(next);
    EXPECT_FALSE(shown);
}

}
