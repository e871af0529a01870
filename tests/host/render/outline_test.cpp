/*
 * Checks two ways of drawing an outline. RenderWithOutline adds a material to the object's
 * renderer and has to take out exactly that one again, even after pooling. SelectOutline hangs a
 * command buffer on the main camera instead, and has to follow the object's layer, its visible
 * children and a change of camera; most of that happens in a frame step, so the tests step before
 * they look.
 */
#include "core/engine/pooled_copy.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "render/utility/render_with_outline.h"
#include "render/utility/select_outline.h"
#include "support/clean_log.h"

using namespace Draxen;
using namespace Draxen::Utility;

namespace
{

// The order of the members matters: the renderer is added to the object above it, and the log,
// declared first, is still there while the rest is torn down.
struct Outline : testing::Test {
    const CleanLog log;
    Ref<GameObject> object = GameObject::Create("object");
    Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    Ref<Material> own = New<Material>(Shader::Find("UI/Default").Get());

    ~Outline() override
    {
        Scenes::UnloadAll();
        // The material belongs to no scene, so unloading the scenes doesn't end it.
        DestroyNow(own.Get());
        FreeEnded();
    }
};

}

TEST_F(Outline, IsTheLastMaterialWhileItIsOn)
{
    const Ref<RenderWithOutline> bare = object->AddComponent<RenderWithOutline>();
    EXPECT_EQ(renderer->materialCount(), 0);  // nothing to outline
    renderer->SetSharedMaterial(own.Get());
    bare->SetEnabled(false);
    EXPECT_EQ(renderer->materialCount(), 1);
    bare->SetEnabled(true);
    ASSERT_EQ(renderer->materialCount(), 2);
    const Ref<Material> outline = renderer->sharedMaterials()[1];
    EXPECT_EQ(outline->name, "Outline");
    // The object goes through the pool and back while outlined. It must return with the same
    // outline material, neither lost nor added twice, and SetOffset must still reach that one.
    PooledCopy::Note(*object);
    ASSERT_TRUE(PooledCopy::Shelve(*object, nullptr, true));
    object->SetActive(true);
    EXPECT_EQ(renderer->sharedMaterials(), (std::vector{own, outline})) << "for the next owner";
    bare->SetOffset(0.5f);
    EXPECT_FLOAT_EQ(outline->GetFloat("_OutlineOffset"), 0.5f);
    const Ref<Material> other = New<Material>();
    // The outline now stands in the middle, so removing simply the last material would take the
    // wrong one.
    renderer->SetSharedMaterials(std::vector{own, outline, other});
    DestroyNow(bare.Get());
    EXPECT_EQ(renderer->sharedMaterials(), (std::vector{own, other}));
    DestroyNow(other.Get());
    FreeEnded();
    // The test still holds a Ref, yet it reads as empty: the material ended together with the
    // component that made it.
    EXPECT_FALSE(outline);
}

TEST_F(Outline, OfASelectionIsDrawnWhileTheCameraShowsItsLayer)
{
    const Ref<GameObject> eye = GameObject::Create("eye");
    eye->tag = "MainCamera";
    const Ref<Camera> camera = eye->AddComponent<Camera>();
    // Asks the camera anew at each call, so the count is never a stale one.
    const auto attached = [&] { return camera->CommandBuffers(CameraEvent::AfterForwardAlpha).size(); };
    const Ref<GameObject> body = GameObject::Create("body");
    body->transform().SetParent(&object->transform());
    body->AddComponent<MeshRenderer>()->SetSharedMaterial(own.Get());

    const Ref<SelectOutline> outline = object->AddComponent<SelectOutline>();
    EXPECT_EQ(attached(), 1u);
    // With the child hidden the buffer stays attached but is empty; the step fills it again once
    // the child is shown.
    for (const bool isShown : {false, true}) {
        body->SetActive(isShown);
        FrameLoop::Step(0.02f);
        EXPECT_EQ(camera->CommandBuffers(CameraEvent::AfterForwardAlpha)[0]->IsEmpty(), !isShown);
    }
    // Mask 1 has only bit 0 set, so the camera shows layer 0 and not layer 3. The body keeps its
    // layer, so it's the layer of the object with the outline that decides.
    camera->cullingMask = 1;
    object->layer = 3;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(attached(), 0u);
    object->layer = 0;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(attached(), 1u);
    // Switching off detaches at once, without waiting for a step.
    outline->SetEnabled(false);
    EXPECT_EQ(attached(), 0u);

    outline->SetEnabled(true);
    DestroyNow(eye.Get());
    // The old camera took the buffer with it. The outline has to find the new one by its tag and
    // attach a buffer there in the next step.
    const Ref<Camera> next = GameObject::Create("the next scene's eye")->AddComponent<Camera>();
    next->gameObject().tag = "MainCamera";
    FrameLoop::Step(0.02f);
    EXPECT_EQ(next->CommandBuffers(CameraEvent::AfterForwardAlpha).size(), 1u);
}
