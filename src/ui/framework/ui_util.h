#pragma once

#include "core/names.h"
#include "host/ui/controls/scroll_base.h"

#include <vector>

namespace Draxen
{
class DisplayController;
class LuaTable;
namespace GUIs
{
class BaseCount;
}
}

namespace Draxen::Utility
{

/// Small steps on objects of the interface, mostly for the scripts. Each does nothing when its object is null.
class UIUtil
{
public:
    // ---- Places. Canvas positions count from the root canvas's lower left corner.
    /// Where the point shows in the interface camera's world, to be divided by w; zero without either camera.
    static Vector4 WorldToUI(Vector3 point, const Camera* lookAtCamera, const Camera* uiCamera);
    static Vector3 WorldToCanvasPosition(Vector3 point);
    static Vector2 WorldToUIPosition(Vector3 point);  // from the canvas's middle
    static float GetScreenX(float x, float y, float z);
    static Vector2 CanvasPositionToWorldPosition(Vector2 uiPos);
    static Vector3 ScreenPositionToScenePosition(Vector3 uiPos);                                 // z is the distance
    static Vector3 ScreenPointToScenePlanePoint(float screenX, float screenY, float distanceY);  // on the plane at that height
    static Vector3 ClosestPointOnSegment(Vector3 point, Vector3 startPoint, Vector3 endPoint);
    static Vector3 ClosestPointOnSegment(Vector3 pos, Vector3 start, Vector3 end, float maxDis);  // at most that far from `pos`
    static Bounds GetBounds(const RectTransform* rectTransform, const Matrix4& worldToLocalMatrix);
    static Vector2 GetOffset(Vector2 minRect, Vector2 maxRect, Vector2 minArea, Vector2 maxArea);  // into the area
    static void ScrollInToView(Transform* transform, ScrollBase* scrollRect);

    // ---- Transforms and visibility; `obj` is a component or a scene object
    static void SetEnable(Component* ui, bool enable);
    static void SetPosition(Component* c, float x, float y, float z);
    static void SetLocalPosition(Component* c, float x, float y, float z);
    static void SetAnchors(Component* c, float minX, float minY, float maxX, float maxY);
    static void SetPivot(Component* c, float x, float y);
    static void SetSizeDelta(Component* c, float x, float y);
    static void SetLocalScale(Component* c, float x, float y, float z);
    static void SetTransformUp(Component* c, float x, float y, float z);
    static void SetAnchoredPosition(Component* c, float x, float y, float z);
    static void SetRotation(Component* c, float rotation);
    static void SetLocalRotation(Component* c, float x, float y, float z);
    static void ScaleVisible(Object* obj, bool visible);  // hides it without making it inactive
    static void ActiveVisible(Object* obj, bool visible);

    // ---- Children
    static Ref<GameObject> SetParent(Transform* parent, GameObject* go);
    static Ref<GameObject> AddChild(GameObject* parent, GameObject* prefab);
    static void DestroyChildren(Transform* t);  // they leave it at once

    // ---- Grey. The interface's shader takes the red part of the colour for it.
    static void SetImageGrey(Image* image, bool grey);
    static void SetRawImageGrey(RawImage* rawImage, bool grey);
    static void SetImageGreyscale(Image* image, float greyscale);
    static void SetRawImageGreyscale(RawImage* rawImage, float greyscale);
    static void SetGameObjectGrey(Object* obj, bool grey);

    // ---- Sprites, with `uid` as their owner in the `UIManager`
    static Ref<Sprite> GetAtlasSprite(int uid, std::string_view spriteName, std::string_view atlas);
    static Ref<Sprite> GetImageSprite(int uid, std::string_view spriteName, std::string_view bundleName);
    static std::vector<Ref<Sprite>> GetAtlasSpriteList(int uid, std::string_view name,
                                                       std::string_view atlas);  // an emoji's frames
    static bool CheckSpriteInAtlasAfterAtlasLoaded(std::string_view bundleName, std::string_view assetName,
                                                   std::string_view spriteName);

    // ---- Colour pickers
    static void SetAvatarColorImageHue(Image* image, float hue);
    static void SetAvatarColorImageHueSaturation(Image* image, float hue, float saturation);
    static void UnloadAvatarColorImageHueSaturationMaterial();
    static void InitHSVLineUiPicker(Image* image);
    static void SetHSVLineUiPickerValue(Image* image, Vector2 hRange, Vector2 sRange, Vector2 vRange);
    static void UnloadHSVLineUiPickerMaterial();

    // ---- The stage of a character outside the scene
    static Ref<DisplayController> InstantiatePlayerSceneDisplayPlayer();
    static void DestroyPlayerSceneDisplayPlayer(DisplayController* playerCtr);
    static void DestroyLeftStages();  // for a restart, which they would outlast

    // ---- Lines and animations
    static void SetCardGameLineRendererPosition(LineRenderer* renderer, Vector3 start, Vector3 end, int count);  // an arc
    static void DrawLineWithLineRender(Object* bgLine, const LuaTable& pointTable);  // x and y in turn
    static void SetAdvenntureSkillILineColor(Object* lineModel, Color color, int rootCanvasOrder);
    static void PlayAnimation(ClipPlayer* ani, bool isForward);  // one that plays turns round where it is

    // ---- Texts
    static Ref<GUIs::BaseCount> GetBaseCount(GameObject* go);  // added when missing
    static std::string CDSeconds2Str(int leftTime, int type);  // type 1 is in parentheses
    static float GetPreferredHeightBySize(Text* text, int fontSize);
    // Scripts still call these.
    static void UITextPopulateCheck(Text* uText) {}
    static void LabelCharMissReport(Transform* trans, std::string_view fontName, std::string_view text, int index) {}
    static bool CheckSizeFitter(RectTransform* rect) { return false; }

    static void Describe(TypeBuilder<UIUtil>& t);

private:
    static void DescribePlaces(TypeBuilder<UIUtil>& t);

    inline static Ref<Material> hsvpickerfixedhsMaterial, uihsvlinepickerMaterial;
    inline static Ref<GameObject> displayPlayerPrefab;
    inline static std::vector<Ref<DisplayController>> displayStages;
};

}
