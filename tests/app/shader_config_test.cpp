/*
 * Checks how shaders are matched by name, alone and against a configured list, and that the
 * configuration can be read by member name.
 */
#include "app/const/shader_config_data.h"
#include "app/const/shader_const.h"
#include "host/object/describe.h"
#include "host/render/materials/shader.h"

using namespace Draxen::Const;

TEST(ShaderConfig, TellsShadersByName)
{
    const Ref<Shader> shader = New<Shader>();
    shader->name = "Mobile/Velmara Shaders/Tree/TreeLeaf";
    // The last argument decides whether a longer name that ends in the given one, here after
    // "Mobile/", counts as a match.
    EXPECT_TRUE(ShaderConfigData::IsShader(*shader, "Velmara Shaders/Tree/TreeLeaf", true));
    EXPECT_FALSE(ShaderConfigData::IsShader(*shader, "Velmara Shaders/Tree/TreeLeaf", false));

    const Ref<ShaderConfigData> config = New<ShaderConfigData>();
    // Without that tolerance the "Mobile/" name is in the list, but the same shader under "Low/"
    // isn't.
    EXPECT_TRUE(ShaderConfigData::IsInShaderList(*shader, config->crossfadeShaders, false));
    shader->name = "Low/Velmara Shaders/Tree/TreeLeaf";
    EXPECT_FALSE(ShaderConfigData::IsInShaderList(*shader, config->crossfadeShaders, false));
    EXPECT_FALSE(ShaderConfigData::IsHair(*shader));  // nothing is loaded yet
    EXPECT_EQ(ShaderConst::ID_MAINTEX, Shader::PropertyToId("_MainTex"));
    EXPECT_EQ(TypeOf<ShaderConfigData>().FindMember("_fftTexNumber")->Get(config.Get()).As<int>(), 20);
    DestroyNow(config.Get());
    DestroyNow(shader.Get());
    FreeEnded();
}
