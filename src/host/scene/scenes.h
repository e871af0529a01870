#pragma once

#include "host/scene/async_operation.h"
#include "host/scene/game_object.h"

namespace host
{

/// A set of top-level objects that come and go together. It ends when it is unloaded.
class Scene final : public Named
{
public:
    bool isLoaded = true;
    Callback<void()> applySurroundings;  // from its maker, for when it is the only scene

    void Roots(std::vector<Ref<GameObject>>& found) const;

    static void Describe(TypeBuilder<Scene>& t);

private:
    friend class Scenes;
    friend class Transform;

    void OnEnding() override;
    void DestroyObjects();

    std::vector<Transform*> roots;
};

/// All scenes. New objects go to the active one.
class Scenes
{
public:
    inline static Event<Scene&> made;  // its objects are there, asleep, and what it will replace still stands
    inline static Event<Scene&> loaded, unloaded;

    /// Makes a scene's top-most objects, blank as `GameObject::Blank` leaves them; they wake once all are there.
    using Maker = Callback<void(Scene& scene, std::vector<GameObject*>& roots)>;
    /// Returns none for names that it doesn't know.
    using Source = Callback<Maker(std::string_view name)>;
    static void AddSource(Source source);  // asked in the order of adding, before those built in
    static void AddBuiltIn(std::string_view name, Maker maker);

    /// Without `additive`, the new scene replaces all others. The last part of the name becomes the scene's.
    static Held<AsyncOperation> LoadAsync(std::string_view name, bool additive = false);
    static Held<AsyncOperation> UnloadAsync(std::string_view name);

    static Scene& active();
    static void SetActive(Scene& scene);
    static int count();  // without the kept objects' scene
    static Ref<Scene> At(int index);
    static Ref<Scene> ByName(std::string_view name);
    static Ref<Scene> Create(std::string_view name);
    // the same within the call
    static void LoadNow(std::string_view name, bool additive = false);
    static void Unload(Scene& scene);
    static void UnloadAll();  // kept objects too
    /// The object, with all that it belongs to, moves to the scene "DontDestroyOnLoad", which no load touches.
    static void KeepAcrossLoads(GameObject* object);

    /// As `GameObject::Visit`, through all scenes.
    template <class F>
    static bool Visit(bool inactive, F&& visit);
    template <class F>
    static bool VisitRoots(F&& visit);  // the top-most ones, inactive ones too, until it returns true

private:
    static void UnloadThose();
    static std::vector<Scene*>& All();  // the kept objects' scene comes first
};

/// The first active `T` of all scenes.
template <class T>
Ref<T> FindFirst()
{
    Ref<T> found;
    Scenes::Visit(false, [&](GameObject& object) { return static_cast<bool>(found = object.GetComponent<T>()); });
    return found;
}

template <class T>
void FindAll(std::vector<Ref<T>>& found, bool inactive = false)
{
    found.clear();
    Scenes::Visit(inactive, [&](GameObject& object) { object.AddComponentsTo(found); });
}

template <class F>
bool Scenes::VisitRoots(F&& visit)
{
    for (const Scene* scene : All()) {
        for (const Transform* root : scene->roots) {
            if (visit(root->gameObject())) return true;
        }
    }
    return false;
}

template <class F>
bool Scenes::Visit(bool inactive, F&& visit)
{
    return VisitRoots([&](GameObject& root) { return root.Visit(inactive, visit); });
}

}
