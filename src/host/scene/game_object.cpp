/*
 * Keeps trees of objects, each a chain of components headed by its own transform, in step with
 * what is active. `Wake`, `SetActive` and ending lead to `RefreshActive`, which first settles the
 * flags of the subtree and lists the components, then lets each catch up, so that hooks meet
 * finished flags. Ending goes on to end the components that have woken, cuts the tree loose and
 * ends its table entries. Lookups and searches walk the same chains and children.
 */
#include "host/scene/game_object.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "host/scene/template_changes.h"

namespace host
{

namespace
{

/// The components whose hooks run next. Hooks may change the tree and so begin another such list, on top of this one.
class Turns
{
public:
    Turns() = default;
    Turns(const Turns&) = delete;
    // The lists share one stack, so they must end in the reverse order of their beginning. If the
    // outer one fills places 0 to 4, a hook's own list begins at 5, and its end cuts the stack
    // back to 5.
    ~Turns() { stack.resize(first); }

    static void Add(Component& component) { stack.push_back(&component); }
    template <class F>
    bool Each(F&& call) const
    {
        // The end is fixed before the first call, and items are taken by index, since a list begun
        // inside `call` may move the vector's memory.
        const size_t end = stack.size();
        for (size_t i = first; i < end; ++i) call(*stack[i]);
        return end > first;
    }

private:
    inline static std::vector<Component*> stack;
    const size_t first = stack.size();
};

}

GameObject::GameObject(std::string_view name)
{
    this->name = name;
    node.isPart = true;
    node.object = this;
    node.transform_ = &node;
    ObjectTable::Begin(node, typeOf<Transform>.Number());
}

Ref<GameObject> GameObject::Create(std::string_view name)
{
    return New<GameObject>(name);
}

Ref<GameObject> GameObject::CreatePrimitive(Primitive kind)
{
    static constexpr const char* names[] = {"Sphere", "Capsule", "Cylinder", "Cube", "Plane", "Quad"};
    if (static_cast<size_t>(kind) >= std::size(names)) throw std::invalid_argument("no such primitive shape");
    const Ref<GameObject> object = Create(names[static_cast<size_t>(kind)]);
    primitiveCreated.Raise(object.Get(), kind);
    return object;
}

// The root stays asleep, which keeps everything below it inactive. The others must not:
// `MarkActive` passes over sleeping children, so the root's `Wake` would not reach them.
GameObject* GameObject::Blank(std::string_view name, Transform* blankParent)
{
    GameObject* object = new GameObject(name);
    BeginObject(*object);
    if (blankParent) {
        object->isAsleep = false;  // as its parent is
        object->node.parent_ = blankParent;
        blankParent->children_.push_back(&object->node);
    }
    return object;
}

void GameObject::Wake()
{
    isAsleep = false;
    if (!node.parent_ && !inScene) node.MoveTo(nullptr, &Scenes::active());
    RefreshActive();
}

Ref<Scene> GameObject::scene() const
{
    return node.root()->gameObject().inScene;
}

void GameObject::SetActive(bool active)
{
    if (activeSelf_ == active) return;
    // The flag is kept even below an inactive parent, where `RefreshActive` finds nothing to
    // change; it counts once the parent becomes active.
    activeSelf_ = active;
    RefreshActive();
}

/// Brings the subtree in line with the flags, then runs the hooks that are due, in the order of the tree. Hooks may change
/// anything: each component looks again when it is its turn, and none is freed before the end of the frame.
void GameObject::RefreshActive()
{
    // A top-most object is surrounded by its scene. A template has none, so it stays inactive
    // whatever its own flag says.
    const bool surrounded = node.parent_ ? node.parent_->gameObject().activeInHierarchy_ : inScene != nullptr;
    const bool active = activeSelf_ && surrounded && !isAsleep && !isEnding;
    if (active == activeInHierarchy_) return;

    // Must exist before `MarkActive`, which adds to the list begun last.
    const Turns turns;
    MarkActive(active);
    turns.Each([](Component& component) { component.CatchUp(); });
}

// The caller has found that this object changes. A child that is switched off, asleep or ending
// was inactive and stays so, hence its whole subtree is skipped. Parents are listed before
// children, components in the order of adding.
void GameObject::MarkActive(bool active)
{
    activeInHierarchy_ = active;
    if (hooks & Hooks::LifeCycle) {
        for (Component* c = node.next; c; c = c->next) {
            if (c->hooks_ & Hooks::LifeCycle) Turns::Add(*c);
        }
    }
    for (const Transform* child : node.children_) {
        GameObject& below = child->gameObject();
        if (below.activeSelf_ && !below.isAsleep && !below.isEnding) below.MarkActive(active);
    }
}

Ref<Component> GameObject::AddComponent(const Type& type)
{
    // The transform exists from the start, so asking for one returns it, with a rectangle added if
    // a `RectTransform` is wanted.
    if (type.Built().Is(TypeOf<Transform>())) {
        if (&type == &typeOf<RectTransform>) node.AddRectangle();
        return &node;
    }
    Object* made = dynamic_cast<Object*>(type.CreateBlank());
    Component* component = dynamic_cast<Component*>(made);
    if (!component) {
        DestroyNow(made, true);
        throw std::invalid_argument(std::string(type.name) + " is no class of components");
    }
    Attach(*component);
    return component;
}

void GameObject::Attach(Component& component)
{
    if (isAsset) ++templateChanges;
    Component* last = &node;
    while (last->next) last = last->next;
    last->next = &component;
    component.object = this;
    component.transform_ = &node;
    // The mask must know the component before `CatchUp`: a hook may change the activity, and
    // `MarkActive` skips the components of an object whose mask lacks the life cycle.
    hooks |= component.hooks_;
    component.OnAttached();
    component.CatchUp();
}

void GameObject::Remove(Component& component)
{
    if (isAsset) ++templateChanges;
    for (Component* c = &node; c; c = c->next) {
        if (c->next != &component) continue;
        c->next = component.next;  // the removed one keeps its own: a loop may have reached it
        return;
    }
}

void GameObject::AddListeners(uint64_t hook, std::vector<Component*>& listeners) const
{
    VisitHooked(hook, [&](Component& component) { listeners.push_back(&component); });
}

Ref<Component> GameObject::GetComponent(const Type& type) const
{
    for (Component* c = &node; c; c = c->next) {
        if (c->Class()->Is(type)) return c;
    }
    return nullptr;
}

Ref<Component> GameObject::GetComponent(std::string_view className) const
{
    const Type* type = Type::Find(className);
    return type ? GetComponent(*type) : nullptr;
}

int GameObject::CallByName(std::string_view method, const Value& argument)
{
    // A copy, because the called methods may add or remove components. One that has ended
    // meanwhile is passed over.
    std::vector<Component*> components;
    for (Component* c = &node; c; c = c->next) components.push_back(c);

    int called = 0;
    for (Component* component : components) {
        const Member* member = component->ended() ? nullptr : component->Class()->FindMember(method);
        if (!member || member->role != Member::Role::Method) continue;
        ++called;
        // A method without parameters gets an empty list, one with parameters gets `argument`
        // alone.
        Log::Guard([&] { member->Call(component, {&argument, member->signature->count ? 1u : 0u}); });
    }
    return called;
}

void GameObject::OnEnding()
{
    // Set first, so that no hook can make the object active again. `EndAwake` then repeats until
    // no component is awake, and the tree leaves its parent before its entries end.
    isEnding = true;
    RefreshActive();
    while (EndAwake()) {}
    node.MoveTo(nullptr, nullptr);
    EndTree();
}

/// Once more after it returns true: the hooks may have brought others in.
bool GameObject::EndAwake()
{
    const Turns turns;
    Visit(true, [](GameObject& object) {
        if (!(object.hooks & Hooks::LifeCycle)) return;
        for (Component* c = object.node.next; c; c = c->next) {
            // One that never woke isn't listed here and just ends in `EndTree`. `Awaking` counts
            // too, as a component may destroy its object from within its own `Awake`.
            if (c->life == Component::Life::Awake || c->life == Component::Life::Awaking) Turns::Add(*c);
        }
    });
    return turns.Each([](Component& component) { component.EndAwake(); });
}

void GameObject::EndTree()
{
    for (Component* c = node.next; c; c = c->next) ObjectTable::End(*c);
    for (const Transform* child : node.children_) child->gameObject().EndTree();
    // The transform lies inside the object, so it ends as a part of it; the loop over the
    // components starts behind it for that reason.
    ObjectTable::EndPart(node);
    ObjectTable::End(*this);
}

/// Where the names of `path` lead from `at`, which has the first one.
static GameObject* Follow(GameObject& at, std::string_view path)
{
    // For "A/B/C", `at` must be called A, and its children are tried with "B/C". If the first B
    // has no C, the next B gets its turn. An inactive object closes its branch.
    const size_t slash = path.find('/');
    if (!at.activeInHierarchy() || !at.NameEquals(path.substr(0, slash))) return nullptr;
    if (slash == std::string_view::npos) return &at;
    for (const Transform* child : at.transform().children()) {
        if (GameObject* found = Follow(child->gameObject(), path.substr(slash + 1))) return found;
    }
    return nullptr;
}

/// A leading "/" starts at the top-most objects, which spares the search of the whole tree: some callers do it in every frame.
Ref<GameObject> GameObject::Find(std::string_view nameOrPath)
{
    GameObject* found = nullptr;
    if (nameOrPath.starts_with('/'))
        Scenes::VisitRoots([&](GameObject& root) { return (found = Follow(root, nameOrPath.substr(1))) != nullptr; });
    else
        Scenes::Visit(false, [&](GameObject& object) { return object.transform().EndsPath(nameOrPath) && (found = &object); });
    return found;
}

void GameObject::FindWithTag(std::string_view tag, std::vector<Ref<GameObject>>& found)
{
    found.clear();
    Scenes::Visit(false, [&](GameObject& object) {
        if (object.tag == tag) found.push_back(&object);
    });
}

void GameObject::Describe(TypeBuilder<GameObject>& t)
{
    t.Name("Host.GameObject").Base<Named>();
    t.Field("layer", &GameObject::layer);
    t.Property(
        "tag", [](const GameObject& o) -> const std::string& { return o.tag.text(); },
        [](GameObject& o, std::string_view tag) { o.tag = tag; });
    // No setter: activity changes through `SetActive`, which also runs the hooks.
    t.Property("activeSelf", &GameObject::activeSelf, nullptr);
    t.Property("activeInHierarchy", &GameObject::activeInHierarchy, nullptr);
    t.Property("transform", &GameObject::transform, nullptr);
    t.Property("scene", &GameObject::scene, nullptr);
    t.Method("SetActive", &GameObject::SetActive);
    t.Method("AddComponent", [](GameObject& o, std::string_view className) {
        const Type* type = Type::Find(className);
        if (!type) throw std::invalid_argument("unknown class " + std::string(className));
        return o.AddComponent(*type);
    });
    t.Method("GetComponent", [](GameObject& o, std::string_view className) { return o.GetComponent(className); });
    t.Method("Create", &GameObject::Create);
    t.Method("Find", &GameObject::Find);
}

static const Registered<GameObject> registered;

}
