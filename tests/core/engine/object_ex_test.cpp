/*
 * Checks the helpers for layers, names, rotation, components and animation clips on a small tree
 * of three objects, top over middle over leaf. Each test gets its own tree and starts from plain
 * objects on layer 0. Most checks look at the middle object, which shows whether a helper skips,
 * passes through or changes what lies between.
 */
#include "core/engine/animation_clip_ex.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "support/captured_log.h"

using namespace Draxen;

namespace
{

struct Tree : testing::Test {
    // Members are built before the constructor's body runs, so all three exist when it links them.
    Ref<GameObject> top = GameObject::Create("top"), middle = GameObject::Create("middle"), leaf = GameObject::Create("leaf");

    Tree()
    {
        middle->transform().SetParent(&top->transform());
        leaf->transform().SetParent(&middle->transform());
    }
    ~Tree() override
    {
        // Unloading ends the objects and FreeEnded then releases them, so that the next test
        // doesn't meet this tree.
        Scenes::UnloadAll();
        FreeEnded();
    }
};

}

TEST_F(Tree, LayersMoveWithRenderersOrAltogether)
{
    leaf->AddComponent<MeshRenderer>();
    // The object itself changes, and below it just those with a renderer. The middle one has none
    // and stays on 0, though the leaf under it is reached.
    GameObjectEx::SetLayer(top.Get(), 9);
    EXPECT_EQ(top->layer, 9);
    EXPECT_EQ(middle->layer, 0);
    EXPECT_EQ(leaf->layer, 9);

    // Moves the objects that are on layer 9 and leaves others alone, but still looks below them.
    TransformEx::ChangeLayersRecursivelyFromTo(top->transform(), 9, 5);
    EXPECT_EQ(leaf->layer, 5);
    EXPECT_EQ(middle->layer, 0);
    TransformEx::ChangeLayersRecursively(top->transform(), 31);
    EXPECT_EQ(middle->layer, 31);

    const CapturedLog log;
    // Layers run from 0 to 31. An invalid one is refused before anything is changed, and the
    // warning names the object and the number.
    TransformEx::ChangeLayersRecursively(top->transform(), 32);
    EXPECT_EQ(middle->layer, 31);
    EXPECT_EQ(log.Count(LogType::Warning, "ChangeLayersRecursively error, invalid layer top 32"), 1);
}

TEST_F(Tree, NamesAndPaths)
{
    EXPECT_EQ(TransformEx::FindRecursive(&top->transform(), "leaf").Get(), &leaf->transform());
    // The search begins with the children, so the starting object isn't found by its own name.
    EXPECT_FALSE(TransformEx::FindRecursive(&top->transform(), "top"));
    EXPECT_EQ(TransformEx::PathFromRoot(&leaf->transform()), "top/middle/leaf");
    EXPECT_EQ(TransformEx::PathFromSubRoot(leaf->transform()), "middle/leaf");
    EXPECT_EQ(TransformEx::PathFromRoot(&top->transform()), "top");
    // The path below the root leaves out the root's name, so nothing remains for the root itself.
    EXPECT_EQ(TransformEx::PathFromSubRoot(top->transform()), "");

    TransformEx::RotateForLua(leaf->transform(), Vector3::Up, 90, 0);
    // The last argument chooses the axes: 1 means the object's own, 0 the world's. After the first
    // turn the object looks along the world's right axis, so turning about that axis would change
    // nothing; turning about its own right axis makes it look down.
    TransformEx::RotateForLua(leaf->transform(), Vector3::Right, 90, 1);
    EXPECT_EQ(leaf->transform().forward(), Vector3::Down);
    TransformEx::RotateForLua(leaf->transform(), Vector3::Right, 90, 0);
    EXPECT_EQ(leaf->transform().forward(), Vector3::Back);
}

TEST_F(Tree, AComponentIsAddedOnce)
{
    const Ref<MeshRenderer> renderer = GameObjectEx::GetOrAddComponent<MeshRenderer>(*top);
    EXPECT_EQ(ComponentEx::GetOrAddComponent<MeshRenderer>(*renderer), renderer);
    // Asking for the base class finds the MeshRenderer that is there instead of adding another.
    EXPECT_EQ(GameObjectEx::GetOrAddComponent(*top, TypeOf<Renderer>()).Get(), renderer.Get());
}

TEST_F(Tree, AClipPosesAnObjectThatMayBeAnimated)
{
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->name = "wave";
    // The height rises from 0 to 4 within a second, so 0.5 gives 2 and 0.75 gives 3.
    clip->SetCurve("middle", "Transform", "localPosition.y", AnimationCurve::Linear(0, 0, 1, 4));
    const CapturedLog log;
    AnimationClipEx::SampleAnimationEx(clip.Get(), top.Get(), 0.5f);
    // A clip that isn't legacy needs an Animator on the object. Without one the pose stays
    // untouched and a warning is written.
    EXPECT_EQ(middle->transform().localPosition(), Vector3::Zero);
    EXPECT_EQ(log.Count(LogType::Warning, "动画片 wave 不是legacy格式，且物体 top 没有挂Animator脚本"), 1);

    clip->legacy = true;
    AnimationClipEx::SampleAnimationEx(clip.Get(), top.Get(), 0.5f);
    EXPECT_EQ(middle->transform().localPosition(), Vector3(0, 2, 0));
    clip->legacy = false;
    top->AddComponent<Animator>();
    AnimationClipEx::SampleAnimationEx(clip.Get(), top.Get(), 0.75f);
    EXPECT_EQ(middle->transform().localPosition(), Vector3(0, 3, 0));
    // A null clip is passed over without an exception.
    AnimationClipEx::SampleAnimationEx(nullptr, top.Get(), 1);
    DestroyNow(clip.Get());
}
