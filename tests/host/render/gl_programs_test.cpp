/*
 * Draws small pictures with shaders looked up by name and checks single pixels of the outcome, so
 * that a shader's behaviour is pinned down by numbers rather than by stored images. A test sets up
 * materials, records commands after Begin, runs them with Graphics::Execute and reads the result
 * with At; a few fill the target with Graphics::Blit instead. Values set through ShaderGlobals and
 * objects made with GameObject::Create aren't held by a material, so tests take them back at their
 * end. One test draws nothing: it writes out the text of the programs and has glslangValidator
 * judge it.
 */
#include "drawing_test.h"

#include "host/render/camera.h"
#include "host/render/drawing/frame_renderer.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "support/run_folder.h"

#include <fstream>

using namespace host;

// One white texel in a black picture of twice the target's width is the whole light source, so
// whatever is lit elsewhere was spread there by the pass. The checks fail without ending the test,
// which matters because the buffer scale has to be put back in the last two lines.
TEST_F(Drawing, AGlowIsAsWideAsItsRadiusAndLeavesOutLonePixels)
{
    const Ref<Texture2D> light = New<Texture2D>(2 * Side, 2 * Side, TextureFormat::RGBA32, false);
    light->SetPixels32(std::vector<Color32>(4 * Side * Side, Black));
    // Texel (Side, Side) is one of the four that shrink into target pixel (4, 4): with a Side of
    // 8, pixel 4 covers texels 8 and 9 in both directions.
    light->SetPixel(Side, Side, Color::White);
    const Ref<Material> bloom = New<Material>(Shader::Find("Hidden/PostProcessing/Bloom").Get());
    bloom->SetTexture("_InputTexture", light.Get());
    const auto draw = [&](int pass) { Graphics::Blit(light.Get(), target.Get(), bloom.Get(), pass); };
    draw(0);
    EXPECT_GT(At(4, 4).r, 0);
    // The same pass runs with and without the keyword, so the first result proves that the lone
    // pixel is visible at all before the second expects it to vanish.
    bloom->EnableKeyword("ANTI_FLICKER");
    draw(0);
    EXPECT_EQ(At(4, 4).r, 0);

    draw(2);
    EXPECT_GT(At(4, 4).r, 0);
    EXPECT_EQ(At(6, 4).r, 0);
    // A larger radius must widen the glow without tearing it into separate samples, which is why
    // each column from 2 to 6 is checked and not only the outermost ones.
    bloom->SetFloat("_HackRadius", 3);
    draw(2);
    for (int x = 2; x < 7; ++x) EXPECT_GT(At(x, 4).r, 0) << x << " is a gap";

    // The glow is drawn into a buffer that shrinks with the dynamic scale and then stretched back
    // to the target. If the radius were counted in pixels of the shrunken buffer, it would come
    // out twice as wide at a scale of 0.5 and reach column 0.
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

// Each case gives the adjustments, the tint and the radius, then what a plain red picture must
// become at the centre and in the corner. A radius of 1 covers everything, 0 leaves the picture
// alone, and 0.3 changes the corner while the centre stays red.
TEST_F(Drawing, AColourFilterReachesFromTheCornersAsFarAsItsRadius)
{
    const Ref<Texture2D> scene = New<Texture2D>(1, 1, TextureFormat::ARGB32, false);
    scene->SetPixel(0, 0, Color::Red);
    const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
    uber->SetTexture("_InputTexture", scene.Get());
    uber->EnableKeyword("COLOR_FILTER");
    // Gray is what red weighs in brightness: 0.2126 * 255 is about 54. Pale lies halfway between
    // red and middle grey: (255 + 127.5) / 2 gives 191 for red, and 127.5 / 2 gives 64 for the
    // other two.
    constexpr Color32 Gray{54, 54, 54}, Pale{191, 64, 64};
    constexpr Color Neutral{0.5f, 0.5f, 0.5f, 1};
    struct Case {
        float saturation, contrast;
        Color tint;
        float radius;
        Color32 center, corner;
    };
    // A saturation of 2 pushes pure red outside the range, above 1 in red and below 0 in the
    // others, so it must be cut back to the same red.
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

// The blurring variants take their colours by ways of their own, so each is combined with the
// colour shift. The left half of the scene is black and the right half white; a shift of 0.5 is
// one of its two texels. At column 1 only the red channel reads from the white half, which leaves
// pure red.
TEST_F(Drawing, ColoursAlsoPartInWhatIsBlurred)
{
    const Ref<Texture2D> scene = New<Texture2D>(2, 1, TextureFormat::ARGB32, false);
    // Without point filtering black and white would mix between the two texels and the result
    // would not be exactly red.
    scene->filterMode = FilterMode::Point;
    scene->SetPixels32(std::vector<Color32>{Black, White});
    for (const char* const blur : {"RADIAL_BLUR", "DEPTH_OF_FIELD"}) {
        const Ref<Material> uber = New<Material>(Shader::Find("Hidden/PostProcessing/Uber Shader").Get());
        // Both textures get the same scene, so the expected colour doesn't depend on which of them
        // the blur reads.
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

// The left half of the depth picture holds 60 and the right half 200, with the name at about 127
// between them. It must vanish on the left, where the red background stays, and show white on the
// right. The copy with a _ZTest of 8 ignores the depth and is white on both sides.
TEST_F(Drawing, NamesAreHiddenByWhatStandsBeforeThem)
{
    const Ref<Texture2D> depths = New<Texture2D>(2, 1, TextureFormat::ARGB32, false);
    depths->filterMode = FilterMode::Point;
    depths->SetPixels32(std::vector<Color32>{{60, 0, 0}, {200, 0, 0}});  // the name is halfway between them
    ShaderGlobals::SetTexture("_CameraDepthTexture", depths.Get());
    ShaderGlobals::SetVectorArray("TopLogoAlphaArrayA", std::vector<Vector4>{{30, 0, 0, 0}});
    Shader::AddBuiltin(R"([{"name": "UI/TopLogo", "properties": {"_ZTest": 0}}])");
    // The copy is made before its _ZTest is changed, so the two materials differ in that value
    // alone.
    const Ref<Material> name = New<Material>(Shader::Find("UI/TopLogo").Get()), topmost = New<Material>(*name);
    topmost->SetFloat("_ZTest", 8);
    for (const Ref<Material>& material : {name, topmost}) {
        Begin(Color::Red);
        DrawSquare(material, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 4), material == name ? Red : White);
        EXPECT_EQ(At(6, 4), White);
    }
    // The texture is set for all shaders, not for one material, so it would otherwise still be
    // there for whatever draws next.
    ShaderGlobals::SetTexture("_CameraDepthTexture", nullptr);
}

// Fading leaves out pixels in a fixed pattern instead of blending. Two squares that fill the
// target lie in the same place, and counting covered pixels shows how their patterns relate: a
// higher number must contain the pixels of each lower one, and a pair that changes over must fill
// the target together.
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
        // Draws both trees with the given numbers and returns how many pixels have any alpha. The
        // target starts out clear, so a pixel counts if at least one of the trees kept it.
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
        // With a Side of 8 there are 64 pixels and the integer division gives 10, so a third of
        // the way through fewer than 10 pixels may be seen.
        EXPECT_TRUE(shown(5, 0) > 0 && shown(5, 0) < Side * Side / 6) << shader << " hides what is behind it";
        // Adding a tree at fade - 1 must not raise the count. If it did, a pixel that was visible
        // one step earlier would have gone dark, and the tree would flicker while it appears.
        for (float fade = 1; fade <= 15; ++fade)
            EXPECT_EQ(shown(fade, fade - 1), shown(fade, 0)) << "what was seen before is seen no more, at " << fade;
        // A z of 1 turns the pattern of the second tree around, so it keeps the pixels that the
        // first leaves out. With numbers that add up to 15, such as 5 and 10, no pixel may stay
        // empty.
        trees[1]->worldTransformParams.z = 1;
        for (float fade = 0; fade <= 15; ++fade)
            EXPECT_EQ(shown(fade, 15 - fade), Side * Side) << "a gap between what goes and what comes, at " << fade;
        trees[1]->worldTransformParams.z = 0;
        trees[0]->DisableKeyword("_ALPHATEST_FADE_ON");
        EXPECT_EQ(shown(5, 0), Side * Side) << "the number counts only with its keyword";
        // With the keyword on the material its own _LODFade counts. The first tree's number of 15
        // would fill the target, so a low count proves that the 5 was used.
        material->SetVector("_LODFade", {5, 1, 0, 0});
        material->EnableKeyword("_ALPHATEST_FADE_ON");
        EXPECT_TRUE(shown(15, 0) > 0 && shown(15, 0) < Side * Side / 6) << "people's materials say it themselves";
        // The keywords go back to where they were at the start, since the same two trees serve the
        // next shader.
        material->DisableKeyword("_ALPHATEST_FADE_ON");
        trees[0]->EnableKeyword("_ALPHATEST_FADE_ON");
    }
    for (const Ref<MeshRenderer>& tree : trees) DestroyNow(&tree->gameObject());
}

// A wall of 8 by 8 metres fills the view, so a pixel is one metre and the middle of column x lies
// at x - 3.5. The lamp hangs 2 metres before the wall at -2: column 2 is about 2.1 metres away
// from it, column 7 nearly 6. Ranges of 20, 3 and 1.5 thus reach both columns, the near one, or
// neither.
TEST_F(Drawing, LampsLightWhatTheyReach)
{
    constexpr int People = 5;
    const Ref<Camera> camera = GameObject::Create("camera")->AddComponent<Camera>();
    camera->orthographic = true;
    // This is half the height of the view, which makes it 8 metres high like the wall.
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
    // The cone opens 30 degrees to each side, which at 2 metres is a circle of about 1.15 metres
    // radius. Column 2 is inside it and column 7 far outside.
    lamp->spotAngle = 60;

    // A mask of -1 has every bit set and so includes all layers, while 1 << People includes only
    // layer 5. The last entry must be one that lights the near column, because its settings are
    // still in force for the check by day below.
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
            // The lights of a view are kept for a frame, so the frame has to end before a changed
            // lamp can show.
            device.EndFrame();
            camera->Render();
            return int{At(x, 4).r};
        };
        lamp->SetEnabled(false);
        // The sun has no intensity here, so this is the brightness without any lamp. The cases
        // demand more than 10 above it, which keeps rounding from counting as light.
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
        // A darker wall leaves room below 255, so that the lamp can still add something on top of
        // the sun.
        for (const char* const color : {"_Color", "_MainColor"}) wall->sharedMaterial()->SetColor(color, {0.3f, 0.3f, 0.3f, 1});
        lamp->SetEnabled(false), night->intensity = 1.5f;
        const int sunny = redAt(2);
        lamp->SetEnabled(true);
        EXPECT_GT(redAt(2), sunny * 1.1f) << "by day, " << shader;
        // The next shader measures its darkness first and needs the sun off again.
        night->intensity = 0;
    }
    for (Component* const made : std::initializer_list<Component*>{camera.Get(), wall.Get(), night.Get(), lamp.Get()})
        DestroyNow(&made->gameObject());
}

// The same square is drawn with three fading distances. At 0 and 0.05 it must stay, and at 2 it
// must be gone, because it is nearer than that.
TEST_F(Drawing, LeavesRightBeforeTheCameraAreGone)
{
    const Ref<Material> leaves = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBR").Get());
    // Only green is read afterwards, so a colour of this kind makes the square visible whatever
    // its lighting.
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

// The depth picture here belongs to the material and not to the globals, so nothing has to be
// undone. Tests 0 and 4 must both hide the text behind the wall, and 8 must show it.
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

// The angle reaches the shader as a tenth of its radians, so a full turn arrives as about 0.63 and
// not as 6.28. Unless the shader undoes the division before it takes the sine and cosine, 0 and
// 360 degrees look different.
TEST_F(Drawing, AFlareDoesNotJumpWhereItsCharacterHasTurnedOnce)
{
    const Ref<Material> flare = New<Material>(ContentShader("UI/Flare").Get());
    const auto shownAt = [&](float degrees) {
        flare->SetFloat("_Rotation", degrees * Mathx::DegreesToRadians / 10);  // as HaloArray does
        Begin(Color::Black);
        DrawSquare(flare, {}, 2);
        Graphics::Execute(*commands);
        // The pixel is beside the middle, since one on the axis would change little with a turn.
        // Half a turn has to change it by more than 20, or the comparison above would also pass
        // for a flare that ignores its angle.
        return At(5, 4).r;
    };
    EXPECT_NEAR(shownAt(0), shownAt(360), 1);
    EXPECT_GT(std::abs(shownAt(0) - shownAt(180)), 20);
}

// The rectangle runs from (-1, -1) to (0, 1), the left half of the square. Column 5 is therefore
// cut away, and for the effects and sprites column 1 stays white while column 6 goes black.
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
        // The rectangle is still set, so white in column 6 shows that this value overrules it.
        // White at an alpha of 0.5 over black then gives 128.
        material->SetFloat("_DisableClip", 1);
        EXPECT_EQ(shownAt(material, 6), White.r) << shader << " has left the panel";
        material->SetFloat("_DesignAlpha", 0.5f);
        EXPECT_NEAR(shownAt(material, 6), 128, 1) << shader;
    }
}

// The glass doesn't write depth in its usual pass. A red square drawn behind it afterwards tells
// whether a depth was left: where it was, the red fails the depth test and the target stays black.
TEST_F(Drawing, GlassHasADepthOnlyWhereThatIsAskedForAndItShows)
{
    const Ref<Material> glass = New<Material>(Shader::Find("Velmara Shaders/SceneProp/ScenePBRBlend").Get());
    glass->SetFloat("_ZWrite", 0);
    const auto hides = [&](bool isAsked, const Color& color) {
        glass->SetColor("_Color", color);
        Begin(Color::Black);
        // The value is recorded around the one draw and set back before the red square, so it
        // applies to the glass alone.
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
    // Fully transparent glass must leave no depth even when it is asked to, or it would cut an
    // invisible hole into what is drawn after it.
    EXPECT_FALSE(hides(true, Color::Clear));
}

// The view is 12 units wide, so with a Side of 8 a pixel is 1.5 units and the square covers only
// columns 3 and 4. The lamp stands to the right, so the shadow must appear in column 0 to the
// left, well outside the square, but not in the corner below.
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
    // The direction is shared by all shaders and has to be cleared for later tests.
    ShaderGlobals::SetVector("_LightVec", {});
}

// Only the left half of the shadow picture is opaque. Turned left by a quarter, that half becomes
// the bottom one. Pixel (1, 6) is at the upper left and pixel (6, 1) at the lower right, so each
// lies in just one of the two halves and they swap.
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
        // The four numbers are the rows of a turning matrix: cosine, minus sine, sine, cosine. For
        // 90 degrees these are 0, -1, 1, 0, which takes a point (x, y) to (-y, x).
        if (isTurned) beams->SetVector("_Rotation", {0, -1, 1, 0});  // to the left by a quarter
        Begin(Color::Black);
        DrawSquare(beams, {}, 2);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 6).g > 0, !isTurned);
        EXPECT_EQ(At(6, 1).g > 0, isTurned);
    }
}

// Red over black must come out at 255 times the alpha, for example 102 for 0.4, and at 0 nothing
// may be seen.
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
    // A width without an outline colour must have no effect: the half transparent white still
    // gives 128 over black.
    picture->SetFloat("_OutlineWidth", 0.1f);
    Begin(Color::Black);
    DrawSquare(picture, {}, 2);
    Graphics::Execute(*commands);
    EXPECT_NEAR(At(4, 4).r, 128, 1) << "without a colour it darkens nothing";
}

// Two triangles that share the diagonal are drawn one after the other, and the centres of the
// diagonal pixels lie exactly on the common edge. A test that leaves out the edge on both sides
// would show as a black line there.
TEST_F(Drawing, TrianglesOfAMaskLeaveNoGap)
{
    const Ref<Material> mask = New<Material>(Shader::Find("Hidden/Velmara Shaders/Util/Dynamic Mask").Get());
    const auto draw = [&](Vector4 a, Vector4 b, Vector4 c) {
        mask->SetVector("_PointA", a), mask->SetVector("_PointB", b), mask->SetVector("_PointC", c);
        Graphics::Blit(nullptr, target.Get(), mask.Get(), 0);
    };
    // The target is cleared only once, because the second triangle has to add to the first.
    Begin(Color::Black);
    Graphics::Execute(*commands);
    // Three equal corners enclose no area. A test that accepts points on an edge could accept
    // every pixel here, so this case is checked by itself.
    draw({0.5f, 0.5f, 0, 0}, {0.5f, 0.5f, 0, 0}, {0.5f, 0.5f, 0, 0});
    EXPECT_EQ(At(4, 4), Black) << "a point";
    draw({0, 0, 0, 0}, {0.75f, 0, 0, 0}, {0.75f, 0.75f, 0, 0});
    draw({0, 0, 0, 0}, {0, 0.75f, 0, 0}, {0.75f, 0.75f, 0, 0});
    // Corners are given as parts of the target, and 0.75 of 8 pixels is 6. The centre of pixel 5
    // is at 0.6875 and inside, that of pixel 6 at 0.8125 and outside.
    for (int i = 0; i < Side; ++i) EXPECT_EQ(At(i, i), i < 6 ? White : Black) << i;
}

// The dissolve picture is white throughout, its highest value, so the square lasts until the very
// end: it must still be seen at 0.9 and leave only the green background at 1.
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

// Writes the vertex and fragment text of many variants into a folder and runs the validator on all
// of them at once. Conditions are tried with none, with all and one at a time, not in every
// combination. A family with 4 conditions gives 6 sets, and with 3 forms and 2 stages 36 files.
TEST(GlProgramsTest, KeepToTheLanguage)
{
    const RunFolder folder;
    const GlPrograms programs;
    for (const auto& family : programs.all()) {
        EXPECT_EQ(family->text.find("#pragma"), std::string_view::npos) << family->name << ": its notes begin with //!";
        if (family->text.find("void main") == std::string_view::npos) continue;  // it draws nothing
        // Dividing and multiplying again clears the bits below FirstCondition, where the form is
        // kept. If it were 8, the result would have all bits but the lowest three, so adding a
        // form can't carry into the conditions.
        std::vector<uint64_t> conditions = {0, ~0ull / GlPrograms::FirstCondition * GlPrograms::FirstCondition};  // none, and all
        for (size_t i = 0; i < family->conditions.size(); ++i) conditions.push_back(GlPrograms::FirstCondition << i);
        for (const uint64_t set : conditions) {
            for (const GlForm form : {GlForm::Mesh, GlForm::EachPixel, GlForm::Skin | GlForm::Fading | GlForm::Lamplit}) {
                const uint64_t variant = set + static_cast<uint64_t>(form);
                const std::string path = folder.path + '/' + std::string(family->name) + '-' + std::to_string(variant);
                // The stream is a temporary that closes at the end of the statement, so the file
                // is complete before the validator reads it. The validator tells the stage from
                // the ending .vert or .frag.
                std::ofstream(path + ".vert") << GlPrograms::TextOf(*family, variant, true);
                std::ofstream(path + ".frag") << GlPrograms::TextOf(*family, variant, false);
            }
        }
    }
    // The validator's status is saved before grep runs, since grep itself returns 1 when it finds
    // no errors. A machine without glslangValidator fails the test too, because the shell then
    // reports a status other than 0.
    const std::string command =
        "cd " + folder.path + " && glslangValidator *.vert *.frag >log; status=$?; grep ERROR log; exit $status";
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// Both shaders are known only by the names and properties registered here. The first must be drawn
// as an effect that adds its light: full green on top of blue gives (0, 255, 255). The second must
// leave the picture as it is and say so in the log.
TEST_F(Drawing, AShaderWithoutAProgramTakesTheOneThatFits)
{
    Shader::AddBuiltin(
        R"([{"name": "Game/Glow", "queue": 3000, "properties": {"_TintColor": [0, 0.5, 0, 0.5], "_SrcBlend": 1, "_DstBlend": 1}},
            {"name": "Game/Unheard Of", "properties": {"_Power": 1}}])");
    const Ref<Material> glow = New<Material>(Shader::Find("Game/Glow").Get());
    // Everything is drawn twice, and the unknown shader even gets a new material each time, yet
    // each message may appear only once.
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

// The list holds one tuft more than GlPrograms::MaxModels, so the draw has to be split. The last
// tuft is the only one on the right and the only green one. If the second part started reading the
// tints from the beginning again, it would be red.
TEST_F(Drawing, EachOfManyTuftsHasATintOfItsOwn)
{
    // A channel is 32768 times its tint plus 0.9, so red gives 32768.9 and an absent green 0.9.
    // That remainder must not show as colour, which the checks for exactly 0 make sure of.
    const auto tint = [](float red, float green) { return Vector4{red, green, 0, 1} * 32768 + Vector4::One * 0.9f; };
    std::vector<Matrix4> tufts(GlPrograms::MaxModels, Matrix4::Translate({-0.5f, 0, 0}));
    std::vector<Vector4> baked(tufts.size(), tint(1, 0));
    // Tufts and tints are matched by their index, so both lists have to grow together.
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

// The copied mesh carries numbers for bones where others carry colours. A shader that multiplied
// by them would darken or tint the plant, so both meshes have to give the same pixel.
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
        // Two black pictures would be equal as well, so the plant has to be visible first.
        EXPECT_GT(seen(own).g, 0) << shader;
        EXPECT_EQ(seen(shared), seen(own)) << shader;
    }
}
