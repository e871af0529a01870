#pragma once

#include "host/assets/bundle_file.h"
#include "host/object/no_case.h"
#include "host/object/object.h"

namespace host
{

class AssetRequest;
class BundleRequest;

/// One open file of assets. An asset is made when it is first asked for, and then answered again with the same identity, also
/// after the bundle was closed and opened again. References into other bundles find what lives or stands in an open one;
/// nothing is opened for them.
class AssetBundle : public Named
{
public:
    uint32_t customAttributes = 0;  // 1 texture streaming, 2 texture bundle

    // Relative paths lie below the file root. A missing or unreadable file gives none.
    static Ref<AssetBundle> LoadFromFile(std::string_view path);
    static Held<BundleRequest> LoadFromFileAsync(std::string_view path);
    // The name, without regard to case, in the packed file system.
    static Ref<AssetBundle> LoadFromFileDZCompressed(std::string_view bundleName);
    static Held<BundleRequest> LoadFromFileDZCompressedAsync(std::string_view bundleName);
    static void SetAssetBundleRootPath(std::string_view dzRoot, std::string_view fileRoot);
    static void UnloadAllAssetBundles(bool unloadAllObjects);
    static void UnloadAllAssetBundlePaths();  // forgets the roots and all identities, for content of another version

    // Where compiled shaders lie. Nothing here reads them.
    static inline int shaderBlobLoadFlag = 0;
    static inline std::string shaderBlobVFSPath, shaderBlobNativePath;

    /// Any of the asset's names, without regard to case; the type decides between equal ones. None when there is no such asset.
    Ref<Object> LoadAsset(std::string_view assetName, const Type& type);
    std::vector<Ref<Object>> LoadAllAssets(const Type& type);
    Held<AssetRequest> LoadAssetAsync(std::string_view assetName, const Type& type);
    Held<AssetRequest> LoadAllAssetsAsync(const Type& type);

    /// `removeFromPersistentManager` forgets the identities, so that a later load makes new objects.
    void Unload(bool unloadAllLoadedObjects, bool removeFromPersistentManager = true);

    static void Describe(TypeBuilder<AssetBundle>& t);

private:
    friend class AssetReader;
    friend class BundleRequest;
    friend class LivingAssets;
    friend class SceneContent;

    struct Entry {
        explicit Entry(JsonView content);

        JsonView content;
        int64_t number;
        std::string_view type;
        std::string objectName;
        Ref<Object> made;
        bool isRestoring = false;  // assets may have lost one another

        bool Is(const Type& wanted) const;  // known before it is made
    };
    using File = std::shared_ptr<BundleFile>;
    static constexpr std::string_view SceneType = "Scene";  // no asset: `Scenes` loads it

    static std::string LoosePath(std::string_view path);
    static std::string PackedPath(std::string_view bundleName);
    static File ReadLoose(const std::string& path);
    static File ReadPacked(const std::string& path);
    static Ref<AssetBundle> Open(std::string_view bundleName, File file);
    static NoCaseMap<Ref<AssetBundle>>& OpenBundles();
    static Ref<AssetBundle> FindOpen(std::string_view bundleName);

    void TakeEntries();
    Entry* Find(std::string_view assetName, const Type& type);
    Ref<Object> Load(Entry& entry);
    Ref<Object> LoadNumbered(int64_t number);
    void OnEnding() override;

    File file;
    std::vector<Entry> entries;
    std::unordered_multimap<std::string_view, size_t, NoCase, NoCase> byName;
};

}
