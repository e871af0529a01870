#pragma once

#include "resources/pack/source_folders.h"

namespace Draxen::Pack
{

/// Makes bundles of sources. Each file becomes a bundle that is named by its path in lower case; so does each
/// folder with a "bundle.json", together with all files in it.
///
/// An ".asset", ".prefab", ".mat", ".shader" or ".scene" is a description in JSON: the asset's "type", where the ending doesn't
/// tell it, and its saved members, or the "objects" of a template. A text "bundle" or "bundle#asset" refers to another asset.
/// Pictures become textures, and everything else its plain bytes.
///
/// Shaders that the client looks for and the sources don't bring come from the application. A map of all is made too, and a
/// list of which of the folder's bundles need which others.
///
/// A "bundle.json" may set the bundle's "attributes" and list its "assets" in full. In such a list "@name" stands for the bytes
/// of a file beside it.
class BundleBuilder
{
public:
    /// Reads every description as the game will, and throws `SourceError` for what the game couldn't use.
    static void Build(const SourceFolders& sources, const std::string& bundleFolder);

    /// Makes the one bundle that `BuiltinContent` reads. Its assets are named by their paths without the ending, and refer to one
    /// another as "builtin#path".
    static void BuildBuiltin(const SourceFolders& sources, const std::string& applicationFolder);
};

}
