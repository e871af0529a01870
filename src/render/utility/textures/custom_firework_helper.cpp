/*
 * Makes textures from what a UI object shows, in two ways. For text, a copy of its mesh is set up
 * at a reserved place, photographed by a temporary camera and read back, all within the call. For
 * the screen, a routine waits for the end of the frame and then leaves the cutting to
 * CustomFireworkUtility. The callback runs only with a finished texture; after a failed check it
 * is not called.
 */
#include "render/utility/textures/custom_firework_helper.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "render/utility/texture_baking.h"
#include "render/utility/textures/custom_firework_utility.h"
#include "ui/framework/ui_avatar_manager.h"
#include "ui/widgets/labels/ui_text.h"

namespace Draxen::GraphicUtility
{

namespace
{

constexpr int StageLayer = 9;
constexpr float TextScale = 0.1f;
constexpr uint32_t DontSave = 52;

Ref<Material> MakeTextMaterial(const UIText& text, bool gammaToLinear)
{
    const Ref<Material> material = New<Material>(FindShader(CustomFireworkUtility::TextToTextureShaderName).Get());
    material->SetMainTexture(Ref<Texture>(text.mainTexture()).As<Texture2D>().Get());
    // Added to a sample, this turns its colour white and leaves alpha to the font's texture.
    material->SetVector("_TextureSampleAdd", {1, 1, 1, 0});
    if (gammaToLinear) material->EnableKeyword(CustomFireworkUtility::KEYWORD_GAMMA_TO_LINEAR);
    return material;
}

Ref<GameObject> PlaceText(Vector3 stage, Ref<Mesh> mesh, Ref<Material> material)
{
    const Ref<GameObject> object = GameObject::Create("Temp GO");
    // 20 units beyond the stage, which is within the camera's farClip of 30.
    object->transform().SetPosition(stage + Vector3{0, 0, 20});
    object->transform().SetLocalScale({TextScale, TextScale, TextScale});
    object->hideFlags = DontSave;
    object->layer = StageLayer;
    object->AddComponent<MeshFilter>()->sharedMesh = mesh;
    object->AddComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
    return object;
}

Ref<Texture2D> Photograph(Vector3 stage, const Rect& text, int width, int height)
{
    const Ref<RenderTexture> target = New<RenderTexture>(width, height, 0, RenderTextureFormat::ARGB32, true);
    target->name = "Text camera rt";
    const Ref<GameObject> object = GameObject::Create("Camera GO");
    // A text 200 wide with its pivot at the left edge has its centre at x = 100, so the camera
    // moves 10 units along x.
    object->transform().SetPosition(stage + text.center().WithZ() * TextScale);  // wherever its pivot is
    const Ref<Camera> camera = object->AddComponent<Camera>();
    camera->renderingPath = RenderingPath::Forward;
    camera->orthographic = true;
    // Half the height of the view, here taken from the text's width: 200 gives 10, so the view is
    // 20 units high, and on a square target just as wide as the scaled text.
    camera->orthographicSize = text.width * 0.5f * TextScale;
    camera->clearFlags = CameraClear::SolidColor;
    camera->backgroundColor = Color::Clear;
    camera->cullingMask = 1 << StageLayer;
    camera->farClip = 30;
    camera->allowHdr = camera->allowMsaa = false;
    camera->depth = -99;
    camera->SetTargetTexture(target.Get());
    camera->Render();

    const Ref<Texture2D> texture = ReadBack(*target);
    // Only now, after the pixels are copied; the camera goes first because it still refers to the
    // target.
    DestroyNow(object.Get());
    DestroyNow(target.Get());
    return texture;
}

}

void CustomFireworkHelper::GetTextTexture(TextureCallback onTextureGenerated, int width, int height, bool gammaToLinear)
{
    const Ref<UIText> text = gameObject().GetComponent<UIText>();
    if (!text || !CheckTextureSize("CustomFireworkHelper GetTextTexture", width, height)) return;

    // Taken after the checks, so that an early return leaves no slot occupied; it is given back
    // once the picture is taken.
    const int slot = AppFacade::uiAvatarManager->AssignModelRootIndex();
    const Vector3 stage = AppFacade::uiAvatarManager->GenModelPosition(slot);
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->name = "Text mesh";
    text->CopyMesh(mesh.Get());
    const Ref<Material> material = MakeTextMaterial(*text, gammaToLinear);
    const Ref<GameObject> object = PlaceText(stage, mesh, material);
    const Ref<Texture2D> texture = Photograph(stage, gameObject().rectTransform()->rect(), width, height);

    AppFacade::uiAvatarManager->RemoveModelRootIndex(slot);
    DestroyNow(object.Get());
    DestroyNow(mesh.Get());
    DestroyNow(material.Get());
    onTextureGenerated(texture);
}

void CustomFireworkHelper::GetScreenPart(TextureCallback onScreenCaptured, int rtWidth, int rtHeight, Color cutoutColor,
                                         Vector2 border, bool gammaToLinear)
{
    StartRoutine(TakeScreenShot(std::move(onScreenCaptured), rtWidth, rtHeight, cutoutColor, border, gammaToLinear));
}

Routine CustomFireworkHelper::TakeScreenShot(TextureCallback onScreenCaptured, int rtWidth, int rtHeight, Color cutoutColor,
                                             Vector2 border, bool gammaToLinear)
{
    co_await EndOfFrame{};
    // Computed after the wait, so that it fits where the object stands in the captured frame.
    const Rect rect = RectTransformToScreenSpace(border);
    if (!CustomFireworkUtility::CheckOnScreen("CustomFireworkHelper TakeScreenShot", rect)) co_return;
    const Ref<Texture2D> texture = CustomFireworkUtility::GetScreenPart(rect, rtWidth, rtHeight, cutoutColor, gammaToLinear);
    // Null when a size was refused.
    if (texture) onScreenCaptured(texture);
}

Rect CustomFireworkHelper::RectTransformToScreenSpace(Vector2 border) const
{
    const Rect whole = CustomFireworkUtility::RectTransformToScreenSpace(*gameObject().rectTransform());
    // A border of 10 turns x = 100.4 and width 300 into 110 and 280: it is taken off on both
    // sides, and each value is rounded by itself.
    return {Mathx::Round(whole.x + border.x), Mathx::Round(whole.y + border.y), Mathx::Round(whole.width - 2 * border.x),
            Mathx::Round(whole.height - 2 * border.y)};
}

void CustomFireworkHelper::Describe(TypeBuilder<CustomFireworkHelper>& t)
{
    t.Name("Draxen.GraphicUtility.CustomFireworkHelper").Base<Component>();
    // The value stands in for gammaToLinear and has to match the default in the class.
    t.Method("GetTextTexture", &CustomFireworkHelper::GetTextTexture, {Value::Of(true)});
}

static const Registered<CustomFireworkHelper> registered;

}
