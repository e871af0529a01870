/*
 * Checks water, waves and sky by drawing them small and reading back a few pixels. Most tests
 * compare two or more drawings that differ in one value, which shows that the value takes part
 * without fixing the exact colours. The mirror test and the wave test need more: the first runs a
 * compute kernel on a drawn picture and its depth, the second feeds each step with the two before
 * it. Suns are objects in the scene and are destroyed at the end of their tests.
 */
#include "drawing_test.h"

#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"

using namespace host;

// With a view of 90 degrees and a Side of 8, row 2 looks down by 0.375 per metre. Mirrored at the
// water, that ray meets the wall at 10 * 0.375 - 1 = 2.75 metres, and row 3 at 0.25, so both are
// red. Row 1 would arrive at 5.25 metres, above the wall, and row 0 higher still.
TEST_F(Drawing, LevelWaterMirrorsWhatThePictureShows)
{
    // A wall that is 5 metres high, 10 metres ahead of an eye that is 1 metre above the water.
    const Ref<RenderTexture> depth = New<RenderTexture>(Side, Side, 24, RenderTextureFormat::Depth);
    const Ref<RenderTexture> mirrored = New<RenderTexture>(Side, Side, 0);
    target->filterMode = FilterMode::Point;
    commands->SetRenderTarget(target, depth);
    // Blue marks what was never drawn. Rays that pass over the wall must give Nothing rather than
    // this blue, as there is no surface to mirror.
    commands->ClearRenderTarget(true, true, Color::Blue);
    commands->SetViewProjection(Matrix4::Translate({0, -1, 0}), Matrix4::Perspective(90, 1, 0.1f, 1000));
    const Matrix4 wall = Matrix4::Placement({0, 2.5f, -10}, {}, {100, 5, 1});
    commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), wall, Flat(Color::Red).Get());

    const Ref<ComputeShader> shader = New<ComputeShader>();
    shader->name = "ScreenSpacePlanarReflection";
    // The commands below address the kernel by its index 0 in this list.
    shader->kernels = {{"ResolveColor"}};
    commands->SetComputeTexture(shader.Get(), 0, "_CameraOpaqueColor", target);
    commands->SetComputeTexture(shader.Get(), 0, "_CameraDepthTexture", depth);
    commands->SetComputeTexture(shader.Get(), 0, "_SSPRColorRT", mirrored);
    commands->SetComputeFloat(shader.Get(), "_HorizontalWaterPlaneHeightWS", 0);
    commands->Dispatch(shader.Get(), 0, 1, 1, 1);
    Graphics::Execute(*commands);

    constexpr Color32 Nothing{0, 0, 0, 0};
    const Color32 expected[] = {Nothing, Nothing, Red, Red, Nothing};  // from the bottom up; the horizon is in the middle
    for (int row = 0; row < 5; ++row) EXPECT_EQ(Color32(mirrored->Pixels()->Get(4, row)), expected[row]) << row;
}

// Both colours of the sky are red, so the red that is gained when the reflection goes from 0 to 1
// can come from there whichever part of the sky is mirrored.
TEST_F(Drawing, TheSeaMirrorsTheSkyUnlessItsReflectionIsOff)
{
    const Ref<Material> sea = New<Material>(Shader::Find("FastOcean/Standard").Get());
    for (const char* const sky : {"_ZenithColor", "_HorizonColor"}) sea->SetColor(sky, Color::Red);
    const auto redness = [&](float reflection) {
        sea->SetVector("_ReflectionDataSet", {reflection, 0, 0, 0});
        Begin(Color::Black);
        DrawSquare(sea, {}, 2);
        Graphics::Execute(*commands);
        return At(0, 3).r;  // a little below the eye
    };
    const int without = redness(0);
    EXPECT_GT(redness(1), without + 50);
}

// A single push in the middle of a 32 by 32 picture must travel outwards step by step, and the
// middle must calm down afterwards.
TEST_F(Drawing, AWaveSpreadsFromWhereItBegan)
{
    constexpr int Width = 32;
    const Ref<Material> step = New<Material>(Shader::Find("Hidden/Velmara Shaders/Util/Wave Transmit").Get());
    step->SetVector("_WaveTransmitParams", {0.717f, -0.997f, 0.32f, 1.0f / Width});
    step->SetVector("_WaveMarkParams2", {0.005f, 1, 0.5f, 0.5f});  // in the middle
    step->SetFloat("_WaveAtten", 1);
    // Makes a cleared picture by pointing the fixture's target at a new texture. The target
    // therefore stays at the last one made, but the steps below name their own destinations.
    const auto level = [&] {
        target = New<RenderTexture>(Width, Width, 0, RenderTextureFormat::ARGB32, true);
        Begin(Color::Clear);
        Graphics::Execute(*commands);
        return target;
    };
    Ref<RenderTexture> before = level(), last = level(), next = level();
    const auto heightAt = [&](int x) {
        const Color wave = last->Pixels()->Get(x, Width / 2);
        // The channels of this format hold nothing below 0, so a height is read as the difference
        // of two of them.
        return wave.r - wave.b;
    };
    std::vector<int> arrivals;
    for (int frame = 1; frame <= 20; ++frame) {
        step->SetTexture("_PrevWaveTex", before.Get());
        Graphics::Blit(last.Get(), next.Get(), step.Get(), 0);
        // The push belongs to the first step only. Left in place it would feed the middle again in
        // every frame.
        step->SetVector("_WaveMarkParams2", Vector4::Zero);
        // The three pictures change places without copying: the new one becomes the last, the last
        // becomes the one before, and the oldest is free to be overwritten. The inner exchange has
        // to hand over the old last before it is replaced.
        next = std::exchange(before, std::exchange(last, next));
        // Waits for the wave at 0, 4 and 8 texels from the middle in turn, since the number of
        // arrivals so far also gives the next distance. At most one arrival is noted per frame.
        if (arrivals.size() < 3 && heightAt(Width / 2 + 4 * static_cast<int>(arrivals.size())) > 0.05f) arrivals.push_back(frame);
    }
    // This one ends the test, because the next line reads three entries.
    ASSERT_EQ(arrivals.size(), 3u);
    // The wave has to need more than two frames for 4 texels, so a picture that is filled all at
    // once fails.
    EXPECT_TRUE(arrivals[0] == 1 && arrivals[1] > 2 && arrivals[2] > arrivals[1] + 2);
    EXPECT_LT(heightAt(Width / 2), 0.3f) << "it has left its place";

    std::vector<Color> softened;
    // Pass 1 is drawn from the same picture with and without a movement, and the result must not
    // shift, or the movement would be counted twice.
    for (const float moved : {0.0f, 0.25f}) {
        step->SetVector("_WaveMarkParams1", {moved, 0, moved, 0});
        Graphics::Blit(last.Get(), next.Get(), step.Get(), 1);
        softened.push_back(next->Pixels()->Get(Width / 2 + 9, Width / 2));
    }
    EXPECT_EQ(softened[0], softened[1]) << "the step has followed the square already";
}

// Draws the sky with one value changed and expects a colour other than the usual one, so a value
// that the shader ignores is found.
TEST_F(Drawing, EachValueOfTheOlderSkyShows)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    const auto middle = [&](const char* changed, const Vector4& value) {
        // A new material for each call keeps an earlier change from staying in force.
        const Ref<Material> sky = New<Material>(ContentShader("Sky/Dome").Get());
        sky->SetVector("_NightSkyColBase", {0, 0.3f, 0.5f, 0.5f});
        sky->SetVector("_NightSkyColDelta", {0.5f, 0.5f, 0.5f, 0});
        sky->SetVector("_RayleighScattering", {0.5f, 0.5f, 0.5f, 0.1f});
        sky->SetVector("_MieScattering", {0.1f, 0.1f, 0.1f, 0.8f});
        sky->SetVector("_MiePhaseParams", {1, 0, 0, 0});
        // This comes after the usual values so that it replaces one of them.
        sky->SetVector(changed, value);
        Begin(Color::Black);
        DrawSquare(sky, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    // Setting a value to what it already is gives the unchanged sky to compare with.
    const Color32 usual = middle("_MiePhaseParams", {1, 0, 0, 0});
    EXPECT_NE(middle("_NightSkyColDelta", {0.5f, 0.5f, 0.5f, -0.4f}), usual);
    EXPECT_NE(middle("_RayleighScattering", {1, 0, 0, 0.1f}), usual);
    EXPECT_NE(middle("_MieScattering", {1, 0, 0, 0.8f}), usual);
    EXPECT_NE(middle("_MieScattering", {0.1f, 0.1f, 0.1f, 0.4f}), usual);
    EXPECT_NE(middle("_MiePhaseParams", {0.1f, 0, 0, 0}), usual);
    DestroyNow(&sun->gameObject());
}

// The view is turned away from the sun by the given angle and the middle pixel is read. A small
// extent must be bright at 0 degrees and nearly gone at 20, while a large one still shows there,
// so the extent changes the width and not just the strength.
TEST_F(Drawing, TheLightAroundTheSunHasItsOwnColourAndExtent)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    const auto besideSun = [&](float degrees, const Color& color, float extent) {
        const Ref<Material> sky = New<Material>(ContentShader("Sky/Dome").Get());
        sky->SetColor("_MieScatterColor", color);
        sky->SetFloat("_MieScatterFactor", extent);
        Begin(Color::Black);
        commands->SetViewProjection(Matrix4::Rotate(Quaternion::Euler(0, degrees, 0)),
                                    Matrix4::Orthographic(-1, 1, -1, 1, -1, 1));
        DrawSquare(sky, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4).r;
    };
    EXPECT_EQ(besideSun(0, Color::Black, 0.7f), 0) << "there may be none";
    EXPECT_GT(besideSun(0, Color::Red, 0.2f), 200);
    EXPECT_LT(besideSun(20, Color::Red, 0.2f), 10);
    EXPECT_GT(besideSun(20, Color::Red, 0.9f), 100);
    DestroyNow(&sun->gameObject());
}

// The two shaders take their value from different globals and different components: the first is
// dark with an x of 0 instead of 1, the leaf with a w of 1 instead of 0.8.
TEST_F(Drawing, TheWeatherSaysHowMuchGlowsAndShinesThroughLeaves)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    struct Case {
        const char *shader, *value;
        Vector4 usual, dark;
    };
    for (const Case& c : {Case{"Velmara Shaders/SceneProp/ScenePBR", "_SceneLightGlobalParams", {1, 1, 1, 0}, {0, 1, 1, 0}},
                          Case{"Velmara Shaders/Tree/TreeLeaf", "_FoliageColorScale", {1, 1, 1, 0.8f}, Vector4::One}}) {
        const Ref<Material> material = New<Material>(Shader::Find(c.shader).Get());
        material->SetVector("_EmissionParam", {1, 0, 0, 0});
        const auto brightness = [&](const Vector4& value) {
            ShaderGlobals::SetVector(c.value, value);
            Begin(Color::Black);
            commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), material.Get(), 0, 0);
            Graphics::Execute(*commands);
            return At(4, 4).r;
        };
        // Measuring the dark value first leaves the global at its usual one when the case is done.
        const int dark = brightness(c.dark);
        EXPECT_LT(dark, brightness(c.usual)) << c.value;
    }
    DestroyNow(&sun->gameObject());
}

// Compares the floor with and without the pattern of light under water. With a sun of 1 the
// pattern must add more than 10, and without a sun it must add nothing, or the sea floor would
// shine at night.
TEST_F(Drawing, TheLightBelowWaterIsAsBrightAsTheSun)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    const Ref<Material> floor = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBR").Get());
    ShaderGlobals::SetVector("_CausticsGlobalParams1", {1, 1, 100, 0});
    ShaderGlobals::SetVector("_CausticsGlobalParams3", {1, 1, 1, -1});
    const auto lighter = [&](float intensity) {
        sun->intensity = intensity;
        std::array<int, 2> brightness;
        for (const bool isUnderWater : {false, true}) {
            ShaderGlobals::SetTexture("_CausticsTex", isUnderWater ? Texture2D::white().Get() : nullptr);
            Begin(Color::Black);
            // The far plane moves with the intensity, to 3 or to 2, only to make a view that isn't
            // known yet. With an equal view the second call could still be lit by the sun of the
            // first.
            const Matrix4 otherView =
                Matrix4::Orthographic(-1, 1, -1, 1, -1, 2 + intensity);  // each keeps its lights for a frame
            commands->SetViewProjection(Matrix4::Identity, otherView);
            commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), floor.Get(), 0, 0);
            Graphics::Execute(*commands);
            brightness[isUnderWater] = At(4, 4).r;
        }
        return brightness[1] - brightness[0];
    };
    EXPECT_GT(lighter(1), 10);
    EXPECT_EQ(lighter(0), 0);
    // The loop ends with the picture set, so it has to be taken away for later tests.
    ShaderGlobals::SetTexture("_CausticsTex", nullptr);
    DestroyNow(&sun->gameObject());
}
