#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "ui/framework/ui_asset_cache.h"

#include <unordered_set>

namespace Draxen
{
class DynamicAtlasPacker;
}

namespace Draxen::Manager
{

/// Owns the interface's canvases and the assets of its panels, and makes and destroys their instances.
class UIManager : public DZ::Core::BaseManager
{
public:
    template <class T>
    using Loaded = Callback<void(Ref<T>)>;

    static constexpr char TAG[] = "UIManager";
    static constexpr char SDK_INIT_CLASS[] = "com.kerrow.krhubsdk.plugin.AndroidPlugin";
    std::string CHAT_BLANK_CHAR = "\u00A0";

    std::vector<const Type*> GetDeps() override;
    void CommonUpdate() override;
    void CommonLateUpdate() override;
    void Destroy() override;

    // Both let go of a skill that is being held down.
    void OnPause(bool pause);
    void OnFocus(bool focus);

    // ---- Roots: found or made at the first use, then kept
    Ref<RectTransform> uiRootTran();
    Ref<Canvas> uiRootCanvas();
    Ref<Canvas> uiPortraitRootCanvas();
    Ref<RectTransform> uiRootCanvasRt();
    Rect uiRootCanvasRect();
    Ref<RectTransform> uiRoot3DTran();
    Ref<Canvas> uiRootCanvas3D();
    Ref<RectTransform> uiMask();
    Ref<RectTransform> uiMaskPortrait();
    Ref<Camera> uiCamera();
    Ref<Camera> uiCamera3D();
    float GetCanvas3DCameraPosZ();
    Ref<GameObject> toplogoRoot();
    Ref<GameObject> topLogoCacheRoot() { return toplogoRoot(); }
    Ref<Transform> GetPanelRootTransform(bool is3D, bool isPortrait);

    // Null until `uiRootCanvas` is first read.
    Ref<Transform> uiPool;  // the default parent of items
    Ref<EventSystem> eventSystem;

    // ---- Places. Screen and canvas count from the lower left corner and differ by the ratio of their widths on both axes.
    Vector2 ScreenPointToLocalPoint(const RectTransform& rect, Vector2 screenPoint);
    Vector2 ScenePositionToCanvasPosition(Vector2 pos);  // from the screen
    Vector2 CanvasPositionToScenePosition(Vector2 pos);  // to the screen
    Vector2 CanvasPositionToWorldPosition(Vector2 pos);  // to the interface camera's world
    Vector2 WorldPositionToCanvasPosition(Vector2 pos);
    void WorldPositionToCanvasPositionCenter(Vector2 pos, float& x, float& y);
    Ray ScreenPointToRayWithScale(Vector2 pos);
    Vector3 GetCardGamePointPosition(int pointId, const Transform& planeTransform);  // zero unless it is pressed and hits

    // ---- Assets, cached by path. A missing one is null. An asynchronous load returns the id of its task, or 0 when the
    // callback has run already.
    static std::string AtlasSpritePath(std::string_view atlasName, std::string_view spriteName);
    static std::string ImagePath(std::string_view imageName, std::string_view spriteName);
    Ref<Sprite> GetAtlasSprite(std::string_view atlasName, std::string_view spriteName, std::string_view path = {});
    Ref<Sprite> GetImageSprite(std::string_view imageName, std::string_view spriteName, std::string_view path = {});
    Ref<Texture> LoadTexture(std::string_view imageName, std::string_view spriteName);
    Ref<GameObject> GetUIPrfeabAsset(std::string_view path);
    int64_t GetAtlasSpriteAsync(std::string_view atlasName, std::string_view spriteName, Loaded<Sprite> callback);
    int64_t GetImageSpriteAsync(std::string_view imageName, std::string_view spriteName, Loaded<Sprite> callback);
    int64_t LoadTextureAsync(std::string_view imageName, std::string_view spriteName, Loaded<Texture> callback);
    void CancelUIAsyncTask(int64_t id);
    void OnTextureUnloaded(Texture* texture) {}

    // An asset is unloaded when its last owner lets go. One that never had an owner stays.
    void AddAssetRef(std::string_view path, int uid);
    void RemoveAssetRef(int uid);
    void RemoveAssetRef(std::string_view path, int uid);
    void RemoveAsset(std::string_view path);

    Ref<Material> gammaMaterial();
    void ClearUIAssets();  // on the way back to the login
    void ForceExpandFontTexture(bool force);

    Held<DynamicAtlasPacker> GetPackerByName(std::string_view name);
    void DeletePackerByName(std::string_view name);

    // ---- Views and items
    std::string GetUIPanelAssetBundleName(std::string_view name) const;
    Ref<GameObject> InstantiateUIView(std::string_view name, bool is3D, bool isPortrait);
    int64_t InstantiateUIViewAsync(std::string_view name, Loaded<GameObject> callback, bool is3D, bool isPortrait);
    void DestroyUIView(GameObject* go) { DestroyItem(go); }

    Ref<GameObject> InstantiateItem(GameObject& asset, Transform* parent);  // placed as its template
    Ref<GameObject> InstantiateItem(std::string_view path, Transform* parent, bool active);
    /// The callback gets null when the template is missing, or when the parent was destroyed during the load.
    int64_t InstantiateItemAsync(std::string_view path, Transform* parent, Loaded<GameObject> callback, bool active);
    void InitItemGo(GameObject& go);
    void DestroyItem(GameObject* go);

    Ref<Text> AddTextComponent(GameObject& go);
    void ForceRebuildLayoutImmediate(RectTransform& rectTransform);
    void RaycastAll(const PointerEvent& eventData, std::vector<PointerHit>& results);

    // ---- The screen as a whole
    void HideAllUI();
    void RestoreAllUI();
    void HideTopLogo();
    void RestoreTopLogo();
    void SetCanvasMaskEnable(bool isEnable, bool isPortrait);

    Event<> onActionFullScreenOpen, onActionFullScreenClose;
    bool isFullScreenOpen = false;
    void OpenFullScreen() { isFullScreenOpen = true, onActionFullScreenOpen.Raise(); }
    void CloseFullScreen() { isFullScreenOpen = false, onActionFullScreenClose.Raise(); }

    void StartRecord();  // of what is rebuilt
    void StopRecord();

    // ---- The notch. The first read asks the device, and replaces what was set before it.
    bool IsNotch();
    Vector2 NotchSize();  // pixels
    void SetIsNotch(bool value) { isNotch = value; }
    void SetNotchSize(Vector2 size) { notchSize = size; }
    void SetNotchInfo(bool hasNotch, Vector2 size) { isNotch = hasNotch, notchSize = size; }
    void ResetNotchInfo() { isGetNotch = isGetNotchSize = false; }
    std::string DebugData();

    static void Describe(TypeBuilder<UIManager>& t);

private:
    static void OnEscape();
    static void DescribeAssets(TypeBuilder<UIManager>& t);
    bool IsCanvasEmpty();

    template <class T>
    Loaded<T> UnlessAbandoned(std::string_view path, Loaded<T> callback);
    void OnAtlasSpriteLoaded(const std::string& path, const Loaded<Sprite>& callback, Ref<Sprite> sprite);
    Ref<GameObject> MakeItem(GameObject* asset, Transform* parent, bool active);
    void DropOwner(std::string_view path, int uid);
    void ForgetAssets();

    Ref<RectTransform> uiRoot, uiRoot3D, mask, portraitMask;
    Ref<Canvas> rootCanvas, portraitRootCanvas, rootCanvas3D;
    Ref<GameObject> plates;
    std::vector<Ref<GameObject>> items;  // all that still live, and some that don't

    UIAssetCache<Sprite> path2AtlasSprite{this, "path2AtlasSprite中缓存的sprite和resManager返回的spr不一样"};
    UIAssetCache<Sprite> path2ImageSprite{this, "path2ImageSprite holds another sprite than the one that was loaded"};
    UIAssetCache<Texture> path2ImageTexture{this, "path2ImageTexture holds another texture than the one that was loaded"};
    UIAssetCache<GameObject> path2UIPrefabAsset{this, "path2UIPrefabAsset holds another template than the one that was loaded"};
    NoCaseMap<std::unordered_set<int>> path2UID;
    std::unordered_map<int, std::vector<std::string>> uid2Path;  // in the order of adding
    std::unordered_map<std::string, Held<DynamicAtlasPacker>> packers;
    Ref<Material> gammaMaterial_;
    bool forceExpandFontTexture = false;  // it was done

    Callback<void()> scriptsFullScreenOpen, scriptsFullScreenClose;  // the listeners that scripts have assigned

    bool isGetNotch = false, isNotch = false, isGetNotchSize = false;
    Vector2 notchSize;
};

}
