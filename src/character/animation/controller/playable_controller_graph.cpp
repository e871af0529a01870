/*
 * Builds the playable graph, advances it and takes it down. `GenerateGraph` creates a state
 * machine for each layer and connects it to the layer mixer; machines, weights and mixer inputs
 * share the layer's index. `UpdateGraph` lets the outer clip go first and evaluates the layers
 * only if that leaves them something to show, then clears used triggers and passes on the weights.
 * Until the mixer exists, layer lookups fail and their callers fall back to defaults.
 */
#include "app/app_facade.h"
#include "app/game_manager.h"
#include "character/animation/controller/outer_clip_player.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/controller/state_machine.h"
#include "character/animation/manager/playable_manager.h"
#include "core/game_log.h"
#include "entities/managers/performance_manager.h"
#include "host/animation/animator.h"
#include "host/animation/avatar_mask.h"
#include "render/quality/quality_manager.h"

namespace DZ::Animations
{

PlayableController::PlayableController(ControllerData constant, PlayableGraph playableGraph, Animator* anim,
                                       const ReplaceClipInfo* replaceClipInfo)
    : ctrlConstant(std::move(constant)), animator(anim), playableGraph(playableGraph), outer(Make<OuterClipPlayer>(*this)),
      animationClips(ctrlConstant->animationClips.size()), ctorTime(Draxen::Manager::GameManager::GameTime())
{
    // A malformed list throws here, before the graph or the animator has been touched. From the
    // initialisers on, only `ctrlConstant` may be read, as `constant` has been moved from.
    Replace(BuildReplaceClip(replaceClipInfo));
    playableGraph.SetTimeMode(GraphTime::GameTime);
    for (const ParameterConstant& parameter : ctrlConstant->parameters) parameters.push_back({parameter.type});
    InitBakedBindings(replaceClipInfo != nullptr);
}

// Defined here because the header only declares `OuterClipPlayer` and `StateMachine`. It doesn't
// take the graph down; that is left to `DestroyAll`.
PlayableController::~PlayableController() = default;

void PlayableController::GenerateGraph()
{
    // The loop below takes each index from the number of machines so far, so leftovers of an
    // earlier graph would shift every layer.
    ClearPlayable();
    if (!playableGraph.IsValid()) return;
    layerMixer = CreateLayerMixer(playableGraph, static_cast<int>(ctrlConstant->layers.size()));
    // A rebuild forgets a speed set earlier; the caller has to set it again.
    speed_ = 1;
    for (const LayerConstant& layer : ctrlConstant->layers) {
        const int index = static_cast<int>(stateMachines.size());
        const Held<StateMachine> machine = stateMachines.emplace_back(Make<StateMachine>(*this, index));
        layerWeights.push_back(layer.defaultWeight);
        layerMixer.Connect(index, machine->mixer.GetHandle());
        layerMixer.SetLayerAdditive(index, layer.blendingMode == LayerBlendingMode::kLayerBlendingModeAdditive);
        if (!layer.mask.empty()) layerMixer.SetLayerMask(index, AppFacade::playableManager->GetAvatarMask(layer.mask).Get());
        machine->SetStateMachineInInitialState();
    }
    SetLayerAutoWeight();
    // A loop of its own, so that whatever the message sets off finds all layers connected and
    // weighted. It goes by index because the list may be emptied meanwhile.
    for (size_t i = 0; i < stateMachines.size(); ++i) stateMachines[i]->SendInitMessage();
}

void PlayableController::UpdateGraph(float deltaTime, int frameCount)
{
    // Any of these freezes the layers entirely: `lastUpdateFrame` stays, and triggers that are set
    // wait for the next evaluation.
    if (!enabled_ || IsAnimationHidden() || !IsInitialized() || outer->isPaused()) return;
    if (outer->isPlaying() && outer->Update()) return;
    ProcessClearReplaceReset(frameCount);
    lastUpdateFrame = frameCount;

    // The pointers collected during evaluation lead into `parameters`, which must not change its
    // size after construction. Two layers may list the same trigger; it is then just cleared
    // twice.
    consumedTriggers.clear();
    // By index: a behaviour may destroy this controller.
    for (size_t i = 0; i < stateMachines.size(); ++i) stateMachines[i]->EvaluateStateMachine(deltaTime);
    for (Parameter* const trigger : consumedTriggers) trigger->boolVal = false;
    SetLayerAutoWeight();
}

void PlayableController::DestroyAll()
{
    // The outer clip goes while its graph still exists, and the clips are released last, when
    // nothing plays them any more. The exchange leaves no slots, so a second call releases nothing
    // twice.
    outer->Discard();
    if (animator) animator->SetEnabled(false);
    UseBakedBindings(false);
    playableGraph.Destroy();
    stateMachines.clear();
    for (const ClipSlot& slot : std::exchange(animationClips, {})) ReleaseClip(slot.clip);
}

void PlayableController::ClearPlayable()
{
    // Clip slots and parameters are kept, so a rebuilt graph needs no clip loaded again.
    playableGraph.DestroySubgraph(layerMixer);
    outer->Discard();
    stateMachines.clear();
    layerWeights.clear();
}

bool PlayableController::IsAnimationHidden()
{
    return AppFacade::perfManager && AppFacade::perfManager->GetAnimFlag();
}

void PlayableController::SetEnabled(bool value)
{
    if (std::exchange(enabled_, value) == value) return;
    if (value)
        playableGraph.Play();
    else
        playableGraph.Stop();
}

void PlayableController::SetSpeed(double value)
{
    // NaN or an infinity would spoil the clip times it is multiplied into, so the former speed
    // stays. Zero and negative values pass.
    if (!std::isfinite(value)) return GameLog::DevError("[PlayableController] speed {0} is ignored.", value);
    speed_ = value;
    outer->ApplySpeed(value);
    for (const Held<StateMachine>& machine : stateMachines) machine->speed = static_cast<float>(value);
}

void PlayableController::OnApplyAnimationQuality(Draxen::Quality::QualityLevel level)
{
    // Takes hold when a masked layer next asks `HasClip` for a clip; nothing that already plays is
    // stopped here.
    lowQuality = level > Draxen::Quality::QualityLevel::LEVEL_1;
}

// ---- Layers

int PlayableController::GetLayerIndex(std::string_view layerName) const
{
    const auto& layers = ctrlConstant->layers;
    const auto found = std::ranges::find(layers, layerName, &LayerConstant::name);
    return found == layers.end() ? -1 : static_cast<int>(found - layers.begin());
}

bool PlayableController::ValidateLayerIndex(int index) const
{
    return IsInitialized() && index >= 0 && static_cast<size_t>(index) < stateMachines.size();
}

StateMachine* PlayableController::Layer(int index) const
{
    // The pointer is good only until `stateMachines` is cleared, so it shouldn't be kept across
    // calls.
    return ValidateLayerIndex(index) ? stateMachines[static_cast<size_t>(index)].Get() : nullptr;
}

float PlayableController::GetLayerWeight(int layerIndex) const
{
    if (ValidateLayerIndex(layerIndex)) return layerWeights[static_cast<size_t>(layerIndex)];
    return layerIndex == 0 ? 1 : 0;
}

void PlayableController::SetLayerWeight(int layerIndex, float weight)
{
    if (ValidateLayerIndex(layerIndex)) layerWeights[static_cast<size_t>(layerIndex)] = weight;
}

void PlayableController::SetLayerAutoWeight()
{
    // With an automatic weight of 0.5 and a set weight of 0.8 a layer enters the mix at 0.4. The
    // first layer gets 1 even if `GetLayerWeight` reports another value that was stored for it.
    for (size_t i = 0; i < stateMachines.size(); ++i)
        layerMixer.SetInputWeight(static_cast<int>(i), i == 0 ? 1 : stateMachines[i]->motionSetAutoWeight * layerWeights[i]);
}

}
