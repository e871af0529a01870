/*
 * Applies small changes to interface objects and registers the calls by name in Describe. Methods
 * that take an Object resolve it through ObjectOf, so a component and its scene object are
 * interchangeable there. The grey setters all end in SetGreyscale, which shares one material among
 * the graphics without one of their own. Sprites come from the UI manager, with a reference
 * recorded under the caller's `uid` before the request. Two picker materials and the list of
 * display stages sit in static members and outlive a single call; they are given back through
 * their own unload and destroy methods.
 */
#include "ui/framework/ui_util.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "app/const/scene_objects.h"
#include "camera/display/display_controller.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "effects/components/ui/particle_mask.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/application.h"
#include "host/scene/scenes.h"
#include "host/ui/image.h"
#include "host/ui/line_graphic.h"
#include "host/ui/text/text.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "ui/effects/pelto_sorting_object.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/widgets/labels/base_count.h"

namespace Draxen::Utility
{

using Manager::LoadSessionKey;
using Manager::ResourcesManager;
using Manager::UIManager;

// ---- transforms and visibility

static GameObject* ObjectOf(Object* obj)
{
    // A cast of null gives null, so a null object ends as null here, and so does one that is
    // neither a component nor a scene object. Callers need just one test on the result.
    const Component* component = dynamic_cast<Component*>(obj);
    return component ? &component->gameObject() : dynamic_cast<GameObject*>(obj);
}

// The anchor, pivot and size setters use the result at once, so their component must sit on an
// object with a RectTransform. SetAnchoredPosition tests the result first and ignores other
// objects.
static Ref<RectTransform> RectOf(const Component& c)
{
    return c.gameObject().rectTransform();
}

void UIUtil::SetEnable(Component* ui, bool enable)
{
    if (ui) ui->SetEnabled(enable);
}

void UIUtil::SetPosition(Component* c, float x, float y, float z)
{
    if (c) c->transform().SetPosition({x, y, z});
}

void UIUtil::SetLocalPosition(Component* c, float x, float y, float z)
{
    if (c) c->transform().SetLocalPosition({x, y, z});
}

void UIUtil::SetAnchors(Component* c, float minX, float minY, float maxX, float maxY)
{
    if (!c) return;
    RectOf(*c)->SetAnchorMin({minX, minY});
    RectOf(*c)->SetAnchorMax({maxX, maxY});
}

void UIUtil::SetPivot(Component* c, float x, float y)
{
    if (c) RectOf(*c)->SetPivot({x, y});
}

void UIUtil::SetSizeDelta(Component* c, float x, float y)
{
    if (c) RectOf(*c)->SetSizeDelta({x, y});
}

void UIUtil::SetLocalScale(Component* c, float x, float y, float z)
{
    if (c) c->transform().SetLocalScale({x, y, z});
}

void UIUtil::SetTransformUp(Component* c, float x, float y, float z)
{
    // The direction is brought to length 1 first, so callers may pass any length: (0, 3, 4)
    // becomes (0, 0.6, 0.8).
    if (c) c->transform().SetUp(Vector3{x, y, z}.Normalized());
}

void UIUtil::SetAnchoredPosition(Component* c, float x, float y, float z)
{
    if (c && RectOf(*c)) RectOf(*c)->SetAnchoredPosition3D({x, y, z});
}

// Turns about z alone, in degrees. It also sets the x and y angles to 0, so an earlier tilt is
// lost.
void UIUtil::SetRotation(Component* c, float rotation)
{
    SetLocalRotation(c, 0, 0, rotation);
}

void UIUtil::SetLocalRotation(Component* c, float x, float y, float z)
{
    if (c) c->transform().SetLocalEulerAngles({x, y, z});
}

void UIUtil::ScaleVisible(Object* obj, bool visible)
{
    // Showing sets the scale to one, not to what it was before hiding, so an object with a scale
    // of its own doesn't get it back.
    if (GameObject* go = ObjectOf(obj)) go->transform().SetLocalScale(visible ? Vector3::One : GameConst::INVISIBLE_SCALE);
}

void UIUtil::ActiveVisible(Object* obj, bool visible)
{
    if (GameObject* go = ObjectOf(obj)) go->SetActive(visible);
}

// ---- children

Ref<GameObject> UIUtil::SetParent(Transform* parent, GameObject* go)
{
    if (!go) return nullptr;
    // With false the world placement isn't preserved, and the reset that follows puts the object
    // at its parent's origin. A null parent is passed on; DestroyChildren uses the same call to
    // detach a child.
    go->transform().SetParent(parent, false);
    TransformEx::ResetValue(go->transform());
    return go;
}

Ref<GameObject> UIUtil::AddChild(GameObject* parent, GameObject* prefab)
{
    if (!parent || !prefab) return nullptr;
    Transform* const below = &parent->transform();
    // The UI manager makes the item when there is one; without it the prefab is instantiated
    // directly. Either way the child is already below the parent when its transform is reset, so
    // the prefab's own offset doesn't survive.
    const Ref<GameObject> child =
        AppFacade::uiManager ? AppFacade::uiManager->InstantiateItem(*prefab, below) : Instantiate(prefab, below, false);
    TransformEx::ResetValue(child->transform());
    return child;
}

void UIUtil::DestroyChildren(Transform* t)
{
    // Takes the first child again and again, because the remaining ones move up after each
    // removal. The count falls through the detaching, not through the destruction: DestroyLater
    // leaves the object in place for now, so without SetParent(nullptr) the loop would never end.
    while (t && t->childCount() > 0) {
        Transform& child = *t->Child(0);
        child.SetParent(nullptr, false);
        // Deferred destruction is for a running game; outside play mode the object has to go
        // immediately.
        if (Application::playing)
            DestroyLater(&child.gameObject());
        else
            DestroyNow(&child.gameObject());
    }
}

// ---- grey

/// What is grey without a material of its own. The default one is everybody's: there "_FilterColor" would turn cyan texts white.
static Ref<Material> greyMaterial;

// The shared grey material counts as default too. So a graphic that is already grey can still go
// back to normal, and a grey image can still receive a picker material.
static bool HasDefaultMaterial(const Graphic& graphic)
{
    return graphic.material() == Graphic::defaultMaterial() || graphic.material() == greyMaterial;
}

// Puts the greyscale into the colour's red part, where 1 is normal and 0 is fully grey. For a
// graphic without its own material, grey gives the shared material and colour (0, 1, 1, 1), and
// normal gives the default material and (1, 1, 1, 1). A value between, such as 0.5, takes the
// shared material as well. The whole colour is overwritten, so an earlier tint or transparency is
// lost.
static void SetGreyscale(Graphic* graphic, float greyscale)
{
    static const PropertyId ID_FILTERCOLOR = Shader::PropertyToId("_FilterColor");
    if (!graphic) return;
    // Made on first use and then kept for all graphics, so greying many images adds one material
    // and not one for each.
    if (!greyMaterial) greyMaterial = New<Material>(*Graphic::defaultMaterial());
    // A graphic with its own material keeps it, as replacing it would lose its look. Null hands
    // the graphic back to the default material.
    if (HasDefaultMaterial(*graphic)) graphic->SetMaterial(greyscale == 1 ? nullptr : greyMaterial.Get());
    // The default material must not be written to, since every graphic without its own material
    // draws with it. On a graphic's own material the change is seen by whatever else shares that
    // material.
    if (graphic->material() != Graphic::defaultMaterial()) graphic->material()->SetColor(ID_FILTERCOLOR, Color::White);
    graphic->SetColor({greyscale, 1, 1, 1});
}

void UIUtil::SetImageGrey(Image* image, bool grey)
{
    SetGreyscale(image, grey ? 0 : 1);
}

void UIUtil::SetRawImageGrey(RawImage* rawImage, bool grey)
{
    SetGreyscale(rawImage, grey ? 0 : 1);
}

void UIUtil::SetImageGreyscale(Image* image, float greyscale)
{
    SetGreyscale(image, greyscale);
}

void UIUtil::SetRawImageGreyscale(RawImage* rawImage, float greyscale)
{
    SetGreyscale(rawImage, greyscale);
}

void UIUtil::SetGameObjectGrey(Object* obj, bool grey)
{
    const GameObject* root = ObjectOf(obj);
    if (!root) return;
    // An object may have neither kind of image: the component is then null and SetGreyscale
    // ignores it. Texts are not touched.
    root->Visit(true, [grey](GameObject& go) {
        SetImageGrey(go.GetComponent<Image>().Get(), grey);
        SetRawImageGrey(go.GetComponent<RawImage>().Get(), grey);
    });
}

// ---- sprites

Ref<Sprite> UIUtil::GetAtlasSprite(int uid, std::string_view spriteName, std::string_view atlas)
{
    if (!Application::playing || !AppFacade::uiManager) return nullptr;
    // One path serves both calls below, so the reference is recorded under the same key that the
    // sprite is requested with. Change them together.
    const std::string path = UIManager::AtlasSpritePath(atlas, spriteName);
    // The reference is recorded before the sprite is known to exist, so a request for a missing
    // sprite leaves one too. GetAtlasSpriteList therefore checks a frame's name before asking for
    // it.
    AppFacade::uiManager->AddAssetRef(path, uid);
    return AppFacade::uiManager->GetAtlasSprite(atlas, spriteName, path);
}

Ref<Sprite> UIUtil::GetImageSprite(int uid, std::string_view spriteName, std::string_view bundleName)
{
    if (!Application::playing || !AppFacade::uiManager) return nullptr;
    // As in GetAtlasSprite, the path must be the same for the reference and the request.
    const std::string path = UIManager::ImagePath(bundleName, spriteName);
    AppFacade::uiManager->AddAssetRef(path, uid);
    return AppFacade::uiManager->GetImageSprite(bundleName, spriteName, path);
}

/// An emoji's name is three digits for the emoji and three for the frame.
std::vector<Ref<Sprite>> UIUtil::GetAtlasSpriteList(int uid, std::string_view name, std::string_view atlas)
{
    constexpr size_t EmojiDigits = 3, NameLength = 6;
    const bool isEmoji = atlas == GameConst::UI_ATLAS_EXPRESSION;
    std::vector<Ref<Sprite>> frames;
    // The frame names are built from the first three digits, so an expression name of another
    // length or with other characters gives an empty list.
    if (isEmoji && (name.size() != NameLength || !ParseInt(name))) return frames;

    std::string frame(name);
    // Stops at the first sprite that can't be had; a missing first one gives an empty list.
    // Atlases other than the expression one give at most a single sprite.
    while (const Ref<Sprite> sprite = GetAtlasSprite(uid, frame, atlas)) {
        frames.push_back(sprite);
        if (!isEmoji) break;
        // The next frame's number is the count of frames so far, not the number in `name` plus
        // one. From "012000" the first pass goes on to "012001", the second to "012002".
        frame = Format("{0}{1:D3}", name.substr(0, EmojiDigits), frames.size());
        // This is the normal end of an emoji. Asking GetAtlasSprite instead would record a
        // reference to a frame that doesn't exist.
        if (!CheckSpriteInAtlasAfterAtlasLoaded(GameConst::UI_EXPRESSION_BUNDLENAME, GameConst::UI_EXPRESSION_ASSETNAME, frame))
            break;
    }
    return frames;
}

bool UIUtil::CheckSpriteInAtlasAfterAtlasLoaded(std::string_view bundleName, std::string_view assetName,
                                                std::string_view spriteName)
{
    // Takes no `uid`, so unlike GetAtlasSprite it records no reference in the UI manager.
    return Manager::UISpriteAtlasManager::Instance().IsSpriteInAtlasAfterAtlasLoaded(bundleName, assetName, spriteName);
}

// ---- colour pickers

/// Copies the material at that path, which `loaded` keeps for the next image.
static void UseCopyOf(Image& image, std::string_view path, Ref<Material>& loaded)
{
    // `loaded` is filled on the first call only. Each image gets a copy, so that setting the hue
    // of one doesn't recolour the others or the loaded asset.
    if (!loaded) loaded = AppFacade::resManager->LoadAsset<Material>(path, LoadSessionKey::InvalidKey);
    image.SetMaterial(New<Material>(*loaded).Get());
}

void UIUtil::SetAvatarColorImageHue(Image* image, float hue)
{
    if (!image) return;
    Ref<Material> picker;
    // The copy is made once per image: after it the image no longer has a default material, and
    // later calls just set the hue. An image that comes with a material of its own keeps it, which
    // must then know "_Hue".
    if (HasDefaultMaterial(*image)) UseCopyOf(*image, "Shader/Materials/UIHSVPicker.mat", picker);
    image->material()->SetFloat("_Hue", hue);
}

void UIUtil::SetAvatarColorImageHueSaturation(Image* image, float hue, float saturation)
{
    if (!image) return;
    // Here the loaded material stays in a static member for further images, until
    // UnloadAvatarColorImageHueSaturationMaterial gives it back.
    if (HasDefaultMaterial(*image)) UseCopyOf(*image, "Shader/Materials/UIHSVPickerFixedHS.mat", hsvpickerfixedhsMaterial);
    image->material()->SetFloat("_Hue", hue);
    image->material()->SetFloat("_Saturation", saturation);
}

void UIUtil::UnloadAvatarColorImageHueSaturationMaterial()
{
    AppFacade::resManager->UnloadAsset(hsvpickerfixedhsMaterial, LoadSessionKey::InvalidKey);
}

void UIUtil::InitHSVLineUiPicker(Image* image)
{
    // Copies without looking at the present material, so a second call replaces the image's copy
    // and the values set on it.
    if (image) UseCopyOf(*image, "Shader/Materials/UIHSVLinePicker.mat", uihsvlinepickerMaterial);
}

void UIUtil::SetHSVLineUiPickerValue(Image* image, Vector2 hRange, Vector2 sRange, Vector2 vRange)
{
    if (!image) return;
    // Call InitHSVLineUiPicker first: this writes to whatever material the image has, and on a
    // fresh image that is the shared default. Both ranges go into one vector, so hue 0 to 0.5 and
    // saturation 0.2 to 1 become (0, 0.5, 0.2, 1).
    image->material()->SetVector("_HueSaturateRange", {hRange.x, hRange.y, sRange.x, sRange.y});
    image->material()->SetVector("_VueRange", {vRange.x, vRange.y, 0, 0});
}

void UIUtil::UnloadHSVLineUiPickerMaterial()
{
    AppFacade::resManager->UnloadAsset(uihsvlinepickerMaterial, LoadSessionKey::InvalidKey);
}

// ---- the display stage

Ref<DisplayController> UIUtil::InstantiatePlayerSceneDisplayPlayer()
{
    // Loads for every stage, even when the prefab is already held, because
    // DestroyPlayerSceneDisplayPlayer unloads once per stage. Skipping a load here would upset
    // that balance.
    displayPlayerPrefab =
        AppFacade::resManager->LoadAsset<GameObject>(GameConst::PLAYER_SCENE_DISPLAY_PLAYER, LoadSessionKey::InvalidKey);
    const Ref<GameObject> stage = ResourcesManager::ResInstantiate(displayPlayerPrefab);
    const Ref<DisplayController> controller = stage->GetComponent<DisplayController>();
    controller->SetOffLineOnlineMode(false);
    // The stage survives scene changes, so nothing but the destroy methods removes it. The list is
    // what lets DestroyLeftStages find it.
    Scenes::KeepAcrossLoads(stage.Get());
    displayStages.push_back(controller);
    return controller;
}

void UIUtil::DestroyPlayerSceneDisplayPlayer(DisplayController* playerCtr)
{
    if (!playerCtr) return;
    std::erase(displayStages, playerCtr);
    playerCtr->DestroyModel();
    playerCtr->gameObject().SetActive(false);  // the world shows in this frame already
    DestroyLater(&playerCtr->gameObject());
    // UnloadAsset gets a copy of the reference, so the static member stays set for the stages that
    // remain.
    Ref<GameObject> prefab = displayPlayerPrefab;  // each stage gives back its own load
    AppFacade::resManager->UnloadAsset(prefab, LoadSessionKey::InvalidKey);
}

void UIUtil::DestroyLeftStages()
{
    // The list is emptied before the loop and its old content walked, because each destruction
    // erases from displayStages. Walking that list directly would invalidate the iteration.
    for (const Ref<DisplayController>& stage : std::exchange(displayStages, {})) DestroyPlayerSceneDisplayPlayer(stage.Get());
}

// ---- lines and animations

void UIUtil::SetCardGameLineRendererPosition(LineRenderer* renderer, Vector3 start, Vector3 end, int count)
{
    constexpr int MostPoints = 1 << 16;
    if (!renderer) return;
    // Refuses an absurd count before the renderer is asked for room; 65536 points are still
    // accepted.
    if (count > MostPoints) throw std::out_of_range(Format("a line can't have {0} points", count));
    renderer->SetPositionCount(count);
    for (int i = 0; i < count; ++i) {
        // The first point is set apart so that a line of one point doesn't divide 0 by 0. The last
        // one gets exactly 1 and so lands on `end`.
        const float t = i == 0 ? 0 : static_cast<float>(i) / static_cast<float>(count - 1);
        // x moves evenly, y fast at first and z slowly at first, which bends the line. With three
        // points the middle one has t 0.5: half the way in x, 0.75 in y, 0.25 in z.
        renderer->SetPosition(i, {Mathx::Lerp(start.x, end.x, t), Mathx::Lerp(start.y, end.y, 1 - (1 - t) * (1 - t)),
                                  Mathx::Lerp(start.z, end.z, t * t)});
    }
}

void UIUtil::DrawLineWithLineRender(Object* bgLine, const LuaTable& pointTable)
{
    const GameObject* go = ObjectOf(bgLine);
    if (!go) return;
    // Coordinates are rounded to whole numbers, and an entry that isn't there counts as 0.
    const auto entry = [&](int index) { return static_cast<float>(std::nearbyint(pointTable.Get(index, 0.0))); };
    std::vector<Vector2> points;
    // Lua tables start at 1. The pair must be complete, so a last x without a y is dropped: five
    // entries give two points.
    for (int i = 1, length = pointTable.Length(); i < length; i += 2) points.push_back({entry(i), entry(i + 1)});
    go->GetComponent<LineGraphic>()->SetPoints(std::move(points));
}

void UIUtil::SetAdvenntureSkillILineColor(Object* lineModel, Color color, int rootCanvasOrder)
{
    const GameObject* line = ObjectOf(lineModel);
    if (!line) return;
    GameObject& holder = Ref<Transform>(line->transform().parent())->gameObject();
    std::vector<Ref<PeltoSortingObject>> sorted;
    holder.Collect(sorted);
    // One above the root canvas, so the effects sort in front of it. The search starts at the
    // line's parent, which must exist, and so reaches the line's siblings too.
    for (const Ref<PeltoSortingObject>& sorting : sorted) sorting->SetSortingOrder(rootCanvasOrder + 1);
    line->GetComponent<MeshRenderer>()->material()->SetColor("_TintColor", color);
    // Comes last, when the sorting orders and the colour are already in place.
    GameObjectEx::GetOrAddComponent<ParticleMask>(holder)->Refresh();
}

void UIUtil::PlayAnimation(ClipPlayer* ani, bool isForward)
{
    if (!ani) return;
    // Remembered before the loop, as the same answer must hold for every state and for the final
    // Play.
    const bool wasPlaying = ani->IsPlaying();
    for (ClipState& state : ani->states()) {
        // A stopped clip starts from the end it plays away from: 0 forwards, its full length
        // backwards. A playing one keeps its time and only changes direction, so it doesn't jump.
        if (!wasPlaying) state.time = isForward ? 0 : state.length();
        state.speed = isForward ? 1 : -1;
    }
    if (!wasPlaying) ani->Play();
}

// ---- texts

Ref<GUIs::BaseCount> UIUtil::GetBaseCount(GameObject* go)
{
    return go ? GameObjectEx::GetOrAddComponent<GUIs::BaseCount>(*go) : nullptr;
}

std::string UIUtil::CDSeconds2Str(int leftTime, int type)
{
    // Must come before the tables below, which are indexed by the seconds themselves.
    if (leftTime < 0) throw std::out_of_range(Format("a countdown can't show {0} seconds", leftTime));
    // Large values are formatted each time, while small ones come from ready-made strings. With
    // type 1 the formatting puts the number in parentheses; any other type leaves it bare.
    if (leftTime > GameConst::INT2STRCOUNT) return Format(type == 1 ? "({0:D})" : "{0:D}", leftTime);
    return std::string((type == 1 ? GameConst::INT2STR2 : GameConst::INT2STR)[leftTime]);
}

float UIUtil::GetPreferredHeightBySize(Text* text, int fontSize)
{
    if (!text) return 0;
    // Measures at the text's present width, so the line breaks match the real ones. The font size
    // is changed in the settings only; the text itself stays as it is.
    GenerationSettings settings = text->SettingsFor({text->rectTransform().rect().width, 0});
    settings.fontSize = fontSize;
    // The generator's result is divided by the pixels per unit to get back to the units of the
    // text's rect.
    return TextGenerator().PreferredHeight(ToUtf16(text->text()), settings) / text->pixelsPerUnit();
}

void UIUtil::Describe(TypeBuilder<UIUtil>& t)
{
    t.Name("Draxen.Utility.UIUtil");
    // The methods for places are registered in their own source file under the same type.
    DescribePlaces(t);
    // The strings are the names that scripts call, so renaming a C++ method must leave its string
    // alone. DestroyLeftStages is not in the list and stays for C++ callers.
    t.Method("SetEnable", &UIUtil::SetEnable);
    t.Method("SetPosition", &UIUtil::SetPosition);
    t.Method("SetLocalPosition", &UIUtil::SetLocalPosition);
    t.Method("SetAnchors", &UIUtil::SetAnchors);
    t.Method("SetPivot", &UIUtil::SetPivot);
    t.Method("SetSizeDelta", &UIUtil::SetSizeDelta);
    t.Method("SetLocalScale", &UIUtil::SetLocalScale);
    t.Method("SetTransformUp", &UIUtil::SetTransformUp);
    t.Method("SetAnchoredPosition", &UIUtil::SetAnchoredPosition);
    t.Method("SetRotation", &UIUtil::SetRotation);
    t.Method("SetLocalRotation", &UIUtil::SetLocalRotation);
    t.Method("ScaleVisible", &UIUtil::ScaleVisible);
    t.Method("ActiveVisible", &UIUtil::ActiveVisible);
    t.Method("SetParent", &UIUtil::SetParent);
    t.Method("AddChild", &UIUtil::AddChild);
    t.Method("DestroyChildren", &UIUtil::DestroyChildren);
    t.Method("SetImageGrey", &UIUtil::SetImageGrey);
    t.Method("SetRawImageGrey", &UIUtil::SetRawImageGrey);
    t.Method("SetImageGreyscale", &UIUtil::SetImageGreyscale);
    t.Method("SetRawImageGreyscale", &UIUtil::SetRawImageGreyscale);
    t.Method("SetGameObjectGrey", &UIUtil::SetGameObjectGrey);
    t.Method("GetAtlasSprite", &UIUtil::GetAtlasSprite);
    t.Method("GetImageSprite", &UIUtil::GetImageSprite);
    t.Method("GetAtlasSpriteList", &UIUtil::GetAtlasSpriteList);
    t.Method("CheckSpriteInAtlasAfterAtlasLoaded", &UIUtil::CheckSpriteInAtlasAfterAtlasLoaded);
    t.Method("SetAvatarColorImageHue", &UIUtil::SetAvatarColorImageHue);
    t.Method("SetAvatarColorImageHueSaturation", &UIUtil::SetAvatarColorImageHueSaturation);
    t.Method("UnloadAvatarColorImageHueSaturationMaterial", &UIUtil::UnloadAvatarColorImageHueSaturationMaterial);
    t.Method("InitHSVLineUiPicker", &UIUtil::InitHSVLineUiPicker);
    t.Method("SetHSVLineUiPickerValue", &UIUtil::SetHSVLineUiPickerValue);
    t.Method("UnloadHSVLineUiPickerMaterial", &UIUtil::UnloadHSVLineUiPickerMaterial);
    t.Method("InstantiatePlayerSceneDisplayPlayer", &UIUtil::InstantiatePlayerSceneDisplayPlayer);
    t.Method("DestroyPlayerSceneDisplayPlayer", &UIUtil::DestroyPlayerSceneDisplayPlayer);
    t.Method("SetCardGameLineRendererPosition", &UIUtil::SetCardGameLineRendererPosition);
    t.Method("DrawLineWithLineRender", &UIUtil::DrawLineWithLineRender);
    t.Method("SetAdvenntureSkillILineColor", &UIUtil::SetAdvenntureSkillILineColor);
    t.Method("PlayAnimation", &UIUtil::PlayAnimation);
    t.Method("GetBaseCount", &UIUtil::GetBaseCount);
    t.Method("CDSeconds2Str", &UIUtil::CDSeconds2Str);
    t.Method("GetPreferredHeightBySize", &UIUtil::GetPreferredHeightBySize);
    t.Method("UITextPopulateCheck", &UIUtil::UITextPopulateCheck);
    t.Method("LabelCharMissReport", &UIUtil::LabelCharMissReport);
    t.Method("CheckSizeFitter", &UIUtil::CheckSizeFitter);
}

// Nothing refers to this object; it is there for its construction, which happens with the other
// statics.
static const Registered<UIUtil> registered;

}
