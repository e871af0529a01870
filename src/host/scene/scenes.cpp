/*
 * Keeps the list of scenes, whose first entry is made on first use and holds the objects that
 * outlast loads. A load finds a maker by name, has it build the objects, announces the scene,
 * unloads the others unless it is additive, and only then lists the new one and wakes its objects.
 * An unload first moves objects marked as not saved to the kept scene, then destroys the rest and
 * the scene itself. Hooks and listeners run in between and may make or unload scenes, so the order
 * of these steps matters.
 */
#include "host/scene/scenes.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/time.h"

namespace host
{

namespace
{

constexpr std::string_view KeptName = "DontDestroyOnLoad";

// Empty once that scene has ended; `Scenes::active` then chooses another.
Ref<Scene> activeScene;

struct Sources {
    std::vector<Scenes::Source> added;
    std::map<std::string, Scenes::Maker, std::less<>> builtIn;

    static Sources& Get()
    {
        static Sources& sources = *new Sources;
        return sources;
    }
    Scenes::Maker MakerOf(std::string_view name) const
    {
        // The first source that knows the name wins, so an added one can replace a built-in scene.
        // Sources get the name as it was asked for, path included.
        for (const Scenes::Source& source : added) {
            if (Scenes::Maker maker = source(name)) return maker;
        }
        const auto found = builtIn.find(name);
        return found == builtIn.end() ? nullptr : found->second;
    }
};

/// Of a path, without the extension that scene files have.
std::string_view LastPart(std::string_view path)
{
    constexpr std::string_view Extension = ".scene";
    if (path.ends_with(Extension)) path.remove_suffix(Extension.size());
    // "levels/intro.scene" gives "intro". Without a slash, `rfind` returns `npos`, which wraps to
    // 0 when 1 is added, so the whole name stays.
    return path.substr(path.rfind('/') + 1);
}

/// In no list yet. Throws when that fails, and nothing of it is left.
Ref<Scene> MakeScene(std::string_view name, const Scenes::Maker& make, std::vector<GameObject*>& roots)
{
    const Ref<Scene> scene = New<Scene>();
    scene->name = name;
    // Keeps `OnEnding` from unloading a scene that was never listed, should the maker fail.
    scene->isLoaded = false;
    try {
        make(*scene, roots);
    } catch (const std::exception&) {
        // `LoadNow` moves the objects to the scene only later, so they are destroyed one by one.
        for (GameObject* root : roots) DestroyNow(root, true);
        DestroyNow(scene.Get());
        throw;
    }
    return scene;
}

class SceneLoad : public AsyncOperation
{
public:
    SceneLoad(std::string_view name, bool additive) : name(name), additive(additive) {}

private:
    void Finish() override { Scenes::LoadNow(name, additive); }

    // A copy, as the view passed in may be gone by the time the load finishes.
    const std::string name;
    const bool additive;
};

class SceneUnload : public AsyncOperation
{
public:
    explicit SceneUnload(Ref<Scene> scene) : scene(scene) {}

private:
    void Finish() override
    {
        // None if no scene had the name, or if it has ended since.
        if (scene) Scenes::Unload(*scene);
    }

    const Ref<Scene> scene;
};

}

void Scene::Roots(std::vector<Ref<GameObject>>& found) const
{
    found.clear();
    for (const Transform* root : roots) found.push_back(&root->gameObject());
}

void Scene::DestroyObjects()
{
    // A destroyed root normally leaves the list and the next one takes its index, so `i` moves
    // only past one that stays. The size is read anew each time, which also catches roots added
    // meanwhile.
    for (size_t i = 0; i < roots.size();) {
        const Transform* root = roots[i];
        DestroyNow(&root->gameObject(), true);
        if (i < roots.size() && roots[i] == root) ++i;  // its end is under way already
    }
}

void Scene::OnEnding()
{
    // For a scene that is destroyed directly. `Unload` clears `isLoaded` before it destroys the
    // scene, so it isn't entered a second time from here.
    if (isLoaded) Scenes::Unload(*this);
}

std::vector<Scene*>& Scenes::All()
{
    static std::vector<Scene*>& scenes = *new std::vector<Scene*>;
    if (scenes.empty()) {
        const Ref<Scene> kept = New<Scene>();
        kept->name = KeptName;
        kept->isPart = true;  // it can't be destroyed, and the managers with it
        scenes.push_back(kept.Get());
    }
    return scenes;
}

Scene& Scenes::active()
{
    if (!activeScene) activeScene = count() ? At(0) : Create("");
    return *activeScene;
}

void Scenes::SetActive(Scene& scene)
{
    activeScene = &scene;
}

int Scenes::count()
{
    return static_cast<int>(All().size()) - 1;
}

Ref<Scene> Scenes::At(int index)
{
    // Index 0 is the second entry, after the kept scene.
    return index >= 0 && index < count() ? All()[static_cast<size_t>(index) + 1] : nullptr;
}

Ref<Scene> Scenes::ByName(std::string_view name)
{
    for (int i = 0; i < count(); ++i) {
        if (At(i)->NameEquals(LastPart(name))) return At(i);
    }
    return nullptr;
}

Ref<Scene> Scenes::Create(std::string_view name)
{
    const Ref<Scene> scene = New<Scene>();
    scene->name = name;
    All().push_back(scene.Get());
    return scene;
}

void Scenes::AddSource(Source source)
{
    Sources::Get().added.push_back(std::move(source));
}

void Scenes::AddBuiltIn(std::string_view name, Maker maker)
{
    // A later maker of the same name replaces the earlier one.
    Sources::Get().builtIn.insert_or_assign(std::string(name), std::move(maker));
}

Held<AsyncOperation> Scenes::LoadAsync(std::string_view name, bool additive)
{
    return AsyncOperation::Start<SceneLoad>(name, additive);
}

Held<AsyncOperation> Scenes::UnloadAsync(std::string_view name)
{
    // The name is looked up now, not when the operation finishes.
    return AsyncOperation::Start<SceneUnload>(ByName(name));
}

void Scenes::LoadNow(std::string_view name, bool additive)
{
    const Maker make = Sources::Get().MakerOf(name);
    if (!make) {
        Log::Write(LogType::Error, "Scene '" + std::string(name) + "' couldn't be loaded because no open bundle has it");
        return;
    }
    std::vector<GameObject*> roots;
    // Comes before any unloading: if the maker throws, the present scenes stay as they are.
    const Ref<Scene> scene = MakeScene(LastPart(name), make, roots);
    for (GameObject* root : roots) root->transform().MoveTo(nullptr, scene.Get());
    Log::Raise(made, *scene);
    if (!additive) {
        // The new scene isn't listed yet, so this doesn't reach it.
        UnloadThose();
        Time::sceneStart = Time::time;
    }
    scene->isLoaded = true;
    All().push_back(scene.Get());
    // Also for an additive load, if no other scene is there.
    if (count() == 1) Log::Guard(scene->applySurroundings);
    scene->applySurroundings = nullptr;
    for (GameObject* root : roots) {
        if (!root->ended()) root->Wake();
    }
    if (!scene) return;  // a hook has unloaded it
    if (!additive) SetActive(*scene);
    Log::Raise(loaded, *scene);
}

/// Those that are there now: listeners may already make others.
void Scenes::UnloadThose()
{
    // References, so that a scene which a listener unloads meanwhile reads as none and is skipped.
    std::vector<Ref<Scene>> scenes;
    for (int i = 0; i < count(); ++i) scenes.push_back(At(i));
    for (const Ref<Scene>& scene : scenes) {
        if (scene) Unload(*scene);
    }
}

void Scenes::UnloadAll()
{
    UnloadThose();
    // Comes last, since unloading the others may have moved objects here. The kept scene itself
    // stays.
    All().front()->DestroyObjects();
}

void Scenes::Unload(Scene& scene)
{
    if (&scene == All().front()) return;
    // A copy, because `KeepAcrossLoads` takes roots out of the scene's own list.
    std::vector<Ref<GameObject>> roots;
    scene.Roots(roots);
    for (const Ref<GameObject>& root : roots) {
        if ((root->hideFlags & HideFlags::NotSaved) == HideFlags::NotSaved) KeepAcrossLoads(root.Get());
    }
    scene.isLoaded = false;
    scene.DestroyObjects();
    // Before the listeners run, so that they no longer find it by index or name.
    std::erase(All(), &scene);
    Log::Raise(unloaded, scene);
    scene.DestroyObjects();  // it may still be the active one, and so have got what the listeners made
    DestroyNow(&scene);
}

void Scenes::KeepAcrossLoads(GameObject* object)
{
    if (!object || !object->scene()) return;
    // The whole tree moves, as only top-level objects belong to a scene's list.
    Transform* root = object->transform().root();
    root->MoveTo(nullptr, All().front());
}

void Scene::Describe(TypeBuilder<Scene>& t)
{
    t.Name("Host.Scene").Base<Named>();
    t.Field<Access::Read>("isLoaded", &Scene::isLoaded);
}

static const Registered<Scene> registered;

}
