#pragma once

#include "host/object/event.h"
#include "host/scene/rect_transform.h"
#include "host/scene/tag.h"

namespace host
{

struct Value;

enum class Primitive : int { Sphere, Capsule, Cylinder, Cube, Plane, Quad };

/// A node of the scene tree, made of a transform and further components. A template is the same tree outside any scene: it
/// is never active and found by no search.
class GameObject final : public Named
{
public:
    int layer = 0;
    Tag tag;

    static Ref<GameObject> Create(std::string_view name);  // at the top of the active scene
    static Ref<GameObject> CreatePrimitive(Primitive kind);
    inline static Event<GameObject*, Primitive> primitiveCreated;  // rendering and physics add what the shape needs

    static Ref<GameObject> Find(std::string_view nameOrPath);                            // active ones only
    static void FindWithTag(std::string_view tag, std::vector<Ref<GameObject>>& found);  // likewise

    bool activeSelf() const { return activeSelf_; }
    bool activeInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);
    Transform& transform() const { return node; }
    RectTransform* rectTransform() const { return node.rectangle ? &node : nullptr; }
    Ref<Scene> scene() const;  // none for a template

    template <class T>
    Ref<T> AddComponent();
    Ref<Component> AddComponent(const Type& type);

    // `T` may be a base class or an interface. Without `inactive`, what is inactive in the hierarchy is left out.
    template <class T>
    Ref<T> GetComponent() const;
    Ref<Component> GetComponent(const Type& type) const;
    Ref<Component> GetComponent(std::string_view className) const;
    template <class T>
    Ref<T> InChildren(bool inactive = false) const;  // itself first, then below
    template <class T>
    Ref<T> InParents(bool inactive = false) const;  // itself first, then upwards
    template <class T>
    void Collect(std::vector<Ref<T>>& found, bool inactive = false) const;  // as `InChildren`, all of them
    template <class T>
    void AddComponentsTo(std::vector<Ref<T>>& found) const;  // only its own

    /// Calls a described method on each component that has it, private ones too. Returns how many did.
    int CallByName(std::string_view method, const Value& argument);

    /// Shows `visit` the objects of the subtree, itself first. One that returns true ends it.
    template <class F>
    bool Visit(bool inactive, F&& visit) const;
    /// Shows `visit` its components that override one of `hooks`. They may add, end and disable others meanwhile.
    template <class F>
    void VisitHooked(uint64_t hooks, F&& visit) const;

    // For loaders and copiers, which fill a whole tree before any hook runs: `Blank` makes the root and each object below it,
    // `Attach` adds components from `Type::CreateBlank`. Then come the fields, the root's parent, and `Wake`.
    explicit GameObject(std::string_view name = "New Game Object");
    static GameObject* Blank(std::string_view name, Transform* blankParent = nullptr);
    void Attach(Component& component);
    void Wake();  // runs the hooks in the order of the tree; without a parent it joins the active scene

    static void Describe(TypeBuilder<GameObject>& t);

private:
    friend class Application;
    friend class Component;
    friend class RectTransform;
    friend class Scenes;
    friend class Transform;

    template <class T>
    static T* As(Component* component);
    template <class T>
    T* FirstOf() const;

    void OnCreated() override { Wake(); }
    void OnEnding() override;
    void Remove(Component& component);
    void AddListeners(uint64_t hook, std::vector<Component*>& listeners) const;  // those that `VisitHooked` shows
    void RefreshActive();
    void MarkActive(bool active);
    bool EndAwake();
    void EndTree();

    // There are many of these: in this order they have no gaps and fill six cache lines.
    bool activeSelf_ = true;
    bool activeInHierarchy_ = false;
    bool isAsleep = true;
    bool isEnding = false;
    mutable RectTransform node;
    Scene* inScene = nullptr;  // of a top-most object
    uint64_t hooks = 0;        // of all components that it has had
};

template <class T>
T* GameObject::As(Component* component)
{
    if constexpr (std::is_base_of_v<Component, T>) {
        if constexpr (std::is_same_v<Described<T>, T>)
            return component->Class()->Is(typeOf<T>) ? static_cast<T*>(component) : nullptr;
        else
            return dynamic_cast<T*>(component);
    } else {
        return dynamic_cast<T*>(component);
    }
}

template <class T>
Ref<T> GameObject::AddComponent()
{
    if constexpr (std::is_base_of_v<Transform, T>) {
        return AddComponent(TypeOf<T>()).template As<T>();
    } else {
        T* component = new T;
        BeginObject(*component);
        Attach(*component);
        return component;
    }
}

template <class T>
T* GameObject::FirstOf() const
{
    for (Component* c = &node; c; c = c->next) {
        if (T* t = As<T>(c)) return t;
    }
    return nullptr;
}

template <class T>
Ref<T> GameObject::GetComponent() const
{
    return FirstOf<T>();
}

template <class T>
void GameObject::AddComponentsTo(std::vector<Ref<T>>& found) const
{
    for (Component* c = &node; c; c = c->next) {
        if (T* t = As<T>(c)) found.push_back(t);
    }
}

template <class F>
void GameObject::VisitHooked(uint64_t wanted, F&& visit) const
{
    if (!(hooks & wanted)) return;
    for (Component* c = node.next; c; c = c->next) {
        if ((c->hooks_ & wanted) && !c->ended()) visit(*c);
    }
}

template <class F>
bool GameObject::Visit(bool inactive, F&& visit) const
{
    if (!inactive && !activeInHierarchy_) return false;
    GameObject& self = const_cast<GameObject&>(*this);
    if constexpr (std::is_void_v<std::invoke_result_t<F&, GameObject&>>)
        visit(self);
    else if (visit(self))
        return true;
    for (const Transform* child : node.children_) {
        if (child->gameObject().Visit(inactive, visit)) return true;
    }
    return false;
}

template <class T>
Ref<T> GameObject::InChildren(bool inactive) const
{
    T* found = nullptr;
    Visit(inactive, [&](GameObject& object) { return (found = object.FirstOf<T>()) != nullptr; });
    return found;
}

template <class T>
Ref<T> GameObject::InParents(bool inactive) const
{
    for (const Transform* at = &node; at; at = at->parent()) {
        const GameObject& object = at->gameObject();
        if (!inactive && !object.activeInHierarchy_) continue;
        if (T* found = object.FirstOf<T>()) return found;
    }
    return nullptr;
}

template <class T>
void GameObject::Collect(std::vector<Ref<T>>& found, bool inactive) const
{
    found.clear();
    Visit(inactive, [&](GameObject& object) { object.AddComponentsTo(found); });
}

}
