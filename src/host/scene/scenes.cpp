#include "host/scene/scenes.h"

#include "host/object/describe.h"

namespace host
{

static constexpr std::string_view KeptName = "DontDestroyOnLoad";
static Ref<Scene> activeScene;

std::vector<Scene*>& Scenes::All()
{
    static std::vector<Scene*>& scenes = *new std::vector<Scene*>;
    if (scenes.empty()) {
        const Ref<Scene> kept = New<Scene>();
        kept->name = KeptName;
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
    return index >= 0 && index < count() ? All()[static_cast<size_t>(index) + 1] : nullptr;
}

Ref<Scene> Scenes::ByName(std::string_view name)
{
    for (int i = 0; i < count(); ++i) {
        if (At(i)->NameEquals(name)) return At(i);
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

void Scene::DestroyObjects()
{
    for (size_t i = 0; i < roots.size();) {
        const Transform* root = roots[i];
        DestroyNow(&root->gameObject(), true);
        if (i < roots.size() && roots[i] == root) ++i;  // its end is under way already
    }
}

void Scenes::UnloadAll()
{
    while (count()) Unload(*At(0));
    All().front()->DestroyObjects();
}

void Scenes::Unload(Scene& scene)
{
    if (&scene == All().front()) return;
    scene.isLoaded = false;
    scene.DestroyObjects();
    std::erase(All(), &scene);
    unloaded.Raise(scene);
    DestroyNow(&scene);
}

void Scenes::KeepAcrossLoads(GameObject* object)
{
    if (!object || !object->scene()) return;
    Transform* root = object->transform().root();
    root->MoveTo(nullptr, All().front());
}

void Scene::Roots(std::vector<Ref<GameObject>>& found) const
{
    found.clear();
    for (const Transform* root : roots) found.push_back(&root->gameObject());
}

void Scene::OnEnding()
{
    if (isLoaded) Scenes::Unload(*this);
}

void Scene::Describe(TypeBuilder<Scene>& t)
{
    t.Name("Host.Scene").Base<Object>();
    t.Field<Access::Read>("isLoaded", &Scene::isLoaded);
}

static const Registered<Scene> registered;

}
