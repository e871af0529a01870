/*
 * Lets an element wander, turn, fade and pulse on sine waves of varying speed. Start restores or
 * records the initial values and hooks Step to the canvas event, which then drives the enabled
 * channels. Each channel writes its value from its phase and then advances the phase, scaled by a
 * random factor that DrawFactors renews. Position, rotation and scale build on the recorded
 * values, so these must be there before Step runs.
 */
#include "effects/components/ui/ui_random_tool.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"

namespace Draxen
{

constexpr float FullTurn = 2 * Mathx::Pi;

void UIRandomTool::Start()
{
    Canvas::willRender.Add(this, &UIRandomTool::Step);
    if (auto_randomize_seed) seed = Random::Range(0.0f, FullTurn);
    // Initial values that came with the saved data win over the present pose, which may be one in
    // mid-motion. Only channels without any record the pose below.
    Restore(true);
    if (!inited_walk) RecordDefaultPosition();
    if (!inited_rot) RecordDefaultRotation();
    if (!inited_scale) RecordDefaultScale();
    // The image is needed for the alpha alone, so the other channels work without it.
    if (!FindImage()) return Log::Write(LogType::Message, name() + "上image组件不存在！");
    if (!std::exchange(inited_trans, true)) initTrans = image->color().a;
}

void UIRandomTool::OnDestroy()
{
    Canvas::willRender.Remove(this);
    Restore(true);
    if (inited_trans && !image) Log::Write(LogType::Message, name() + "上Image组件不存在！");
}

bool UIRandomTool::FindImage()
{
    if (!image) image = gameObject().GetComponent<Image>();
    return static_cast<bool>(image);
}

void UIRandomTool::SetAlpha(float alpha)
{
    if (FindImage()) image->SetColor(image->color().WithAlpha(alpha));
}

// ---- The initial values

void UIRandomTool::ManualUpdate()
{
    Restore(false);
}

void UIRandomTool::Restore(bool evenRunning)
{
    // Step overwrites the running channels anyway, so a manual call resets only those switched
    // off, while Start and OnDestroy reset each one that has an initial value.
    if (inited_walk && (evenRunning || !enableWalk)) transform().SetLocalPosition(initPos);
    if (inited_rot && (evenRunning || !enableRotate)) transform().SetLocalEulerAngles(initRot);
    if (inited_trans && (evenRunning || !enableTrans)) SetAlpha(initTrans);
    if (inited_scale && (evenRunning || !enableScale)) transform().SetLocalScale(initScale);
}

void UIRandomTool::RecordDefaultPosition()
{
    inited_walk = true;
    initPos = transform().localPosition();
}

void UIRandomTool::RecordDefaultRotation()
{
    inited_rot = true;
    initRot = transform().localEulerAngles();
}

void UIRandomTool::RecordDefaultTransparent()
{
    inited_trans = true;
    SetAlpha(initTrans);
}

void UIRandomTool::RecordDefaultScale()
{
    inited_scale = true;
    initScale = transform().localScale();
}

// ---- The channels

void UIRandomTool::UpdatePosition()
{
    // With a sine for x and a cosine for y, equal phases trace an ellipse around initPos. At phase
    // and seed 0 the element stands walkY above it.
    transform().SetLocalPosition({initPos.x + walkX * std::sin(progression_walk.x + seed),
                                  initPos.y + walkY * std::cos(progression_walk.y + seed), transform().localPosition().z});
}

void UIRandomTool::UpdateRotation()
{
    const auto wave = [this](int axis) { return std::sin(progression_rot[axis] + seed); };
    transform().SetLocalEulerAngles(initRot + Vector3{rotX * wave(0), rotY * wave(1), rotZ * wave(2)});
}

void UIRandomTool::UpdateTransparent()
{
    // The cosine is mapped to 0 to 1: an angle of 0 gives transRange.y, and half a turn gives
    // transRange.x.
    SetAlpha(Mathx::Lerp(transRange.x, transRange.y, (std::cos(progress_trans + seed) + 1) / 2));
}

void UIRandomTool::UpdateScale()
{
    // At an angle of 0 the sine gives the middle of the range, so 0.8 and 1.2 start at initScale
    // itself.
    transform().SetLocalScale(initScale * Mathx::Lerp(scaleRange.x, scaleRange.y, (std::sin(progress_scale + seed) + 1) / 2));
}

void UIRandomTool::DrawFactors()
{
    // One clock serves all channels. With randomInterval 1 and frames of 0.25 seconds four calls
    // fill it and the fifth draws, so the starting factors hold for a whole interval.
    if (clock < randomInterval) {
        clock += Time::deltaTime;
        return;
    }
    const auto draw = [](Vector2 range) { return Random::Range(range.x, range.y); };
    clock = 0;
    randScale_walk = {draw(randomRange_walk), draw(randomRange_walk)};
    randScale_rot = draw(randomRange_rot);
    randScale_trans = draw(randomRange_trans);
    randScale_scale = draw(randomRange_scale);
}

void UIRandomTool::Step()
{
    if (!globalControl) return;
    if (enableWalk || enableRotate || enableTrans || enableScale) DrawFactors();
    // A smoothness of 0 follows a new factor at once, and 1 covers 5 percent of the gap in each
    // frame.
    const float deltaTime = Time::deltaTime, easing = Mathx::Clamp01(1 - 0.95f * smoothness);
    if (enableWalk) {
        UpdatePosition();
        // Adding to the phase keeps the path unbroken when a factor changes. Randomness blends
        // between the steady speed and the drawn one: 0.5 with a draw of 3 gives 2.
        progression_walk +=
            deltaTime * MultiplyV2(changeSpeed_walk, Vector2::Lerp(Vector2::One, randScale_walk, randomness_walk));
    }
    if (enableRotate) {
        UpdateRotation();
        currRandScale_rot = Mathx::LerpAngle(currRandScale_rot, Mathx::Lerp(1, randScale_rot, randomness_rot), easing);
        progression_rot += changeSpeed_rot * (deltaTime * currRandScale_rot);
    }
    if (enableTrans && FindImage()) {
        UpdateTransparent();
        currRandScale_trans = Mathx::Lerp(currRandScale_trans, Mathx::Lerp(1, randScale_trans, randomness_trans), easing);
        progress_trans += deltaTime * changeSpeed_trans * currRandScale_trans;
    }
    if (enableScale) {
        UpdateScale();
        currRandScale_scale = Mathx::Lerp(currRandScale_scale, Mathx::Lerp(1, randScale_scale, randomness_scale), easing);
        progress_scale += deltaTime * changeSpeed_scale * currRandScale_scale;
    }
    // A whole turn changes neither sine nor cosine, so cutting it off isn't seen, and the phases
    // stay small enough for a float to take in small steps.
    for (float* phase : {&progression_walk.x, &progression_walk.y, &progression_rot.x, &progression_rot.y, &progression_rot.z,
                         &progress_trans, &progress_scale}) {
        *phase = std::fmod(*phase, FullTurn);
    }
}

void UIRandomTool::Describe(TypeBuilder<UIRandomTool>& t)
{
    using T = UIRandomTool;
    t.Name("UIRandomTool").Base<Component>();
    t.Saved("image", &T::image);
    t.Saved("randomInterval", &T::randomInterval);
    t.Saved("smoothness", &T::smoothness);
    t.Saved("seed", &T::seed);
    t.Saved("auto_randomize_seed", &T::auto_randomize_seed);
    t.Saved("enableWalk", &T::enableWalk);
    t.Saved("changeSpeed_walk", &T::changeSpeed_walk);
    t.Saved("initPos", &T::initPos);
    t.Saved("walkX", &T::walkX);
    t.Saved("walkY", &T::walkY);
    t.Saved("randomness_walk", &T::randomness_walk);
    t.Saved("randomRange_walk", &T::randomRange_walk);
    t.Saved("progression_walk", &T::progression_walk);
    // Saved along with initPos, so that Start can tell a recorded position from one that was never
    // set.
    t.Saved("inited_walk", &T::inited_walk);
    t.Saved("enableRotate", &T::enableRotate);
    t.Saved("initRot", &T::initRot);
    t.Saved("rotX", &T::rotX);
    t.Saved("rotY", &T::rotY);
    t.Saved("rotZ", &T::rotZ);
    t.Saved("randomness_rot", &T::randomness_rot);
    t.Saved("randomRange_rot", &T::randomRange_rot);
    t.Saved("changeSpeed_rot", &T::changeSpeed_rot);
    t.Saved("progression_rot", &T::progression_rot);
    t.Saved("inited_rot", &T::inited_rot);
    t.Saved("enableTrans", &T::enableTrans);
    t.Saved("transRange", &T::transRange);
    t.Saved("initTrans", &T::initTrans);
    t.Saved("randomness_trans", &T::randomness_trans);
    t.Saved("randomRange_trans", &T::randomRange_trans);
    t.Saved("changeSpeed_trans", &T::changeSpeed_trans);
    t.Saved("progress_trans", &T::progress_trans);
    t.Saved("inited_trans", &T::inited_trans);
    t.Saved("enableScale", &T::enableScale);
    t.Saved("scaleRange", &T::scaleRange);
    t.Saved("initScale", &T::initScale);
    t.Saved("randomness_scale", &T::randomness_scale);
    t.Saved("randomRange_scale", &T::randomRange_scale);
    t.Saved("changeSpeed_scale", &T::changeSpeed_scale);
    t.Saved("progress_scale", &T::progress_scale);
    t.Saved("inited_scale", &T::inited_scale);
    t.Field("globalControl", &T::globalControl);
    t.Method("ManualUpdate", &T::ManualUpdate);
    t.Method("RecordDefaultPosition", &T::RecordDefaultPosition);
    t.Method("RecordDefaultRotation", &T::RecordDefaultRotation);
    t.Method("RecordDefaultTransparent", &T::RecordDefaultTransparent);
    t.Method("RecordDefaultScale", &T::RecordDefaultScale);
    // The event goes on calling whoever is on its list, so a shelved tool has to be taken off, or
    // Step would still move it.
    t.Method<Access::None>("OnShelved", [](UIRandomTool& tool) { Canvas::willRender.Remove(&tool); });
}

static const Registered<UIRandomTool> registered;

}
