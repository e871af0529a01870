/*
 * Builds bundles, packages and whole games from small source folders and loads the results the way
 * a game does. Sources are written as text below the run's folder, BundleBuilder turns them into
 * bundles, PackageBuilder packs these with the scripts, and GameBuilder does it all from several
 * layered folders. The tests then open the output and follow its references, or check that a
 * broken source is refused with its file and line. Opened bundles, packages and the manifest are
 * state of the process, which the fixture clears after each test. Two tests build the samples,
 * whose folder comes from the environment.
 */
#include "core/binary.h"
#include "core/utils.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/name_hash.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/builtin_content.h"
#include "host/assets/instantiate.h"
#include "host/assets/packed_files.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/logic/script_codec.h"
#include "host/object/data_asset.h"
#include "host/object/describe.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "host/ui/controls/button.h"
#include "host/ui/graphic.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/bundles/load_utils.h"
#include "resources/pack/bundle_builder.h"
#include "resources/pack/game_builder.h"
#include "resources/pack/package_builder.h"
#include "resources/pack/source_text.h"
#include "resources/shader_map.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;
using namespace Draxen::Pack;
using Draxen::Load::LoadUtils;
using Draxen::Load::AssetBundles::AssetBundleManifestUtil;
using Draxen::Loader::Shader::ShaderMap;

namespace
{

// Has a member for each kind of value the tests need: assets of other bundles, an object of the
// same or another template, and a list of numbers that may come from a file. The names given to
// Saved are the keys under "fields" in the sources.
struct Sign : Component {
    Ref<TextAsset> text;
    Ref<Texture2D> picture;
    Ref<GameObject> pole;
    std::vector<float> heights;

    static void Describe(TypeBuilder<Sign>& t)
    {
        t.Name("Test.Sign").Base<Component>();
        t.Saved("text", &Sign::text);
        t.Saved("picture", &Sign::picture);
        t.Saved("pole", &Sign::pole);
        t.Saved("heights", &Sign::heights);
    }
};
const Registered<Sign> registered;

struct PackTest : testing::Test {
    RunFolder folder;
    CapturedLog log;
    // Both paths are made from the run's folder, so they must be declared after it. The sources
    // end with a slash and the application does not, which the paths joined to them rely on.
    const std::string sources = folder.path + "/sources/", application = folder.path + "/application";

    // Bundles, packages and the manifest would otherwise still be open in the next test. This body
    // runs before the members are destroyed, so everything is closed while the folder still
    // exists.
    ~PackTest() override
    {
        AssetBundle::UnloadAllAssetBundles(true);
        KwolFileUtil::ClearFileSystem();
        AssetBundleManifestUtil::Clear();
        FreeEnded();
    }
    // The path counts from the run's folder, not from the sources. Missing folders are created,
    // and a file that is already there is replaced.
    void Write(const std::string& path, std::string_view bytes) const
    {
        const auto file = std::filesystem::path(folder.path) / path;
        std::filesystem::create_directories(file.parent_path());
        ReplaceFile(file, bytes);
    }
    /// With all other bundles of the sources open.
    Ref<GameObject> LoadTemplate(const std::string& from, const std::string& bundle, const std::string& name) const
    {
        const std::string bundles = folder.path + "/bundles/";
        BundleBuilder::Build(from, bundles);
        Ref<AssetBundle> its;
        // Everything that was built is opened, because a template's references lead into other
        // bundles. The wanted one is recognized by its path, so its name must be spelled as the
        // builder writes it, in small letters.
        for (const auto& file : std::filesystem::recursive_directory_iterator(bundles)) {
            if (!file.is_regular_file()) continue;
            const Ref<AssetBundle> open = AssetBundle::LoadFromFile(file.path().string());
            if (file.path() == bundles + bundle) its = open;
        }
        return its->LoadAsset(name, TypeOf<GameObject>()).As<GameObject>();
    }
    /// From the sources to the package.
    void Pack(const std::string& bundles) const
    {
        // The target of the bundles is a parameter so that a test can build them twice in
        // different places, while the package goes to the same application folder each time.
        BundleBuilder::Build(sources, bundles);
        PackageBuilder::Build("base", application, {bundles, folder.path + "/lua"});
    }
};

}

TEST_F(PackTest, SourcesBecomeWhatTheGameLoads)
{
    // A picture of 2 by 1 pixels with 3 bytes each, hence the 6 zero bytes. Its width of 2 is
    // checked after loading.
    const std::vector<std::byte> png = ImageCodec::EncodePng({2, 1, 3, std::vector<std::byte>(6)});
    const float heights[] = {1, 2.5f};
    // The text and the picture are named by bundle and asset, with # between them and in any
    // letter case. The pole is named by the id of an object in the same template.
    Write("sources/Street/Sign.prefab", R"({"objects": [
        {"id": 1, "name": "sign", "components": [{"type": "Test.Sign", "fields": {
            "text": "street/NAMES#oak.txt", "picture": "Street/Textures#red.png", "pole": 2}}]},
        {"id": 2, "name": "pole", "parent": 1}]})");
    // A bundle.json, even an empty one, makes one bundle of its folder. Oak and elm thus share
    // street/names, and the asset is picked by its file name.
    Write("sources/Street/names/bundle.json", "{}");
    Write("sources/Street/names/oak.txt", "Oak Street");
    Write("sources/Street/names/elm.txt", "Elm Street");
    // Here the assets are listed one by one, and an @ names a file whose bytes are taken over. The
    // picture is an encoded PNG, the heights are the plain bytes of two floats.
    Write("sources/Street/Textures/bundle.json", R"({"attributes": 2, "assets": [
        {"type": "Host.Texture2D", "names": ["red.png"], "blob": "@red.png"},
        {"type": "Template", "names": ["post"], "objects": [{"id": 7, "components": [
            {"type": "Test.Sign", "fields": {"heights": {"blob": "@heights"}}}]}]}]})");
    Write("sources/Street/Textures/red.png", {reinterpret_cast<const char*>(png.data()), png.size()});
    Write("sources/Street/Textures/heights", {reinterpret_cast<const char*>(heights), sizeof heights});
    // The curves end at different times, 2 and 3. The clip must last as long as the longer one,
    // which is 3.
    Write("sources/Dances/Wave.anim", R"({"curves": [
        {"path": "a", "member": "localScale.x", "curve": {"keys": [{"time": 1}, {"time": 2}]}},
        {"path": "b", "member": "localScale.y", "curve": {"keys": [{"time": 3}]}}]})");
    Write("sources/Cull.compute", R"({"kernels": [{"name": "Grass"}]})");
    Write("lua/main.lua", "print 'hello'");
    Write("application/build_settings.json", R"({"AES_LUA_KEY": "0123456789abcdef", "AES_LUA_IV": "fedcba9876543210"})");
    Pack(folder.path + "/bundles");
    // Copied before the second run, which writes the same file again. The bundles then come from
    // another folder, so the comparison also shows that no path of the build gets into the
    // package.
    const std::string package = *ReadWholeFile(application + "/res_base_0.dz");
    Pack(folder.path + "/again/bundles");
    EXPECT_EQ(*ReadWholeFile(application + "/res_base_0.dz"), package);  // equal input, equal bytes
    EXPECT_THROW(PackageBuilder::Build("ext_0", application, {folder.path + "/bundles"}), std::runtime_error)
        << "it has a list, too";

    // The package is opened by the beginning of its name, without the number and the ending. The
    // order of the calls matters: InitBundleRootPath runs before the two root paths of LoadUtils
    // are passed on, and the manifest is loaded when the bundles can be found.
    KwolFileUtil::AddFileSystemV2(application + "/res_base_", PackageMode::READ_ONLY);
    KwolFileUtil::SetAssetBundleRootPath("bundles/");
    LoadUtils::InitBundleRootPath();
    AssetBundle::SetAssetBundleRootPath(LoadUtils::DzBundleRootPath, LoadUtils::FileBundleRootPath);
    AssetBundleManifestUtil::Load();
    const auto needed = AssetBundleManifestUtil::GetAllDeps("street/sign.prefab");
    EXPECT_EQ(needed, std::vector<std::string>({"street/names", "street/textures"}));
    // The needed bundles are opened before the one that refers to them, so the sign's text and
    // picture are there when it is loaded.
    for (const std::string& bundle : needed) ASSERT_TRUE(AssetBundle::LoadFromFileDZCompressed(bundle));
    const auto bundle = AssetBundle::LoadFromFileDZCompressed("street/sign.prefab");
    const auto sign = bundle->LoadAsset("Sign", TypeOf<GameObject>()).As<GameObject>()->GetComponent<Sign>();
    EXPECT_EQ(sign->text->text(), "Oak Street");
    EXPECT_EQ(sign->picture->width(), 2);
    EXPECT_EQ(sign->pole->name, "pole");
    const auto dance = AssetBundle::LoadFromFileDZCompressed("dances/wave.anim");
    EXPECT_EQ(dance->LoadAsset("Wave", TypeOf<AnimationClip>()).As<AnimationClip>()->length(), 3);
    const auto cull = AssetBundle::LoadFromFileDZCompressed("cull.compute");
    EXPECT_TRUE(cull->LoadAsset("Cull", TypeOf<ComputeShader>()).As<ComputeShader>()->HasKernel("Grass"));

    const auto script = *KwolFileUtil::ReadAllBytes("lua/main.lua");
    // The package must not hold the script in plain text, and unpacking it with the key and the
    // vector from build_settings.json must give the source back.
    EXPECT_NE(script, "print 'hello'");
    EXPECT_EQ(ScriptCodec::Unpack(script, "0123456789abcdef", "fedcba9876543210"), "print 'hello'");

    // The index tells updates what there is.
    const std::string index = *ReadWholeFile(application + "/index/base_file_index.txt");
    // The index starts with the number of files. Each entry is a path, preceded by its length in
    // 16 bits, and a string that must equal the MD5 of the file as it is read through the package.
    BinaryReader reader(index);
    for (int count = reader.Read<int32_t>(); count > 0; --count) {
        const std::string_view path = reader.Take(reader.Read<uint16_t>());
        EXPECT_EQ(reader.ReadString(), DZ::Utils::Utils::GetMD5(*KwolFileUtil::ReadAllBytes(path))) << path;
    }
}

TEST_F(PackTest, MaterialsUseWhicheverVariantOfTheirShaderIsOpen)
{
    // The same shader lies in two folders, Shaders and Shaders_Low, and becomes two bundles that
    // differ in their ending: paint.nm and paint.lw. The material names the first of them.
    Write("sources/Shader/Shaders/Wet/Paint.shader", R"({"name": "Wet/Paint"})");
    Write("sources/Shader/Shaders_Low/Wet/Paint.shader", R"({"name": "Low/Wet/Paint"})");
    Write("sources/wall.mat", R"({"shader": "shader/shaders/wet/paint.nm"})");
    BundleBuilder::Build(sources, folder.path);
    AssetBundle::SetAssetBundleRootPath("", folder.path + "/");

    const auto map = AssetBundle::LoadFromFile("shader/assets/shader_map.asset")
                         ->LoadAsset("shader_map.asset", TypeOf<ShaderMap>())
                         .As<ShaderMap>();
    map->Init();
    // Both variants share one path in the map, and the number selects between them: 3 gives
    // Wet/Paint, 1 gives Low/Wet/Paint, and for 2 there is no bundle.
    EXPECT_EQ(map->GetShaderName("shader/shaders/wet/paint", 3), "Wet/Paint");
    EXPECT_EQ(map->GetShaderName("shader/shaders/wet/paint", 1), "Low/Wet/Paint");
    EXPECT_FALSE(map->ContainsBundle("shader/shaders/wet/paint", 2));
    EXPECT_EQ(map->GetShaderPathByName("Standard"), "shader/shaders/standard");  // the application's own

    // The bundle the material was built against, paint.nm, stays closed. With paint.lw open in its
    // place, the material must take the low shader.
    const auto low = AssetBundle::LoadFromFile("shader/shaders/wet/paint.lw");
    EXPECT_TRUE(low->LoadAsset("Low/Wet/Paint", TypeOf<Shader>()));
    const auto wall = AssetBundle::LoadFromFile("wall.mat")->LoadAsset("wall", TypeOf<Material>()).As<Material>();
    EXPECT_EQ(wall->shader()->name, "Low/Wet/Paint");
}

TEST_F(PackTest, TheSamplesPanelIsLaidOutWithItsIncludedButton)
{
    // The environment variable GAME_SOURCES must be set to the folder of the game's sources, or
    // this test and the next cannot run.
    const auto source = LoadTemplate(std::getenv("GAME_SOURCES") + std::string("/assets"), "gui/prefabs/notice.prefab", "Notice");
    const Ref<GameObject> panel = Instantiate(source.Get());
    GameObject& window = panel->transform().Find("Window")->gameObject();
    // Each rectangle is measured in the window's space, whatever its depth, so the label within
    // the button can be compared like the title.
    const auto placeOf = [&](const char* name) {
        return window.transform().Find(name)->gameObject().rectTransform()->RectIn(window.transform());
    };
    // All three are centred across the window: -400 + 800 / 2 = 0, and likewise for the others.
    // The message reaches from -110 up to -110 + 260 = 150, just where the title begins.
    EXPECT_EQ(placeOf("Title"), Rect(-400, 150, 800, 100));
    EXPECT_EQ(placeOf("Message"), Rect(-360, -110, 720, 260));
    EXPECT_EQ(placeOf("Close/Label"), Rect(-120, -220, 240, 80));
    GameObject& close = window.transform().Find("Close")->gameObject();
    // The button comes from another template. Its reference to its graphic must lead to the object
    // in this window and not to one in the template it was included from.
    EXPECT_EQ(&close.GetComponent<Selectable>()->targetGraphic()->gameObject(), &close);
    DestroyNow(panel.Get());
}

TEST_F(PackTest, TheSamplesFigureMovesItsSkin)
{
    const auto source = LoadTemplate(std::getenv("GAME_SOURCES") + std::string("/assets"), "character/figure", "Figure");
    const Ref<GameObject> figure = Instantiate(source.Get());
    const auto hat = figure->transform().Find("Hips/Spine/Head/Hat")->gameObject().GetComponent<MeshFilter>();
    EXPECT_EQ(hat->sharedMesh, Mesh::Primitive(Primitive::Cylinder));

    figure->GetComponent<Animator>()->Play(NameHash("Hop"));
    // 25 steps of 0.02 seconds bring the animation to half a second.
    for (int i = 0; i < 25; ++i) FrameLoop::Step(0.02f);
    const Ref<Mesh> baked = New<Mesh>();
    // Baking writes the skin as the bones hold it now into a mesh of its own. The heights of its
    // first and last vertex thus show whether the animation reached the skin. The test made this
    // mesh and destroys it itself.
    figure->transform().Find("Body")->gameObject().GetComponent<SkinnedMeshRenderer>()->BakeMesh(*baked);
    EXPECT_NEAR(baked->vertices().front().y, 0.5f, 0.02f);
    EXPECT_NEAR(baked->vertices().back().y, 2.3f, 0.02f);
    DestroyNow(baked.Get());
    DestroyNow(figure.Get());
}

TEST_F(PackTest, TemplatesMayReferToEachOtherAndToThemselves)
{
    // Template a refers to b, while b refers to a and includes it as well. The plain references
    // may form a circle because they copy nothing. An include copies, so a circle of includes is
    // refused, as the test of broken sources shows.
    Write("sources/a.prefab", R"({"objects": [{"name": "a", "components": [
        {"type": "Test.Sign", "fields": {"pole": "b.prefab", "heights": [4]}}]}]})");
    Write("sources/b.prefab", R"({"objects": [{"name": "b", "children": [{"include": "a.prefab"}], "components": [
        {"type": "Test.Sign", "fields": {"pole": "a.prefab"}}]}]})");
    const Ref<GameObject> a = LoadTemplate(sources, "a.prefab", "a");
    const Ref<GameObject> b = a->GetComponent<Sign>()->pole;
    EXPECT_EQ(b->GetComponent<Sign>()->pole, a);
    // The included copy keeps the values of a: its pole is the template b, the very one it stands
    // in, and its heights are still {4}.
    const auto included = b->transform().Find("a")->gameObject().GetComponent<Sign>();
    EXPECT_EQ(included->pole, b);
    EXPECT_EQ(included->heights, std::vector<float>{4});
}

TEST_F(PackTest, BuiltinSourcesAreFoundByTheirPaths)
{
    // In a reference, "builtin" stands in the place of the bundle, and the asset is named by its
    // path without the ending. Load finds the box by the same kind of path.
    Write("builtin/Start/Box.prefab", R"({"objects": [{"components": [
        {"type": "Test.Sign", "fields": {"text": "builtin#Texts/Hello"}}]}]})");
    Write("builtin/Texts/Hello.txt", "hello");
    BundleBuilder::BuildBuiltin(folder.path + "/builtin", HostPaths::streamingAssetsPath());
    EXPECT_EQ(BuiltinContent::Load<GameObject>("Start/Box")->GetComponent<Sign>()->text->text(), "hello");
}

TEST_F(PackTest, BrokenSourcesAreRefusedWithTheirLine)
{
    // Each case is one file, its text and the beginning of the message, which continues the path
    // of the sources. The number after the file is the line of the mistake, so most texts place it
    // after a line break. Syntax errors carry the parser's own count instead: in the third line of
    // the first case, "keywords" takes ten columns and a space the eleventh, so the bracket met in
    // place of a colon is in column 12.
    const struct {
        const char *file, *text, *error;
    } cases[] = {
        {"a.asset", "{\n\"type\": \"Host.Shader\",\n\"keywords\" []}",
         "a.asset: Missing a colon after a name of object member. Line 3, column 12"},
        {"a.asset", "\n[]", "a.asset:2: it is no description of an asset"},
        {"a.asset", "{\"keywords\": [\"a\\\":[\", {}],\n \"type\": \"Shade\"}",
         "a.asset:1: there is no class of assets named \"Shade\""},
        {"a.shader", "{\"keywords\": [\"a\\\\\"],\n \"renderQueue\": 1,\n\n \"speed\": 2}",
         "a.shader:4: Host.Shader has no saved member \"speed\", but "},
        {"a.shader", "{\"keywords\": [\"a\"],\n \"passes\": [{\"name\": \"x\"}, {\"name\":\n []}]}", "a.shader:2: "},
        {"a.mat", "{\n\n\"shader\": \"none.shader\"}", "a.mat:3: Material.shader: there is no bundle \"none.shader\""},
        {"a.prefab", "{\"objects\": [{\"id\": 1},\n {\"id\": 2, \"parent\": 3}, {\"id\": 3, \"parent\": 1}]}",
         "a.prefab:2: an object stands before its parent"},
        {"a.prefab", "{\n\"objects\": [{}, {}]}", "a.prefab:2: a template has one top-most object"},
        {"a.prefab", "{\"objects\": [{\"components\": [\n{\"type\": \"Test.Sing\"}]}]}",
         "a.prefab:2: there is no component named \"Test.Sing\""},
        {"a.prefab",
         "{\"objects\": [{\"components\": [{\"type\": \"Test.Sign\", \"fields\": {\n\"heights\": [1],\n\"pole\": 9}}]}]}",
         "a.prefab:3: Sign.pole: there is no object 9"},
        {"a.prefab", "{\"objects\": [{\"children\": [{\n\"postion\": [1]}]}]}",
         "a.prefab:2: the key \"postion\" is unknown; there are "},
        {"a.prefab", "{\"objects\": [{\"rect\": {\n\"size\": [1]}}]}", "a.prefab:2: Host.RectTransform has no saved member"},
        {"a.prefab", "{\"objects\": [{\n\"layer\": \"UI\"}]}", "a.prefab:2: \"layer\" takes another kind of value"},
        {"a.anim", "{\"curves\": [{},\n{\"paht\": \"\"}]}", "a.anim:2: AnimationClip.curves: Host.ClipCurve has no saved member"},
        {"a.prefab", "{\"objects\": [{\"id\": 1, \"children\": [\n{\"id\": 1}]}]}", "a.prefab:2: the id 1 is used twice"},
        {"a.prefab", "{\"objects\": [{\"children\": [\n{\"include\": \"a.prefab\"}]}]}",
         "a.prefab:2: the template \"a.prefab\" includes itself"},
        {"a.prefab",
         "{\"objects\": [{\"components\": [{\"type\": \"CloudAlternate\", \"fields\": {\n\"cloudscapePrefab\": "
         "\"a.prefab\"}}]}]}",
         "a.prefab:2: the template \"a.prefab\" includes itself"},
        {"a.prefab",
         "{\"objects\": [{\"id\": 1, \"components\": [{\"type\": \"CloudAlternate\", \"fields\": {\n\"cloudscapePrefab\": "
         "1}}]}]}",
         "a.prefab:2: the template includes itself"},
        {"a.prefab", "{\"objects\": [{\"id\": 2, \"components\": [{\"type\": \"Test.Sign\", \"fields\": {\n\"picture\": 2}}]}]}",
         "a.prefab:2: Sign.picture: it takes a Texture2D, not a GameObject"},
        {"a.mat", "{\n\"shader\": \"a.mat\"}", "a.mat:2: Material.shader: it takes a Shader, not a Material"},
        {"a.mat", "{\n\"shader\": \"a.mat#b\"}", "a.mat:2: Material.shader: the bundle \"a.mat\" has no asset \"b\""},
        {"a.png", "", "a.png: is no picture"},
        {"a.anim",
         "{\"curves\": [{\"member\": \"localScale.x\"}, {\"member\": \"localRotation.w\"},\n{\"member\": \"localPositon.x\"}]}",
         "a.anim:2: Transform has no member \"localPositon.x\""},
        {"a/bundle.json",
         "{\"assets\": [{\"id\": 1, \"type\": \"Host.TimelineAsset\", \"rootTracks\": [2]},\n{\"id\": 2, \"type\": \"Trakc\"}]}",
         "a/bundle.json:2: there is no class of assets named \"Trakc\""},
        {"a/bundle.json", "{\"assets\": [\n{\"type\": \"Host.TextAsset\", \"blob\": \"@none\"}]}",
         "a/bundle.json:2: there is no such file"},
    };
    for (const auto& [file, text, error] : cases) {
        // The file of the case before is removed, as its mistake would otherwise be reported
        // again.
        std::filesystem::remove_all(sources);
        Write(std::string("sources/") + file, text);
        try {
            BundleBuilder::Build(sources, folder.path + "/bundles");
            // Reached when the build accepted the broken source. An exception of another type is
            // not caught here and ends the test as failed.
            ADD_FAILURE() << text;
        } catch (const SourceError& refused) {
            // Just the beginning is compared, so messages that go on to list the known names need
            // not be spelled out in the cases.
            EXPECT_TRUE(std::string_view(refused.what()).starts_with(sources + error)) << refused.what() << "\nnot " << error;
        }
    }
    Write("sources/b/X.txt", "");
    Write("sources/B/x.txt", "");
    EXPECT_THROW(BundleBuilder::Build(sources, folder.path + "/bundles"), SourceError);
}

TEST_F(PackTest, AGameIsPackedFromFoldersOfWhichTheEarlierCounts)
{
    const std::string own = folder.path + "/own", library = folder.path + "/library";
    // The library is a complete game. The files of own, written further down, replace some of its
    // files, several of them under names with other capital letters, which must still count as the
    // same file.
    Write("library/app/version.json", R"({"version": "1.0.0", "branch_name": "trunk", "build_number": "1"})");
    Write("library/app/update.json", R"({"patchListUrl": "https://patch.game.example/"})");
    Write("library/app/builtin_res_type.json", R"({"res_types": [{"res_type": "base", "version": "1.0.0"}]})");
    Write("library/app/build_settings.json", R"({"AES_KEY": "0123456789abcdef", "AES_IV": "0123456789abcdef",
        "AES_LUA_KEY": "0123456789abcdef", "AES_LUA_IV": "fedcba9876543210"})");
    Write("library/assets/greeting.txt", "hello");
    Write("library/assets/name.txt", "nobody");
    Write("library/lua/main.lua", "library()");
    // A folder that is one bundle is merged file by file: day.txt comes from own, while night.txt
    // remains the library's.
    Write("library/assets/Profiles/bundle.json", "{}");
    Write("library/assets/Profiles/day.txt", "bright");
    Write("library/assets/Profiles/night.txt", "dark");
    // The list of assets lies in the library alone, but the file behind its @ is looked up in all
    // the folders. The bundle must therefore hold "a basket" from own.
    Write("library/assets/Icons/bundle.json",
          R"({"assets": [{"type": "Host.TextAsset", "names": ["icons"], "blob": "@bag.txt"}]})");
    Write("library/assets/Icons/bag.txt", "a bag");
    Write("own/assets/Greeting.txt", "good day");
    Write("own/assets/Profiles/day.txt", "grey");
    Write("own/assets/Icons/bag.txt", "a basket");
    Write("own/lua/Main.lua", "own()");
    // Both sound files define the same event. As their names differ in letter case alone, own's
    // replaces the library's, and the event is not defined twice.
    Write("library/sounds/ui.json", R"({"name": "UI", "events": [{"path": "event:/click"}]})");
    Write("own/sounds/UI.json", R"({"name": "UI", "events": [{"path": "event:/click"}]})");
    Write("own/app/Version.json", R"({"version": "1.0.1", "branch_name": "trunk", "build_number": "1"})");
    // Naming the same folder twice must do no harm: its files are not taken for duplicates of each
    // other.
    GameBuilder::Build(folder.path + "/packed", {own, own, library});

    const std::string version = ReadWholeFile(folder.path + "/packed/application/version.json").value_or("{}");
    EXPECT_EQ(Json::Parse(version).Text("version"), "1.0.1");
    const std::pair<std::string, std::map<std::string, std::string>> bundles[] = {
        {"greeting.txt", {{"greeting.txt", "good day"}}},
        {"name.txt", {{"name.txt", "nobody"}}},
        {"profiles", {{"day.txt", "grey"}, {"night.txt", "dark"}}},
        {"icons", {{"icons", "a basket"}}}};
    for (const auto& [bundle, texts] : bundles) {
        const Ref<AssetBundle> open = AssetBundle::LoadFromFile(folder.path + "/packed/bundles/" + bundle);
        for (const auto& [name, text] : texts)
            EXPECT_EQ(open->LoadAsset(name, TypeOf<TextAsset>()).As<TextAsset>()->text(), text);
    }
    EXPECT_TRUE(std::filesystem::is_directory(folder.path + "/packed/site"));
    KwolFileUtil::AddFileSystemV2(folder.path + "/packed/application/res_base_", PackageMode::READ_ONLY);
    const std::string script = KwolFileUtil::ReadAllBytes("lua/main.lua").value_or("");
    EXPECT_EQ(ScriptCodec::Unpack(script, "0123456789abcdef", "fedcba9876543210"), "own()");
    // Closes the package before the builds below write to the same folder again.
    KwolFileUtil::ClearFileSystem();

    // In each of these the mistake stands in the second line, and the message must name the file
    // in own, followed by :2:. They cover a wrong key and a wrong shape, a region count of 33, and
    // wrong keys in an event and in one of its layers.
    const std::pair<std::string, std::string> mistakes[] = {
        {"AssetsExtra/Voxel/green/scene.json", "[{\"shape\": \"box\",\n \"sise\": [1, 1, 1]}]"},
        {"AssetsExtra/Voxel/green/scene.json", "[\n{\"shape\": \"bowl\"}]"},
        {"AssetsExtra/Voxel/green/info.json", "\n{\"regionXCount\": 33, \"regionZCount\": 32}"},
        {"sounds/Bells.json", "{\"name\": \"Bells\", \"events\": [{\"path\": \"event:/bell\",\n \"gian\": 1}]}"},
        {"sounds/Bells.json", "{\"name\": \"Bells\", \"events\": [{\"layers\": [\n{\"ton\": 1}]}]}"},
    };
    for (const auto& [file, source] : mistakes) {
        Write("own/" + file, source);
        try {
            GameBuilder::Build(folder.path + "/packed", {own, library});
            ADD_FAILURE() << source;
        } catch (const SourceError& refused) {
            EXPECT_TRUE(std::string_view(refused.what()).starts_with(own + "/" + file + ":2: ")) << refused.what();
        }
        // Each mistake is removed again, so the next build meets one alone.
        std::filesystem::remove(own + "/" + file);
    }
    // This file replaces the library's as a whole and is not merged with it, so the keys for the
    // scripts are missing and the build must stop.
    Write("own/app/build_settings.json", R"({"AES_KEY": "0123456789abcdef", "AES_IV": "0123456789abcdef"})");
    EXPECT_THROW(GameBuilder::Build(folder.path + "/packed", {own, library}), std::runtime_error) << "plain scripts never run";
    std::filesystem::remove(own + "/app/build_settings.json");

    // A syntax error, a second file of the same name but for its capital letters, and a folder that nothing would read.
    for (const std::string file : {"app/version.json", "lua/main.lua", "Lua/other.lua"}) {
        Write("own/" + file, "{");
        try {
            GameBuilder::Build(folder.path + "/packed", {own, library});
            ADD_FAILURE() << file;
        } catch (const std::runtime_error& refused) {
            // The message must begin with the folder at fault. Compared are own, the slash and
            // three more letters, which explains the 4: "app" or "lua" in any letter case, since
            // the message may name either spelling.
            EXPECT_TRUE(NoCase::Equal(std::string_view(refused.what()).substr(0, own.size() + 4), own + "/" + file.substr(0, 3)))
                << refused.what();
        }
        std::filesystem::remove(own + "/" + file);
    }
}
