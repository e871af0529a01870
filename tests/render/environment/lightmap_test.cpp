/*
 * Checks which baked volumes the runtime holds, how the light texture reaches the shaders and what
 * the reader makes of whole and damaged files. Loaders name the files, and a single runtime shared
 * by the tests holds the contents. The files in the first test differ in size, so the memory
 * figures tell which ones are loaded. A change of the night value is followed in a frame, so the
 * test plays one before it looks.
 */
#include "host/device/host_paths.h"
#include "host/render/textures/texture_3d.h"
#include "render/environment/binary_values.h"
#include "render/environment/lightmap/volumetric_lightmap_data.h"
#include "render/environment/lightmap/volumetric_lightmap_loader.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "stage.h"
#include "support/loaded_content.h"
#include "weather/weather_context.h"

using namespace Draxen;
using namespace Draxen::VolumetricLightmap;

namespace
{

using Runtime = VolumetricLightmapRuntime;

class BakedLight : public Stage
{
protected:
    static std::string PathOf(std::string_view file) { return Format("{0}/vlm/{1}", HostPaths::temporaryCachePath(), file); }

    /// A volume of one texel, with an atlas of two.
    static std::string Volume(int atlasWidth, int indirectionBytes = 4)
    {
        // After the two vectors come the size of the indirection texture, its length in bytes and
        // its one texel. The atlas size follows, then seven arrays of 8 bytes, which is two texels
        // of 4 bytes. An atlasWidth other than 2 therefore contradicts the arrays.
        BinaryWriter file;
        const auto write = [&](std::initializer_list<int> words) {
            for (const int word : words) file.Write(word);
        };
        write({VolumetricLightmapData::vlmMagic, 0, 0, 0, 0, 0});
        WriteVector3(file, {100, 200, 300});
        WriteVector3(file, {200, 400, 600});
        write({1, 1, 1, indirectionBytes, 0xFF, 4, atlasWidth, 1, 1});
        for (int array = 0; array < 7; ++array) write({8, 0xFF, 0});
        return file.bytes;
    }

    static auto Load(const std::string& bytes)
    {
        WriteFile(PathOf("whole.vlm"), bytes);
        return VolumetricLightmapData::LoadFile(PathOf("whole.vlm"));
    }

    const RunFolder folder;
};

TEST_F(BakedLight, TheScenesVolumesFollowTheNightAndTheSwitches)
{
    for (const auto& [name, size] : {std::pair{"day.vlm", 10}, {"night.vlm", 20}, {"cave.vlm", 100}, {"town.vsm", 5}})
        WriteFile(PathOf(name), std::string(size, 'x'));
    const auto loader = Asleep<VolumetricLightmapLoader>();
    loader->vlmDaytimeFile = "day", loader->vlmNighttimeFile = "night", loader->vsmFile = "town";
    loader->loadOverrideVlm = true, loader->vlmNighttimeOverrideFile = "cave";
    Wake(loader);
    Runtime& runtime = Runtime::instance();
    // At 0.5 it is still day, with 10 bytes. At 0.6 the night's 20 and its override's 100 make
    // 120, and at 0 the day's 10 are back.
    for (const auto& [night, bytes] : {std::pair{0.5f, 10}, {0.6f, 120}, {0, 10}}) {
        Weather::WeatherContext::nightLightmap = night;
        Frames();
        EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), bytes);
    }
    EXPECT_FALSE(runtime.LoadVlmData("day"));
    EXPECT_TRUE(runtime.LoadVsmData("town"));

    // The switch concerns the light alone: the shadow map's 5 bytes stay. Both changes take effect
    // without a frame in between.
    Runtime::SetEnableVlm(false);
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), 0);
    EXPECT_EQ(runtime.GetVolumetricShadowmapMemory(), 5);
    Runtime::SetEnableVlm(true);
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), 10);

    const auto besideIt = Asleep<VolumetricLightmapLoader>();
    besideIt->vlmDaytimeFile = "cave";
    Wake(besideIt);
    Frames();
    // The newer loader's 100 bytes replace the 10 and aren't added to them.
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), 100);
    besideIt->SetEnabled(false);
    Frames();
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory() + runtime.GetVolumetricShadowmapMemory(), 15) << "the main scene's again";

    const auto shade = Asleep<VolumetricLightmapLoader>();
    shade->vsmFile = "town";
    Wake(shade);
    Weather::WeatherContext::nightLightmap = 1;
    Frames();
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), 120) << "one with a shadow map alone leaves the rest to the others";
    Weather::WeatherContext::nightLightmap = 0;
    // Comes and goes within one frame, and must leave the main scene's volume in place.
    besideIt->SetEnabled(true);
    besideIt->SetEnabled(false);
    Frames();
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory(), 10);
    shade->SetEnabled(false);
    Frames();

    // The path leads back to a file that exists, but it is refused because it leaves the folder on
    // the way.
    EXPECT_FALSE(runtime.LoadVlmData("../vlm/night"));
    EXPECT_EQ(log.Take("outside its folder"), 1);
    loader->SetEnabled(false);
    EXPECT_EQ(runtime.GetVolumetricLightmapMemory() + runtime.GetVolumetricShadowmapMemory(), 0);
}

TEST(VLightmap, TheTextureFollowsItsSwitchAndNeedsItsConfig)
{
    const LoadedContent content;
    content.Write("config.asset",
                  R"("type": "Draxen.VolumetricLightmap.VLightmapConfig", "hdrScale": 3, "nighttimeShadow": true)");
    content.Write("light.png", R"("type": "Host.Texture2D", "name": "light")");
    const auto shown = [] { return ShaderGlobals::GetTexture("_VLightmapTex")->name; };

    Runtime::LoadVlmTex("light.png", "config.asset");
    Runtime::SetVlmTexLightStrength(0.5f);
    EXPECT_EQ(ShaderGlobals::GetVector("_VLM_Strength"), (Vector4{0.5f, 1, 0, 1}));
    EXPECT_EQ(ShaderGlobals::GetFloat("_VLightmapHDRScale"), 3);
    for (const bool on : {true, false, true}) {
        Runtime::SetEnableVLightmap(on);
        EXPECT_EQ(shown(), on ? "light" : "clear");
    }
    // The picture exists and the switch is on, but without its config the texture isn't shown.
    Runtime::LoadVlmTex("light.png", "missing.asset");
    EXPECT_EQ(shown(), "clear");
}

TEST_F(BakedLight, AWholeVolumeIsReadOrRefused)
{
    // Compared again at the end, to show that refused files leave no texture behind. The whole
    // volume has to be reset before that.
    const size_t textures = Texture::totalMemory();
    auto data = Load(Volume(2));
    // The centre is divided by 100, x changes its sign, and y and z swap places: 100, 200, 300
    // becomes -1, 3, 2. The size is halved as well: 200, 400, 600 gives extents of 1, 3, 2.
    EXPECT_EQ(data->GetBounds(), (Bounds{{-1, 3, 2}, {1, 3, 2}}));
    EXPECT_EQ(data->brickDataDimensions(), (Vector3Int{2, 1, 1}));
    EXPECT_EQ(data->indirectionTextureDimensions(), (Vector3Int{1, 1, 1}));
    EXPECT_EQ(data->indirectionTexture->GetPixel(0, 0, 0), Color(1, 0, 0, 0));
    // The same first byte, 0xFF, is red in the indirection texture but blue in this array.
    EXPECT_EQ(data->shCoefficients[5]->GetPixel(0, 0, 0), Color(0, 0, 1, 0));
    data.reset();

    // A file that doesn't begin as a volume gives an empty result, while a damaged volume throws.
    EXPECT_FALSE(Load("nope"));
    // A whole file has 168 bytes, so a cut at 150 falls inside the sixth array. A width of 3 needs
    // 12 bytes where 8 are given, and the other cases claim huge or negative sizes.
    for (const std::string& damaged :
         {Volume(2).substr(0, 150), Volume(3), Volume(INT32_MAX), Volume(2, -4), Volume(2, INT32_MAX)})
        EXPECT_THROW(Load(damaged), std::exception);
    EXPECT_EQ(Texture::totalMemory(), textures);
}

}
