/*
 * Registers a source that looks up a scene by name in the open bundles and returns a maker for the
 * first match. When run, the maker reads the scene's objects as its roots and leaves a function in
 * the scene that applies the render settings later.
 */
#include "host/assets/asset_reader.h"
#include "host/render/render_settings.h"
#include "host/scene/scenes.h"

namespace host
{

/// Finds scenes in the open bundles, by any of their names and by the last part of it.
class SceneContent
{
public:
    static Scenes::Maker Find(std::string_view name)
    {
        // "a/b/Hall" gives "Hall"; without a slash, rfind's npos plus 1 wraps to 0 and the whole
        // name is taken.
        const std::string_view last = name.substr(name.rfind('/') + 1);
        for (const auto& [bundleName, bundle] : AssetBundle::OpenBundles()) {
            if (!bundle) continue;
            for (const AssetBundle::Entry& entry : bundle->entries) {
                if (entry.type != AssetBundle::SceneType) continue;
                if (IsNamed(entry, name, last)) {
                    // The entry is held by reference, so the bundle's entries must stay in place
                    // until the maker has run.
                    return [bundle, &entry](Scene& scene, std::vector<GameObject*>& roots) {
                        Make(*bundle, entry.content, scene, roots);
                    };
                }
            }
        }
        return nullptr;
    }

private:
    static bool IsNamed(const AssetBundle::Entry& entry, std::string_view name, std::string_view last)
    {
        for (const JsonView its : entry.content.Find("names")) {
            if (NoCase::Equal(its.AsText(), name)) return true;
        }
        return NoCase::Equal(entry.objectName, last);
    }

    static void Make(AssetBundle& bundle, JsonView content, Scene& scene, std::vector<GameObject*>& roots)
    {
        // Shared because the function stored in the scene still needs the reader after this
        // returns.
        const auto reader = std::make_shared<AssetReader>(bundle);
        roots = reader->ReadObjects(content.Find("objects"));
        if (const JsonView settings = content.Find("settings"))
            scene.applySurroundings = [=] { JsonFields::Read(settings, TypeOf<RenderSettings>(), nullptr, reader.get()); };
    }
};

static const bool attached = (Scenes::AddSource(&SceneContent::Find), true);

}
