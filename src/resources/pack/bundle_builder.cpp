#include "resources/pack/bundle_builder.h"

#include "host/animation/animation_clip.h"
#include "host/assets/bundle_file.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "host/object/object.h"
#include "host/render/image_codec.h"
#include "host/render/shader.h"
#include "resources/asset_bundle_manifest_util.h"
#include "resources/pack/asset_checker.h"
#include "resources/pack/shader_list.h"
#include "resources/pack_const.h"

#include <filesystem>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

namespace
{

constexpr char ListName[] = "bundle.json";

struct FileKind {
    std::string_view ending, type;
    enum Content : uint8_t { Description, Picture, Bytes } content;
};
constexpr FileKind Kinds[] = {{PackConst::ASSET_EXT, "", FileKind::Description},
                              {PackConst::PREFAB_EXT, "Template", FileKind::Description},
                              {PackConst::SCENE_EXT, "Scene", FileKind::Description},
                              {PackConst::MAT_EXT, "Host.Material", FileKind::Description},
                              {PackConst::SHADER_EXT, "Host.Shader", FileKind::Description},
                              {".compute", "Host.ComputeShader", FileKind::Description},
                              {PackConst::CONTROLLER_EXT, "Host.AnimatorController", FileKind::Description},
                              {".anim", "Host.AnimationClip", FileKind::Description},
                              {".playable", "Host.TimelineAsset", FileKind::Description},
                              {PackConst::PNG_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::JPG_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::TGA_EXT, "Host.Texture2D", FileKind::Picture},
                              {PackConst::EXR_EXT, "Host.Cubemap", FileKind::Picture},
                              {PackConst::TTF_EXT, "Host.Font", FileKind::Bytes},
                              {PackConst::OTF_EXT, "Host.Font", FileKind::Bytes},
                              {"", "Host.TextAsset", FileKind::Bytes}};

void FindSources(const fs::path& root, const fs::path& folder, Sources& found)
{
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        const fs::path& path = entry.path();
        if (path.filename().string().starts_with('.')) continue;
        if (entry.is_directory() && !fs::exists(path / ListName)) {
            FindSources(root, path, found);
            continue;
        }
        const std::string name = ShaderList::BundleOfSource(NoCase::Lower(path.lexically_relative(root).generic_string()));
        const auto [same, isNew] = found.emplace(name, path.string());
        if (!isNew) throw SourceError(path.string() + ": becomes the same bundle as " + same->second);
    }
}

/// One bundle on its way from its sources to its bytes.
class Bundle
{
public:
    Bundle(std::string_view name, const fs::path& root, const Sources& sources) : name(name), root(root), sources(sources) {}

    void AddFolder(const fs::path& folder)
    {
        SourceText list((folder / ListName).string());
        attributes = static_cast<uint32_t>(list.json.Int("attributes"));
        if (list.json.Find("assets")) return AddListed(list, folder);

        std::set<fs::path> files;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.is_regular_file() && entry.path().filename() != ListName) files.insert(entry.path());
        }
        for (const fs::path& file : files) AddFile(file);
    }

    void AddFile(const fs::path& file)
    {
        const std::string path = NoCase::Lower(file.lexically_relative(root).generic_string());
        const FileKind& kind = *std::ranges::find_if(Kinds, [&](const FileKind& each) { return path.ends_with(each.ending); });
        Json asset = kind.content == FileKind::Description ? Described(file.string(), kind) : Plain(file.string(), kind);
        const std::string stem = file.stem().string();
        if (!asset.Find("name")) asset.Set("name", stem);
        if (!asset.Find("names")) {
            asset.Set("names", Json::List({ShaderList::CommonName(ShaderList::BundleOfSource(path)), PackConst::RES_ROOT + path,
                                           file.filename().string(), stem, asset["name"]}));
        }
        assets.push_back(std::move(asset));
    }

    void AddShader(Shader& shader)
    {
        Json asset = JsonFields::Write(shader);
        asset.Set("type", "Host.Shader").Set("name", shader.name);
        asset.Set("names", Json::List({ShaderList::CommonName(name), shader.name}));
        assets.push_back(std::move(asset));
    }

    std::string Finish(ShaderList& shaders)
    {
        for (Json& asset : assets) {
            if (!asset.Find("id")) asset.Set("id", ++lastNumber);
            if (asset.Text("type") == "Host.Shader") shaders.Add(name, asset.Text("name"));
            if (Type::Find(asset.Text("type")) == &TypeOf<AnimationClip>() && !asset.Find("blob")) PackKeys(asset);
        }
        dependencies.erase(name);
        const Json description = Json::Object({{"name", ShaderList::CommonName(name)},
                                               {"dependencies", Json::List({dependencies.begin(), dependencies.end()})},
                                               {"assets", Json::List(std::move(assets))}});
        return BundleFile::Write(description, blobs, attributes);
    }

private:
    Json Described(const std::string& file, const FileKind& kind)
    {
        SourceText source(file);
        if (!source.json.Find("type")) source.json.Set("type", kind.type);
        Check(source, {&source.json, 1});
        return std::move(source.json);
    }

    Json Plain(const std::string& file, const FileKind& kind)
    {
        const std::string& bytes = blobs.emplace_back(ReadWholeFile(file).value_or(""));
        if (kind.content == FileKind::Picture && !ImageCodec::ReadHeader(std::as_bytes(std::span(bytes))).width)
            throw SourceError(file + ": is no picture");
        return Json::Object({{"type", kind.type}, {"blob", static_cast<int64_t>(blobs.size() - 1)}});
    }

    /// The keys of a clip are most of it, and load faster as a blob.
    void PackKeys(Json& clip)
    {
        Json* curves = clip.Find("curves");
        if (!curves) return;
        std::string bytes;
        std::vector<Json> packed;
        for (const Json& each : curves->Items()) {
            ClipCurve curve = JsonFields::Read<ClipCurve>(each);
            const auto keys = curve.curve.keys();
            bytes.append(reinterpret_cast<const char*>(keys.data()), keys.size_bytes());
            curve.packedKeys = curve.curve.length();
            curve.curve.SetKeys({});
            packed.push_back(JsonFields::Write(curve));
        }
        *curves = Json::List(std::move(packed));
        blobs.push_back(std::move(bytes));
        clip.Set("blob", static_cast<int64_t>(blobs.size() - 1));
    }

    void AddListed(SourceText& list, const fs::path& folder)
    {
        SourceText::Visit(list.json, [&](const Json& value) {
            const bool isFile = value.kind() == Json::Kind::Text && value.AsText().starts_with('@');
            if (isFile && !fs::is_regular_file(folder / value.AsText().substr(1))) list.Refuse(value, "there is no such file");
            return false;
        });
        const auto file = BundleFile::Parse(list.text, folder.string());  // puts the number of a blob in each such place
        list.json = file->description.root().ToJson();
        blobs = std::move(file->loose);
        Check(list, list.json["assets"].Items());
        assets = list.json.Find("assets")->TakeItems();
    }

    void Check(const SourceText& source, std::span<const Json> described)
    {
        AssetChecker checker(source, blobs, sources);
        for (const Json& asset : described) checker.Check(asset);
        dependencies.merge(checker.references);
        lastNumber = std::max(lastNumber, checker.lastNumber);
    }

    const std::string name;
    const fs::path& root;
    const Sources& sources;
    uint32_t attributes = 0;
    std::vector<Json> assets;
    std::vector<std::string> blobs;
    std::set<std::string> dependencies;
    int64_t lastNumber = 0;
};

void Write(const fs::path& folder, const std::string& name, std::string_view bytes)
{
    fs::create_directories((folder / name).parent_path());
    ReplaceFile(folder / name, bytes);
}

}

void BundleBuilder::Build(const std::string& sourceFolder, const std::string& bundleFolder)
{
    const fs::path root = sourceFolder;
    Sources sources;
    FindSources(root, root, sources);
    std::map<std::string, Ref<Shader>> ownShaders;
    for (const Ref<Shader>& shader : Shader::AllBuiltin()) {
        const std::string name = ShaderList::BundleOfShader(shader->name);
        if (sources.emplace(name, "").second) ownShaders[name] = shader;
    }

    ShaderList shaders;
    for (const auto& [name, path] : sources) {
        try {
            Bundle bundle(name, root, sources);
            if (path.empty())
                bundle.AddShader(*ownShaders[name]);
            else if (fs::is_directory(path))
                bundle.AddFolder(path);
            else
                bundle.AddFile(path);
            Write(bundleFolder, name, bundle.Finish(shaders));
        } catch (const SourceError&) {
            throw;
        } catch (const std::exception& error) {
            throw SourceError(path + ": " + error.what());
        }
        FreeEnded();
    }
    if (sources.contains(PackConst::SHADER_MAP_BUNDLE)) return;
    const Json map = Json::Object({{"name", PackConst::SHADER_MAP_BUNDLE},
                                   {"dependencies", Json::List()},
                                   {"assets", Json::List({shaders.ToShaderMap()})}});
    Write(bundleFolder, PackConst::SHADER_MAP_BUNDLE, BundleFile::Write(map, {}));
}

void BundleBuilder::WriteManifest(const std::string& bundleFolder)
{
    std::map<std::string, std::vector<std::string>> dependencies;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(bundleFolder)) {
        const fs::path name = entry.path().lexically_relative(bundleFolder);
        const bool isManifest = !name.has_parent_path() && name.stem() == PackConst::BUNDLE_MANIFEST;
        if (!entry.is_regular_file() || isManifest) continue;
        const auto bundle = BundleFile::Parse(ReadWholeFile(entry.path().string()).value_or(""));
        std::vector<std::string>& needed = dependencies[name.generic_string()];
        for (const JsonView each : bundle->description.root().Find("dependencies")) needed.emplace_back(each.AsText());
    }
    Load::AssetBundles::AssetBundleManifestUtil::GenerateManifest(bundleFolder, dependencies);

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
