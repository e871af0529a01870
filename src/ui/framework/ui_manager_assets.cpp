/*
 * Loads, caches and unloads the sprites, textures and templates of the interface, and makes and
 * destroys instances of the templates. Assets are keyed by path, with a separate cache for each
 * kind. `path2UID` and `uid2Path` record the same ownership from both sides, and when the last
 * owner of a path goes, its asset is unloaded. An owner has to be added before an asynchronous
 * request starts, because only then is the result checked for having been abandoned. Instances are
 * recorded in `items`, and `DestroyItem` clears their listeners before it destroys them.
 */
#include "app/app_facade.h"
#include "app/const/interface.h"
#include "core/game_log.h"
#include "host/assets/builtin_content.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/controls/slider.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"
#include "resources/bundles/load_utils.h"
#include "resources/resources_manager.h"
#include "ui/framework/dynamic_atlas_packer.h"
#include "ui/framework/i_clear.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Manager
{

// ---- loading

/// An asset that arrives when its owners have gone is unloaded after the callback.
template <class T>
UIManager::Loaded<T> UIManager::UnlessAbandoned(std::string_view path, Loaded<T> callback)
{
    // The check is armed only if the path has an owner at the time of the request. Without one,
    // the callback is returned as it came and the loaded asset stays.
    if (!path2UID.contains(path)) return callback;
    // The load may outlast the manager, so the manager is held by a `Ref` that is tested before
    // use. The path is copied because the caller passed only a view.
    return [manager = Ref<UIManager>(this), path = std::string(path), callback = std::move(callback)](Ref<T> asset) {
        // Runs before the check, so a callback that adds an owner keeps the asset. Example: panel
        // 7 is the one owner and closes during the load; its path is no longer in `path2UID`, so
        // the asset is removed right after this call.
        callback(asset);
        if (manager && !manager->path2UID.contains(path)) manager->RemoveAsset(path);
    };
}

std::string UIManager::AtlasSpritePath(std::string_view atlasName, std::string_view spriteName)
{
    return Format("{0}{1}/{2}", GameConst::UI_ATLAS_PATH, atlasName, spriteName);
}

std::string UIManager::ImagePath(std::string_view imageName, std::string_view spriteName)
{
    // The sprite and the texture of a picture share this path, each in its own cache, so
    // `RemoveAsset` has to try both.
    return Format("{0}{1}/{2}{3}", GameConst::UI_IMAGE_SPRITE_PATH1, imageName, spriteName, GameConst::UI_IMAGE_SPRITE_PATH2);
}

static Ref<Sprite> Checked(const Ref<Sprite>& sprite, const char* source, std::string_view atlasName, std::string_view spriteName)
{
    // Only reports the missing texture; the sprite is still returned.
    if (sprite && !sprite->texture) GameLog::Error("sprite.texture == null {0} {1} {2}", source, atlasName, spriteName);
    return sprite;
}

Ref<Sprite> UIManager::GetAtlasSprite(std::string_view atlasName, std::string_view spriteName, std::string_view path)
{
    // The path is just the key of the cache, while the load goes by the two names. A built path
    // contains a slash and so is not empty, which ends the recursion after one step.
    if (path.empty()) return GetAtlasSprite(atlasName, spriteName, AtlasSpritePath(atlasName, spriteName));
    if (const Ref<Sprite> cached = path2AtlasSprite.Find(path)) return Checked(cached, "path2AtlasSprite", atlasName, spriteName);
    const Ref<Sprite> sprite = AppFacade::resManager->LoadAtlasSprite(atlasName, spriteName);
    path2AtlasSprite.Keep(path, sprite);
    return Checked(sprite, "LoadAtlasSprite", atlasName, spriteName);
}

int64_t UIManager::GetAtlasSpriteAsync(std::string_view atlasName, std::string_view spriteName, Loaded<Sprite> callback)
{
    const std::string path = AtlasSpritePath(atlasName, spriteName);
    // Stays 0 when the sprite is cached. The callback then runs before this method returns, so it
    // can't rely on the caller having the id.
    int64_t taskId = 0;
    if (const Ref<Sprite> cached = path2AtlasSprite.Find(path)) {
        callback(Checked(cached, "path2AtlasSprite", atlasName, spriteName));
    } else {
        AppFacade::resManager->LoadAtlasSpriteAsync(
            atlasName, spriteName, taskId,
            Call(this, &UIManager::OnAtlasSpriteLoaded, path, UnlessAbandoned(path, std::move(callback))));
    }
    return taskId;
}

void UIManager::OnAtlasSpriteLoaded(const std::string& path, const Loaded<Sprite>& callback, Ref<Sprite> sprite)
{
    // Each load has added a reference to the sprite, and the cache will release only one.
    if (!path2AtlasSprite.Keep(path, sprite) && path2AtlasSprite.Find(path) == sprite) {
        // Example: two requests for one path start before either ends. Both loads add a reference,
        // the first sprite is kept, and the second load gives its reference back here, which
        // leaves the one that the cache releases. The release works on a copy, as `sprite` is
        // still needed for the callback.
        Ref<Sprite> surplus = sprite;
        AppFacade::resManager->UnloadAsset(surplus, LoadSessionKey::InvalidKey);
    }
    callback(sprite);
}

Ref<Sprite> UIManager::GetImageSprite(std::string_view imageName, std::string_view spriteName, std::string_view path)
{
    return path.empty() ? path2ImageSprite.Load(ImagePath(imageName, spriteName)) : path2ImageSprite.Load(path);
}

int64_t UIManager::GetImageSpriteAsync(std::string_view imageName, std::string_view spriteName, Loaded<Sprite> callback)
{
    const std::string path = ImagePath(imageName, spriteName);
    return path2ImageSprite.LoadAsync(path, UnlessAbandoned(path, std::move(callback)));
}

Ref<Texture> UIManager::LoadTexture(std::string_view imageName, std::string_view spriteName)
{
    return path2ImageTexture.Load(ImagePath(imageName, spriteName));
}

int64_t UIManager::LoadTextureAsync(std::string_view imageName, std::string_view spriteName, Loaded<Texture> callback)
{
    const std::string path = ImagePath(imageName, spriteName);
    return path2ImageTexture.LoadAsync(path, UnlessAbandoned(path, std::move(callback)));
}

Ref<GameObject> UIManager::GetUIPrfeabAsset(std::string_view path)
{
    return path2UIPrefabAsset.Load(path);
}

void UIManager::CancelUIAsyncTask(int64_t id)
{
    AppFacade::resManager->CancelAssetAsyncTask(id);
}

Ref<Material> UIManager::gammaMaterial()
{
    // Loaded at the first read and tried again at the next one if that gave null. The session key
    // is the same one that `ClearUIAssets` unloads with.
    if (!gammaMaterial_)
        gammaMaterial_ = AppFacade::resManager->LoadAsset<Material>("Shader/Materials/UIGammaMaterial.mat", LoadSessionKey::UI);
    return gammaMaterial_;
}

void UIManager::ClearUIAssets()
{
    if (gammaMaterial_) AppFacade::resManager->UnloadAsset(gammaMaterial_, false, LoadSessionKey::UI);
}

static Ref<Font> LoadDefaultFont()
{
    return AppFacade::resManager->LoadAsset<Font>(GameConst::DEFAULT_FONT_PATH, LoadSessionKey::InvalidKey);
}

void UIManager::ForceExpandFontTexture(bool force)
{
    // Once a call has got past this line, later ones do so only with `force`, until `ForgetAssets`
    // resets the flag.
    if (forceExpandFontTexture && !force) return;
    if (AppFacade::resManager) {
        const Ref<Font> font = LoadDefaultFont();
        font->Request(ToUtf16(BuiltinContent::Load<TextAsset>("needChar")->bytes()), font->ownSize());
    } else {
        GameLog::Error("resManager is null!");
    }
    forceExpandFontTexture = true;
}

Held<DynamicAtlasPacker> UIManager::GetPackerByName(std::string_view name)
{
    // Makes an empty entry for a new name, which the next line fills; the reference writes the
    // packer straight into the map.
    Held<DynamicAtlasPacker>& packer = packers[std::string(name)];
    if (!packer) packer = Make<DynamicAtlasPacker>(name);
    return packer;
}

void UIManager::DeletePackerByName(std::string_view name)
{
    // The entry leaves the map before the packer is disposed, so a later `GetPackerByName` makes a
    // new one.
    const auto entry = packers.extract(std::string(name));
    if (entry && entry.mapped()) entry.mapped()->Dispose();
}

void UIManager::ForgetAssets()
{
    // The map is emptied before the first `Dispose`, so the loop runs over a private copy that a
    // change to `packers` can't disturb.
    for (const auto& [name, packer] : std::exchange(packers, {})) {
        if (packer) packer->Dispose();
    }
    path2AtlasSprite.Forget();
    path2ImageSprite.Forget();
    path2ImageTexture.Forget();
    path2UIPrefabAsset.Forget();
    // Both sides of the ownership go together, without a `RemoveAsset` for the paths in them.
    path2UID.clear();
    uid2Path.clear();
    gammaMaterial_ = nullptr;
    forceExpandFontTexture = false;
}

// ---- owners

void UIManager::AddAssetRef(std::string_view path, int uid)
{
    if (path.empty()) return;
    auto owners = path2UID.find(path);
    if (owners == path2UID.end()) owners = path2UID.try_emplace(std::string(path)).first;
    // An owner counts once per path, however often it is added, so a single removal ends its
    // claim. `path2UID` ignores case: if 7 adds "A/b" and then "a/B", the second insert finds 7
    // already there and `uid2Path` keeps one entry.
    if (owners->second.insert(uid).second) uid2Path[uid].emplace_back(path);
}

void UIManager::RemoveAssetRef(int uid)
{
    // Taking the whole list out first keeps the paths alive and unchanged while `DropOwner` works
    // through them. An unknown owner has no list, and nothing happens.
    const auto owner = uid2Path.extract(uid);
    if (!owner) return;
    for (const std::string& path : owner.mapped()) {
        if (!path2UID.contains(path)) GameLog::Error(" UI资源{0}引用计数维护错误！对应面板ID{1}", path, uid);
        DropOwner(path, uid);
    }
}

void UIManager::RemoveAssetRef(std::string_view path, int uid)
{
    if (const auto owner = uid2Path.find(uid); owner != uid2Path.end()) {
        // Compares without case, as the keys of `path2UID` do; otherwise a path removed in another
        // spelling would stay in the list after its owner was dropped.
        std::erase_if(owner->second, [path](const std::string& used) { return NoCase::Equal(used, path); });
        if (owner->second.empty()) uid2Path.erase(owner);
    }
    DropOwner(path, uid);
}

// Erases a set as soon as it is empty, so finding a path in `path2UID` means that it has an owner,
// which `UnlessAbandoned` relies on. `path` must not be a view of the map's own key, because it is
// used again after that key is erased.
void UIManager::DropOwner(std::string_view path, int uid)
{
    const auto owners = path2UID.find(path);
    if (owners == path2UID.end()) return;
    owners->second.erase(uid);
    if (!owners->second.empty()) return;
    path2UID.erase(owners);
    RemoveAsset(path);
}

void UIManager::RemoveAsset(std::string_view path)
{
    // The caches are tried in turn, and the first two end the search on success. Owners aren't
    // consulted here, so a direct call unloads an asset that is still owned.
    if (path2UIPrefabAsset.Unload(path, true, Id())) return;
    if (path2AtlasSprite.Unload(path, true, LoadSessionKey::InvalidKey)) return;
    path2ImageSprite.Unload(path, true, Id());  // a picture may have been shown as a sprite and as a texture
    path2ImageTexture.Unload(path, true, Id());
}

// ---- views and items

std::string UIManager::GetUIPanelAssetBundleName(std::string_view name) const
{
    return Load::LoadUtils::GetPanelBundleName(name);
}

Ref<GameObject> UIManager::InstantiateUIView(std::string_view name, bool is3D, bool isPortrait)
{
    const Ref<GameObject> asset = GetUIPrfeabAsset(GetUIPanelAssetBundleName(name));
    // Keeps the position and scale of the template, whereas the asynchronous version goes through
    // `MakeItem`, which resets both.
    return asset ? InstantiateItem(*asset, GetPanelRootTransform(is3D, isPortrait).Get()) : nullptr;
}

int64_t UIManager::InstantiateUIViewAsync(std::string_view name, Loaded<GameObject> callback, bool is3D, bool isPortrait)
{
    // Found before the load starts; if it is destroyed meanwhile, the callback gets null.
    const Ref<Transform> root = GetPanelRootTransform(is3D, isPortrait);
    return InstantiateItemAsync(GetUIPanelAssetBundleName(name), root.Get(), std::move(callback), true);
}

Ref<GameObject> UIManager::InstantiateItem(GameObject& asset, Transform* parent)
{
    const Ref<GameObject> instance = ResourcesManager::ResInstantiate<GameObject>(&asset, parent, false);
    instance->name = asset.name;
    // Dead references are swept out only when the vector is full, which spares a search at each
    // call. Example: with 8 of 8 places taken and 5 items dead, 3 remain and the new one fits
    // without growing.
    if (items.size() == items.capacity()) std::erase_if(items, [](const Ref<GameObject>& item) { return !item; });
    items.push_back(instance);
    return instance;
}

Ref<GameObject> UIManager::InstantiateItem(std::string_view path, Transform* parent, bool active)
{
    // With neither a parent nor a `uiPool`, the item is made without a parent.
    return MakeItem(GetUIPrfeabAsset(path).Get(), parent ? parent : uiPool.Get(), active);
}

int64_t UIManager::InstantiateItemAsync(std::string_view path, Transform* parent, Loaded<GameObject> callback, bool active)
{
    const Ref<Transform> below = parent ? parent : uiPool;
    // Tells two kinds of null apart when the load ends. If there was no parent from the start, the
    // item is made without one; if there was one and `below` is now null, it was destroyed and no
    // item is made.
    const bool hasParent = static_cast<bool>(below);
    const Loaded<GameObject> onLoaded = [this, below, hasParent, callback, active](Ref<GameObject> asset) {
        callback(hasParent && !below ? nullptr : MakeItem(asset.Get(), below.Get(), active));
    };
    return path2UIPrefabAsset.LoadAsync(path, UnlessAbandoned(path, onLoaded));
}

Ref<GameObject> UIManager::MakeItem(GameObject* asset, Transform* parent, bool active)
{
    if (!asset) return nullptr;
    const Ref<GameObject> item = InstantiateItem(*asset, parent);
    InitItemGo(*item);
    // Comes last, so the item already has its place when its active state is set.
    item->SetActive(active);
    return item;
}

void UIManager::InitItemGo(GameObject& go)
{
    // An object without a `RectTransform` has no anchored position, so its local position is reset
    // instead. The rotation stays as it was.
    if (RectTransform* rect = go.rectTransform())
        rect->SetAnchoredPosition(Vector2::Zero);
    else
        go.transform().SetLocalPosition(Vector3::Zero);
    go.transform().SetLocalScale(Vector3::One);
}

template <class T, class F>
static void ForEachBelow(const GameObject& go, F&& step)
{
    std::vector<Ref<T>> found;
    go.Collect(found, true);
    // Collected in full before the first step, and each reference is tested again, because a step
    // may destroy a component further down the list.
    for (const Ref<T>& component : found) {
        if (component) step(*component);
    }
}

void UIManager::DestroyItem(GameObject* go)
{
    // Without `uiPool` nothing is cleared or destroyed.
    if (!uiPool || !go) return;
    // Widgets clear themselves while their listeners are still attached. The listeners go next, so
    // a value that changes after that calls nobody. The reference in `items` is left for the sweep
    // in `InstantiateItem`.
    ForEachBelow<IClear>(*go, [](IClear& widget) { widget.OnClear(); });
    ForEachBelow<ScrollView>(*go, [](ScrollView& view) { view.onValueChanged.Clear(); });
    ForEachBelow<Slider>(*go, [](Slider& slider) { slider.onValueChanged.Clear(); });
    DestroyLater(go);
}

Ref<Text> UIManager::AddTextComponent(GameObject& go)
{
    const Ref<Text> text = go.AddComponent<Text>();
    text->SetFont(LoadDefaultFont().Get());
    text->SetAlignment(TextAnchor::MiddleLeft);
    text->SetHorizontalOverflow(HorizontalWrap::Overflow);
    return text;
}

void UIManager::ForceRebuildLayoutImmediate(RectTransform& rectTransform)
{
    CanvasUpdates::RebuildNow(rectTransform);
}

void UIManager::DescribeAssets(TypeBuilder<UIManager>& t)
{
    t.Method("GetAtlasSprite", &UIManager::GetAtlasSprite, {Value::Of("")});
    t.Method("GetImageSprite", &UIManager::GetImageSprite, {Value::Of("")});
    // Where two methods share a name, `Overload` states the signature, since the bare member
    // pointer would be ambiguous.
    t.Method("RemoveAssetRef", Overload<void(int)>(&UIManager::RemoveAssetRef));
    t.Method("RemoveAssetRef", Overload<void(std::string_view, int)>(&UIManager::RemoveAssetRef));
    t.Method("InstantiateItem", Overload<Ref<GameObject>(GameObject&, Transform*)>(&UIManager::InstantiateItem));
    t.Method("InstantiateItem", Overload<Ref<GameObject>(std::string_view, Transform*, bool)>(&UIManager::InstantiateItem));
    t.Property("gammaMaterial", &UIManager::gammaMaterial, nullptr);
    t.Method("LoadTexture", &UIManager::LoadTexture);
    t.Method("GetUIPrfeabAsset", &UIManager::GetUIPrfeabAsset);
    t.Method("GetAtlasSpriteAsync", &UIManager::GetAtlasSpriteAsync);
    t.Method("GetImageSpriteAsync", &UIManager::GetImageSpriteAsync);
    t.Method("LoadTextureAsync", &UIManager::LoadTextureAsync);
    t.Method("CancelUIAsyncTask", &UIManager::CancelUIAsyncTask);
    t.Method("OnTextureUnloaded", &UIManager::OnTextureUnloaded);
    t.Method("AddAssetRef", &UIManager::AddAssetRef);
    t.Method("RemoveAsset", &UIManager::RemoveAsset);
    t.Method("ClearUIAssets", &UIManager::ClearUIAssets);
    t.Method("ForceExpandFontTexture", &UIManager::ForceExpandFontTexture);
    t.Method("GetPackerByName", &UIManager::GetPackerByName);
    t.Method("DeletePackerByName", &UIManager::DeletePackerByName);
    t.Method("GetUIPanelAssetBundleName", &UIManager::GetUIPanelAssetBundleName);
    t.Method("InstantiateUIView", &UIManager::InstantiateUIView);
    t.Method("InstantiateUIViewAsync", &UIManager::InstantiateUIViewAsync);
    t.Method("DestroyUIView", &UIManager::DestroyUIView);
    t.Method("InstantiateItemAsync", &UIManager::InstantiateItemAsync);
    t.Method("InitItemGo", &UIManager::InitItemGo);
    t.Method("DestroyItem", &UIManager::DestroyItem);
    t.Method("AddTextComponent", &UIManager::AddTextComponent);
    t.Method("ForceRebuildLayoutImmediate", &UIManager::ForceRebuildLayoutImmediate);
}

}
