/*
 * Turns folders of sources into bundle files, in two passes over one map of sources. The first
 * pass gathers each source into a `Bundle` and enters its assets in an `AssetCatalog`; the second
 * gathers it anew, checks it against the full catalog and writes it. No check may run before the
 * first pass has ended, because a reference can point to a bundle that comes later in the map.
 * `Finish` also collects shader names and dependencies, so the shader map and the manifests come
 * last. `WorkOn` surrounds the work on a source and puts its path into errors that don't name it
 * yet.
 */
#include "resources/pack/bundle_builder.h"

#include "app/const/assets.h"
#include "character/animation/data/controller_file.h"
#include "core/text.h"
#include "host/animation/animated_property.h"
#include "host/animation/animation_clip.h"
#include "host/assets/builtin_content.h"
#include "host/assets/bundle_file.h"
#include "host/device/whole_file.h"
#include "host/navigation/nav_data.h"
#include "host/object/no_case.h"
#include "host/object/object.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/textures/image_codec.h"
#include "render/environment/grass/grass_planting.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/pack/asset_checker.h"
#include "resources/pack/controller_baker.h"
#include "resources/pack/crowd_source.h"
#include "resources/pack/mesh_pack_source.h"
#include "resources/pack/shader_list.h"
#include "resources/pack/shape_source.h"
#include "resources/pack_const.h"

#include <filesystem>
#include <list>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

namespace
{

constexpr char ListName[] = "bundle.json";
// The endings of sources that are baked. Afterwards they end in ".bytes".
constexpr char ControllerEnding[] = ".animator", PlantingEnding[] = ".planting";
constexpr char CrowdEnding[] = ".crowd", MeshPackEnding[] = ".mesh2d";
constexpr char ShapeEnding[] = ".shape";
constexpr SourceText::Key ListKeys[] = {{"attributes", Json::Kind::Int}, {"assets", Json::Kind::List}};

// What one bundle is made of. A file that several source folders have is read from the first of
// them, through `place()`; a folder hands all its places to `AddFolder`.
struct Source {
    std::string path;                 // from the source folders on, in lower case
    std::vector<std::string> places;  // the file or folder itself, in each of them; none for a shader of the application's

    std::string place() const { return places.empty() ? "" : places[0]; }
};
/// The sources by the names of the bundles that they become.
using Sources = std::map<std::string, Source>;

// How a file becomes an asset. A `Description` is JSON that gets checked, `Picture` and `Bytes` go
// into a blob unchanged, and `Baked` is JSON of which only the baked result goes into a blob. An
// empty `type` leaves it to the description to name one.
struct FileKind {
    std::string_view ending, type;
    enum Content : uint8_t { Description, Picture, Bytes, Baked } content;
};
// The first ending that fits wins. The empty one in the last row fits every path, so new endings
// have to go above it.
constexpr FileKind Kinds[] = {{PackConst::ASSET_EXT, "", FileKind::Description},
                              {PackConst::PREFAB_EXT, "Template", FileKind::Description},
                              {PackConst::SCENE_EXT, "Scene", FileKind::Description},
                              {PackConst::MAT_EXT, "Host.Material", FileKind::Description},
                              {PackConst::SHADER_EXT, "Host.Shader", FileKind::Description},
                              {".compute", "Host.ComputeShader", FileKind::Description},
                              {PackConst::CONTROLLER_EXT, "Host.AnimatorController", FileKind::Description},
                              {".anim", "Host.AnimationClip", FileKind::Description},
                              {PackConst::FBX_EXT, "Host.AnimationClip", FileKind::Description},
                              {".mask", "Host.AvatarMask", FileKind::Description},
                              {".animationsetdat", "Host.AnimationSetBindings", FileKind::Description},
                              {GameConst::DYNAMIC_BONE_MAT_EXT, "Host.DynamicBoneProperty", FileKind::Description},
                              {ControllerEnding, "Host.TextAsset", FileKind::Baked},
                              {PlantingEnding, "Host.TextAsset", FileKind::Baked},
                              {CrowdEnding, "Host.TextAsset", FileKind::Baked},
                              {MeshPackEnding, "Host.TextAsset", FileKind::Baked},
                              {ShapeEnding, "Host.Mesh", FileKind::Description},
                              {".playable", "Host.TimelineAsset", FileKind::Description},
                              {PackConst::PNG_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::JPG_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::TGA_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::EXR_EXT, "Host.Cubemap", FileKind::Picture},
                              {PackConst::TTF_EXT, "Host.Font", FileKind::Bytes},
                              {PackConst::OTF_EXT, "Host.Font", FileKind::Bytes},
                              {"", "Host.TextAsset", FileKind::Bytes}};

// Endings are compared exactly, so callers pass the path in lower case. The last row of `Kinds`
// makes sure that something is found, which is why the result is dereferenced without a test.
const FileKind& KindOf(std::string_view path)
{
    return *std::ranges::find_if(Kinds, [&](const FileKind& each) { return path.ends_with(each.ending); });
}

/// The name under which the client asks for what a source becomes.
std::string PackedName(const std::string& path)
{
    // Baked sources lose their own ending, so "map/hill.planting" and "map/hill.crowd" would both
    // become "map/hill.bytes"; `FindSources` refuses such a pair.
    const bool isBaked = KindOf(path).content == FileKind::Baked;
    return isBaked ? fs::path(path).replace_extension(".bytes").string() : ShaderList::BundleOfSource(path);
}

// `path` is relative to the source folders. If one of them has the list, the folder counts as a
// bundle in all of them, so the others can add to it without a list of their own.
bool IsBundle(const SourceFolders& sources, const fs::path& path)
{
    return std::ranges::any_of(sources.folders, [&](const fs::path& root) { return fs::exists(root / path / ListName); });
}

// Walks down from `folder` and enters what it finds under `root`. Ordinary folders are only passed
// through, while a bundle's folder is entered as one source and not searched further.
void FindSources(const SourceFolders& sources, const fs::path& root, const fs::path& folder, Sources& found)
{
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        const fs::path& place = entry.path();
        // Leaves out entries like ".git", with everything below them.
        if (place.filename().string().starts_with('.')) continue;
        const fs::path path = place.lexically_relative(root);
        if (entry.is_directory() && !IsBundle(sources, path)) {
            FindSources(sources, root, place, found);
            continue;
        }
        // The lower case is for names only; `places` keeps the spelling on disk, which is needed
        // to open the file.
        const std::string own = NoCase::Lower(path.generic_string());
        const auto [same, isNew] = found.emplace(PackedName(own), Source{own, {place.string()}});
        // `found` holds just one source folder, so this refuses clashes within it, such as two
        // names that differ only in case. The same name in another source folder is no clash;
        // `Build` merges those.
        if (!isNew) throw SourceError(place.string() + ": becomes the same bundle as " + same->second.place());
    }
}

/// One bundle on its way from its sources to its bytes.
class Bundle
{
public:
    std::set<std::string> dependencies;  // complete once it is finished

    // `name` is the packed name. The assets have to be added before `AddTo` or `Finish` is called,
    // and `Finish` can run only once, since it moves them out.
    explicit Bundle(std::string_view name) : name(name) {}

    // With "assets" in the list, the list alone decides what the bundle holds, and the files
    // beside it matter only where an "@name" calls for them. Without, each file becomes an asset.
    void AddFolder(const std::string& path, const SourceFolders& folder)
    {
        const auto files = folder.Files();
        SourceText& list = texts.emplace_back(files.at(ListName).string());
        list.CheckKeys(list.json, ListKeys);
        attributes = static_cast<uint32_t>(list.json.Int("attributes"));
        if (list.json.Find("assets")) return AddListed(list, folder);
        // This list brought nothing but settings. It has to go, because each text that stays is
        // taken for a described asset by `AddTo` and `Finish`. The reference `list` is dead from
        // here on.
        texts.pop_back();
        for (const auto& [its, file] : files) {
            // Compares the file's name without its folder, so a "bundle.json" further down is left
            // out too.
            if (file.filename() != ListName) AddFile(file, path + '/' + NoCase::Lower(its));
        }
    }

    /// `path` is the asset's own, in lower case.
    void AddFile(const fs::path& file, const std::string& path)
    {
        const FileKind& kind = KindOf(path);
        Json asset = kind.content == FileKind::Description ? Described(file.string(), kind) : Plain(file.string(), kind);
        // Taken from the path on disk, so a name that comes from the file keeps its upper case.
        const std::string stem = file.stem().string();
        if (!asset.Find("name")) asset.Set("name", stem);
        // Assets of this bundle have a single name, even if their description brings "names":
        // "shapes/cube.shape" is found as "shapes/cube".
        if (name == BuiltinContent::BundleName) {
            asset.Set("names", Json::List({fs::path(path).replace_extension().string()}));
        } else if (!asset.Find("names")) {
            // The first name comes from the path of the file, which in a folder's bundle is not
            // the name of the bundle. For "map/Hill.png" the others are the root with
            // "map/hill.png", then "Hill.png", "Hill" and the asset's name, here "Hill" again.
            asset.Set("names", Json::List({ShaderList::CommonName(PackedName(path)), PackConst::RES_ROOT + path,
                                           file.filename().string(), stem, asset["name"]}));
        }
        assets.push_back(std::move(asset));
    }

    // There is no source text behind such a shader, so nothing is added to `texts` and `Finish`
    // has nothing to check for it.
    void AddShader(Shader& shader)
    {
        Json asset = JsonFields::Write(shader);
        asset.Set("type", "Host.Shader").Set("name", shader.name);
        asset.Set("names", Json::List({ShaderList::CommonName(name), shader.name}));
        assets.push_back(std::move(asset));
    }

    /// Refuses unknown classes by now: later on, whoever refers to such an asset would get the blame.
    void AddTo(AssetCatalog& catalog) const
    {
        // Assets from plain files aren't looked at here, as their types come from `Kinds`. "Scene"
        // is let through by name, because it needs no class.
        for (const SourceText& text : texts) {
            for (const Json& asset : AssetsOf(text)) {
                if (asset.Text("type") != "Scene" && !AssetCatalog::ClassOf(asset))
                    text.Refuse(asset, "there is no class of assets named \"" + asset.Text("type") + "\"");
            }
        }
        catalog.Add(name, assets);
    }

    // The order counts. The checks see the assets as described, before the packing below empties
    // some of their members, and they find the highest number in use, from which the missing ids
    // go on: after a 7, the first asset without an id gets 8.
    std::string Finish(const AssetCatalog& catalog, ShaderList& shaders)
    {
        for (const SourceText& text : texts) Check(text, catalog);
        for (Json& asset : assets) {
            if (!asset.Find("id")) asset.Set("id", ++lastNumber);
            // Only the second pass gets here, so the list of shaders is complete once that pass
            // has ended.
            if (asset.Text("type") == "Host.Shader") shaders.Add(name, asset.Text("name"));
            // An asset that has a blob already is not packed again, since its "blob" member can
            // name only one.
            const Type* type = asset.Find("blob") ? nullptr : Type::Find(asset.Text("type"));
            if (type == &TypeOf<AnimationClip>()) PackKeys(asset);
            if (type == &TypeOf<NavData>() && asset.Find("triangles")) PackGround(asset);
        }
        // References within the bundle may spell out its name, but it must not be listed as
        // needing itself.
        dependencies.erase(name);
        const Json description = Json::Object({{"name", ShaderList::CommonName(name)},
                                               {"dependencies", Json::List({dependencies.begin(), dependencies.end()})},
                                               {"assets", Json::List(std::move(assets))}});
        return BundleFile::Write(description, blobs, attributes);
    }

private:
    // Returns a copy. The text keeps the description for the checks, while the names and ids that
    // are added later go only into the copy in `assets`.
    Json Described(const std::string& file, const FileKind& kind)
    {
        SourceText& source = texts.emplace_back(file);
        Json& json = source.json;
        // From here on the text holds the finished mesh. It would otherwise be checked as a mesh
        // while it still had the keys of a shape.
        if (kind.ending == ShapeEnding) json = Shaped(source);
        // Set in the text itself, because `AddTo` and `Check` read the type from there.
        if (!json.Find("type")) json.Set("type", kind.type);
        return json;
    }

    // The asset holds no more than its type and the index of its bytes: the third blob of a bundle
    // has the number 2.
    Json Plain(const std::string& file, const FileKind& kind)
    {
        const std::string& bytes =
            blobs.emplace_back(kind.content == FileKind::Baked ? Baked(file) : ReadWholeFile(file).value_or(""));
        // Only the header is read here, and a width of 0 means that it wasn't understood.
        if (kind.content == FileKind::Picture && !ImageCodec::ReadHeader(std::as_bytes(std::span(bytes))).width)
            throw SourceError(file + ": is no picture");
        return Json::Object({{"type", kind.type}, {"blob", static_cast<int64_t>(blobs.size() - 1)}});
    }

    // Builds the mesh and gives it back as JSON, so that the rest of the bundle's work treats a
    // shape like a mesh that was written out in full.
    static Json Shaped(const SourceText& source)
    {
        // References are read as empty here. The class is there for its last method, which refuses
        // a misspelled key and tells which members there are; `WorkOn` adds the path to that
        // message.
        struct Keys : JsonFields::References {
            Ref<Object> Read(JsonView, const Type*) override { return {}; }
            Json Write(Object*) override { return {}; }
            void OnUnknownKey(const Type& type, std::string_view key) override
            {
                throw std::invalid_argument(AssetChecker::HasNo(type, key));
            }
        } keys;
        ShapeSource shape;
        JsonFields::Read(source.json, TypeOf<ShapeSource>(), &shape, &keys);
        const Ref<Mesh> mesh = shape.Build();
        const Json json = JsonFields::Write(*mesh);
        // Ends the mesh at once, so it has to come after its JSON is made.
        DestroyNow(mesh.Get(), true);
        return json;
    }

    // Whatever isn't one of the first three is taken for a controller. A new kind of baked source
    // therefore needs a line here as well as one in `Kinds`.
    static std::string Baked(const std::string& file)
    {
        if (file.ends_with(PlantingEnding)) return JsonFields::Read<Gazon::GrassPlanting>(SourceText(file).json).Bake();
        if (file.ends_with(CrowdEnding)) return JsonFields::Read<CrowdSource>(SourceText(file).json).Bake();
        if (file.ends_with(MeshPackEnding)) return JsonFields::Read<MeshPackSource>(SourceText(file).json).Bake();
        return DZ::Animations::ControllerFile::Write(*ControllerBaker::Bake(SourceText(file).json));
    }

    /// The keys of a clip are most of it, and load faster as a blob.
    void PackKeys(Json& clip)
    {
        // A clip without curves stays as it is and gets no blob.
        Json* curves = clip.Find("curves");
        if (!curves) return;
        std::string bytes;
        std::vector<Json> packed;
        for (const Json& each : curves->Items()) {
            ClipCurve curve = JsonFields::Read<ClipCurve>(each);
            const auto keys = curve.curve.keys();
            // The keys of all curves follow one another in one blob, as they lie in memory. The
            // layout of a key is thereby part of the bundle's format.
            bytes.append(reinterpret_cast<const char*>(keys.data()), keys.size_bytes());
            // The only trace of where a curve's keys are: with 3 keys in the first curve and 2 in
            // the second, the second's begin after three. So the order of the curves must stay,
            // and the count has to be taken before the keys are cleared.
            curve.packedKeys = curve.curve.length();
            curve.curve.SetKeys({});
            packed.push_back(JsonFields::Write(curve));
        }
        *curves = Json::List(std::move(packed));
        blobs.push_back(std::move(bytes));
        // Points to the blob that was just added, so nothing may be appended in between.
        clip.Set("blob", static_cast<int64_t>(blobs.size() - 1));
    }

    /// The mesh of a described ground takes long to build.
    void PackGround(Json& ground)
    {
        const Ref<NavData> data = New<NavData>();
        // Only these two members have a say in the mesh that is built; the others stay in the
        // asset's JSON.
        const Json shape = Json::Object({{"vertices", ground["vertices"]}, {"triangles", ground["triangles"]}});
        JsonFields::Read(shape, TypeOf<NavData>(), data.Get());
        data->Build();
        // Has to be taken before the object that owns it is destroyed.
        blobs.push_back(data->mesh);
        DestroyNow(data.Get(), true);
        // The blob takes the place of both lists, which stay as members but empty.
        ground.Set("vertices", Json::List()).Set("triangles", Json::List());
        ground.Set("blob", static_cast<int64_t>(blobs.size() - 1));
    }

    void AddListed(SourceText& list, const SourceFolders& folder)
    {
        const auto files = folder.Files();
        // Has to come before `Parse`, after which numbers stand where the texts were. For
        // "@hill.png" it looks for "hill.png" among the bundle's files and can still point to the
        // text that asked for it.
        SourceText::Visit(list.json, [&](const Json& value) {
            const bool isFile = value.kind() == Json::Kind::Text && value.AsText().starts_with('@');
            if (isFile && !files.contains(value.AsText().substr(1))) list.Refuse(value, "there is no such file");
            return false;
        });
        const auto file = BundleFile::Parse(list.text, folder.folders);  // puts the number of a blob in each such place
        // The text now holds the same numbers as `assets`, so the checker can match them with
        // `blobs`. The assets are copied and not moved, since the text is still to be checked.
        list.json = file->description.root().ToJson();
        // Replaces the whole list, which is fine only because nothing has been added to this
        // bundle before.
        blobs = std::move(file->loose);
        assets = list.json["assets"].Items();
        isListed = true;
    }

    // A listed bundle has one text for all its assets; otherwise each text is one asset. The span
    // points into the text, so it's good only as long as that is neither replaced nor dropped.
    std::span<const Json> AssetsOf(const SourceText& source) const
    {
        return isListed ? std::span(source.json["assets"].Items()) : std::span(&source.json, 1);
    }

    /// Clips pass over members that don't exist.
    static void CheckCurves(const SourceText& source, std::span<const Json> curves)
    {
        for (const Json& curve : curves) {
            // A curve that names no type is checked against the one that `ClipCurve` starts out
            // with.
            const std::string type = curve.Text("type", ClipCurve().type), member = curve.Text("member");
            const std::string whole = member.substr(0, member.rfind('.'));  // of "localPosition.x"
            const auto isKnown = [&](const std::string& name, uint8_t lanes) {
                return AnimatedProperty::Named(type, name, lanes, name == whole) != nullptr;
            };
            // One hit is enough. For "localPosition.x" the tries are the full name, then
            // "localPosition" with either value for the lanes. Without a dot `rfind` finds
            // nothing, and `whole` is the full name as well.
            if (!isKnown(member, 1) && !isKnown(whole, 1) && !isKnown(whole, 15))
                source.Refuse(curve["member"], Format("{0} has no member \"{1}\" that could move", type, member));
        }
    }

    void Check(const SourceText& source, const AssetCatalog& catalog)
    {
        const std::span<const Json> described = AssetsOf(source);
        for (const Json& asset : described) {
            const Json* id = asset.Find("id");
            // `assetIds` belongs to the bundle and not to the text, so the same id in two files of
            // a folder is noticed too.
            if (id && !assetIds.insert(asset.Long("id")).second)
                source.Refuse(*id, "the id " + std::to_string(asset.Long("id")) + " is used twice");
        }
        // Each text gets a checker of its own. Just the bundles it refers to and its highest
        // number are kept, by the last two lines.
        AssetChecker checker(source, blobs, catalog);
        checker.Check(described);
        for (const Json& asset : described) {
            const Json* curves = asset.Text("type") == "Host.AnimationClip" ? asset.Find("curves") : nullptr;
            if (curves) CheckCurves(source, curves->Items());
        }
        dependencies.merge(checker.references);
        // Texts with 12 and 7 as their highest leave 12 here, whatever their order, so new ids
        // can't meet old ones.
        lastNumber = std::max(lastNumber, checker.lastNumber);
    }

    const std::string name;
    // A list doesn't move its elements when it grows, so references to a text outlast the adding
    // of others.
    std::list<SourceText> texts;  // of the assets that are described
    bool isListed = false;        // all in one text
    std::set<int64_t> assetIds;
    uint32_t attributes = 0;
    std::vector<Json> assets;
    // Assets refer to these by index. After `AddListed` has put in its own, blobs are only
    // appended, because removing or sorting any would shift the numbers.
    std::vector<std::string> blobs;
    int64_t lastNumber = 0;
};

/// Makes a `SourceError` of whatever goes wrong with a source.
template <class F>
void WorkOn(const std::string& path, F&& work)
{
    try {
        // A `SourceError` passes unchanged, as it names its place already. Others get the path in
        // front, so that `unknown state "run"` also tells in which file.
        work();
    } catch (const SourceError&) {
        throw;
    } catch (const std::exception& error) {
        throw SourceError(path + ": " + error.what());
    }
    // Done after each source and not once at the end; a source that fails doesn't get this far.
    FreeEnded();
}

void Write(const fs::path& folder, const std::string& name, std::string_view bytes)
{
    // Names of bundles contain folders: "map/hill.png" needs "map" to be there first.
    fs::create_directories((folder / name).parent_path());
    ReplaceFile(folder / name, bytes);
}

using Dependencies = std::map<std::string, std::vector<std::string>>;

/// Once for the client, and once for the engine.
void WriteManifest(const std::string& bundleFolder, const Dependencies& dependencies)
{
    Load::AssetBundles::AssetBundleManifestUtil::GenerateManifest(bundleFolder, dependencies);

    // The engine's manifest is a bundle itself, with one asset and no blobs. Bundles that need no
    // others are listed as well, with an empty list.
    Json bundles = Json::List();
    for (const auto& [name, needed] : dependencies)
        bundles.Add(Json::Object({{"name", name}, {"dependencies", Json::List({needed.begin(), needed.end()})}}));
    const Json manifest = Json::Object({{"id", 1},
                                        {"type", "Host.BundleManifest"},
                                        {"names", Json::List({PackConst::BUNDLE_MANIFEST})},
                                        {"bundles", std::move(bundles)}});
    const Json description = Json::Object({{"name", PackConst::BUNDLE_MANIFEST}, {"assets", Json::List({manifest})}});
    ReplaceFile(bundleFolder + "/" + PackConst::BUNDLE_MANIFEST, BundleFile::Write(description, {}));
}

}

void BundleBuilder::Build(const SourceFolders& sourceFolders, const std::string& bundleFolder)
{
    Sources sources;
    for (const fs::path& root : sourceFolders.folders) {
        // A new map for each source folder lets `FindSources` tell a clash within one from a
        // source that several have.
        Sources found;
        FindSources(sourceFolders, root, root, found);
        for (const auto& [name, source] : found) {
            const auto [same, isNew] = sources.emplace(name, source);
            // The entry stays with the first folder that has the name, and later ones only add
            // their place. The order of the source folders thus decides which version of a file is
            // used.
            if (!isNew) same->second.places.push_back(source.place());
        }
    }
    std::map<std::string, Ref<Shader>> ownShaders;
    for (const Ref<Shader>& shader : Shader::AllBuiltin()) {
        const std::string name = ShaderList::BundleOfShader(shader->name);
        // Runs after the folders were searched, so a shader from the sources keeps its entry and
        // the application's is passed over. An entry without places tells `gather` to look in
        // `ownShaders`.
        if (sources.emplace(name, Source{}).second) ownShaders[name] = shader;
    }

    // Starts from nothing each time, so what the first pass did to a bundle doesn't reach the
    // second.
    const auto gather = [&](const std::string& name, const Source& source) {
        Bundle bundle(name);
        if (source.places.empty())
            bundle.AddShader(*ownShaders[name]);
        else if (fs::is_directory(source.place()))
            bundle.AddFolder(source.path, source.places);
        else
            bundle.AddFile(source.place(), source.path);
        return bundle;
    };
    // Each source is read twice, so that only one bundle's bytes are in memory at a time.
    AssetCatalog catalog;
    for (const auto& [name, source] : sources) WorkOn(source.place(), [&] { gather(name, source).AddTo(catalog); });
    ShaderList shaders;
    // The shader map gets its entry up front, so the manifests list it even if no source brings
    // one.
    Dependencies dependencies{{PackConst::SHADER_MAP_BUNDLE, {}}};
    for (const auto& [name, source] : sources) {
        WorkOn(source.place(), [&] {
            Bundle bundle = gather(name, source);
            // `dependencies` is filled by `Finish`, so the next line can't come before this one.
            Write(bundleFolder, name, bundle.Finish(catalog, shaders));
            dependencies[name] = {bundle.dependencies.begin(), bundle.dependencies.end()};
        });
    }

    const Json map = Json::Object({{"name", PackConst::SHADER_MAP_BUNDLE},
                                   {"dependencies", Json::List()},
                                   {"assets", Json::List({shaders.ToShaderMap()})}});
    // A map among the sources goes first; it was written by the loop above and must not be
    // replaced.
    if (!sources.contains(PackConst::SHADER_MAP_BUNDLE))
        Write(bundleFolder, PackConst::SHADER_MAP_BUNDLE, BundleFile::Write(map, {}));
    WriteManifest(bundleFolder, dependencies);
}

void BundleBuilder::BuildBuiltin(const SourceFolders& sources, const std::string& applicationFolder)
{
    WorkOn(BuiltinContent::BundleName, [&] {
        Bundle bundle(BuiltinContent::BundleName);
        // All files go into the one bundle, whatever folder they are in. Its name is what makes
        // `AddFile` name them by their paths.
        for (const auto& [path, file] : sources.Files()) bundle.AddFile(file, NoCase::Lower(path));
        // The catalog knows this bundle alone, so the assets can be checked only against one
        // another. One `Bundle` does for both steps, as there are no others to wait for.
        AssetCatalog catalog;
        bundle.AddTo(catalog);
        ShaderList shaders;
        Write(applicationFolder, BuiltinContent::BundleName, bundle.Finish(catalog, shaders));
    });
}

}
