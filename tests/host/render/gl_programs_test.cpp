#include "drawing_test.h"

#include "host/object/json_fields.h"
#include "host/render/camera.h"
#include "host/render/drawing/frame_renderer.h"
#include "host/render/light.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/render_settings.h"
#include "host/scene/game_object.h"
#include "support/run_folder.h"

#include <fstream>

using namespace host;

TEST_F(Drawing, OnlySkinIsSoftened)
{
    constexpr Color32 Dark{80, 80, 80}, Bright{160, 160, 160};
    const auto picture = [](auto&& colorAt) {
        const Ref<Texture2D> made = New<Texture2D>(Side, Side, TextureFormat::RGBA32, false);
        made->wrapMode = TextureWrap::Clamp;
        for (int i = 0; i < Side * Side; ++i) made->SetPixel(i % Side, i / Side, colorAt(i % Side, i / Side));
        return made;
    };
    const auto scene = picture([&](int x, int) { return Color(x < Side / 2 ? Dark : Bright); });
    const auto skin = picture([](int, int y) { return y < Side / 2 ? Color::White : Color::Clear; });
    ShaderGlobals::SetTexture("_GrabWater", scene.Get());
    ShaderGlobals::SetTexture("_SSS_Mask", skin.Get());
    std::vector<Vector4> kernel(21, {0.025f, 0, 0, 1});  // only red light wanders
    kernel[0] = {0.5f, 1, 1, 0};
    const Ref<Material> softening = New<Material>(Shader::Find("Velmara Shaders/Character/SeparableSubsurfaceScatter").Get());
    softening->SetVectorArray("_Kernel", kernel);
    softening->SetFloat("_SSSScale", 200);
    Graphics::Blit(scene.Get(), target.Get());
    commands->SetRenderTarget(target);
    commands->SetViewProjection(Matrix4::Identity, Matrix4::Perspective(60, 1, 0.1f, 1));
    commands->DrawFull(Mesh::Primitive(Primitive::Quad).Get(), softening.Get(), softening->FindPass("Half"));
    Graphics::Execute(*commands);
    EXPECT_EQ(At(3, 6), Dark);
    EXPECT_EQ(At(4, 6), Bright);
    EXPECT_GT(At(3, 1).r, Dark.r + 8);
    EXPECT_LT(At(4, 1).r, Bright.r - 8);
    EXPECT_NEAR(At(3, 1).g, Dark.g, 1);
    EXPECT_NEAR(At(0, 1).r, Dark.r, 1);  // far from the other
}

TEST_F(Drawing, AGlowIsAsWideAsItsRadiusAndLeavesOutLonePixels)
{
    const Ref<Texture2D> light = New<Texture2D>(2 * Side, 2 * Side, TextureFormat::RGBA32, false);
    light->SetPixels32(std::vector<Color32>(4 * Side * Side, Black));
    light->SetPixel(Side, Side, Color::White);
    const Ref<Material> bloom = New<Material>(Shader::Find("Hidden/PostProcessing/Bloom").Get());
    bloom->SetTexture("_InputTexture", light.Get());
    const auto draw = [&](int pass) { Graphics::Blit(light.Get(), target.Get(), bloom.Get(), pass); };
    draw(0);
    EXPECT_GT(At(4, 4).r, 0);
    bloom->EnableKeyword("ANTI_FLICKER");
    draw(0);
    EXPECT_EQ(At(4, 4).r, 0);

    draw(2);
    EXPECT_GT(At(4, 4).r, 0);
    EXPECT_EQ(At(6, 4).r, 0);
    bloom->SetFloat("_HackRadius", 3);
    draw(2);
    for (int x = 2; x < 7; ++x) EXPECT_GT(At(x, 4).r, 0) << x << " is a gap";

    const Ref<RenderTexture> shrunk = New<RenderTexture>(RenderTextureDesc{.width = Side, .height = Side, .dynamicScale = true});
    ScalableBuffers::Resize(0.5f, 0.5f);
    FrameRenderer::RenderFrame();
    Graphics::Blit(light.Get(), shrunk.Get(), bloom.Get(), 2);
    Graphics::Blit(shrunk.Get(), target.Get());
    EXPECT_GT(At(4, 4).r, 0);
    EXPECT_EQ(At(0, 4).r, 0) << "wider at a lower resolution";
    ScalableBuffers::Resize(1, 1);
    FrameRenderer::RenderFrame();
}

TEST_F(Drawing, AColourFilterReachesFromTheCornersAsFarAsItsRadius)
{
    const Ref<Texture2D> scene = New<Texture2D>(1, 1, TextureFormat::ARGB32, false);
    scene->SetPixel(0, 0, Color::Red);
    const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
    uber->SetTexture("_InputTexture", scene.Get());
    uber->EnableKeyword("COLOR_FILTER");
    constexpr Color32 Gray{54, 54, 54}, Pale{191, 64, 64};
    constexpr Color Neutral{0.5f, 0.5f, 0.5f, 1};
    struct Case {
        float saturation, contrast;
        Color tint;
        float radius;
        Color32 center, corner;
    };
    for (const Case& c :
         {Case{1, 1, Neutral, 1, Red, Red}, Case{0, 1, Color::Clear, 1, Gray, Gray}, Case{0, 1, Neutral, 0.3f, Red, Gray},
          Case{0, 1, Neutral, 0, Red, Red}, Case{0, 1, Color::Red, 1, {97, 12, 12}, {97, 12, 12}},
          Case{2, 1, Color::Blue, 1, Red, Red}, Case{1, 0, Neutral, 1, Pale, Pale}}) {
        uber->SetVector("_AdjustParams", {1, c.saturation, c.contrast, 1});
        uber->SetColor("_FilterColor", c.tint);
        uber->SetVector("_FilterExtraParams", {c.radius, 0, 0, 0});
        Begin(Color::Black);
        commands->DrawFull(Mesh::Primitive(Primitive::Quad).Get(), uber.Get(), 0);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(4, 4), c.center) << c.saturation << ' ' << c.contrast << ' ' << c.radius;
        EXPECT_EQ(At(0, 0), c.corner) << c.saturation << ' ' << c.contrast << ' ' << c.radius;
    }
}

TEST_F(Drawing, ColoursAlsoPartInWhatIsBlurred)
{
    const Ref<Texture2D> scene = New<Texture2D>(2, 1, TextureFormat::ARGB32, false);
    scene->filterMode = FilterMode::Point;
    scene->SetPixels32(std::vector<Color32>{Black, White});
    for (const char* const blur : {"RADIAL_BLUR", "DEPTH_OF_FIELD"}) {
        const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
        for (const char* const picture : {"_InputTexture", "_DepthOfFieldTex"}) uber->SetTexture(picture, scene.Get());
        uber->SetTexture("_DepthOfFieldCoCTex", Texture2D::white().Get());
        uber->SetVector("_DepthOfFieldDensity", Vector4::One);
        uber->SetVector("_RGBOffset", {0.5f, 0, 0, 0});
        uber->SetVector("_RGBValueOffset", Vector4::One);
        uber->EnableKeyword("CHROMATIC_ABERRATION");
        uber->EnableKeyword(blur);
        Begin(Color::Black);
        commands->DrawFull(Mesh::Primitive(Primitive::Quad).Get(), uber.Get(), 0);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 4), Red) << blur;
    }
}

TEST_F(Drawing, FiltersSpareCharacters)
{
    Begin(Color::White);
    DrawSquare(New<Material>(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get()), {-0.5f, 0, 0}, 1);
    commands->ClearRenderTarget(false, true, Color::Black);
    const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
    uber->SetInt("_StencilRef", 32);
    uber->SetInt("_ReadMask", 0xF8);
    uber->SetTexture("_InputTexture", Texture2D::white().Get());
    constexpr int Spared = 1;
    commands->Blit(Texture2D::white(), TargetId::Current, uber.Get(), Spared);
    Graphics::Execute(*commands);
    EXPECT_EQ(At(1, 4), White);
    EXPECT_EQ(At(6, 4), Black);
}

TEST_F(Drawing, NamesAreHiddenByWhatStandsBeforeThem)
{
    const Ref<Texture2D> depths = New<Texture2D>(2, 1, TextureFormat::ARGB32, false);
    depths->filterMode = FilterMode::Point;
    depths->SetPixels32(std::vector<Color32>{{60, 0, 0}, {200, 0, 0}});  // the name is halfway between them
    ShaderGlobals::SetTexture("_CameraDepthTexture", depths.Get());
    ShaderGlobals::SetVectorArray("TopLogoAlphaArrayA", std::vector<Vector4>{{30, 0, 0, 0}});
    Shader::AddBuiltin(R"([{"name": "UI/TopLogo", "properties": {"_ZTest": 0}}])");
    const Ref<Material> name = New<Material>(Shader::Find("UI/TopLogo").Get()), topmost = New<Material>(*name);
    topmost->SetFloat("_ZTest", 8);
    for (const Ref<Material>& material : {name, topmost}) {
        Begin(Color::Red);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 4), material == name ? Red : White);
        EXPECT_EQ(At(6, 4), White);
    }
    ShaderGlobals::SetTexture("_CameraDepthTexture", nullptr);
}

TEST_F(Drawing, SceneryFadesByFifteenths)
{
    Ref<MeshRenderer> trees[2];  // in one place
    for (Ref<MeshRenderer>& tree : trees) {
        tree = GameObject::Create("tree")->AddComponent<MeshRenderer>();
        tree->gameObject().AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Quad);
        tree->transform().SetLocalScale(Vector3::One * 2);
        tree->EnableKeyword("_ALPHATEST_FADE_ON");
    }
    for (const char* const shader : {"Velmara Shaders/SceneProp/ScenePBR", "Velmara Shaders/Tree/TreeLeaf"}) {
        const Ref<Material> material = New<Material>(Shader::Find(shader).Get());
        const auto shown = [&](float fade, float other) {
            trees[0]->worldTransformParams.x = fade, trees[1]->worldTransformParams.x = other;
            Begin(Color::Clear);
            for (const Ref<MeshRenderer>& tree : trees) commands->DrawRenderer(tree.Get(), material.Get(), 0, 0);
            Graphics::Execute(*commands);
            int count = 0;
            for (int i = 0; i < Side * Side; ++i) count += At(i % Side, i / Side).a > 0;
            return count;
        };
        EXPECT_EQ(shown(0, 0), 0);
        EXPECT_TRUE(shown(5, 0) > 0 && shown(5, 0) < Side * Side / 6) << shader << " hides what is behind it";
        for (float fade = 1; fade <= 15; ++fade)
            EXPECT_EQ(shown(fade, fade - 1), shown(fade, 0)) << "what was seen before is seen no more, at " << fade;
        trees[1]->worldTransformParams.z = 1;
        for (float fade = 0; fade <= 15; ++fade)
            EXPECT_EQ(shown(fade, 15 - fade), Side * Side) << "a gap between what goes and what comes, at " << fade;
        trees[1]->worldTransformParams.z = 0;
        trees[0]->DisableKeyword("_ALPHATEST_FADE_ON");
        EXPECT_EQ(shown(5, 0), Side * Side) << "the number counts only with its keyword";
        material->SetVector("_LODFade", {5, 1, 0, 0});
        material->EnableKeyword("_ALPHATEST_FADE_ON");
        EXPECT_TRUE(shown(15, 0) > 0 && shown(15, 0) < Side * Side / 6) << "people's materials say it themselves";
        material->DisableKeyword("_ALPHATEST_FADE_ON");
        trees[0]->EnableKeyword("_ALPHATEST_FADE_ON");
    }
    for (const Ref<MeshRenderer>& tree : trees) DestroyNow(&tree->gameObject());
}

TEST_F(Drawing, LampsLightWhatTheyReach)
{
    constexpr int People = 5;
    const Ref<Camera> camera = GameObject::Create("camera")->AddComponent<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = 4;
    camera->clearFlags = CameraClear::SolidColor;
    camera->SetTargetTexture(target.Get());
    camera->transform().SetPosition({0, 0, -5});
    const Ref<MeshRenderer> wall = GameObject::Create("wall")->AddComponent<MeshRenderer>();
    wall->gameObject().AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Quad);
    wall->transform().SetLocalScale(Vector3::One * 8);
    const Ref<Light> night = GameObject::Create("night")->AddComponent<Light>();
    night->type = LightType::Directional;
    night->intensity = 0;
    const Ref<Light> lamp = GameObject::Create("lamp")->AddComponent<Light>();
    lamp->transform().SetPosition({-2, 0, -2});
    lamp->intensity = 2;
    lamp->spotAngle = 60;

    const struct {
        const char* what;
        LightType type;
        float range;
        int layers, layer;
        bool isLitNear, isLitFar;
    } cases[] = {{"a point light", LightType::Point, 20, -1, 0, true, true},
                 {"one that reaches little", LightType::Point, 3, -1, 0, true, false},
                 {"a spot light", LightType::Spot, 20, -1, 0, true, false},
                 {"one too far away", LightType::Point, 1.5f, -1, 0, false, false},
                 {"one for people, on a wall", LightType::Point, 20, 1 << People, 0, false, false},
                 {"one for people, on somebody", LightType::Point, 20, 1 << People, People, true, true}};
    for (const char* const shader : {"Standard", "Velmara Shaders/Tree/TreeLeaf", "Velmara Shaders/Character/Hair/HairLOD1"}) {
        wall->SetSharedMaterial(New<Material>(Shader::Find(shader).Get()).Get());
        const auto redAt = [&](int x) {
            device.EndFrame();
            camera->Render();
            return int{At(x, 4).r};
        };
        lamp->SetEnabled(false);
        const int dark = redAt(4);
        lamp->SetEnabled(true);
        for (const auto& c : cases) {
            lamp->type = c.type, lamp->range = c.range, lamp->cullingMask = c.layers;
            wall->gameObject().layer = c.layer;
            if (std::string_view(shader).find("Tree") == std::string_view::npos) {  // leaves are lit corner by corner
                EXPECT_EQ(redAt(2) > dark + 10, c.isLitNear) << c.what << ", " << shader;
                EXPECT_EQ(redAt(7) > dark + 10, c.isLitFar) << c.what << ", " << shader;
            } else if (c.isLitFar || !c.isLitNear) {
                EXPECT_EQ(redAt(4) > dark + 10, c.isLitFar) << c.what << ", " << shader;
            }
        }
        for (const char* const color : {"_Color", "_MainColor"}) wall->sharedMaterial()->SetColor(color, {0.3f, 0.3f, 0.3f, 1});
        lamp->SetEnabled(false), night->intensity = 1.5f;
        const int sunny = redAt(2);
        lamp->SetEnabled(true);
        EXPECT_GT(redAt(2), sunny * 1.1f) << "by day, " << shader;
        night->intensity = 0;
    }
    for (Component* const made : std::initializer_list<Component*>{camera.Get(), wall.Get(), night.Get(), lamp.Get()})
        DestroyNow(&made->gameObject());
}

TEST_F(Drawing, EyesAndClothesEachHaveALightOfTheirOwn)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    RenderSettings::sun = sun;
    ShaderGlobals::SetVector("_CharacterLightDir", {0, 0, -1, 0});
    ShaderGlobals::SetColor("_CharacterEyeLightColor", Color::Red);
    ShaderGlobals::SetColor("_CharacterClothingLightColor", Color::Green);
    const auto lit = [&](const char* shader) {
        Begin(Color::Black);
        DrawSquare(New<Material>(Shader::Find(shader).Get()), {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    const Color32 eye = lit("Velmara Shaders/Character/EyeBall"), cloth = lit("Velmara Shaders/Character/CharacterPBR");
    EXPECT_GT(eye.r, eye.g + 20);
    EXPECT_GT(cloth.g, cloth.r + 20);
    DestroyNow(&sun->gameObject());
}

TEST_F(Drawing, TheShadowOfWhoFadesIsEvenlyPaler)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    RenderSettings::sun = sun;
    const Ref<RenderTexture> shadows = New<RenderTexture>(32, 32, 24, RenderTextureFormat::Shadowmap);
    const Ref<Material> person = New<Material>(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get());
    const Ref<Material> ground = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBR").Get());
    int before = 256;
    for (const float alpha : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        person->SetFloat("_Alpha", alpha);
        Begin(Color::Black);
        commands->SetRenderTarget(shadows);
        commands->ClearRenderTarget(true, true, Color::Black);
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Placement({0, 0, 0.5f}, {}, Vector3::One * 2),
                           person.Get(), 0, person->FindPass("ShadowCaster"));
        commands->SetRenderTarget(target);
        commands->SetGlobalTexture("_SunShadowTex", shadows);
        commands->SetGlobalMatrix("_SunShadowMatrix", Matrix4::Placement({0.5f, 0.5f, 0.5f}, {}, {0.07f, 0.07f, 0}));
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), ground.Get(), 0, 0);
        Graphics::Execute(*commands);
        for (int i = 0; i < Side * Side; ++i) EXPECT_NEAR(At(i % Side, i / Side).g, At(0, 0).g, 1) << alpha;
        EXPECT_LT(At(0, 0).g, before) << alpha;
        before = At(0, 0).g;
    }
    ShaderGlobals::SetTexture("_SunShadowTex", nullptr);
    DestroyNow(&sun->gameObject());
}

TEST_F(Drawing, LeavesRightBeforeTheCameraAreGone)
{
    const Ref<Material> leaves = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBR").Get());
    leaves->SetColor("_HighlightColor", Color::Green);
    for (const auto& [nearFade, isSeen] :
         {std::pair(0.f, true), {0.05f, true}, {2, false}}) {  // the square is less than 2 m away
        leaves->SetFloat("_NearFade", nearFade);
        Begin(Color::Black);
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), leaves.Get(), 0, 0);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(4, 4).g > 0, isSeen) << nearFade;
    }
}

TEST_F(Drawing, HeadTextsHideBehindTheSceneUnlessTheirMaterialTestsNothing)
{
    const Ref<Shader> shader = ContentShader("UI/TopLogo");
    const Ref<Texture2D> wall = New<Texture2D>(1, 1, TextureFormat::RGBA32, false);
    wall->SetPixel(0, 0, Color::Black);  // nearer than anything
    const Ref<Material> material = New<Material>(shader.Get());
    material->SetTexture("_CameraDepthTexture", wall.Get());
    for (const auto& [test, isSeen] : {std::pair(0.f, false), {4, false}, {8, true}}) {
        material->SetFloat("_ZTest", test);
        Begin(Color::Red);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(4, 4) != Red, isSeen) << test;
    }
}

TEST_F(Drawing, AFlareDoesNotJumpWhereItsCharacterHasTurnedOnce)
{
    const Ref<Material> flare = New<Material>(ContentShader("UI/Flare").Get());
    const auto shownAt = [&](float degrees) {
        flare->SetFloat("_Rotation", degrees * Mathx::DegreesToRadians / 10);  // as HaloArray does
        Begin(Color::Black);
        DrawSquare(flare, {}, 2);
        Graphics::Execute(*commands);
        return At(5, 4).r;
    };
    EXPECT_NEAR(shownAt(0), shownAt(360), 1);
    EXPECT_GT(std::abs(shownAt(0) - shownAt(180)), 20);
}

TEST_F(Drawing, APanelCutsWhatItShowsAndFadesEffectsAndSprites)
{
    const auto shownAt = [&](const Ref<Material>& material, int x) {
        Begin(Color::Black);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        return At(x, 4).r;
    };
    for (const char* shader : {"UI/Frosted", "UI/HSVPicker", "UI/Flare"}) {
        const Ref<Material> material = New<Material>(ContentShader(shader).Get());
        EXPECT_GT(shownAt(material, 5), 0) << shader;
        material->SetVector("_ClipRect", {-1, -1, 0, 1});
        EXPECT_EQ(shownAt(material, 5), 0) << shader;
    }
    for (const char* shader : {"Effect/Universal Effect", "Sprites/Default"}) {
        const Ref<Material> material = New<Material>(Shader::Find(shader).Get());
        material->SetVector("_ClipRect", {-1, -1, 0, 1});
        EXPECT_EQ(std::pair(shownAt(material, 1), shownAt(material, 6)), std::pair(White.r, Black.r)) << shader;
        material->SetFloat("_DisableClip", 1);
        EXPECT_EQ(shownAt(material, 6), White.r) << shader << " has left the panel";
        material->SetFloat("_DesignAlpha", 0.5f);
        EXPECT_NEAR(shownAt(material, 6), 128, 1) << shader;
    }
}

TEST_F(Drawing, FurHasItsColourInEachShellAndItsDepthNone)
{
    const auto shown = [&](const char* shader, auto&& passOf) {
        const Ref<Material> material = New<Material>(Shader::Find(shader).Get());
        material->SetColor("_MainColor", Color::Red);
        Begin(Color::Black);
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), material.Get(), 0,
                           passOf(*material));
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    const char *fur = "Velmara Shaders/Character/FurShaderHD", *skin = "Velmara Shaders/Character/CharacterSkin";
    for (int shell = 1; shell <= 15; ++shell) EXPECT_EQ(shown(fur, [&](const Material&) { return shell; }).g, 0) << shell;
    EXPECT_EQ(shown(fur, [](const Material& m) { return m.FindPass("PreDepth"); }), Black);
    EXPECT_EQ(shown(skin, [](const Material& m) { return m.FindPass("SSSMaskPass"); }), White) << "marked, to be softened";
}

TEST_F(Drawing, GlassHasADepthOnlyWhereThatIsAskedForAndItShows)
{
    const Ref<Material> glass = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBRBlend").Get());
    glass->SetFloat("_ZWrite", 0);
    const auto hides = [&](bool isAsked, const Color& color) {
        glass->SetColor("_Color", color);
        Begin(Color::Black);
        commands->SetGlobalFloat("_LateDepth", isAsked);
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Placement({0, 0, 0.5f}, {}, Vector3::One),
                           glass.Get(), 0, glass->FindPass("ShadowCaster"));
        commands->SetGlobalFloat("_LateDepth", 0);
        DrawSquare(Flat(Color::Red), {0, 0, -0.5f}, 2);
        Graphics::Execute(*commands);
        return At(4, 4) == Black;
    };
    EXPECT_FALSE(hides(false, Color::White));
    EXPECT_TRUE(hides(true, Color::White));
    EXPECT_FALSE(hides(true, Color::Clear));
}

TEST_F(Drawing, TheShadowOfALampFarAtASideFallsToTheOther)
{
    const Ref<Material> beams = New<Material>(ContentShader("UI/Beams").Get());
    beams->SetTexture("_ShadowMap", Texture2D::white().Get());
    beams->SetVector("_ShadowMap_ST", {3, 3, 1, 1});
    const Vector3 toLamp = Quaternion::Euler({-45, 80, 0}) * Vector3::Forward;  // 11 to the right and 2 up
    ShaderGlobals::SetVector("_LightVec", {toLamp.x, toLamp.y, toLamp.z, 1});
    Begin(Color::Black);
    commands->SetViewProjection(Matrix4::Identity, Matrix4::Orthographic(-6, 6, -6, 6, -1, 1));
    DrawSquare(beams, {}, 2);
    Graphics::Execute(*commands);
    EXPECT_GT(At(0, 3).g, 0);
    EXPECT_EQ(At(0, 0).g, 0);
    ShaderGlobals::SetVector("_LightVec", {});
}

TEST_F(Drawing, TheShadowOfAWheelTurnsWithIt)
{
    const Ref<Shader> shader = ContentShader("UI/Beams");
    const Ref<Texture2D> leftHalf = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    leftHalf->filterMode = FilterMode::Point;
    leftHalf->SetPixels32(std::vector<Color32>{Black, {0, 0, 0, 0}});
    const Ref<Material> beams = New<Material>(shader.Get());
    beams->SetTexture("_ShadowMap", leftHalf.Get());
    beams->SetVector("_ShadowMap_ST", {1, 1, 1, 1});
    for (const bool isTurned : {false, true}) {
        if (isTurned) beams->SetVector("_Rotation", {0, -1, 1, 0});  // to the left by a quarter
        Begin(Color::Black);
        DrawSquare(beams, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 6).g > 0, !isTurned);
        EXPECT_EQ(At(6, 1).g > 0, isTurned);
    }
}

TEST_F(Drawing, WhatACharacterCoversFollowsTheShapeInHisPicture)
{
    const Ref<Texture2D> leftHalf = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    leftHalf->filterMode = FilterMode::Point;
    leftHalf->SetPixels32(std::vector<Color32>{Black, {0, 0, 0, 0}});
    const Ref<Material> rays = New<Material>(ContentShader("UI/Rays").Get());  // which fall behind him
    rays->SetTexture("_UIGodrayTex", Texture2D::white().Get());
    rays->SetTexture("_AlphaTex", leftHalf.Get());
    rays->SetVector("_AlphaTex_ST", {1, 1, 0, 0});
    const Ref<Material> outlined = New<Material>(Shader::Find("Hidden/AvatarOutlineMesh").Get());
    outlined->SetMainTexture(leftHalf.Get());
    outlined->SetFloat("_OutlineCutout", 0.5f);
    for (const auto& [material, isLeft] : {std::pair(rays, false), {outlined, true}}) {
        Begin(Color::Black);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(2, 4).r > 0, isLeft);
        EXPECT_EQ(At(5, 4).r > 0, !isLeft);
    }

    leftHalf->SetPixel(0, 0, Color::White.WithAlpha(0.7f));  // thin, but the character himself is drawn solid there
    const Ref<Material> coverage = New<Material>(Shader::Find("Hidden/Velmara Shaders/Util/Separate Alpha Geometry").Get());
    coverage->SetMainTexture(leftHalf.Get());
    coverage->SetFloat("_Cutout", 0.5f);
    Begin(Color::Black);
    DrawSquare(coverage, {}, 2);
    Graphics::Execute(*commands);
    EXPECT_EQ(At(2, 4).r, 255);
    EXPECT_EQ(At(5, 4).r, 0);
}

TEST_F(Drawing, AnOutlineIsAsStrongAsItsColoursAlpha)
{
    const Ref<Material> outline = New<Material>(Shader::Find("Velmara Shaders/SceneProp/Outline").Get());
    outline->SetFloat("_Cull", 0);
    for (const float strength : {1.0f, 0.4f, 0.0f}) {
        outline->SetColor("_Color", {1, 0, 0, strength});
        Begin(Color::Black);
        DrawSquare(outline, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_NEAR(At(4, 4).r, 255 * strength, 1);
    }
    const Ref<Texture2D> soft = New<Texture2D>(1, 1, TextureFormat::RGBA32, false);
    soft->SetPixel(0, 0, {1, 1, 1, 0.5f});
    const Ref<Material> picture = New<Material>(Shader::Find("UI/Default").Get());
    picture->SetMainTexture(soft.Get());
    picture->SetFloat("_OutlineWidth", 0.1f);
    Begin(Color::Black);
    DrawSquare(picture, {}, 2);
    Graphics::Execute(*commands);
    EXPECT_NEAR(At(4, 4).r, 128, 1) << "without a colour it darkens nothing";
}

TEST_F(Drawing, TrianglesOfAMaskLeaveNoGap)
{
    const Ref<Material> mask = New<Material>(Shader::Find("Hidden/Velmara Shaders/Util/Dynamic Mask").Get());
    const auto draw = [&](Vector4 a, Vector4 b, Vector4 c) {
        mask->SetVector("_PointA", a), mask->SetVector("_PointB", b), mask->SetVector("_PointC", c);
        Graphics::Blit(nullptr, target.Get(), mask.Get(), 0);
    };
    Begin(Color::Black);
    Graphics::Execute(*commands);
    draw({0.5f, 0.5f, 0, 0}, {0.5f, 0.5f, 0, 0}, {0.5f, 0.5f, 0, 0});
    EXPECT_EQ(At(4, 4), Black) << "a point";
    draw({0, 0, 0, 0}, {0.75f, 0, 0, 0}, {0.75f, 0.75f, 0, 0});
    draw({0, 0, 0, 0}, {0, 0.75f, 0, 0}, {0.75f, 0.75f, 0, 0});
    for (int i = 0; i < Side; ++i) EXPECT_EQ(At(i, i), i < 6 ? White : Black) << i;
}

TEST_F(Drawing, NothingIsLeftOfWhatHasBurned)
{
    for (const char* shader : {"Velmara Shaders/Character/CharacterPBR", "Hidden/Velmara Shaders/Util/Separate Alpha Geometry"}) {
        const Ref<Material> material = New<Material>(Shader::Find(shader).Get());
        material->EnableKeyword("_BURNEFFECT_ON");
        material->SetTexture("_BurnDissolveTex", Texture2D::white().Get());
        for (const auto& [amount, isThere] : {std::pair(0.f, true), {0.9f, true}, {1, false}}) {
            material->SetVector("_DissolveParam", {amount, amount + 0.1f, -10, 10 * amount});
            Begin(Color::Green);
            DrawSquare(material, {}, 2);
            Graphics::Execute(*commands);
            EXPECT_EQ(At(4, 4) != Green, isThere) << shader << " " << amount;
        }
    }
}

TEST(GlProgramsTest, KeepToTheLanguage)
{
    const RunFolder folder;
    const GlPrograms programs;
    for (const auto& family : programs.all()) {
        EXPECT_EQ(family->text.find("#pragma"), std::string_view::npos) << family->name << ": its notes begin with //!";
        if (family->text.find("void main") == std::string_view::npos) continue;  // it draws nothing
        std::vector<uint64_t> conditions = {0, ~0ull / GlPrograms::FirstCondition * GlPrograms::FirstCondition};  // none, and all
        for (size_t i = 0; i < family->conditions.size(); ++i) conditions.push_back(GlPrograms::FirstCondition << i);
        for (const uint64_t set : conditions) {
            for (const GlForm form : {GlForm::Mesh, GlForm::EachPixel, GlForm::Skin | GlForm::Fading | GlForm::Lamplit}) {
                const uint64_t variant = set + static_cast<uint64_t>(form);
                const std::string path = folder.path + '/' + std::string(family->name) + '-' + std::to_string(variant);
                std::ofstream(path + ".vert") << GlPrograms::TextOf(*family, variant, true);
                std::ofstream(path + ".frag") << GlPrograms::TextOf(*family, variant, false);
            }
        }
    }
    const std::string command =
        "cd " + folder.path + " && glslangValidator *.vert *.frag >log; status=$?; grep ERROR log; exit $status";
    EXPECT_EQ(std::system(command.c_str()), 0);
}

TEST_F(Drawing, LevelWaterMirrorsWhatThePictureShows)
{
    // A wall that is 5 metres high, 10 metres ahead of an eye that is 1 metre above the water.
    const Ref<RenderTexture> depth = New<RenderTexture>(Side, Side, 24, RenderTextureFormat::Depth);
    const Ref<RenderTexture> mirrored = New<RenderTexture>(Side, Side, 0);
    target->filterMode = FilterMode::Point;
    commands->SetRenderTarget(target, depth);
    commands->ClearRenderTarget(true, true, Color::Blue);
    commands->SetViewProjection(Matrix4::Translate({0, -1, 0}), Matrix4::Perspective(90, 1, 0.1f, 1000));
    const Matrix4 wall = Matrix4::Placement({0, 2.5f, -10}, {}, {100, 5, 1});
    commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), wall, Flat(Color::Red).Get());

    const Ref<ComputeShader> shader = New<ComputeShader>();
    shader->name = "ScreenSpacePlanarReflection";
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

TEST_F(Drawing, AWaveSpreadsFromWhereItBegan)
{
    constexpr int Width = 32;
    const Ref<Material> step = New<Material>(Shader::Find("Hidden/Velmara Shaders/Util/Wave Transmit").Get());
    step->SetVector("_WaveTransmitParams", {0.717f, -0.997f, 0.32f, 1.0f / Width});
    step->SetVector("_WaveMarkParams2", {0.005f, 1, 0.5f, 0.5f});  // in the middle
    step->SetFloat("_WaveAtten", 1);
    const auto level = [&] {
        target = New<RenderTexture>(Width, Width, 0, RenderTextureFormat::ARGB32, true);
        Begin(Color::Clear);
        Graphics::Execute(*commands);
        return target;
    };
    Ref<RenderTexture> before = level(), last = level(), next = level();
    const auto heightAt = [&](int x) {
        const Color wave = last->Pixels()->Get(x, Width / 2);
        return wave.r - wave.b;
    };
    std::vector<int> arrivals;
    for (int frame = 1; frame <= 20; ++frame) {
        step->SetTexture("_PrevWaveTex", before.Get());
        Graphics::Blit(last.Get(), next.Get(), step.Get(), 0);
        step->SetVector("_WaveMarkParams2", Vector4::Zero);
        next = std::exchange(before, std::exchange(last, next));
        if (arrivals.size() < 3 && heightAt(Width / 2 + 4 * static_cast<int>(arrivals.size())) > 0.05f) arrivals.push_back(frame);
    }
    ASSERT_EQ(arrivals.size(), 3u);
    EXPECT_TRUE(arrivals[0] == 1 && arrivals[1] > 2 && arrivals[2] > arrivals[1] + 2);
    EXPECT_LT(heightAt(Width / 2), 0.3f) << "it has left its place";

    std::vector<Color> softened;
    for (const float moved : {0.0f, 0.25f}) {
        step->SetVector("_WaveMarkParams1", {moved, 0, moved, 0});
        Graphics::Blit(last.Get(), next.Get(), step.Get(), 1);
        softened.push_back(next->Pixels()->Get(Width / 2 + 9, Width / 2));
    }
    EXPECT_EQ(softened[0], softened[1]) << "the step has followed the square already";
}

TEST_F(Drawing, AShaderWithoutAProgramTakesTheOneThatFits)
{
    Shader::AddBuiltin(
        R"([{"name": "Game/Glow", "queue": 3000, "properties": {"_TintColor": [0, 0.5, 0, 0.5], "_SrcBlend": 1, "_DstBlend": 1}},
            {"name": "Game/Unheard Of", "properties": {"_Power": 1}}])");
    const Ref<Material> glow = New<Material>(Shader::Find("Game/Glow").Get());
    for (int i = 0; i < 2; ++i) {
        Begin(Color::Blue);
        DrawSquare(glow, {}, 2);
        DrawSquare(New<Material>(Shader::Find("Game/Unheard Of").Get()), {}, 2);  // shows nothing
        Graphics::Execute(*commands);
    }
    EXPECT_EQ(At(4, 4), (Color32{0, 255, 255}));
    EXPECT_EQ(log.Count(LogType::Message, "Game/Glow: effect.glsl"), 1);
    EXPECT_EQ(log.Count(LogType::Message, "Game/Unheard Of: what has it isn't shown"), 1);
}

TEST_F(Drawing, EachOfManyTuftsHasATintOfItsOwn)
{
    const auto tint = [](float red, float green) { return Vector4{red, green, 0, 1} * 32768 + Vector4::One * 0.9f; };
    std::vector<Matrix4> tufts(GlPrograms::MaxModels, Matrix4::Translate({-0.5f, 0, 0}));
    std::vector<Vector4> baked(tufts.size(), tint(1, 0));
    tufts.push_back(Matrix4::Translate({0.5f, 0, 0})), baked.push_back(tint(0, 1));
    PropertyValues block;
    block.SetVectorArray("_Shadow", baked);
    Begin(Color::Black);
    const Ref<Material> grass = New<Material>(Shader::Find("Velmara Shaders/Tree/WaveGrass").Get());
    commands->DrawMeshInstanced(Mesh::Primitive(Primitive::Quad).Get(), 0, grass.Get(), 0, tufts, &block);
    Graphics::Execute(*commands);
    EXPECT_TRUE(At(1, 4).r > 0 && At(1, 4).g == 0);
    EXPECT_TRUE(At(6, 4).r == 0 && At(6, 4).g > 0);
}

TEST_F(Drawing, APlantHasItsColourAlsoWhereACrowdSharesItsMesh)
{
    const Ref<Mesh> own = Mesh::Primitive(Primitive::Quad), shared = New<Mesh>(*own);
    shared->SetColors(std::vector<Color>(static_cast<size_t>(own->vertexCount()), {1, -0.1f, -0.1f, -0.1f}));  // weights of bones
    for (const char* const shader : {"Velmara Shaders/SceneProp/ScenePBR", "Velmara Shaders/Tree/TreeLeaf"}) {
        const Ref<Material> material = New<Material>(Shader::Find(shader).Get());
        const auto seen = [&](const Ref<Mesh>& mesh) {
            Begin(Color::Black);
            commands->DrawMesh(mesh.Get(), Matrix4::Identity, material.Get(), 0, 0);
            Graphics::Execute(*commands);
            return At(4, 4);
        };
        EXPECT_GT(seen(own).g, 0) << shader;
        EXPECT_EQ(seen(shared), seen(own)) << shader;
    }
}

TEST_F(Drawing, HairTurnsBlueAsFarUpAsItsDyeSaysAndGreenWithItsHue)
{
    const auto middle = [&](const Vector4& tips, float hue) {
        const Ref<Material> hair = New<Material>(Shader::Find("Velmara Shaders/Character/Hair/Hair").Get());
        hair->EnableKeyword("_FASHION_ON");
        hair->SetVector("_DyeColor0", {1, 0, 0, 1});
        hair->SetVector("_DyeColor1", tips);
        hair->SetVector("_DyeColor2", {hue, 0, 0, 1});
        Begin(Color::Black);
        DrawSquare(hair, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    const Color32 all = middle({0, 0, 1, 1}, 0), tips = middle({0, 0, 1, 0.2f}, 0), turned = middle({0, 0, 1, 0.2f}, 1 / 3.0f);
    EXPECT_GT(all.b, tips.b);
    EXPECT_GT(tips.r, tips.g);
    EXPECT_GT(turned.g, turned.r);
}

TEST_F(Drawing, AFaceMergesIntoOneWithoutEyebrowsAndIntoItsEyelashes)
{
    const auto middle = [&](const char* shader, float factor) {
        const Ref<Material> face = New<Material>(Shader::Find(shader).Get());
        face->EnableKeyword("_FACIAL_MERGE_ON");
        face->SetFloat("_FacialMergeFactor", factor);
        face->SetVector("_EyebrowHSV2", {0.66f, 1, 1, 1});
        face->SetVector("_DecalColor2", {1, 0, 0, 1});
        if (!face->shader()->name.ends_with("Skin")) face->SetTexture("_MainTex2", Texture2D::black().Get());
        Begin(Color::Black);
        DrawSquare(face, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    EXPECT_EQ(middle("Velmara Shaders/Character/CharacterSkin", 1), middle("Velmara Shaders/Character/CharacterSkin", 0));
    for (const char* lashes : {"Velmara Shaders/Character/Eyelash", "Velmara Shaders/Character/CharacterPBRTransparent"})
        EXPECT_LT(middle(lashes, 1).r, middle(lashes, 0).r) << lashes;
}

TEST_F(Drawing, EachValueOfTheOlderSkyShows)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    const auto middle = [&](const char* changed, const Vector4& value) {
        const Ref<Material> sky = New<Material>(ContentShader("Sky/Dome").Get());
        sky->SetVector("_NightSkyColBase", {0, 0.3f, 0.5f, 0.5f});
        sky->SetVector("_NightSkyColDelta", {0.5f, 0.5f, 0.5f, 0});
        sky->SetVector("_RayleighScattering", {0.5f, 0.5f, 0.5f, 0.1f});
        sky->SetVector("_MieScattering", {0.1f, 0.1f, 0.1f, 0.8f});
        sky->SetVector("_MiePhaseParams", {1, 0, 0, 0});
        sky->SetVector(changed, value);
        Begin(Color::Black);
        DrawSquare(sky, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    const Color32 usual = middle("_MiePhaseParams", {1, 0, 0, 0});
    EXPECT_NE(middle("_NightSkyColDelta", {0.5f, 0.5f, 0.5f, -0.4f}), usual);
    EXPECT_NE(middle("_RayleighScattering", {1, 0, 0, 0.1f}), usual);
    EXPECT_NE(middle("_MieScattering", {1, 0, 0, 0.8f}), usual);
    EXPECT_NE(middle("_MieScattering", {0.1f, 0.1f, 0.1f, 0.4f}), usual);
    EXPECT_NE(middle("_MiePhaseParams", {0.1f, 0, 0, 0}), usual);
    DestroyNow(&sun->gameObject());
}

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
        const int dark = brightness(c.dark);
        EXPECT_LT(dark, brightness(c.usual)) << c.value;
    }
    DestroyNow(&sun->gameObject());
}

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
    ShaderGlobals::SetTexture("_CausticsTex", nullptr);
    DestroyNow(&sun->gameObject());
}
