/*
 * Exercises rendering helpers on one mesh renderer and two materials, and reads the results back
 * from materials, property blocks, packed per-draw numbers and raw bytes. Many expectations are
 * about what must not change: shared materials stay empty, blend states return to their old values
 * and the active render target is restored. Some helpers keep static materials and records, so the
 * fixture clears these after a test.
 */
#include "app/const/shader_config_data.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "render/utility/dye_color_swift.h"
#include "render/utility/material_property_modifier.h"
#include "render/utility/renderer_serialization.h"
#include "render/utility/separate_alpha_utility.h"
#include "render/utility/textures/custom_firework_utility.h"
#include "render/utility/textures/dynamic_mask_generator.h"
#include "render/utility/textures/height_data_generater.h"
#include "render/utility/textures/lut_utility.h"
#include "support/captured_log.h"
#include "support/loaded_content.h"

#include <gtest/gtest.h>

using namespace host;
using namespace Draxen::GraphicUtility;
using Modifier = MaterialPropertyModifier;

class GraphicUtilitiesTest : public testing::Test
{
protected:
    GraphicUtilitiesTest()
    {
        // The asset has to be on disk before instance() is called on the next line.
        LoadedContent::Write("shader/assets/shaderconfigdata.asset", R"("type": "Draxen.Const.ShaderConfigData")");
        Draxen::Const::ShaderConfigData::instance();
        Draxen::AppFacade::resManager = nullptr;  // the built-in shaders serve
        renderer->SetSharedMaterial(character.Get());
    }
    ~GraphicUtilitiesTest() override
    {
        // The body of the destructor runs before the members are destroyed, so `content` is still
        // alive when its manager is put back. The static caches cleared below would otherwise
        // outlast this test.
        Draxen::AppFacade::resManager = content.res;
        DestroyNow(object.Get());
        SeparateAlphaUtility::Clear();
        DynamicMaskGenerator::DestroyStaticResources();
        Draxen::Const::ShaderConfigData::Clear();
    }

    // Members are built in this order and destroyed in reverse: the renderer needs the object, and
    // both need the content to be there first.
    LoadedContent content;
    CapturedLog log;
    Ref<GameObject> object = GameObject::Create("Thing");
    Ref<Renderer> renderer = object->AddComponent<MeshRenderer>();
    Ref<Material> character = New<Material>(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get());
    Ref<Material> plain = New<Material>(Shader::Find("Utils/Lut Shader").Get());
};

TEST_F(GraphicUtilitiesTest, CoverageMaterialsFollowQueueAndAlphaTest)
{
    Ref<Material> coverage;
    // The border lies between these two queues: at 2449 the material gets a geometry replacement
    // of its own, not the shared instance, while at 2450 `coverage` becomes the very material
    // passed in.
    plain->SetRenderQueue(2449);
    SeparateAlphaUtility::SetSeparateAlphaMat(plain.Get(), coverage);
    EXPECT_TRUE(coverage->shader()->NameEndsWith("Separate Alpha Geometry"));
    EXPECT_NE(coverage.Get(), SeparateAlphaUtility::geometryReplaceMaterial().Get());
    plain->SetRenderQueue(2450);
    SeparateAlphaUtility::SetSeparateAlphaMat(plain.Get(), coverage);
    EXPECT_EQ(coverage.Get(), plain.Get());

    character->SetRenderQueue(2450);
    character->EnableKeyword("_ALPHATEST_ON");
    character->SetMainTexture(Texture2D::white().Get());
    // With the keyword set on the source in both rounds, the cutout value decides: 0.5 keeps alpha
    // testing in the coverage material, -1 drops it.
    for (const float cutout : {0.5f, -1.0f}) {
        character->SetFloat("_Cutout", cutout);
        SeparateAlphaUtility::SetSeparateAlphaMat(character.Get(), coverage);
        EXPECT_EQ(coverage->IsKeywordEnabled("_ALPHATEST_ON"), cutout > 0);
    }
}

TEST_F(GraphicUtilitiesTest, BlendSwitchesAreUndoneExactly)
{
    Shader::AddBuiltin(R"([{"name": "Test/Blend", "properties": {"_BlendOp": 0, "_BlendOpAlpha": 0, "_SrcBlend": 5,
        "_DstBlend": 10, "_SrcBlendAlpha": 1, "_DstBlendAlpha": 3}}])");
    Material& mat = *New<Material>(Shader::Find("Test/Blend").Get());
    using State = std::array<int, 3>;
    // The blend change is an argument, so it has already happened when the body runs: first the
    // switched state is compared, then the restored one. Ending at {5, 10, 3} also gives the next
    // check its starting point. For example, the off-screen mode turns {5, 10, 3} into {0, 1, 10}
    // and back.
    const auto check = [&](const SeparateAlphaUtility::MaterialBlendInfo& saved, State switched) {
        const auto state = [&] { return State{mat.GetInt("_SrcBlend"), mat.GetInt("_DstBlend"), mat.GetInt("_DstBlendAlpha")}; };
        EXPECT_EQ(state(), switched);
        SeparateAlphaUtility::RestoreFromSeparateAlphaMode(mat, saved);
        EXPECT_EQ(state(), (State{5, 10, 3}));
    };
    check(SeparateAlphaUtility::ChangeToSeparateAlphaMode(mat), {1, 3, 3});
    check(SeparateAlphaUtility::ChangeToSeparateAlphaMode2(mat, nullptr), {0, 10, 3});
    check(SeparateAlphaUtility::ChangeAlphaBlendToOffScreenMode(mat, nullptr), {0, 1, 10});
    check(SeparateAlphaUtility::ChangeToOneSrcAlpha(mat), {1, 5, 3});

    // This material has to come through two switches and two restores with its version unchanged.
    // The two attempts leave a single entry in the error record.
    const uint64_t untouched = plain->version();
    SeparateAlphaUtility::ChangeToSeparateAlphaMode(*plain).ApplyToMaterial(*plain);
    SeparateAlphaUtility::ChangeToDefault(*plain).ApplyToMaterial(*plain);
    EXPECT_EQ(plain->version(), untouched);
    EXPECT_EQ(SeparateAlphaUtility::materialErrorRecord.size(), 1u);
}

TEST_F(GraphicUtilitiesTest, SurplusSlotsDrawTheLastSubMesh)
{
    const Ref<Mesh> mesh = New<Mesh>();
    // Two sub-meshes face three material slots, so slot 2 has none of its own. The remap sends it
    // to the last one, index 1, and cancelling brings back -1, which stands for no override. Mesh
    // and materials are set before the remap is initialised, since it is worked out from both.
    mesh->SetSubMeshCount(2);
    object->AddComponent<MeshFilter>()->sharedMesh = mesh;
    renderer->SetSharedMaterials(std::vector{plain, plain, plain});
    const Ref<RendererSerialization> remap = object->AddComponent<RendererSerialization>();
    remap->InitializeMaterialSubMeshRemap();
    remap->overrideMaterialSubMeshRemap = true;
    content.Frames(1);
    EXPECT_EQ(renderer->MaterialSubset(2), 1);
    remap->CancelOverrideMaterialSubMeshRemap();
    EXPECT_EQ(renderer->MaterialSubset(2), -1);
}

TEST_F(GraphicUtilitiesTest, ModifierKeepsOtherValuesAndRefusesMissingSlots)
{
    Modifier::SetEmissionIntensity(renderer.Get(), 5);
    Modifier::SetRainSnow(object.Get(), true);
    Modifier::SetMainColor(renderer.Get(), Color::White);
    // Two values share this number: emission intensity in the low byte and the rain and snow
    // switch in the next one. Intensity 5 gives 127 and 25 gives 255, the most a byte holds, while
    // the upper byte stays as it was. White in y is three full bytes, 2^24 - 1.
    EXPECT_EQ(renderer->perDrawReserved.w, 127 + 255 * 256);
    Modifier::SetEmissionIntensity(renderer.Get(), 25);
    EXPECT_EQ(renderer->perDrawReserved.w, 255 + 255 * 256);
    EXPECT_EQ(renderer->perDrawReserved.y, 16777215);
    Modifier::SetEmissionFinalColor(renderer.Get(), Color::Red);
    EXPECT_EQ(Modifier::UnpackColorRGB(renderer->perDrawReserved.z), Color::Red);

    // Dyeing reuses the same slots: the colour goes to y, and z, which held the emission colour
    // until now, takes the alpha of 0.5 or 0 when not dyed.
    for (const bool isDyed : {true, false}) {
        Modifier::SetHomeObjectDye(renderer.Get(), Color(0, 0, 1, 0.5f), isDyed);
        EXPECT_EQ(Modifier::UnpackColorRGB(renderer->perDrawReserved.y), Color::Blue);
        EXPECT_EQ(renderer->perDrawReserved.z, isDyed ? 0.5f : 0);
    }

    // Only x is replaced. The other three components are taken over from the shared material, as
    // the override covers the whole vector.
    character->SetVector("_EmissionParam", {1, 2, 3, 4});
    Modifier::SetEmission(renderer.Get(), 9);
    EXPECT_EQ(Modifier::GetVector(renderer.Get(), "_EmissionParam", 0), (Vector4{9, 2, 3, 4}));

    Modifier::SetFloat(renderer.Get(), "_A", 2, 0);
    character->EnableKeyword("_HOME_DYE");
    character->SetInt("_IsPartlyHomeDye", 1);
    // Partly dyed objects need eight colours; seven are refused. A successful dye keeps the
    // unrelated `_A` in the block, but taking the dye off removes the whole block, `_A` included.
    EXPECT_FALSE(Modifier::SetHomeObjectDye(renderer.Get(), std::vector<Color>(7), 0, true));
    EXPECT_TRUE(Modifier::SetHomeObjectDye(renderer.Get(), std::vector<Color>(8), 0, true));
    EXPECT_EQ(Modifier::GetFloat(renderer.Get(), "_A", 0), 2);
    Modifier::SetHomeObjectDye(renderer.Get(), std::vector<Color>(8), 0, false);
    EXPECT_EQ(renderer->Block(0), nullptr);

    // The renderer has one material, so index 1 must create no block and log a single error.
    Modifier::SetFloat(renderer.Get(), "_A", 2, 1);
    EXPECT_EQ(renderer->Block(1), nullptr);
    EXPECT_EQ(log.Count(LogType::Error, "no material index 1"), 1);
}

TEST_F(GraphicUtilitiesTest, FireworksKeepTheirSharedMaterials)
{
    const Ref<ParticleSystem> rocket = object->AddComponent<ParticleSystem>();
    const Ref<Texture2D> picture = New<Texture2D>(2, 2);
    CustomFireworkUtility::SetTextureToParticleSystem(rocket.Get(), picture.Get());
    CustomFireworkUtility::SetMaskToParticleSystem(rocket.Get(), picture.Get());
    CustomFireworkUtility::SetColorToParticleSystem(rocket.Get(), Color::Red);
    EXPECT_EQ(Modifier::GetTexture(renderer.Get(), "_MaskTex", 0).Get(), picture.Get());
    // Clearing the mask puts white in its place instead of removing the override, and leaves the
    // picture and the tint alone. All of this lives in the renderer's block, so the shared
    // material stays empty.
    CustomFireworkUtility::ClearMaskToGameObject(object.Get());
    EXPECT_EQ(Modifier::GetTexture(renderer.Get(), "_MaskTex", 0).Get(), Texture2D::white().Get());
    EXPECT_EQ(Modifier::GetTexture(renderer.Get(), "_MainTex", 0).Get(), picture.Get());
    EXPECT_EQ(Modifier::GetColor(renderer.Get(), "_TintColor", 0), Color::Red);
    EXPECT_TRUE(character->IsEmpty());
}

TEST_F(GraphicUtilitiesTest, DyesBlendInTheirColourSpaces)
{
    const Ref<DyeColorSwift> swift = object->AddComponent<DyeColorSwift>();
    swift->Mat = {character, nullptr, plain};
    swift->ColorSwiftEnable = true;
    content.Frames(1);
    // Chosen so that time multiplied by speed is 4.5 after the next frame of 0.02. Over three
    // colours that leaves 1.5, halfway from green to blue; over two it leaves 0.5, and -4.5 wraps
    // to 1.5, halfway from blue back to red.
    const float speed = 4.5f / (Time::time + 0.02f);
    swift->SetDyeNode(0, 0, 0, true, speed, {Color::Red, Color::Green, Color::Blue});
    // Halfway between hues 0.9 and 0.1 lies red when the blend takes the short way round the
    // wheel. Mixing the channels would give (1, 0.3, 0.3) instead.
    swift->SetDyeNode(1, 1, 2, true, speed, {Color::FromHsv(0.9f, 1, 1), Color::FromHsv(0.1f, 1, 1)});
    swift->SetDyeNode(2, 99, 1, true, -speed, {Color::Red, Color::Blue});
    swift->SetDyeNode(5, 5, 0, true, speed, {});
    content.Frames(1);
    const std::pair<const char*, Color> expected[] = {{"_DyeColor0", {0, 0.5f, 0.5f}},
                                                      {"_DyeColor1", {1, 0, 0}},
                                                      {"_DyeMaskColor", {0.5f, 0, 0.5f}},
                                                      {"_DyeColor2", {0.5f, 0, 0}}};
    for (const auto& [property, color] : expected) {
        const Color off = character->GetColor(property) - color;
        EXPECT_LT((Vector4{off.r, off.g, off.b, off.a}).Length(), 0.01f) << property;
    }
    EXPECT_TRUE(plain->IsEmpty());
}

TEST_F(GraphicUtilitiesTest, MasksAndGradingDrawIntoTheirOwnTextures)
{
    EXPECT_FALSE(DynamicMaskGenerator::CreateMask(0, 4, "Mask"));
    const Ref<RenderTexture> mask = DynamicMaskGenerator::CreateMask(8, 4, "Mask");
    EXPECT_EQ(mask->name, "Mask 8 x 4");
    // World points are mapped around the centre {10, 0, 20} with a size of 4, and their height is
    // dropped. For the first point x is 0.5 + (8 - 10) / 4 = 0 and z is 0.5 + (21 - 20) / 4 =
    // 0.75.
    DynamicMaskGenerator::GenerateTriangleMask(mask.Get(), {8, 7, 21}, {}, {}, {10, 0, 20}, 4);
    EXPECT_EQ(DynamicMaskGenerator::dynamicMaskMaterial()->GetVector("_PointA"), (Vector4{0, 0.75f, 0, 0}));

    // Grading draws into another texture and must leave no render target active afterwards, just
    // as it found it.
    RenderTexture::SetActive(nullptr);
    const Ref<Texture> graded = LutUtility::GetColorGradingTexture(mask.Get(), Texture2D::white().Get());
    EXPECT_NE(graded.Get(), mask.Get());
    EXPECT_EQ(graded->width(), 8);
    EXPECT_FALSE(RenderTexture::active());
    Draxen::AppFacade::resManager = content.res;
    // When the lookup texture cannot be found the source itself comes back, so callers can go on
    // drawing with the result.
    EXPECT_EQ(LutUtility::GetColorGradingTexture(mask.Get(), "missing.png").Get(), mask.Get());
    DynamicMaskGenerator::DestroyMask(mask.Get());
    content.Frames(1);
    EXPECT_FALSE(mask);
}

TEST_F(GraphicUtilitiesTest, WaterGridsAreDugIntoTheHeightmap)
{
    using TankTerrainTools::HeightDataGenerater;
    const Vector2Int pond[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    const std::vector<uint8_t> bytes = HeightDataGenerater::GenerateHeightmapData("", pond);
    // The map is 257 samples wide with two bytes each, low byte first, and its rows are stored
    // from the last to the first. Column 32 of row 224 is thus at 2 * (32 * 257 + 32) = 16512.
    const auto sample = [&](size_t column, size_t row) {
        const size_t index = 2 * ((256 - row) * 257 + column);
        return bytes.at(index) + 256 * bytes.at(index + 1);
    };
    // Ground outside the pond lies at a third of 65535. Inside it is about 4369 lower, a fifteenth
    // of the full range.
    EXPECT_EQ(sample(32, 224), 21845);
    EXPECT_NEAR(sample(32, 32), 17476, 100);
    // With both flags on, the rows are reversed and the high byte comes first: 0.5 becomes 32768,
    // written as 128, 0. With 8 bits the values fill the first two bytes, and the buffer keeps its
    // 16-bit size.
    EXPECT_EQ(HeightDataGenerater::HeightsToBytes({{1}, {0.5f}}, 16, true, true), (std::vector<uint8_t>{128, 0, 255, 255}));
    EXPECT_EQ(HeightDataGenerater::HeightsToBytes({{1}, {0.5f}}, 8, false, false), (std::vector<uint8_t>{255, 128, 0, 0}));
}
