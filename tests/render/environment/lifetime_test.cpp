/*
 * Puts many kinds of components through the same life and checks that what they took has been
 * given back. Holdings describes what isn't an object in one line of text, and ObjectTable counts
 * the objects. SetUp first removes parts of the scene that would disturb the figures and turns on
 * features that the components use. The test then lives each case once, measures, lives it twice
 * more, once in a great hurry, and measures again after the same pause.
 */
#include "core/text.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_shader.h"
#include "meadow.h"
#include "render/environment/clouds/cloud_alternate.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/clouds/ray_marching_cloud.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/ocean/fft_focean_lod.h"
#include "render/environment/ocean/fft_ocean.h"
#include "render/environment/ocean/fft_ocean_area.h"
#include "render/environment/ocean/focean_lod.h"
#include "render/environment/passes/offscreen_object.h"
#include "render/environment/reflection/mirror_render.h"
#include "render/environment/reflection/sspr_lut_compute.h"
#include "render/environment/reflection/water_reflection.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/environment/water/caustics.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"

using namespace Draxen;
using namespace FastOcean;

namespace
{

// Serves both as the prefab whose references are counted and as the one that some components are
// told to load.
constexpr char Template[] = "Scene/meadow/LowHouse.prefab";

/// Keeps one count of its own on some assets, so that it can tell how many others there are.
class Lifetime : public Meadow
{
protected:
    void SetUp() override
    {
        Meadow::SetUp();
        // Textures that the prepared components may ask for: swell1.png fits the path and name
        // given to FFTOcean, and sand.tga is the format given to Caustics. The references taken
        // here are part of both measurements and cancel out.
        for (const char* path :
             {"Scene/hdtex/textures/FFTOcean/FoceanLodFoam/fftOcean.rop_comp2.foam.1.png", "Scene/water/swell1.png",
              "Scene/terrain/models/textures/sand.tga", "Scene/terrain/models/textures/caustic/caustics_002.tga"})
            textures.push_back(Load<Texture2D>(path));
        house = Load<GameObject>(Template);
        grass = Load<Gazon::GrassManagerData>("Scene/meadow/Grass.asset");
        // Counts down, so that a list that shrinks with a removal doesn't make the loop skip an
        // actor. The first actor stays.
        Run("local actors = require 'game.actors' for i = #actors.everyone, 2, -1 do actors.everyone[i]:remove() end");
        // The scene's own sea and flowmap go, so that they don't share or hold what the components
        // under test take.
        DestroyNow(&Scenery("Sea").transform().parent()->gameObject());
        FlowmapComponent::TryGetInstance()->OnDestroy();
        // Set before the first measurement and left on: a component whose feature is off might
        // take nothing, and the test would then prove nothing.
        quality().screenSpacePlanarReflection = true;
        FlowmapComponent::flowmapOn = true;
        CloudRenderPipeline::overrideSampleDetail = true;
        DeviceCaps::current() = DeviceCaps::Full();
        device.level = RecordingDevice::Level::Counts;
        // Lets what the changes above have set off come to rest before the first case starts.
        Play(5);
    }

    template <class T>
    static Ref<T> Load(std::string_view path)
    {
        return AppFacade::resManager->LoadAsset<T>(path, Manager::LoadSessionKey::InvalidKey);
    }

    /// What a component could leave behind, other than objects.
    std::string Holdings() const
    {
        // Kept as text, so that a failed comparison prints both states and shows which figure
        // differs.
        std::string text = Format("{0} lent targets, depth keys {1}, buffers", RenderTexture::lentCount(),
                                  sceneTarget().fallbackDepthResolveForced());
        // None must stay behind the real events in the enumeration, since the loop stops at it.
        for (int event = 0; event < static_cast<int>(CameraEvent::None); ++event)
            text += Format(" {0}", camera->CommandBuffers(static_cast<CameraEvent>(event)).size());
        const auto addCount = [&](const Load::AssetCacheBase& cache, const Ref<Object>& asset) {
            int count = 0;
            cache.TryGetAssetRefCount(asset, count);
            text += Format(", {0} {1}", asset->GetName(), count);
        };
        for (const Ref<Texture2D>& texture : textures) addCount(*AppFacade::resManager->textureCache, texture);
        addCount(*AppFacade::resManager->prefabCache, house);
        // Keywords are global shader state: one that a component turns on stays on after it has
        // gone, unless it is turned off again.
        for (const char* keyword : {"_SSPR", "CLOUD_SEA_ON"})
            text += Format(", {0} {1}", keyword, ShaderGlobals::IsKeywordEnabled(keyword));
        return text;
    }

    void SwitchQuality()
    {
        // Flips the settings instead of setting them, so a second call restores the first state.
        // The life of a component relies on this and calls it twice.
        for (bool* setting :
             {&quality().lodOceanOn, &quality().fftOceanOn, &quality().mirrorReflectionOn, &quality().causticsEnabled})
            *setting = !*setting;
    }

    std::vector<Ref<Texture2D>> textures;
    Ref<GameObject> house;
    Ref<Gazon::GrassManagerData> grass;
};

struct Case {
    const char* component;
    // The fields are filled in order, so a case that needs a camera but no preparation must still
    // spell out an empty function.
    std::function<void(Component&)> prepare = [](Component&) {};
    bool needsCamera = false;
};

template <class T>
std::function<void(Component&)> As(auto prepare)
{
    // The cast to a reference throws std::bad_cast when a case names one component and prepares
    // another, so a mismatch can't slip through.
    return [prepare](Component& component) { prepare(dynamic_cast<T&>(component)); };
}

TEST_ALONE(Lifetime, NoComponentLeavesAnythingBehind)
{
    const auto prepareOcean = [](TiledOcean& ocean) {
        // Borrows the cube's material, which the test destroys itself at the end of the life.
        ocean.frontMaterial = MaterialOf(ocean.gameObject());
        ocean.lowMeshLod = ocean.highMeshLod = Mesh::Primitive(Primitive::Plane);
    };
    const Case cases[] = {
        {"FastOcean.FFTFoceanLod", As<FFTFoceanLod>(prepareOcean)},
        {"FastOcean.FoceanLod",
         As<FoceanLod>([&](FoceanLod& ocean) { prepareOcean(ocean), ocean.fOceanNoInstancePath = Template; })},
        {"FFTOcean", As<FFTOcean>([](FFTOcean& ocean) {
             ocean.basePath = "Scene/water/", ocean.subPath1 = ocean.subPath2 = "swell";
             ocean.textureNumber = 4;
         })},
        {"FFTOceanArea", As<FFTOceanArea>([](FFTOceanArea& area) { area.noLod = true; })},
        {"FastOcean.FOceanGrid"},
        {"FoceanCulling"},
        {"FoceanRender"},
        {"FastOcean.WaterReflection"},
        {"Draxen.UnderWaterSpace.UnderWaterSet"},
        {"Draxen.UnderWaterSpace.WateRangeForRendFix"},
        {"Caustics", As<Caustics>([](Caustics& caustics) { caustics.frameCount = 4, caustics.originalTexFormat = "sand.tga"; })},
        {"Gazon.GrassManager", As<Gazon::GrassManager>([&](Gazon::GrassManager& manager) { manager.data = grass; })},
        {"Draxen.TreeBillboard.TreeBillboardRender"},
        {"LeafDrop"},
        {"Draxen.ScreenSpacePlanarReflection.SSPRLutCompute"},
        {"Draxen.ScreenSpaceReflection.ScreenSpaceReflectionObject"},
        {"Draxen.Mirror.MirrorRender",
         As<Mirror::MirrorRender>([](Mirror::MirrorRender& mirror) { mirror.mirrorPath = Template; })},
        {"CloudController",
         As<CloudController>([](CloudController& cloud) { cloud.cloudMaterial = MaterialOf(cloud.gameObject()); })},
        {"CloudAlternate", As<CloudAlternate>([&](CloudAlternate& cloud) { cloud.cloudscapePrefab = house; })},
        {"VolDecalUpdate"},
        {"CloudSeaVisionArea"},
        {"OffscreenObject", As<OffscreenObject>([](OffscreenObject& object) {
             object.offScreenState = OffscreenObject::OffscreenState::OFFSCREEN;
         })},
        {"FlowmapArea"},
        {"FlowmapEntity"},
        {"FlowmapDebugger"},
        {"VisibilityRuntime"},
        {"VisibilityObject"},
        {"CloudMeshMarker"},
        {"Draxen.VolumetricLightmap.VolumetricLightmapLoader"},
        {"Draxen.VolumetricLightmap.VolumetricShadowmapDebug", [](Component&) {}, true},
        {"HizDepthDrawer", [](Component&) {}, true},
        {"RayMarchingCloud", As<RayMarchingCloud>([](RayMarchingCloud& cloud) { cloud.cloudMaterial(), cloud.GetCustomQuad(); }),
         true},
    };
    const auto live = [&](const Case& each, double seconds) {
        GameObject& cube = Cube();
        // Fetched while the cube exists and destroyed after it. Without that, a material would be
        // left over from each life and raise the count of objects.
        const Ref<Material> material = MaterialOf(cube);
        // An empty mask keeps the extra camera from drawing any layer; it is there for the
        // component alone.
        if (each.needsCamera) cube.AddComponent<Camera>()->cullingMask = 0;
        const Ref<Component> component = cube.AddComponent(*Type::Find(each.component));
        // Comes after the component was added but before the next frame is played, so that its
        // first update finds the fields filled.
        each.prepare(*component);
        // Going off and on again makes the component give back what it holds and take it a second
        // time, where a doubled claim would show.
        for (const bool active : {true, false, true}) {
            cube.SetActive(active);
            Play(seconds);
        }
        // Two changes bring the quality back to where it was, so the next life starts from the
        // same settings.
        for (int change = 0; change < 2; ++change) {
            SwitchQuality();
            Play(seconds);
        }
        DestroyNow(&cube);
        DestroyNow(material.Get());
    };
    for (const Case& each : cases) {
        live(each, 0.7);  // fills the caches
        // The same pause stands before both measurements, so that releases that come late are over
        // in both.
        Play(1.5);
        const std::string before = Holdings();
        const size_t objects = ObjectTable::living();
        live(each, FRAME);  // loads are still pending
        live(each, 0.7);
        Play(1.5);
        EXPECT_EQ(Holdings(), before) << each.component;
        EXPECT_LE(ObjectTable::living(), objects) << each.component;  // the game's caches may shrink meanwhile
    }
}

}
