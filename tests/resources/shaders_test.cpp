/*
 * Checks which variant of a shader is chosen for a wanted quality, both when a shader is asked for
 * by name and when a bundle is opened. The fixture writes a small set of shader bundles and the
 * map that lists them, then has the resource manager read that map. The tests then set a
 * ShaderQuality or the static resConfigLevel and compare the names that come back. The last test
 * follows preloaded shaders through a clearing of the cache.
 */
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "render/quality/shader_quality.h"
#include "script/lua_table.h"
#include "support/captured_log.h"
#include "support/loaded_content.h"

using namespace Draxen;
using Manager::ResourcesManager;
using Quality::ShaderQuality;
using ResConfigLevel = ResourcesManager::ResConfigLevel;

namespace
{

/// Shaders of a few families, each in the variants that its line names; and one in a variant that the client doesn't know.
struct ShadersTest : testing::Test, LoadedContent {
    CapturedLog log;

    ShadersTest()
    {
        // The map begins with the entry of the unknown variant 7, so every entry that `add`
        // appends can start with a comma.
        std::string map = R"({"shaderName": "New/Glow", "shaderPath": "shader/shaders/glow", "variant": 7})";
        // The first word of `bundle` is the file name, the others are the endings to write. "leaf
        // nm mb" gives leaf.nm and leaf.mb, the latter holding "Mobile/Velmara Shaders/Tree/Leaf",
        // and skips .lw. The endings are searched for in the whole string, so a file name must not
        // itself contain nm, lw or mb.
        const auto add = [&](const std::string& bundle, const std::string& name) {
            const std::pair<const char*, const char*> variants[] = {{"", ".nm"}, {"Low/", ".lw"}, {"Mobile/", ".mb"}};
            for (int variant = 0; variant < 3; ++variant) {
                const auto [start, end] = variants[variant];
                if (bundle.find(end + 1) == std::string::npos) continue;
                const std::string base = "shader/shaders/" + bundle.substr(0, bundle.find(' ')), full = start + name;
                Write(base + end, R"("type": "Shader", "name": ")" + full + R"(")", full);
                map += Format(R"(, {{"shaderName": "{0}", "shaderPath": "{1}", "variant": {2}}})", full, base, variant);
            }
        };
        add("skin nm lw mb", "Velmara Shaders/Character/Skin");
        add("leaf nm mb", "Velmara Shaders/Tree/Leaf");
        add("glow nm", "Effect/Glow");
        add("plain nm lw", "Util/Plain");
        Write("shader/assets/shader_map.asset",
              R"("type": "Draxen.Loader.Shader.ShaderMap", "noCacheShaders": ["Effect/Glow"], "shaders": [)" + map + "]",
              "shader_map.asset");
        // Comes last, since the map has to be written before it can be read.
        res->InitShaderMap();
    }
    // resConfigLevel is static and outlives the fixture; left at Low, it would decide the variants
    // in later tests too.
    ~ShadersTest() override { ResourcesManager::resConfigLevel = ResConfigLevel::None; }

    // Turns a shader that was not found into an empty name, so that a failed comparison prints
    // names instead of reading through null.
    std::string Found(std::string_view name)
    {
        const Ref<Shader> shader = res->GetShaderByName(name);
        return shader ? shader->name : "";
    }
};

}

TEST_F(ShadersTest, FitTheQualityOfTheirFamily)
{
    // No quality is set yet: the normal variant is still returned, and the error is logged once.
    EXPECT_EQ(Found("Velmara Shaders/Character/Skin"), "Velmara Shaders/Character/Skin");
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "Load shader error, QualityManager is null"), 1);
    const auto quality = Make<ShaderQuality>(1, 1, 1, 2, 3), other = Make<ShaderQuality>(1, 1, 1, 1, 1);
    // Neither the null before `quality` nor `other` after it may take its place. The bundle test
    // sets `quality` alone and gets the same Mobile variants for Skin and Leaf.
    res->SetShaderQuality(nullptr);
    res->SetShaderQuality(quality.Get());
    res->SetShaderQuality(other.Get());
    EXPECT_EQ(Found("Velmara Shaders/Character/Skin"), "Mobile/Velmara Shaders/Character/Skin");
    EXPECT_EQ(Found("Velmara Shaders/Tree/Leaf"), "Mobile/Velmara Shaders/Tree/Leaf") << "there is no lower one";
    EXPECT_EQ(Found("Effect/Glow"), "Effect/Glow");
    EXPECT_EQ(Found("Util/Plain"), "Low/Util/Plain") << "of no family";
    EXPECT_EQ(Found("unknown"), "");

    // The config level goes before the quality: Skin was Mobile a moment ago and is now Low,
    // though the quality has not changed.
    ResourcesManager::resConfigLevel = ResConfigLevel::Low;
    EXPECT_EQ(Found("Velmara Shaders/Character/Skin"), "Low/Velmara Shaders/Character/Skin");
}

TEST_F(ShadersTest, BundlesOpenInTheVariantThatFits)
{
    using Load::AssetBundles::AssetBundleManager;
    const auto opened = [](std::string_view name) {
        bool manualUnload = false;
        return AssetBundleManager::OnLoadShaderBundle(name, manualUnload) + (manualUnload ? "!" : "");
    };
    // The ending asked for does not decide the result. Without a quality, .lw is answered with
    // .nm, and a name with no ending at all is matched to its family as well.
    EXPECT_EQ(opened("shader/shaders/skin.lw"), "shader/shaders/skin.nm");
    EXPECT_EQ(opened("shader/shaders/glow"), "shader/shaders/glow.nm!");
    const auto quality = Make<ShaderQuality>(1, 1, 1, 2, 3);
    res->SetShaderQuality(quality.Get());
    EXPECT_EQ(opened("shader/shaders/skin.nm"), "shader/shaders/skin.mb");
    EXPECT_EQ(opened("shader/shaders/leaf.nm"), "shader/shaders/leaf.mb");
    EXPECT_EQ(opened("shader/shaders/glow.mb"), "shader/shaders/glow.nm!");
    // The map has no such family, so the name comes back unchanged, and the error names it with
    // its ending cut off.
    EXPECT_EQ(opened("shader/shaders/other.mb"), "shader/shaders/other.mb");
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "shader config error shader/shaders/other.mb baseName shader/shaders/other"), 1);
    ResourcesManager::resConfigLevel = ResConfigLevel::Low;
    EXPECT_EQ(opened("shader/shaders/skin.nm"), "shader/shaders/skin.lw");
}

TEST_F(ShadersTest, AreMadeReadyByAnObjectOnAPanel)
{
    run.Start();
    const Ref<GameObject> panel = GameObject::Create("panel");
    const auto names = run.scripts->DoString<Held<LuaTable>>("return {'Effect/Glow', 'Util/Plain'}");
    // The second call with the same names and panel must not add another object, hence the single
    // child expected below.
    for (int i = 0; i < 2; ++i) res->PreLoadShader(names.Get(), &panel->transform());
    ASSERT_EQ(panel->transform().childCount(), 1);
    const Ref<Shader> glow = res->GetShaderByName("Effect/Glow");
    EXPECT_EQ(panel->InChildren<MeshRenderer>()->sharedMaterials()[0]->shader(), glow);
    res->PreLoadAndCompileShader(names.Get());
    EXPECT_NE(res->DumpShaderCache().find("Effect/Glow Effect/Glow\n"), std::string::npos) << res->DumpShaderCache();
    // Clearing empties the dump of the cache but must not take the shader from the material that
    // uses it, and the next request by name has to find Glow again.
    res->ClearCache();
    EXPECT_EQ(res->DumpShaderCache().find("Effect/Glow"), std::string::npos);
    EXPECT_EQ(panel->InChildren<MeshRenderer>()->sharedMaterials()[0]->shader(), glow) << "which still draws";
    EXPECT_EQ(Found("Effect/Glow"), "Effect/Glow");
    DestroyNow(panel.Get());
}
