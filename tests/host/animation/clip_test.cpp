/*
 * Tests animation clips from curve to result: a curve names an object path, a class and a member,
 * the clip is applied to a small scene of body, hip and hand, and the fields are read back. Some
 * tests call Sample directly; others let a ClipPlayer advance with FrameLoop::Step, which brings
 * in change notices and putting values back. Lamp and Sign are registered here so that curves can
 * reach their fields by name. The later tests cover the time windows that raise events, keys
 * unpacked from a blob and the hash of names.
 */
#include "host/animation/clip_player.h"
#include "host/animation/name_hash.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/object/json_fields.h"
#include "host/render/camera.h"
#include "host/render/device/shader_values.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/ui/ui_component.h"
#include "support/animated_scene.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

// Nests one described struct in another type, so that a curve has to go down through glow to a
// number and through glow.color to a single channel.
struct Lamp : Component {
    struct Glow {
        float strength = 0;
        Color color;
        static void Describe(TypeBuilder<Glow>& t)
        {
            t.Name("Test.Glow");
            t.Saved("strength", &Glow::strength);
            t.Saved("color", &Glow::color);
        }
    } glow;
    static void Describe(TypeBuilder<Lamp>& t)
    {
        t.Name("Test.Lamp").Base<Component>();
        t.Saved("glow", &Lamp::glow);
    }
};
const Registered<Lamp::Glow, Lamp> registered;

struct Sign : UiComponent {
    float width = 1;
    int refreshes = 0;
    // Counting the calls lets a test tell frames that changed a value from frames that merely ran.
    void OnAnimationApplied() override { ++refreshes; }
    static void Describe(TypeBuilder<Sign>& t)
    {
        t.Name("Test.Sign").Base<UiComponent>();
        t.Saved("width", &Sign::width);
    }
};
const Registered<Sign> signRegistered;

struct ClipTest : AnimatedScene {};

TEST_F(ClipTest, PosesObjectsAndFieldsEvenOfWhatIsHidden)
{
    const auto clip = Asset<AnimationClip>();
    clip->SetCurve("hip", "Transform", "localEulerAngles.x", {{0, 0}, {1, 0}});
    clip->SetCurve("hip", "Transform", "localEulerAngles.y", AnimationCurve::Linear(0, 0, 1, 90));
    clip->SetCurve("hip", "Transform", "localEulerAngles.z", {{0, 0}, {1, 0}});
    clip->SetCurve("hip/hand", "Transform", "localPosition.y", AnimationCurve::Linear(0, 0, 2, 4));  // x and z stay free
    clip->SetCurve("hip", "Transform", "m_LocalPosition.z", AnimationCurve::Linear(0, 0, 1, 6));
    // The infinite out tangent makes a step: the value stays 1 right up to the key at time 1,
    // where a smooth curve would already show 3 at 0.5.
    clip->SetCurve("", "Test.Lamp", "glow.strength", {{0, 1, 0, Mathx::Infinity}, {1, 5}});
    clip->SetCurve("", "Test.Lamp", "glow.color.a", AnimationCurve::Linear(0, 0, 1, 1));
    clip->SetCurve("hip/hand", "GameObject", "active", {{0, 1, 0, Mathx::Infinity}, {1, 0}});
    clip->SetCurve("", "Camera", "fieldOfView", AnimationCurve::Linear(0, 20, 1, 40));
    clip->SetCurve("hip/hand", "Transform", "localEulerAngles.y", {{0, 30}, {2, 30}});
    // Neither this path nor the class in the next curve exists, and the other curves have to be
    // applied all the same.
    clip->SetCurve("no/such", "Transform", "localPosition.x", {{0, 1}});
    clip->SetCurve("", "NoSuchClass", "x", {{0, 1}});

    const Ref<Lamp> lamp = body->AddComponent<Lamp>();
    const Ref<Camera> camera = body->AddComponent<Camera>();
    lamp->glow.color = Color::Red;
    // Sample has to write to a disabled component and below an inactive object as it does
    // elsewhere.
    camera->SetEnabled(false);
    body->SetActive(false);
    hand->transform().SetLocalPosition({7, 0, 8});
    hand->transform().SetLocalEulerAngles({10, 0, 0});

    // Half a second gives 45 of the 90 degrees, 4 * 0.5 / 2 = 1 for the hand's height and 20 + 20
    // * 0.5 = 30 for the field of view.
    clip->Sample(*body, 0.5f);
    EXPECT_EQ(hip->transform().localRotation(), Quaternion::Euler(0, 45, 0));
    EXPECT_EQ(hand->transform().localPosition(), Vector3(7, 1, 8));
    EXPECT_EQ(hand->transform().localRotation(), Quaternion::Euler(10, 30, 0)) << "a single angle leaves the others";
    EXPECT_FLOAT_EQ(hip->transform().localPosition().z, 3);
    EXPECT_FLOAT_EQ(lamp->glow.strength, 1);
    EXPECT_EQ(lamp->glow.color, Color::Red.WithAlpha(0.5f));
    EXPECT_FLOAT_EQ(camera->fieldOfView, 30);
    EXPECT_TRUE(hand->activeSelf());

    // The longest curve ends at 2, so time 9 lies past every key and each curve holds its last
    // value.
    clip->Sample(*body, 9);
    EXPECT_FLOAT_EQ(clip->length(), 2);
    EXPECT_EQ(hand->transform().localPosition(), Vector3(7, 4, 8));
    EXPECT_FLOAT_EQ(lamp->glow.strength, 5);
    EXPECT_FALSE(hand->activeSelf());
}

TEST_F(ClipTest, FollowsItsCurvesThroughKeysAtDifferentTimes)
{
    // The channels end up in one vector but have different key times, so each must be interpolated
    // between its own keys.
    const AnimationCurve x{{0, 1, 0, 3}, {0.7f, 2, -1, 2}, {3, 5, 4, 0}}, y{{0.2f, 9, 0, 1}, {1, 4, 0, -8}, {2, 3, 1, 0}},
        z{{1, 6}};
    const auto clip = Asset<AnimationClip>();
    clip->SetCurve("", "Transform", "localPosition.x", x);
    clip->SetCurve("", "Transform", "localPosition.y", y);
    clip->SetCurve("", "Transform", "localPosition.z", z);
    // Begins before the first key and runs on past the last one at 3, so the held ends are
    // compared too.
    for (float time = -0.5f; time < 3.5f; time += 0.09f) {
        clip->Sample(*body, time);
        const Vector3 position = body->transform().localPosition();
        EXPECT_NEAR(position.x, x.Evaluate(time), 1e-4f) << time;
        EXPECT_NEAR(position.y, y.Evaluate(time), 1e-4f) << time;
        EXPECT_FLOAT_EQ(position.z, 6);
    }
}

TEST_F(ClipTest, TellsInterfaceComponentsWhenTheyHaveChanged)
{
    const Ref<Sign> sign = hip->AddComponent<Sign>();
    const auto clip = Asset<AnimationClip>();
    clip->SetCurve("hip", "Test.Sign", "width", {{0, 2, 0, Mathx::Infinity}, {1, 3}});
    const Ref<ClipPlayer> player = body->AddComponent<ClipPlayer>();
    player->AddClip(clip.Get(), "grow");
    player->Play("grow");
    for (int i = 0; i < 4; ++i) FrameLoop::Step(0.1f);
    // Four frames have run, but only the first changed width, from 1 to 2. Writing the same value
    // again gives no notice.
    EXPECT_EQ(sign->refreshes, 1);
    // Brings the clip to 1.1, past the step at 1.
    FrameLoop::Step(0.7f);
    EXPECT_EQ(sign->refreshes, 2);
    EXPECT_FLOAT_EQ(sign->width, 3);
}

TEST_F(ClipTest, ShowsShaderValuesOnTheRendererAndLeavesItsMaterialAlone)
{
    const Ref<Material> glass = New<Material>(Shader::Find("UI/Default").Get());
    glass->SetVector("_FaceColor", {0.1f, 0.2f, 0.3f, 1});
    const Ref<MeshRenderer> renderer = hip->AddComponent<MeshRenderer>();
    const Ref<Material> glow = New<Material>(Shader::Find("Effect/ParticleBlendHDR").Get());
    glow->SetVector("_TintColor", {1, 0.8f, 0.4f, 1});
    glow->SetVector("_MaskTex_ST", {3, 2, 0, 0});
    renderer->SetSharedMaterials(std::vector{glass, glow});
    const auto clip = Asset<AnimationClip>();
    clip->SetCurve("hip", "MeshRenderer", "material._Alpha", AnimationCurve::Linear(0, 0, 1, 1));
    clip->SetCurve("hip", "MeshRenderer", "material._TintColor.a", AnimationCurve::Linear(0, 0, 1, 1));
    clip->SetCurve("hip", "MeshRenderer", "material._FaceColor.g", AnimationCurve::Linear(0, 0, 1, 1));
    clip->SetCurve("hip", "MeshRenderer", "material._MaskTex_ST.z", AnimationCurve::Linear(0, 0, 1, 1));
    const Ref<ClipPlayer> player = body->AddComponent<ClipPlayer>();
    player->AddClip(clip.Get(), "fade");
    EXPECT_FALSE(renderer->Block());

    player->Play("fade");
    FrameLoop::Step(0.5f);
    const PropertyValues* shown = renderer->Block(-1);
    ASSERT_TRUE(shown);
    EXPECT_FLOAT_EQ(*shown->FindFloat(PropertyKey("_Alpha").id), 0.5f);
    // Looks a value up with the renderer's animated values laid over one material; the last
    // argument is the fallback for channels that neither provides.
    const auto drawn = [&](const Ref<Material>& material, const char* value) {
        ShaderValues values;
        values.places[ShaderValues::OfRenderer] = shown;
        values.places[ShaderValues::OfMaterial] = material.Get();
        return values.Vector(value, {1, 1, 0, 0});
    };
    const Ref<Material> frost = New<Material>();  // a skill draws it over the renderer
    frost->SetVector("_TintColor", {0.6f, 0.8f, 1, 1});
    // Only g has a curve, so 0.2 becomes 0.5 while the other channels come from the material.
    EXPECT_EQ(drawn(glass, "_FaceColor"), (Vector4{0.1f, 0.5f, 0.3f, 1}));
    // No _MaskTex_ST was set on glass, so x, y and w are those of the fallback; glow below keeps
    // its own 3 and 2.
    EXPECT_EQ(drawn(glass, "_MaskTex_ST"), (Vector4{1, 1, 0.5f, 0}));
    EXPECT_EQ(drawn(glow, "_MaskTex_ST"), (Vector4{3, 2, 0.5f, 0}));
    EXPECT_EQ(drawn(glow, "_TintColor"), (Vector4{1, 0.8f, 0.4f, 0.5f}));
    // The renderer doesn't list frost among its materials, yet the animated alpha reaches it and
    // its own colour stays.
    EXPECT_EQ(drawn(frost, "_TintColor"), (Vector4{0.6f, 0.8f, 1, 0.5f}));
    DestroyNow(frost.Get(), true);
    EXPECT_EQ(glass->GetVector("_FaceColor"), (Vector4{0.1f, 0.2f, 0.3f, 1}));
    clip->Sample(*body, 1);
    EXPECT_FLOAT_EQ(renderer->Block(-1)->GetFloat("_Alpha"), 1);
    // Takes the animated values off the renderer, which then has no block, just as before playing.
    player->PutBack();
    EXPECT_FALSE(renderer->Block());
    DestroyNow(glass.Get(), true);
    DestroyNow(glow.Get(), true);
}

TEST_F(ClipTest, GetsShorterWithAHigherFrameRate)
{
    const auto clip = Move("", 0, 10);
    // Keys stay on their frames, so twice the rate turns one second into half a second, and 0.25
    // is the middle of the move.
    clip->frameRate *= 2;
    EXPECT_FLOAT_EQ(clip->length(), 0.5f);
    clip->Sample(*body, 0.25f);
    EXPECT_FLOAT_EQ(X(body), 5);
}

TEST_F(ClipTest, PassesEachEventOnceInEachLoop)
{
    const auto clip = Move("", 0, 1);
    for (const float time : {0.0f, 0.5f, 1.0f}) clip->AddEvent({time, std::to_string(time).substr(0, 3)});
    const auto passed = [&](double from, double to) {
        std::string names;
        clip->VisitEvents(from, to, [&](const AnimationEvent& event) { names += event.function + ' '; });
        return names;
    };
    // A window includes its start and leaves out its end, so windows laid end to end raise the
    // event at 0.5 once, in the second of them.
    EXPECT_EQ(passed(0, 0.5), "0.0 ");
    EXPECT_EQ(passed(0.5, 1), "0.5 ");
    EXPECT_EQ(passed(1, 9), "1.0 ");
    EXPECT_EQ(passed(1.1, 9), "");
    // The same holds backwards: the start at 1 counts, the end at 0.5 is left to the next window.
    EXPECT_EQ(passed(1, 0.5), "1.0 ");
    EXPECT_EQ(passed(0.5, -1), "0.5 0.0 ");
    clip->isLooping = true;
    EXPECT_EQ(passed(0, 0.1), "0.0 ");
    // Time 1 ends one loop and begins the next, so 1.0 and 0.0 both come up there, then 0.5 at
    // 1.5, both again at 2, and 0.5 at 2.5.
    EXPECT_EQ(passed(0.9, 2.6), "1.0 0.0 0.5 1.0 0.0 0.5 ");
    EXPECT_EQ(passed(2, 2.1), "1.0 0.0 ");
    EXPECT_EQ(passed(2.6, 0.9), "0.5 0.0 1.0 0.5 0.0 1.0 ");
    // Time -0.5 is the middle of the loop before zero, and -1 is the end that doesn't count.
    EXPECT_EQ(passed(-0.4, -1), "0.5 ");
    // Each name adds four characters, so at most 249 events may come out of this huge window.
    EXPECT_LT(passed(0, 1e30).size(), 999u) << "no speed holds up the game";
}

TEST_F(ClipTest, ReadsPackedKeysWhenTheyAreNeeded)
{
    const auto clip = Asset<AnimationClip>();
    // One array serves both curves in the order they are listed: the first two keys go to x, the
    // next three to z.
    const CurvePoint keys[] = {{0, 1, 0, 2}, {1, 3, 2, 0}, {0, 7}, {1, 7}, {2, 7}};
    const auto load = [&](size_t size) {
        clip->SetBlob({nullptr, {reinterpret_cast<const char*>(keys), size}});
        JsonFields::Read(Json::Parse(R"({"curves": [{"path": "hip", "member": "localPosition.x", "packedKeys": 2},
            {"path": "hip", "member": "localPosition.z", "packedKeys": 3}]})"),
                         TypeOf<AnimationClip>(), clip.Get());
    };
    load(sizeof keys);
    // Copied before anything has asked for a key, so the copy must be able to get at the packed
    // keys too.
    const Ref<AnimationClip> copy = Instantiate(clip.Get());
    EXPECT_EQ(copy->length(), 2);
    copy->Sample(*body, 0.5f);
    EXPECT_EQ(hip->transform().localPosition(), Vector3(2, 0, 7));
    DestroyNow(copy.Get());

    const CapturedLog log;
    // One byte short, the last key at time 2 is incomplete: the length falls from 2 to 1 and a
    // single exception is logged instead of reaching the caller.
    load(sizeof keys - 1);
    EXPECT_EQ(clip->length(), 1);
    EXPECT_EQ(CapturedLog::Count(LogType::Exception, "cut off"), 1);
}

TEST(NameHashTest, IsACrc32ThatIsNeverNone)
{
    EXPECT_EQ(NameHash("Idle"), 2081823275);
    // Read as unsigned this is 4239676248, a CRC with its highest bit set.
    EXPECT_EQ(NameHash("跑步"), -55291048);
    EXPECT_EQ(NameHash(""), 0);
}

}
