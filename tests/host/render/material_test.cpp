/*
 * Checks the values a shader is drawn with, from a bare property block up to a material that falls
 * back on its shader's defaults, and beside them a collection of shader variants and a compute
 * buffer. The material tests build Shaders first, since the builtin text must be registered before
 * Find can return the two shaders. Values are mostly set through one method and read through
 * another, so the tests pin what the two share: one place per name, one order of passes, one rule
 * for which queue wins.
 */
#include "host/render/materials/material.h"
#include "host/object/json.h"
#include "host/object/json_fields.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/property_block.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"

using namespace host;

namespace
{

// Two shaders told apart by their queues, 2000 and 3000. Tests that need them build their own
// Shaders, so the same names are registered again within one run.
struct Shaders {
    Ref<Shader> solid, glass;

    Shaders()
    {
        // The order in "passes" gives the pass indices: ForwardBase is found at 0 and PreDepth at
        // 1. The name to look for is the part after the colon.
        Shader::AddBuiltin(R"([
            {"name": "Test/Solid", "queue": 2000, "passes": ["FORWARD:ForwardBase", "PreDepth"],
             "properties": {"_Alpha": 0.25, "_Color": [1, 2, 3, 4], "_MainTex": "white"}},
            {"name": "Test/Glass", "like": "Test/Solid", "queue": 3000}])");
        solid = Shader::Find("Test/Solid"), glass = Shader::Find("Test/Glass");
    }
};

}

TEST(PropertyValues, SharePlacesAndKeepFirstLength)
{
    PropertyBlock block;
    // Name and id lead to the same place, and the float 5 is read back as the number 5, not as its
    // bits.
    block.SetFloat("_SrcBlend", 5);
    EXPECT_EQ(block.GetInt(Shader::PropertyToId("_SrcBlend")), 5);
    // A green of 2 comes back as y unchanged, neither clamped to 1 nor converted to another colour
    // space.
    block.SetColor("_Tint", {0.5f, 2, 0, 1});
    EXPECT_FLOAT_EQ(block.GetVector("_Tint").y, 2);

    // Scale and offset are halves of one vector, scale in x and y, offset in z and w, so setting
    // the second must leave the first as it was.
    block.SetTextureScale("_MainTex", {2, 3});
    block.SetTextureOffset("_MainTex", {4, 5});
    EXPECT_EQ(block.GetVector("_MainTex_ST"), (Vector4{2, 3, 4, 5}));

    // The first array fixes the length at 4: of the six later vectors four are kept, with their
    // new values. The matrix of the same name has a place of its own and survives both calls.
    const std::vector<Vector4> four(4, Vector4::One), six(6, Vector4{2, 2, 2, 2});
    block.SetMatrix("_Shadow", Matrix4::Identity);
    block.SetVectorArray("_Shadow", four);
    block.SetVectorArray("_Shadow", six);
    EXPECT_EQ(block.GetVectorArray("_Shadow"), std::vector<Vector4>(4, six[0]));
    EXPECT_EQ(block.GetMatrix("_Shadow"), Matrix4::Identity);

    // These bits are a NaN whose quiet bit is clear. A copy that did arithmetic on the float could
    // set that bit, and a NaN never equals itself, so the bits are compared instead of the floats.
    const float pattern = std::bit_cast<float>(0x7FA12345);  // an id in a float's clothes
    block.SetVector("_Packed", {pattern, 0, 0, 0});
    const PropertyBlock copy = block;
    EXPECT_EQ(std::bit_cast<uint32_t>(copy.GetVector("_Packed").x), 0x7FA12345u);
    block.Clear();
    EXPECT_TRUE(block.IsEmpty());
    EXPECT_FALSE(copy.IsEmpty());
}

TEST(Material, QueueFollowsTheShaderUntilItHasItsOwn)
{
    const Shaders shaders;
    const Ref<Material> material = New<Material>(shaders.solid.Get());
    EXPECT_EQ(material->renderQueue(), 2000);
    // The material's own queue of 2450 lasts only until the next SetShader, which brings in the
    // 3000 of the new shader. The float and the keyword outlast the change.
    material->SetRenderQueue(2450);
    material->SetFloat("_Alpha", 1);
    material->EnableKeyword("_RIM_ON");

    material->SetShader(shaders.glass.Get());
    EXPECT_EQ(material->renderQueue(), 3000);
    EXPECT_FLOAT_EQ(material->GetFloat("_Alpha"), 1);
    EXPECT_TRUE(material->IsKeywordEnabled("_RIM_ON"));

    // Copying takes over the queue and the keywords but not the shader. So -1, which drops the own
    // queue, leads back to the 2000 of Test/Solid and not to the 3000 of the material copied from.
    const Ref<Material> other = New<Material>(shaders.solid.Get());
    material->SetRenderQueue(2501);
    other->CopyPropertiesFrom(*material);
    EXPECT_EQ(other->renderQueue(), 2501);
    EXPECT_TRUE(other->IsKeywordEnabled("_RIM_ON"));
    EXPECT_EQ(other->shader(), shaders.solid);
    other->SetRenderQueue(-1);
    EXPECT_EQ(other->renderQueue(), 2000);
}

TEST(Material, AUsedOneBecomesLikeACopyOrLikeNew)
{
    const Shaders shaders;
    const Ref<Material> pooled = New<Material>(shaders.solid.Get()), model = New<Material>(shaders.solid.Get());
    model->SetShaderPassEnabled("ForwardBase", false);
    model->EnableKeyword("_DYE_ON");
    model->enableInstancing = true;
    // PreDepth is switched off only here, not in the model. That it is on again after the copy
    // shows that pass states are replaced, not merged.
    pooled->SetShaderPassEnabled("PreDepth", false);
    pooled->CopyPropertiesFrom(*model);
    EXPECT_FALSE(pooled->IsPassEnabled(0));
    EXPECT_TRUE(pooled->IsPassEnabled(1));
    EXPECT_TRUE(pooled->enableInstancing);

    // An own queue, a disabled pass and a keyword are all present now, so clearing has something
    // of each kind to take back.
    pooled->SetRenderQueue(3001);
    pooled->ClearSavedProperties();
    EXPECT_EQ(pooled->renderQueue(), 2000);
    EXPECT_TRUE(pooled->IsPassEnabled(0));
    EXPECT_FALSE(pooled->IsKeywordEnabled("_DYE_ON"));
}

TEST(Material, ReadsDefaultsAndForgetsEndedTextures)
{
    const Shaders shaders;
    const Ref<Material> material = New<Material>(shaders.solid.Get());
    EXPECT_FLOAT_EQ(material->GetFloat("_Alpha"), 0.25f);
    EXPECT_EQ(material->GetColor("_Color"), Color(1, 2, 3, 4));
    // The default "white" makes the property known, yet GetTexture gives nothing until a texture
    // has been set.
    EXPECT_TRUE(material->HasProperty("_MainTex"));
    EXPECT_FALSE(material->HasProperty("_Other"));
    EXPECT_FALSE(material->GetTexture("_MainTex"));

    const Ref<Texture2D> texture = New<Texture2D>(2, 2);
    material->SetTexture("_MainTex", texture.Get());
    EXPECT_EQ(material->mainTexture(), Ref<Texture>(texture));
    // The local Ref still holds the texture, so the material has to notice that it has ended, not
    // that its last holder is gone.
    DestroyNow(texture.Get());
    EXPECT_TRUE(material->GetTexture("_MainTex") == nullptr);

    EXPECT_EQ(material->FindPass("PreDepth"), 1);
    EXPECT_EQ(material->FindPass("ForwardBase"), 0);
    EXPECT_EQ(material->FindPass("Caster"), -1);
    material->SetShaderPassEnabled("ForwardBase", false);
    EXPECT_FALSE(material->IsPassEnabled(0));
    EXPECT_TRUE(material->IsPassEnabled(1));
}

TEST(Material, ComesWithContent)
{
    const Shaders shaders;
    // Content names a shader by text, and this turns the text into the object and back. A null
    // object is written as an empty Json.
    struct Names : JsonFields::References {
        Ref<Object> Read(JsonView reference, const Type*) override { return Shader::Find(reference.AsText()); }
        Json Write(Object* object) override { return object ? Json(object->GetName()) : Json(); }
    } names;
    const Ref<Material> material = New<Material>();
    // Keywords and floats are deliberately out of alphabetical order: the keywords must come back
    // sorted, and both floats must be found by name.
    const Json content = Json::Parse(R"({"queue": 2600, "shader": "Test/Glass", "shaderKeywords": ["_B", "_A"],
        "floats": [{"name": "_Zeta", "value": 2}, {"name": "_Alpha", "value": 0.5}]})");
    // Read fills the fields and Created then completes the object, so the material is questioned
    // only after both. Its own queue of 2600 wins over the shader's 3000.
    JsonFields::Read(content, TypeOf<Material>(), material.Get(), &names);
    ObjectTable::Created(*material);
    EXPECT_EQ(material->renderQueue(), 2600);
    EXPECT_FLOAT_EQ(material->GetFloat("_Alpha"), 0.5f);
    EXPECT_FLOAT_EQ(material->GetFloat("_Zeta"), 2);
    EXPECT_EQ(material->shaderKeywords(), (std::vector<std::string>{"_A", "_B"}));
}

TEST(ShaderVariants, CountsAndIgnoresNone)
{
    const Shaders shaders;
    const Ref<ShaderVariantCollection> variants = New<ShaderVariantCollection>();
    // The same two keywords in another order are the same variant, so the second Add reports false
    // and the count stays at 1.
    const std::vector<std::string> ab{"_A", "_B"}, ba{"_B", "_A"};
    EXPECT_TRUE(variants->Add(shaders.solid.Get(), 0, ab));
    EXPECT_FALSE(variants->Add(shaders.solid.Get(), 0, ba));
    EXPECT_FALSE(variants->Add(nullptr, 0, ab));
    EXPECT_EQ(variants->variantCount(), 1);
}

TEST(ComputeBuffer, KeepsToItsSize)
{
    const Held<ComputeBuffer> buffer = Make<ComputeBuffer>(4, 4);
    // Copies two numbers from index 1 of the source to index 2 of the buffer, so 2 and 3 land in
    // the last two places. What was never written reads as 0.
    buffer->SetData(std::vector<int>{1, 2, 3, 4, 5}, 1, 2, 2);
    EXPECT_EQ(buffer->GetData<int>(), (std::vector<int>{0, 0, 2, 3}));
    // Five ints take 20 bytes, and the buffer has 16.
    EXPECT_THROW(buffer->SetData(std::vector<int>(5)), std::out_of_range);
    EXPECT_THROW(Make<ComputeBuffer>(0, 4), std::invalid_argument);
}
