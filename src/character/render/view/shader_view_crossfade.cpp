/*
 * Fades model parts in and out. A list with one timer per part carries the callbacks, while each
 * covered renderer has an effect that writes the look into its materials. StartCrossFade sets both
 * going, UpdateCrossfade advances both by the same time step, and StopCrossfade ends both. As the
 * timers stand apart from the effects, a callback still comes when no renderer has an effect.
 */
#include "character/render/shader_view.h"

namespace Draxen::Game
{

// Callbacks may start and stop fades, so each is taken out of its timer, and called once the list is in order.

static void Start(Crossfade& fade, bool fadeIn)
{
    if (fadeIn)
        fade.StartFadeIn(ShaderView::CROSSFADE_IN_TIME);
    else
        fade.StartFadeOut(ShaderView::CROSSFADE_OUT_TIME);
}

static Callback<void()> TakeCallback(std::vector<CrossfadeEventTimer>& timers, ModelPart part)
{
    const auto timer = std::ranges::find(timers, part, &CrossfadeEventTimer::part);
    // The timer stays listed with an empty callback, so none is called twice. StartCrossFade
    // invokes the result without a test and relies on an empty one being callable.
    return timer == timers.end() ? Callback<void()>() : std::exchange(timer->onFinished, {});
}

void ShaderView::InitCrossfadeEffect(Renderer* renderer)
{
    if (RendererInfo* info = rendererTable.Find(renderer)) info->crossfadeEffect = std::make_unique<CrossfadeEffect>();
}

void ShaderView::StartCrossFade(bool fadeIn, ModelPart part, Callback<void()> onFinished)
{
    TakeCallback(crossfadeTimerList, part)();
    const Callback<void()> overtaken = TakeCallback(crossfadeTimerList, part);  // of a fade that the callback has just started

    // Searched only now, because the callback above may have grown or emptied the list.
    const auto found = std::ranges::find(crossfadeTimerList, part, &CrossfadeEventTimer::part);
    CrossfadeEventTimer& timer = found != crossfadeTimerList.end() ? *found : crossfadeTimerList.emplace_back();
    timer.part = part;
    timer.onFinished = std::move(onFinished);
    timer.InitState(fadeIn);
    Start(timer, fadeIn);

    ForEachRenderer([&](Renderer&, RendererInfo& info) {
        CrossfadeEffect* effect = info.crossfadeEffect.get();
        if (!effect || !Covers(part, info.part)) return;
        // An effect in mid-fade keeps its state and just gets the new direction.
        if (!effect->active) effect->InitState(fadeIn);
        Start(*effect, fadeIn);
        effect->ApplyToMaterial(info.materials);
    });
    overtaken();
}

void ShaderView::StopCrossfade(ModelPart)
{
    ForEachRenderer([](Renderer&, RendererInfo& info) {
        if (!info.crossfadeEffect) return;
        info.crossfadeEffect->StartFadeOut(0);
        info.crossfadeEffect->ApplyToMaterial(info.materials);
    });
    // The list is emptied before the first call, so a callback that starts a fade adds to a fresh
    // list and not to the one being walked.
    for (const CrossfadeEventTimer& timer : std::exchange(crossfadeTimerList, {})) timer.onFinished();
}

void ShaderView::UpdateCrossfade(float deltaTime)
{
    ForEachRenderer([&](Renderer&, RendererInfo& info) {
        if (!info.crossfadeEffect || !info.crossfadeEffect->active) return;
        info.crossfadeEffect->CommonUpdate(deltaTime);
        info.crossfadeEffect->ApplyToMaterial(info.materials);
    });

    std::vector<Callback<void()>> finished;
    for (CrossfadeEventTimer& timer : crossfadeTimerList) {
        if (!timer.CommonUpdate(deltaTime)) finished.push_back(std::move(timer.onFinished));
    }
    // Ended timers leave before the callbacks run, so a callback that restarts the same part gets
    // a new timer.
    std::erase_if(crossfadeTimerList, [](const CrossfadeEventTimer& timer) { return !timer.active; });
    for (const Callback<void()>& callback : finished) callback();
}

}
