/*
 * Draws with the shaders for characters and for what surrounds them, and checks the effect that
 * each keyword, pass or global is meant to have. Most cases wrap the drawing in a small lambda
 * that takes a shader or parameter, draws one square over the picture and returns its middle
 * pixel, so that two results can be compared. Exact colours are expected where the outcome is
 * fixed, and mere differences where lighting has a say. Lights are made as scene objects and
 * destroyed at the end of their case.
 */
#include "drawing_test.h"

#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/render_settings.h"
#include "host/scene/game_object.h"

using namespace host;

TEST_F(Drawing, OnlySkinIsSoftened)
{
    constexpr Color32 Dark{80, 80, 80}, Bright{160, 160, 160};
    const auto picture = [](auto&& colorAt) {
        const Ref<Texture2D> made = New<Texture2D>(Side, Side, TextureFormat::RGBA32, false);
        made->wrapMode = TextureWrap::Clamp;
        // Walks the picture row by row from the bottom: the remainder is the column, the quotient
        // the row.
        for (int i = 0; i < Side * Side; ++i) made->SetPixel(i % Side, i / Side, colorAt(i % Side, i / Side));
        return made;
    };
    // The colours change from left to right and the mask from bottom to top, so each of the four
    // quarters is a different pairing of colour and skin.
    const auto scene = picture([&](int x, int) { return Color(x < Side / 2 ? Dark : Bright); });
    const auto skin = picture([](int, int y) { return y < Side / 2 ? Color::White : Color::Clear; });
    ShaderGlobals::SetTexture("_GrabWater", scene.Get());
    ShaderGlobals::SetTexture("_SSS_Mask", skin.Get());
    std::vector<Vector4> kernel(21, {0.025f, 0, 0, 1});  // only red light wanders
    // The centre keeps half of the red and all of the green and blue. The other twenty entries add
    // 20 * 0.025 = 0.5 of red, so each channel sums to one and an even surface keeps its
    // brightness.
    kernel[0] = {0.5f, 1, 1, 0};
    const Ref<Material> softening = New<Material>(Shader::Find("Velmara Shaders/Character/SeparableSubsurfaceScatter").Get());
    softening->SetVectorArray("_Kernel", kernel);
    softening->SetFloat("_SSSScale", 200);
    // The target starts as the unsoftened scene, so whatever the pass leaves out still shows it.
    Graphics::Blit(scene.Get(), target.Get());
    commands->SetRenderTarget(target);
    commands->SetViewProjection(Matrix4::Identity, Matrix4::Perspective(60, 1, 0.1f, 1));
    commands->DrawFull(Mesh::Primitive(Primitive::Quad).Get(), softening.Get(), softening->FindPass("Half"));
    Graphics::Execute(*commands);
    // Row 6 lies outside the skin, so the edge between columns 3 and 4 must stay sharp. In row 1
    // red crosses that edge in both directions, while green doesn't.
    EXPECT_EQ(At(3, 6), Dark);
    EXPECT_EQ(At(4, 6), Bright);
    EXPECT_GT(At(3, 1).r, Dark.r + 8);
    EXPECT_LT(At(4, 1).r, Bright.r - 8);
    EXPECT_NEAR(At(3, 1).g, Dark.g, 1);
    EXPECT_NEAR(At(0, 1).r, Dark.r, 1);  // far from the other
}

TEST_F(Drawing, FiltersSpareCharacters)
{
    Begin(Color::White);
    DrawSquare(New<Material>(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get()), {-0.5f, 0, 0}, 1);
    // Clears the colour but not the depth and stencil, so the character's mark in the left half is
    // all that remains of him.
    commands->ClearRenderTarget(false, true, Color::Black);
    const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
    uber->SetInt("_StencilRef", 32);
    // The mask leaves the lowest three bits out of the comparison; 32 lies within it, so 32 & 0xF8
    // is still 32.
    uber->SetInt("_ReadMask", 0xF8);
    uber->SetTexture("_InputTexture", Texture2D::white().Get());
    constexpr int Spared = 1;
    commands->Blit(Texture2D::white(), TargetId::Current, uber.Get(), Spared);
    Graphics::Execute(*commands);
    // The pass paints white, and it must land only where the character was drawn.
    EXPECT_EQ(At(1, 4), White);
    EXPECT_EQ(At(6, 4), Black);
}

TEST_F(Drawing, EyesAndClothesEachHaveALightOfTheirOwn)
{
    const Ref<Light> sun = GameObject::Create("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    RenderSettings::sun = sun;
    ShaderGlobals::SetVector("_CharacterLightDir", {0, 0, -1, 0});
    ShaderGlobals::SetColor("_CharacterEyeLightColor", Color::Red);
    ShaderGlobals::SetColor("_CharacterClothingLightColor", Color::Green);
    // Covers the whole picture with the given shader and reads the middle. The two lights are pure
    // red and pure green, so the stronger channel tells which of them reached the surface.
    const auto lit = [&](const char* shader) {
        Begin(Color::Black);
        DrawSquare(New<Material>(Shader::Find(shader).Get()), {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    const Color32 eye = lit("Velmara Shaders/Character/EyeBall"), cloth = lit("Velmara Shaders/Character/CharacterPBR");
    // The margin of 20 asks for a clear tint, more than rounding could cause. If both shaders took
    // the same light, one of the two checks would fail.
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
    // Above any channel value, so the first round, with the person fully faded, passes whatever
    // brightness the ground has.
    int before = 256;
    for (const float alpha : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        person->SetFloat("_Alpha", alpha);
        Begin(Color::Black);
        commands->SetRenderTarget(shadows);
        commands->ClearRenderTarget(true, true, Color::Black);
        // Fills the shadow map with the person, so the whole ground lies in his shadow and
        // differences between its pixels can't come from his outline.
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Placement({0, 0, 0.5f}, {}, Vector3::One * 2),
                           person.Get(), 0, person->FindPass("ShadowCaster"));
        commands->SetRenderTarget(target);
        commands->SetGlobalTexture("_SunShadowTex", shadows);
        // Squeezes the ground from -1 to 1 into 0.43 to 0.57 of the shadow map, which is about 4.5
        // of its 32 texels. The zero scale in depth gives each point the same depth of 0.5.
        commands->SetGlobalMatrix("_SunShadowMatrix", Matrix4::Placement({0.5f, 0.5f, 0.5f}, {}, {0.07f, 0.07f, 0}));
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({2, 2, 1}), ground.Get(), 0, 0);
        Graphics::Execute(*commands);
        // Any pattern in the shadow map that stands for partial fading would show here as uneven
        // ground. Each step in alpha must also make the ground strictly darker than the one
        // before.
        for (int i = 0; i < Side * Side; ++i) EXPECT_NEAR(At(i % Side, i / Side).g, At(0, 0).g, 1) << alpha;
        EXPECT_LT(At(0, 0).g, before) << alpha;
        before = At(0, 0).g;
    }
    // The global would otherwise go on naming a texture that belongs to this case.
    ShaderGlobals::SetTexture("_SunShadowTex", nullptr);
    DestroyNow(&sun->gameObject());
}

TEST_F(Drawing, FurHasItsColourInEachShellAndItsDepthNone)
{
    // The pass is chosen by a callback because a pass found by name needs the material, which is
    // made in here.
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
    // The shells are passes 1 to 15, drawn one at a time. Pure red has no green, so a shell that
    // left out _MainColor and drew something paler would give itself away.
    for (int shell = 1; shell <= 15; ++shell) EXPECT_EQ(shown(fur, [&](const Material&) { return shell; }).g, 0) << shell;
    // This pass is there for depth and must leave the black picture as it was.
    EXPECT_EQ(shown(fur, [](const Material& m) { return m.FindPass("PreDepth"); }), Black);
    EXPECT_EQ(shown(skin, [](const Material& m) { return m.FindPass("SSSMaskPass"); }), White) << "marked, to be softened";
}

TEST_F(Drawing, WhatACharacterCoversFollowsTheShapeInHisPicture)
{
    const Ref<Texture2D> leftHalf = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    leftHalf->filterMode = FilterMode::Point;
    // Both texels are black and differ only in alpha, so a shader that took the shape from the
    // colour would see no difference between the halves.
    leftHalf->SetPixels32(std::vector<Color32>{Black, {0, 0, 0, 0}});
    const Ref<Material> rays = New<Material>(ContentShader("UI/Rays").Get());  // which fall behind him
    rays->SetTexture("_UIGodrayTex", Texture2D::white().Get());
    rays->SetTexture("_AlphaTex", leftHalf.Get());
    rays->SetVector("_AlphaTex_ST", {1, 1, 0, 0});
    const Ref<Material> outlined = New<Material>(Shader::Find("Hidden/AvatarOutlineMesh").Get());
    outlined->SetMainTexture(leftHalf.Get());
    outlined->SetFloat("_OutlineCutout", 0.5f);
    // The rays must show only where he is not, on the right, and the outline only where he is, on
    // the left. Each check compares "is lit" with the expected side.
    for (const auto& [material, isLeft] : {std::pair(rays, false), {outlined, true}}) {
        Begin(Color::Black);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(2, 4).r > 0, isLeft);
        EXPECT_EQ(At(5, 4).r > 0, !isLeft);
    }

    // An alpha of 0.7 is above the cutout of 0.5, so the coverage must be the full 255 and not 0.7
    // * 255, about 179. The right half has alpha 0 and falls below it.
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

TEST_F(Drawing, HairTurnsBlueAsFarUpAsItsDyeSaysAndGreenWithItsHue)
{
    // The fourth part of the tips' colour says how far the blue reaches: 1 takes in the whole
    // hair, 0.2 leaves the middle mostly in the red of _DyeColor0.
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
    // The hue is a fraction of the colour circle, so a third of a turn carries red to green.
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
        // Strong colours for the second face's eyebrows and decal, so that either would be plain
        // to see if it leaked into the result.
        face->SetVector("_EyebrowHSV2", {0.66f, 1, 1, 1});
        face->SetVector("_DecalColor2", {1, 0, 0, 1});
        // The skin goes without a second picture, while the eyelash shaders get a black one to
        // merge into.
        if (!face->shader()->name.ends_with("Skin")) face->SetTexture("_MainTex2", Texture2D::black().Get());
        Begin(Color::Black);
        DrawSquare(face, {}, 2);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    // For the skin a full merge must equal none at all, in each channel. The eyelashes must grow
    // darker instead, as the factor goes from 0 to 1 and the black picture takes over.
    EXPECT_EQ(middle("Velmara Shaders/Character/CharacterSkin", 1), middle("Velmara Shaders/Character/CharacterSkin", 0));
    for (const char* lashes : {"Velmara Shaders/Character/Eyelash", "Velmara Shaders/Character/CharacterPBRTransparent"})
        EXPECT_LT(middle(lashes, 1).r, middle(lashes, 0).r) << lashes;
}
