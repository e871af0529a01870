#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "character/lighting/character_light_controller.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/transform.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/quality/ray_tracing/rt_core_config.h"
#include "support/ray_tracing_peer.h"
#include "support/sample_game.h"

using namespace Draxen;
using Huawei::HuaweiRTCore;

namespace
{

using Numbers = std::vector<double>;

class RayTracing : public SampleGame
{
protected:
    // The refresh comes last, so that the core looks at the config after the new value is in it.
    static void SwitchOnAtServer()
    {
        AppFacade::gameManager->GetGameConfig(Const::GameConfig::CONFIG_ENABLE_RAY_TRACING);
        AppFacade::gameManager->UpdateGameConfig(Const::GameConfig::CONFIG_ENABLE_RAY_TRACING, true);
        Run("Huawei.HuaweiRTCore.RefreshEnableRTForServer()");
    }

    // The mirror is a child of the current world camera, 3 units ahead of it, so it stays in view
    // wherever that camera goes.
    static void HoldMirrorBeforeCamera()
    {
        const Ref<GameObject> mirror = GameObject::Create("Mirror");
        mirror->transform().SetParent(&Manager::CameraManager::worldCamera()->transform());
        mirror->transform().SetLocalPosition({0, 0, 3});
        mirror->AddComponent<MeshFilter>()->sharedMesh = Triangle();
        mirror->AddComponent<MeshRenderer>()->SetSharedMaterial(New<Material>(Shader::Find("Standard").Get()).Get());
    }

    /// Without normals, and with deltas and bone weights for its first vertex only.
    static Ref<Mesh> Triangle()
    {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
        mesh->SetTriangles(std::vector{0, 1, 2});
        // Three vertices but weights for one: the tests expect the rest to be filled up, giving 3
        // * 8 numbers.
        mesh->boneWeights = {{{1, 0, 0, 0}, {}}};
        // One shape with one frame at weight 100, whose single delta moves the first vertex by 7
        // along x. The other two lists of deltas stay empty.
        mesh->blendShapes = {{"smile", {{100, {{7, 0, 0}}, {}, {}}}}};
        return mesh;
    }

    static Ref<SkinnedMeshRenderer> AddFace()
    {
        const Ref<GameObject> object = GameObject::Create("spare face");
        object->layer = Const::LayerDefine::LAYER_MAIN_PLAYER;
        const auto skin = object->AddComponent<SkinnedMeshRenderer>();
        skin->sharedMesh = Triangle();
        skin->SetSharedMaterial(New<Material>(Shader::Find("Standard").Get()).Get());
        // The number that the photograph mode check later looks for as a target weight.
        skin->SetBlendShapeWeight(0, 40);
        return skin;
    }

    /// Plays, and keeps the calls of that time in `recent`.
    void Frames(int count)
    {
        // Remembered as a count, not as an iterator, because the list grows while the frames play
        // and may move in memory.
        const auto before = std::ssize(peer->calls);
        for (int i = 0; i < count; ++i) FrameLoop::Step(FRAME);
        recent.assign(peer->calls.begin() + before, peer->calls.end());
    }

    /// The recent functions that were called with this id, or with 0 all but the traces.
    std::string Functions(int id = 0) const
    {
        std::string names;
        for (const auto& call : recent) {
            // An id matches wherever it stands among a call's numbers. Each name is followed by a
            // space, so the expected texts end with one too.
            if (id ? std::ranges::count(call.numbers, id) : !call.function.starts_with("Trace")) names += call.function + " ";
        }
        return names;
    }

    // The reference points into recent and is good until the next Frames. A missing call throws,
    // so a test can't go on with numbers that were never sent.
    const RayTracingPeer::Call& Recent(std::string_view function, int id) const
    {
        for (const auto& call : recent) {
            if (call.function == function && std::ranges::count(call.numbers, id)) return call;
        }
        throw std::runtime_error("no call of " + std::string(function));
    }

    // Replays the calls from the very start, adding on creation and erasing on deletion, so it
    // tells what the library still holds, not just what changed lately.
    std::set<double> ObjectsInPlugin() const
    {
        std::set<double> ids;
        for (const auto& call : peer->calls) {
            if (call.function == "CreateKestalGameObject") ids.insert(call.numbers[1]);
            if (call.function == "DeleteObjectInNative") ids.erase(call.numbers[0]);
        }
        return ids;
    }

    // Counts over the whole test, unlike the helpers that look at recent.
    long Count(std::string_view function) const
    {
        return std::ranges::count(peer->calls, function, &RayTracingPeer::Call::function);
    }

    // Empty until a test defines the library. Frames and the helpers that read its calls need it,
    // so a test without a peer must use Play.
    std::shared_ptr<RayTracingPeer> peer;
    std::vector<RayTracingPeer::Call> recent;
};

}

TEST_ALONE(RayTracing, FollowsAVisitToAListedScene)
{
    peer = RayTracingPeer::Define();
    HoldMirrorBeforeCamera();
    const auto face = AddFace();
    const int id = face->gameObject().Id();
    SwitchOnAtServer();
    // The scene has not reported that it is loaded, so beyond the three setup calls nothing but
    // traces may happen, however many frames go by.
    Frames(4);
    EXPECT_EQ(Functions(), "IsSupportRT SetSceneIndex SetScreensize ") << "it waits";
    EXPECT_TRUE(Lua<bool>("Draxen.AppFacade.qualityManager:IsSupportRTCore()"));
    HuaweiRTCore::sceneLoadFinish = true;
    // The four frames played before must not shorten this wait.
    Frames(Huawei::RTCoreConfig::defaults.DEFAULT_WAIT_FRAMES);
    EXPECT_TRUE(ObjectsInPlugin().empty()) << "the next scene gets the whole wait";

    // One frame at a time, so that recent ends up with exactly the frame in which the objects
    // arrive.
    for (int frame = 0; frame < 5 && ObjectsInPlugin().empty(); ++frame) Frames(1);
    EXPECT_EQ(Functions(id),
              "CreateKestalGameObject SetBlendShapeCount SetBlendShapeFrameCount SetBlendShapeFrameInfo SetObjectMesh "
              "SetObjectLocalToWorldMatrix SetObjectBoneWeights SetObjectBindPoses SetSubMeshInfos "
              "SetBlendShapeCount SetObjectBones SetMaterialShaderType SetMaterialTextures SetMaterialFactors ");
    EXPECT_TRUE(
        Functions().ends_with("CheckObjTextureValid SetCameraParamsFromKestal SetBVHAndReflObjsList BuildBVH BuildBVH "
                              "NativePluginUpdate RenderEvent "));
    // Numbers(12) is twelve zeros, four for each of the three vertices. The mirror's numbers must
    // not show through in a buffer that is used again.
    EXPECT_EQ(Recent("SetObjectMesh", id).arrays[2], Numbers(12)) << "no normals of the object before";
    EXPECT_EQ(Recent("SetObjectBoneWeights", id).arrays[0].size(), 3 * 8u);
    // Three vertices times three kinds of delta times three components make 27. Just the first is
    // set, and the missing ones must arrive as zeros.
    Numbers deltas(27);
    deltas[0] = 7;
    EXPECT_EQ(Recent("SetBlendShapeFrameInfo", id).arrays[0], deltas);
    EXPECT_EQ(Recent("SetMaterialFactors", id).arrays[0], (Numbers{1, 1, 0, 0, 1, 1, 1, 1, 0, -1000000}));

    // Far more bones than the mesh has weights for; each one sends a matrix of 16 numbers.
    face->bones.assign(50, &face->transform());
    // The library reports the same object a hundred times, yet eight calls may follow.
    peer->invalidTextures.assign(100, id);
    Frames(1);
    EXPECT_EQ(Recent("SetObjectBones", id).arrays[0].size(), 50 * 16u);
    EXPECT_EQ(std::ranges::count(recent, Numbers{15, double(id), 0}, &RayTracingPeer::Call::numbers), 8) << "as many as fit";

    HuaweiRTCore::enterPhotographMode = true;
    // Entering the mode takes two frames: the face is not created in the first, and the second
    // must bring the creation and its current weight of 40.
    Frames(1);
    EXPECT_EQ(Functions(id).find("CreateKestalGameObject"), std::string::npos);
    Frames(1);
    EXPECT_EQ(Recent("SetBlendShapeTargetWeight", id).arrays[0], Numbers{40});
    EXPECT_NE(Functions().find("CreateKestalGameObject"), std::string::npos) << "a face is created anew";
    HuaweiRTCore::enterPhotographMode = false;

    const std::set<double> objects = ObjectsInPlugin();
    Run("Draxen.AppFacade.qualityManager:OnApplyRTCoreQuality(false)");
    Frames(2);
    // recent covers the two frames after the command, so its being empty means that the objects
    // were deleted within the command and that no call at all follows while the option is off.
    EXPECT_TRUE(ObjectsInPlugin().empty() && recent.empty());
    Run("Draxen.AppFacade.qualityManager:OnApplyRTCoreQuality(true)");
    // No frame is played in between: the same ids must be back when the command returns.
    EXPECT_EQ(ObjectsInPlugin(), objects);

    Run("require('game.scene').change(102)");
    ASSERT_TRUE(PlayUntil("dz.me ~= nil"));
    Frames(2);
    EXPECT_TRUE(ObjectsInPlugin().empty());
    // Counted over the whole test, so a trace that was begun before switching off or leaving the
    // scene must have been ended too.
    EXPECT_EQ(Count("TraceBeginFromKestal"), Count("TraceEndFromKestal"));
    Run("Draxen.AppFacade.qualityManager:OnApplyRTCoreQuality(false)");
    EXPECT_TRUE(HuaweiRTCore::EnableRTFinalState()) << "the choice is ignored outside the listed scenes";
}

TEST_ALONE(RayTracing, ReadsLightAndWeatherIntoTheMaterials)
{
    peer = RayTracingPeer::Define();
    HoldMirrorBeforeCamera();
    const auto face = AddFace();
    const int id = face->gameObject().Id();
    SwitchOnAtServer();
    // The objects must exist before the property lists are replaced, so that what follows tests an
    // update and not a first creation.
    for (int frame = 0; frame < 20 && ObjectsInPlugin().empty(); ++frame) Frames(1);

    Huawei::RTMaterialInfo& info = *Huawei::RTCoreConfig::MaterialNames.Find("Standard");
    // The order of the names decides the places in the list of factors. These six vectors take
    // places 0 to 5 with four numbers each, the four colours 6 to 9, and the two floats come last.
    // The final name matches no property on purpose.
    info.vectorPropertyNames = {"spec_LightmapColorDirScaleOffset", "spec_CharacterLightDir", "spec_CharacterShadowDir",
                                "spec_CharacterGlobalParams",       "spec_DecalTexST",        "nothing"};
    info.colorPropertyNames = {"spec_CharacterLightColor", "spec_CharacterAmbient", "spec_CharacterSkinColorScale",
                               "spec_AmbientColor"};
    info.floatPropertyNames = {"spec_OutputAlpha", "spec_LightmapConfig"};
    info.texPropertyNames = {"_Cube", "spec_LightMapDirTex", "spec_sssTex", "_ReflectionCube"};
    const Vector4 light{1, 2, 3, 4}, shadow{5, 6, 7, 8}, params{9, 10, 11, 12}, ambient{0.1f, 0.2f, 0.3f, 1};
    const Ref<Texture2D> scattering = New<Texture2D>(8, 4);
    face->lightmapColorDir = {13, 14, 15, 16};
    face->sharedMaterial()->SetTextureScale("_DecalTex", {2, 3});
    face->sharedMaterial()->SetTextureOffset("_DecalTex", {0.5f, 0.25f});
    FrameLoop::Step(FRAME);
    CharacterLightController::instance().SetLightColor({0.5f, 0.25f, 0.125f, 1}, Vector3::Down, 0);
    ShaderGlobals::SetVector("_CharacterLightDir", light);
    ShaderGlobals::SetVector("_CharacterShadowDir", shadow);
    ShaderGlobals::SetVector("_CharacterGlobalParams", params);
    ShaderGlobals::SetVector("_CharacterAmbient", ambient);
    ShaderGlobals::SetFloat("_OutputAlpha", 0.75f);
    ShaderGlobals::SetTexture("_SSSTex", scattering.Get());
    // Makes the next frame send the materials again. Without that, Recent would find no call and
    // throw.
    HuaweiRTCore::weatherChanged = true;
    Frames(1);
    const Numbers& factors = Recent("SetMaterialFactors", id).arrays[0];
    // Place 7 covers the factors 28 to 31. They are narrowed back to float, so they compare
    // exactly with the vectors that were set, and at() throws if the list is too short.
    const auto read = [&](size_t place) {
        const auto at = [&](size_t i) { return static_cast<float>(factors.at(4 * place + i)); };
        return Vector4{at(0), at(1), at(2), at(3)};
    };
    // The last entry is the decal texture's scale (2, 3) followed by its offset (0.5, 0.25).
    const Vector4 expected[] = {face->lightmapColorDir, light, shadow, params, {2, 3, 0.5f, 0.25f}};
    for (size_t i = 0; i < std::size(expected); ++i) EXPECT_EQ(read(i), expected[i]) << i;
    // What a name without a property gives, in place of a zero that could pass for a real value.
    EXPECT_EQ(read(5).x, -1000000);
    EXPECT_EQ(read(6).x, CharacterLightController::instance().GetLightColor().r);
    EXPECT_EQ(read(7), ambient);
    EXPECT_EQ((Numbers{factors.end() - 2, factors.end()}), (Numbers{0.75, 0}));
    const Numbers& textures = Recent("SetMaterialTextures", id).arrays[0];
    // Looks for the id anywhere in the list, so the order of the textures is left open.
    EXPECT_TRUE(std::ranges::count(textures, scattering->Id()));
}

TEST_ALONE(RayTracing, FollowsACharacterThatChangesItsClothes)
{
    peer = RayTracingPeer::Define();
    HoldMirrorBeforeCamera();
    SwitchOnAtServer();
    Run("local scene = require 'game.scene' scene.change(scene.id)");
    ASSERT_TRUE(PlayUntil("dz.me ~= nil"));
    // The first mirror hung on the world camera from before the change, so the one in use now gets
    // its own.
    HoldMirrorBeforeCamera();
    Play(1);
    // Asks the character anew on each call, so the same lambda serves before and after the change
    // of clothes.
    const auto worn = [] {
        std::set<double> ids;
        for (const Ref<Renderer>& piece : AppFacade::me()->modelView->shaderView->GetRenderer())
            ids.insert(piece->gameObject().Id());
        return ids;
    };
    const std::set<double> before = worn();
    // The mark is set before the new hair is put on, so the pieces are replaced while the
    // character is already being followed.
    Run("dz.me.entity.isRayTracingTarget = true dz.me:dress {hair = 2}");
    Play(2);
    const std::set<double> traced = ObjectsInPlugin(), now = worn();
    // If the clothes had not changed, the checks below would hold without proving anything.
    ASSERT_NE(now, before);
    EXPECT_TRUE(std::ranges::includes(traced, now));
    // A piece taken off must have left the library, and one that is still worn must have stayed.
    for (const double id : before) EXPECT_EQ(traced.contains(id), now.contains(id));
}

TEST_ALONE(RayTracing, StaysSilentWithoutTheLibrary)
{
    // Lets the game's own start-up messages pass before the lines are counted.
    Play(1);
    const size_t lines = CapturedLog::lines.size();
    SwitchOnAtServer();
    Play(0.5);
    // The scene does qualify, so the lack of a component and of messages comes from the missing
    // library and not from the place.
    EXPECT_TRUE(HuaweiRTCore::IsInRTScene());
    EXPECT_FALSE(HuaweiRTCore::IsSupportRT());
    EXPECT_FALSE(Manager::CameraManager::worldCamera()->gameObject().GetComponent<HuaweiRTCore>());
    EXPECT_EQ(CapturedLog::lines.size(), lines);
}
