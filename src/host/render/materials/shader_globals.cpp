/*
 * Creates the one set of values and the one set of keywords behind ShaderGlobals, each at its
 * first use, and registers ShaderGlobals and PropertyBlock, which share DescribeValues for their
 * value methods.
 */
#include "host/render/materials/shader_globals.h"

#include "host/render/materials/property_block.h"
#include "host/render/materials/property_kind.h"
#include "host/render/textures/texture.h"

namespace host
{

// Both live to the very end: static objects of the client may still speak to them then.
PropertyValues& ShaderGlobals::values()
{
    // Only the reference is static, so no destructor runs for the values at exit.
    static PropertyValues& values = *new PropertyValues;
    return values;
}

Keywords& ShaderGlobals::keywords()
{
    static Keywords& keywords = *new Keywords;
    return keywords;
}

void ShaderGlobals::Describe(TypeBuilder<ShaderGlobals>& t)
{
    t.Name("Host.ShaderGlobals");
    t.Method("EnableKeyword", &ShaderGlobals::EnableKeyword);
    t.Method("DisableKeyword", &ShaderGlobals::DisableKeyword);
    t.Method("IsKeywordEnabled", &ShaderGlobals::IsKeywordEnabled);
    DescribeValues(t);
}

void PropertyBlock::Describe(TypeBuilder<PropertyBlock>& t)
{
    t.Name("Host.PropertyBlock").Base<Shared>();
    t.Constructor<>();
    t.Method("Clear", &PropertyBlock::Clear);
    DescribeValues(t);
}

static const Registered<ShaderGlobals, PropertyBlock> registered;

}
