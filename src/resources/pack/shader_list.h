#pragma once

#include "core/names.h"
#include "host/object/json.h"

namespace Draxen::Pack
{

/// The shaders of a game, for the client's map of them. Each variant has a folder of sources: "Shader/Shaders", and the same
/// with "_Mobile" and "_Low". Their bundles lie in one folder and differ in the ending.
class ShaderList
{
public:
    /// Of a source, by its path in lower case. Other sources keep their path.
    static std::string BundleOfSource(std::string_view path);
    /// By the shader's name, which begins with its variant.
    static std::string BundleOfShader(std::string_view shaderName);
    /// The name by which materials know a shader, whichever variant is loaded.
    static std::string CommonName(std::string_view bundleName);

    void Add(std::string_view bundleName, std::string_view shaderName);
    Json ToShaderMap();

private:
    Json shaders = Json::List();
};

}
