/*
 * Shows poses on an object and all below it, driven by a controller and by graphs. A controller is
 * run by a ControllerMachine, and without one the calls that concern it do nothing or return zero
 * values. The pose is bound when something first asks for it through BoundPose, and Rebind does it
 * anew with the exclusions and applied write modes of that moment. Advance moves the controller
 * first and the graphs after it. Whether a frame gets a pose depends on culling by renderers and
 * on the distance to the AnimatorLod centre.
 */
#include "host/animation/animator.h"

#include "host/animation/animator_lod.h"
#include "host/animation/controller_machine.h"
#include "host/animation/graph_nodes.h"
#include "host/animation/name_hash.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace host
{

using Parameter = ControllerParameter::Kind;

void Animator::Awake()
{
    isInitialized = true;
}

void Animator::OnEnable()
{
    if (machine) machine->SetEnabled(true);
}

void Animator::OnDisable()
{
    if (machine) machine->SetEnabled(false);
}

void Animator::OnDestroy()
{
    machine = nullptr;
}

// ---- poses

AnimatedPose& Animator::BoundPose()
{
    if (!pose) Rebind();
    return pose;
}

void Animator::Rebind()
{
    // Takes up the applied modes, not the wanted ones: those set since the last ApplyWriteModes
    // stay pending through a rebind. Renderers found again don't pile up, as AddCullingRenderer
    // drops the earlier entry.
    pose.Bind(gameObject(), excluded);
    pose.SetWriteModes(appliedModes);
    std::vector<Ref<Renderer>> below;
    gameObject().Collect(below, true);
    for (const Ref<Renderer>& renderer : below) AddCullingRenderer(renderer.Get());
}

void Animator::Advance(float deltaTime)
{
    UpdateController(deltaTime);
    // The machine is read after the controller's update, since a state may have replaced it there;
    // the graph is then the new one's.
    GraphNodes::AdvanceFor(*this, machine ? machine->graph : PlayableGraph(), deltaTime);
}

Vector3 Animator::bodyPosition() const
{
    const Transform* body = pose.body();
    return (body ? *body : transform()).position();
}

Quaternion Animator::bodyRotation() const
{
    return pose.body() ? pose.bodyRotation() : transform().rotation();
}

bool Animator::IsCulled() const
{
    if (culling == AnimatorCulling::AlwaysAnimate || culling == AnimatorCulling::NeverCull || cullingRenderers.empty())
        return false;
    return std::none_of(cullingRenderers.begin(), cullingRenderers.end(),
                        [](const Ref<Renderer>& renderer) { return renderer && renderer->mayBeVisible(); });
}

int Animator::SkipRate() const
{
    const Transform* const center = AnimatorLod::center.Get();
    const bool skips = skipFrame == SkipFrameMode::SkipUpdateTransforms || skipFrame == SkipFrameMode::SkipCompletely;
    if (!AnimatorLod::enabled || !center || !skips || applyRootMotion) return 0;  // root motion needs each step
    const float distance = (transform().position() - center->position()).SquaredLength();
    int rate = 0;
    // The highest skip of the levels reached wins, so their order doesn't matter. At a distance of
    // 25 the square is 625, which passes both 100 and 400: the rate is 2, within the limit of 3,
    // and one pose in three is shown.
    for (const AnimatorLod::Level& level : AnimatorLod::levels) {
        if (distance >= level.squaredDistance) rate = std::max(rate, level.skip);
    }
    return std::min(rate, AnimatorLod::maxSkipFrames);
}

bool Animator::SkipsFrame() const
{
    const int rate = SkipRate();
    // With a rate of 2, an animator whose Id is 7 gets its poses in frames 7, 10 and 13, one with
    // Id 8 in 8, 11 and 14.
    return rate > 0 && (Time::frameCount - Id()) % (rate + 1) != 0;  // not all in the same frame
}

void Animator::AddCullingRenderer(Renderer* renderer)
{
    std::erase_if(cullingRenderers, [renderer](const Ref<Renderer>& r) { return !r || r.Get() == renderer; });
    if (renderer) cullingRenderers.push_back(renderer);
}

bool Animator::WillAnimate() const
{
    return pose && ShowsPoses() && !SkipsFrame();
}

void Animator::ExcludeFromBinding(Transform* root)
{
    std::erase_if(excluded, [root](const Ref<Transform>& r) { return !r || r.Get() == root; });
    if (root) excluded.push_back(root);
}

void Animator::SetWriteMode(Transform* root, int bits)
{
    std::erase_if(wantedModes, [root](const AnimatedPose::WriteMode& mode) { return !mode.root || mode.root.Get() == root; });
    if (root) wantedModes.push_back({root, bits});
}

void Animator::ApplyWriteModes()
{
    appliedModes = wantedModes;
    if (pose) pose.SetWriteModes(appliedModes);
}

void Animator::ClearExclusionsAndWriteModes()
{
    // Write modes are lifted at once, but objects already left out of the binding stay out until
    // the next Rebind.
    excluded.clear();
    wantedModes.clear();
    ApplyWriteModes();
}

// ---- the controller

Ref<AnimatorController> Animator::controller() const
{
    return machine ? machine->controller : nullptr;
}

void Animator::SetController(AnimatorController* controller)
{
    // Even the same controller gets a new machine, which begins from the start. On an inactive
    // animator, enabling it is left to OnEnable.
    machine = controller ? std::make_shared<ControllerMachine>(*this, *controller) : nullptr;
    if (machine && IsActiveAndEnabled()) machine->SetEnabled(true);
}

void Animator::UpdateController(float deltaTime)
{
    // The copy keeps the machine alive while it runs, as a state's code may call SetController in
    // the middle of the update.
    if (const auto now = machine) now->Update(deltaTime);
}

// Parameters of every kind live as floats, and the pointer leads straight to the machine's own
// value. Use it at once: a new controller brings a new machine.
static float* Find(const std::shared_ptr<ControllerMachine>& machine, int32_t parameter, Parameter kind)
{
    return machine ? machine->FindParameter(parameter, kind) : nullptr;
}

void Animator::SetBool(int32_t parameter, bool value)
{
    if (float* place = Find(machine, parameter, Parameter::Bool)) *place = value;
}

void Animator::SetFloat(int32_t parameter, float value)
{
    if (float* place = Find(machine, parameter, Parameter::Float)) *place = value;
}

void Animator::SetInteger(int32_t parameter, int value)
{
    // A float holds integers exactly up to 16777216; 16777217 would come back as 16777216.
    if (float* place = Find(machine, parameter, Parameter::Integer)) *place = static_cast<float>(value);
}

void Animator::SetTrigger(int32_t parameter)
{
    if (float* place = Find(machine, parameter, Parameter::Trigger)) *place = 1;
}

void Animator::ResetTrigger(int32_t parameter)
{
    if (float* place = Find(machine, parameter, Parameter::Trigger)) *place = 0;
}

bool Animator::GetBool(int32_t parameter) const
{
    const float* place = Find(machine, parameter, Parameter::Bool);
    return place && *place != 0;
}

float Animator::GetFloat(int32_t parameter) const
{
    const float* place = Find(machine, parameter, Parameter::Float);
    return place ? *place : 0;
}

int Animator::LayerCount() const
{
    return machine ? machine->layerCount() : 0;
}

int Animator::LayerIndex(std::string_view name) const
{
    for (int i = 0; controller() && i < LayerCount(); ++i) {
        if (controller()->layers[static_cast<size_t>(i)].name == name) return i;
    }
    return -1;
}

float Animator::LayerWeight(int layer) const
{
    return machine ? machine->LayerWeight(layer) : 0;
}

void Animator::SetLayerWeight(int layer, float weight)
{
    if (machine) machine->SetLayerWeight(layer, weight);
}

void Animator::Play(int32_t state, int layer, float normalizedTime)
{
    int found = -1;
    const auto now = machine;
    if (!now || !now->FindState(state, layer, found)) return;
    const bool isCurrent = now->Current(layer).state == found;
    // Infinity stands for no time given: a state that is already current goes on undisturbed,
    // another begins at 0.
    if (std::isinf(normalizedTime)) {
        if (isCurrent) return;
        normalizedTime = 0;
    }
    now->Enter(layer, found, normalizedTime, 0);
}

void Animator::PlayInFixedTime(int32_t state, int layer, float seconds)
{
    int found = -1;
    const auto now = machine;
    // Seconds become lengths of the state: 1.5 in a state of 2 seconds is 0.75. Without a time,
    // Play decides whether to go on or begin.
    if (std::isinf(seconds))
        Play(state, layer);
    else if (now && now->FindState(state, layer, found))
        now->Enter(layer, found, seconds / now->LengthOf(layer, found), 0);
}

void Animator::CrossFade(int32_t state, float normalizedDuration, int layer, float normalizedOffset)
{
    int found = -1;
    const auto now = machine;
    if (!now || !now->FindState(state, layer, found)) return;
    const float offset = std::isinf(normalizedOffset) ? 0 : normalizedOffset;
    // The duration comes as a share of the current state's length and is passed on in seconds:
    // 0.25 of a state of 2 seconds fades for 0.5.
    now->Enter(layer, found, offset, normalizedDuration * now->Current(layer).length);
}

PlayingState Animator::CurrentState(int layer) const
{
    // LayerCount is 0 without a machine, so the range check also covers that pointer.
    return layer >= 0 && layer < LayerCount() ? machine->Snapshot(layer, machine->Current(layer)) : PlayingState();
}

void Animator::CurrentClips(int layer, std::vector<ClipInfo>& clips) const
{
    clips.clear();
    if (layer < 0 || layer >= LayerCount()) return;
    const Playable mixer = machine->Current(layer).mixer;
    for (int i = 0; i < mixer.inputCount(); ++i) {
        if (mixer.InputWeight(i) > 0 && mixer.Input(i).clip()) clips.push_back({mixer.Input(i).clip(), mixer.InputWeight(i)});
    }
}

std::span<const Ref<StateBehaviour>> Animator::AllBehaviours() const
{
    // The span looks into the machine's own list, so it holds only as long as that machine does.
    return machine ? std::span<const Ref<StateBehaviour>>(machine->behaviours) : std::span<const Ref<StateBehaviour>>();
}

void AnimationSetBindings::Describe(TypeBuilder<AnimationSetBindings>& t)
{
    t.Name("Host.AnimationSetBindings").Base<Named>();
}

void Animator::Describe(TypeBuilder<Animator>& t)
{
    t.Name("Host.Animator").Base<Component>();
    t.Saved("speed", &Animator::speed);
    t.Saved("applyRootMotion", &Animator::applyRootMotion);
    t.Saved("culling", &Animator::culling);
    t.Saved<Access::None>("skipFrame", &Animator::skipFrame);
    t.SavedProperty("controller", &Animator::controller, &Animator::SetController);
    t.Method("SetBool", [](Animator& a, std::string_view name, bool value) { a.SetBool(NameHash(name), value); });
    t.Method("SetFloat", [](Animator& a, std::string_view name, float value) { a.SetFloat(NameHash(name), value); });
    t.Method("SetInteger", [](Animator& a, std::string_view name, int value) { a.SetInteger(NameHash(name), value); });
    t.Method("SetTrigger", [](Animator& a, std::string_view name) { a.SetTrigger(NameHash(name)); });
    t.Method("ResetTrigger", [](Animator& a, std::string_view name) { a.ResetTrigger(NameHash(name)); });
    t.Method("Play", [](Animator& a, std::string_view state) { a.Play(NameHash(state)); });
    t.Method("Rebind", &Animator::Rebind);
    t.Method<Access::None>("OnShelved", [](Animator& a) {  // begins anew
        // An empty pose makes BoundPose bind again, and setting the same controller builds a fresh
        // machine, so states and parameters start over.
        a.pose = {};
        a.SetController(a.controller().Get());
    });
}

static const Registered<AnimationSetBindings, Animator> registered;

}
