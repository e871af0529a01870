/*
 * Opens asset bundles from loose or packed files and makes their assets when they are asked for.
 * Both ways of loading read bytes, parse them and meet in Open, which lists the bundle by name and
 * indexes its entries; Load then makes an entry's object through AssetReader. Objects are also
 * noted in LivingAssets under bundle name and number, so they can outlive their bundle and be
 * found again when it is reopened. Failures while reading are logged and come back as null.
 */
#include "host/assets/asset_bundle.h"

#include "host/assets/asset_reader.h"
#include "host/assets/living_assets.h"
#include "host/assets/packed_files.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"

#include <filesystem>

namespace host
{

namespace
{

struct Roots {
    std::string packed = "bundles/", loose;
} roots;

std::shared_ptr<BundleFile> Parse(std::optional<std::string> bytes, const std::string& path)
{
    // No bytes give null without a log entry here; telling about that is up to the caller.
    if (!bytes) return nullptr;
    try {
        return BundleFile::Parse(std::move(*bytes), {std::filesystem::path(path).parent_path()});
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "Failed to read data for the AssetBundle '" + path + "': " + error.what());
        return nullptr;
    }
}

}

void AssetBundle::SetAssetBundleRootPath(std::string_view dzRoot, std::string_view fileRoot)
{
    // The roots are put before the names as plain text, so each has to bring its own closing
    // slash.
    roots = {std::string(dzRoot), std::string(fileRoot)};
}

std::string AssetBundle::LoosePath(std::string_view path)
{
    return path.starts_with('/') ? std::string(path) : roots.loose + std::string(path);
}

std::string AssetBundle::PackedPath(std::string_view bundleName)
{
    // Names are lowered for the lookup, so packed files have to be stored in lower case.
    return roots.packed + NoCase::Lower(bundleName);
}

AssetBundle::File AssetBundle::ReadLoose(const std::string& path)
{
    try {
        // Parse catches what goes wrong with the content, so the handler below is for reading the
        // file.
        return Parse(ReadWholeFile(path), path);
    } catch (const std::system_error& error) {
        Log::Write(LogType::Error, "Unable to open the AssetBundle '" + path + "': " + error.what());
        return nullptr;
    }
}

AssetBundle::File AssetBundle::ReadPacked(const std::string& path)
{
    File file = Parse(KwolFileUtil::ReadAllBytes(path), path);
    if (!file) KwolFileUtil::ReportUnusable(path);
    return file;
}

Ref<AssetBundle> AssetBundle::LoadFromFile(std::string_view path)
{
    return Open(path, ReadLoose(LoosePath(path)));
}

Ref<AssetBundle> AssetBundle::LoadFromFileDZCompressed(std::string_view bundleName)
{
    return Open(bundleName, ReadPacked(PackedPath(bundleName)));
}

NoCaseMap<Ref<AssetBundle>>& AssetBundle::OpenBundles()
{
    static auto& open = *new NoCaseMap<Ref<AssetBundle>>;
    return open;
}

Ref<AssetBundle> AssetBundle::FindOpen(std::string_view bundleName)
{
    const auto found = OpenBundles().find(bundleName);
    return found == OpenBundles().end() ? nullptr : found->second;
}

Ref<AssetBundle> AssetBundle::Open(std::string_view bundleName, File file)
{
    if (!file) return nullptr;
    // The name in the file's description wins over the one that was asked for, so a bundle may be
    // listed under another name than its path.
    const std::string name = std::string(file->description.root().Text("name", bundleName));
    if (FindOpen(name)) {
        Log::Write(LogType::Error, "The AssetBundle '" + name +
                                       "' can't be loaded because another AssetBundle with the same files is already loaded.");
        return nullptr;
    }
    const Ref<AssetBundle> bundle = New<AssetBundle>();
    bundle->name = name;
    // Copied before the file is moved away on the next line.
    bundle->customAttributes = file->attributes;
    bundle->file = std::move(file);
    try {
        // Needs the file in its place. The bundle is listed only after this has worked, so a
        // broken one never blocks its name.
        bundle->TakeEntries();
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "Failed to read the assets of the AssetBundle '" + name + "': " + error.what());
        DestroyNow(bundle.Get(), true);
        return nullptr;
    }
    OpenBundles()[name] = bundle;
    return bundle;
}

AssetBundle::Entry::Entry(JsonView content)
    : content(content), number(content.Long("id")), type(content.Text("type")), objectName(content.Text("name"))
{}

void AssetBundle::TakeEntries()
{
    const JsonView assets = file->description.root().Find("assets");
    entries.reserve(assets.size());
    for (const JsonView asset : assets) {
        Entry& entry = entries.emplace_back(asset);
        for (const JsonView name : asset.Find("names")) {
            // Without a name of its own the asset takes that of its first path, without folder and
            // extension: "props/Barrel.prefab" gives "Barrel".
            if (entry.objectName.empty()) entry.objectName = std::filesystem::path(name.AsText()).stem().string();
            // An index rather than a pointer; an asset with several names gets several places here
            // that lead to the same entry.
            byName.emplace(name.AsText(), entries.size() - 1);
        }
    }
}

bool AssetBundle::Entry::Is(const Type& wanted) const
{
    // Scenes fit no class, so LoadAsset and LoadAllAssets pass over them; LoadNumbered doesn't ask
    // for the class.
    if (type == SceneType) return false;
    // "Template" stands for a GameObject in the file and isn't looked up as a class. A class that
    // isn't known fits nothing.
    const Type* its = type == "Template" ? &TypeOf<GameObject>() : Type::Find(type);
    return its && its->Is(wanted);
}

/// The first of that name whose class fits.
AssetBundle::Entry* AssetBundle::Find(std::string_view assetName, const Type& type)
{
    const auto [first, last] = byName.equal_range(assetName);
    Entry* found = nullptr;
    for (auto it = first; it != last; ++it) {
        Entry& entry = entries[it->second];
        // All entries lie in one vector, so the lower address is the earlier asset in the file,
        // whatever order the map has for equal names.
        if ((!found || &entry < found) && entry.Is(type)) found = &entry;
    }
    return found;
}

Ref<Object> AssetBundle::Load(Entry& entry)
{
    // Made is empty at first and also once the object has been destroyed. An object left from an
    // earlier opening of the bundle is taken up again, so those who refer to it and new callers
    // share one.
    if (!entry.made) entry.made = LivingAssets::Numbered(name, entry.number);
    if (entry.made) {
        AssetReader(*this).Restore(entry);
        return entry.made;
    }
    try {
        AssetReader(*this).Read(entry);
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "Failed to read the asset '" + entry.objectName + "' of '" + name + "': " + error.what());
        // Read sets made itself, possibly before it fails, so the half-made object is destroyed.
        // Clearing made lets the next Load try again.
        DestroyNow(entry.made.Get(), true);
        return entry.made = nullptr;
    }
    // Only after a complete read, so that no broken object can be found by its number.
    LivingAssets::Add(name, entry.number, entry.content.Find("names"), *entry.made);
    return entry.made;
}

Ref<Object> AssetBundle::LoadNumbered(int64_t number)
{
    for (Entry& entry : entries) {
        if (entry.number == number) return Load(entry);
    }
    return nullptr;
}

Ref<Object> AssetBundle::LoadAsset(std::string_view assetName, const Type& type)
{
    Entry* entry = Find(assetName, type);
    return entry ? Load(*entry) : nullptr;
}

std::vector<Ref<Object>> AssetBundle::LoadAllAssets(const Type& type)
{
    std::vector<Ref<Object>> assets;
    for (Entry& entry : entries) {
        if (!entry.Is(type)) continue;
        // Assets that fail to load are left out, so there may be fewer than entries that fit.
        if (const Ref<Object> asset = Load(entry)) assets.push_back(asset);
    }
    return assets;
}

void AssetBundle::Unload(bool unloadAllLoadedObjects, bool removeFromPersistentManager)
{
    if (unloadAllLoadedObjects) {
        for (const Entry& entry : entries) {
            // Also finds objects that an earlier opening made and this one never loaded. It needs
            // the numbers in LivingAssets, so Forget has to come after the loop.
            const Ref<Object> asset = entry.made ? entry.made : LivingAssets::Numbered(name, entry.number);
            DestroyNow(asset.Get(), true);
        }
    }
    if (removeFromPersistentManager) LivingAssets::Forget(name);
    // Has to stay last, since the bundle's fields mustn't be touched afterwards.
    DestroyNow(this, true);
}

void AssetBundle::UnloadAllAssetBundles(bool unloadAllObjects)
{
    // A copy, because each bundle that ends takes itself out of the map, which would upset the
    // loop.
    const auto open = OpenBundles();
    for (const auto& [name, bundle] : open) {
        if (bundle) bundle->Unload(unloadAllObjects);
    }
    if (unloadAllObjects) LivingAssets::DestroyAll();  // those of bundles that were closed earlier, such as a scene's
}

void AssetBundle::UnloadAllAssetBundlePaths()
{
    // Back to the defaults: "bundles/" for packed files and nothing before loose ones.
    roots = {};
    LivingAssets::ForgetAll();
}

void AssetBundle::OnEnding()
{
    const auto open = OpenBundles().find(name);
    // Takes out only its own listing; a bundle that failed in Open was never listed, and its name
    // may belong to another.
    if (open != OpenBundles().end() && open->second.Get() == this) OpenBundles().erase(open);
}

void AssetBundle::Describe(TypeBuilder<AssetBundle>& t)
{
    t.Name("Host.AssetBundle").Base<Named>();
}

static const Registered<AssetBundle> registered;

}
