#pragma once

#include "host/object/object.h"
#include "host/scene/hooks.h"

namespace host
{

class GameObject;
class Routine;
class RoutineRef;
class Transform;

/// What gives a scene object its behaviour. `GameObject::AddComponent` makes it; it ends with its object or before.
class Component : public Object
{
public:
    bool enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;  // and its object active in the hierarchy
    GameObject& gameObject() const { return *object; }
    Transform& transform() const { return *transform_; }

    /// Its first step runs at once. It stops when this component ends or its object becomes inactive; disabling doesn't matter.
    RoutineRef StartRoutine(Routine routine);  // empty while the object is inactive
    void StopRoutine(const RoutineRef& routine);
    void StopAllRoutines();

    const std::string& name() const;  // its object's
    const std::string& GetName() const override { return name(); }

    /// The hooks that `T` overrides. A base class that brings hooks of its own hides this by one that adds their bits.
    template <class T>
    static constexpr uint64_t HooksOf();
    void SetHooks(uint64_t mask);
    uint64_t hooks() const { return hooks_; }

    static void Describe(TypeBuilder<Component>& t);

protected:
    virtual void Awake() {}      // once, when its object is first active; also for a disabled component
    virtual void OnEnable() {}   // at every change of "enabled and active"
    virtual void OnDisable() {}  // also before destruction
    virtual void Start() {}      // once, before the first of the three below
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void OnDestroy() {}  // only after `Awake`
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationQuit() {}

    // in the interface, also for a disabled component on an active object
    virtual void OnParentChanged() {}          // of its object or of one above
    virtual void OnChildrenChanged() {}        // one came, went or changed its place among them
    virtual void OnRectDimensionsChanged() {}  // its object's rectangle has another size

    // around the picture of the camera on its object
    virtual void OnPreCull() {}
    virtual void OnPreRender() {}
    virtual void OnPostRender() {}
    // for the renderer on its object
    virtual void OnWillRenderObject() {}  // once for each camera that sees it, `Camera::Current()`
    virtual void OnBecameVisible() {}     // to any camera; also for a disabled component
    virtual void OnBecameInvisible() {}   // likewise

    virtual void OnGui() {}  // of debug windows: for each event of theirs and once more to draw them

    /// It has got its object; no field is filled and no hook has run. Here it adds what it can't do without.
    virtual void OnAttached() {}

private:
    friend class Application;
    friend class FrameRenderer;
    friend class GameObject;
    friend class Passes;
    friend class RectTransform;

    void OnEnding() final;
    void CatchUp();  // runs the hooks that are due since `enabled` or the object's activity changed
    void Switch(bool on);
    void EndAwake();

    GameObject* object = nullptr;
    Transform* transform_ = nullptr;
    Component* next = nullptr;  // of the same object
    uint64_t hooks_ = 0;
    int places[5] = {-1, -1, -1, -1, -1};  // in the frame's passes
    bool enabled_ = true;
    bool isOn = false;  // between `OnEnable` and `OnDisable`
    bool isStarted = false;
    enum class Life : uint8_t { New, Awaking, Awake, Destroyed } life = Life::New;
};

template <class T>
constexpr uint64_t Component::HooksOf()
{
    // A member pointer names the class that declares the function. One that can't be reached from here is an override.
    using Hook = void (Component::*)();
    using Notice = void (Component::*)(bool);
    uint64_t mask = 0;
    if (!requires { requires std::is_same_v<decltype(&T::Awake), Hook>; }) mask |= Hooks::Awake;
    if (!requires { requires std::is_same_v<decltype(&T::OnEnable), Hook>; }) mask |= Hooks::OnEnable;
    if (!requires { requires std::is_same_v<decltype(&T::OnDisable), Hook>; }) mask |= Hooks::OnDisable;
    if (!requires { requires std::is_same_v<decltype(&T::OnDestroy), Hook>; }) mask |= Hooks::OnDestroy;
    if (!requires { requires std::is_same_v<decltype(&T::Start), Hook>; }) mask |= Hooks::Start;
    if (!requires { requires std::is_same_v<decltype(&T::FixedUpdate), Hook>; }) mask |= Hooks::FixedUpdate;
    if (!requires { requires std::is_same_v<decltype(&T::Update), Hook>; }) mask |= Hooks::Update;
    if (!requires { requires std::is_same_v<decltype(&T::LateUpdate), Hook>; }) mask |= Hooks::LateUpdate;
    if (!requires { requires std::is_same_v<decltype(&T::OnApplicationPause), Notice>; }) mask |= Hooks::OnApplicationPause;
    if (!requires { requires std::is_same_v<decltype(&T::OnApplicationFocus), Notice>; }) mask |= Hooks::OnApplicationFocus;
    if (!requires { requires std::is_same_v<decltype(&T::OnApplicationQuit), Hook>; }) mask |= Hooks::OnApplicationQuit;
    if (!requires { requires std::is_same_v<decltype(&T::OnParentChanged), Hook>; }) mask |= Hooks::OnParentChanged;
    if (!requires { requires std::is_same_v<decltype(&T::OnChildrenChanged), Hook>; }) mask |= Hooks::OnChildrenChanged;
    if (!requires { requires std::is_same_v<decltype(&T::OnRectDimensionsChanged), Hook>; })
        mask |= Hooks::OnRectDimensionsChanged;
    if (!requires { requires std::is_same_v<decltype(&T::OnPreCull), Hook>; }) mask |= Hooks::OnPreCull;
    if (!requires { requires std::is_same_v<decltype(&T::OnPreRender), Hook>; }) mask |= Hooks::OnPreRender;
    if (!requires { requires std::is_same_v<decltype(&T::OnPostRender), Hook>; }) mask |= Hooks::OnPostRender;
    if (!requires { requires std::is_same_v<decltype(&T::OnWillRenderObject), Hook>; }) mask |= Hooks::OnWillRenderObject;
    if (!requires { requires std::is_same_v<decltype(&T::OnBecameVisible), Hook>; }) mask |= Hooks::OnBecameVisible;
    if (!requires { requires std::is_same_v<decltype(&T::OnBecameInvisible), Hook>; }) mask |= Hooks::OnBecameInvisible;
    if (!requires { requires std::is_same_v<decltype(&T::OnGui), Hook>; }) mask |= Hooks::OnGui;
    return mask | HandlersIn<T>(EventHandlers());
}

}
