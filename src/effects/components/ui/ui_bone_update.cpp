/*
 * Moves a hanging card by wind and clicks, and cross-fades its picture. Each frame Sway turns the
 * wind sampled at the card into the force on its bone chain; Spin then takes that wind, adds
 * pushes and a spring, and turns the faces about the vertical. Both need a bone and a wind field,
 * while FadePicture needs only the two images. The second component either keeps an element at a
 * bone or reads spin to cancel the card's turn.
 */
#include "effects/components/ui/ui_bone_update.h"

#include "core/game_log.h"
#include "effects/components/ui/ui_wind_field.h"
#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "ui/widgets/touch/hot_area.h"
#include "ui/widgets/ui_button.h"

#include <algorithm>

namespace Draxen
{

void UIBoneUpdate::Start()
{
    bone = gameObject().GetComponent<DynamicBoneBuiltin>();
    field = gameObject().InParents<UIWindField>();
    ratio = UIWindField::ScreenRatio();
    if (bone) {
        bone->movesRoot = false;
        bone->avatarRenderRoot = transform().parent();
        // The chain starts with stiffness 1, and its own value waits in stiff until Update has
        // counted the frames.
        stiff = std::exchange(bone->material.stiffness, 1);
        bone->SetInert(inert * (0.5f + Random::Value()));
        bone->SetDamping(damping);
    }
    if (!card.empty() && card[0]) card[0]->gameObject().Collect(zone);
    forceRandom = Random::Value() * 0.5f + 0.5f;
    if (const auto button = pushTarget ? pushTarget->gameObject().GetComponent<UIButton>() : nullptr)
        button->onClick.Add(this, &UIBoneUpdate::Push);
}

void UIBoneUpdate::Update()
{
    if (bone && field) {
        Spin(Sway());
        // With damp 0 and damptstop 3 the third frame gives the stiffness back. The next one
        // raises damp to 4, which ends the counting.
        if (damp <= damptstop && ++damp == damptstop) bone->material.stiffness = stiff;
    }
    if (front && back) FadePicture();
}

float UIBoneUpdate::Sway()
{
    const Vector3 position = transform().position();
    // Squares the strength but keeps its sign: a sample of -2 gives -4 times windPower.
    const float power = field->Sample(position.x, ratio), wind = power * std::abs(power) * windPower;
    const float distance = pushTarget ? Vector2::Distance(pushTarget->position().XZ(), position.XZ()) : 0;
    // At the distance maxSwing a regression of 0.5 makes gravity pull 1.5 times as hard. A
    // maxSwing of 0 switches this off.
    const float pull = maxSwing != 0 ? distance / maxSwing * regression + 1 : 1;
    bone->material.elasticity = distance * eassing;
    bone->material.force = Vector3{wind, 0, 0} + field->g * (gravity * pull);
    return wind;
}

void UIBoneUpdate::Spin(float wind)
{
    const float frames = Time::deltaTime * 30;
    force *= 0.8f;
    // The wind is taken out of force.x again, which leaves the sideways part of gravity to turn
    // the card. A push counts for one frame, however often it was asked for in between, while
    // force fades by a fifth each frame.
    const float torque = force * affect + (std::exchange(pushing, false) ? push : 0) + (field->vel != 0 ? wind : 0) -
                         spin * elastic + (bone->material.force.x - wind) * bone->inert() * 0.5f;
    spinSpeed *= std::max(1 - angularDrag * frames, 0.0f);  // drag stops the plate in a long frame, and doesn't turn it round
    if (angularMomentum != 0) spinSpeed += torque / angularMomentum * frames;
    // Wraps where the card is seen edge-on: 85 plus a speed of 10 becomes -85, so the face never
    // turns its back.
    spin = Mathx::Repeat(spinSpeed + spin + 90, 180) - 90;
    if (std::abs(spin) < 1) spin = 0;

    for (const Ref<RectTransform>& face : card) {
        if (face) face->SetLocalEulerAngles({0, spin, 0});
    }
    for (const Ref<HotArea>& area : zone) {
        // The opposite angle undoes the card's turn for the touch areas collected from it.
        if (area) area->transform().SetLocalEulerAngles({0, -spin, 0});
    }
    if (!rotateTarget) return;
    const Vector3 angles = rotateTarget->localEulerAngles();
    rotateTarget->SetLocalEulerAngles({angles.x, 0, angles.z});
}

void UIBoneUpdate::ChangeScene(int n, float p)
{
    if (n < 0 || n >= std::ssize(scene)) return GameLog::Error("the card {0} has no picture for the scene {1}", name(), n);
    sceneNumber = static_cast<size_t>(n);
    back->gameObject().SetActive(true);
    back->SetMaterial(scene[sceneNumber].Get());
    phase = p;
    Transit(transitionSpeed);
}

void UIBoneUpdate::Flip(bool flip)
{
    back->gameObject().SetActive(flip);
    front->gameObject().SetActive(!flip);
}

void UIBoneUpdate::FadePicture()
{
    if (phase < 1) {
        front->SetColor(Color::White.WithAlpha(1 - phase));
        back->SetColor(Color::White.WithAlpha(phase));
    } else if (back->gameObject().activeSelf()) {
        // The finished picture moves to front before back is hidden. With back inactive this isn't
        // repeated, and the bounds check covers a card without pictures.
        if (sceneNumber < scene.size()) front->SetMaterial(scene[sceneNumber].Get());
        front->SetColor(Color::White);
        back->SetColor(Color::Clear);
        back->gameObject().SetActive(false);
    }
}

void UIBoneReposition::Start()
{
    if (bone)
        offset = (transform().position() - bone->position()).XY();
    else
        boneUpdate = gameObject().InParents<UIBoneUpdate>();
}

void UIBoneReposition::Update()
{
    if (bone) {
        // Only the roll about z turns the offset: at 90 degrees (0, -10) becomes (10, 0).
        const Quaternion roll = Quaternion::Euler(0, 0, bone->eulerAngles().z);
        transform().SetPositionAndRotation(bone->position() + roll * offset.WithZ(), bone->rotation());
    } else if (boneUpdate) {
        transform().SetLocalEulerAngles({0, -boneUpdate->spin, 0});
    }
}

void UIBoneUpdate::Describe(TypeBuilder<UIBoneUpdate>& t)
{
    using T = UIBoneUpdate;
    t.Name("UIBoneUpdate").Base<Component>();
    t.Saved("windPower", &T::windPower);
    t.Saved("gravity", &T::gravity);
    t.Saved("damping", &T::damping);
    t.Saved("inert", &T::inert);
    t.Saved("regression", &T::regression);
    t.Saved("push", &T::push);
    t.Saved("angularMomentum", &T::angularMomentum);
    t.Saved("affect", &T::affect);
    t.Saved("angularDrag", &T::angularDrag);
    t.Saved("elastic", &T::elastic);
    t.Saved("maxSwing", &T::maxSwing);
    t.Saved("damp", &T::damp);
    t.Saved("damptstop", &T::damptstop);
    t.Saved("pushTarget", &T::pushTarget);
    t.Saved("rotateTarget", &T::rotateTarget);
    t.Saved("card", &T::card);
    t.Saved("front", &T::front);
    t.Saved("back", &T::back);
    t.Saved("phase", &T::phase);
    t.Saved("transitionSpeed", &T::transitionSpeed);
    t.Saved("scene", &T::scene);
    t.Method("Push", &T::Push);
}

void UIBoneReposition::Describe(TypeBuilder<UIBoneReposition>& t)
{
    t.Name("UIBoneReposition").Base<Component>();
    t.Saved("bone", &UIBoneReposition::bone);
}

static const Registered<UIBoneUpdate, UIBoneReposition> registered;

}
