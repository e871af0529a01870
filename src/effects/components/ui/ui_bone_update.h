#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

class HotArea;
class UIWindField;

/// A card on a string, which is the chain of bones beside it. It sways in the wind field above it, spins like the plate of a
/// wind chime, and cross-fades its picture when the scene changes.
class UIBoneUpdate : public Component
{
public:
    void ChangeScene(int n, float p);  // from the phase p
    void Addforce(float val) { force += forceRandom * val; }
    void Push() { pushing = true; }
    void Flip(bool flip);
    void Lock(float val) { eassing = val; }
    void Transit(float speed) { currentTransitionSpeed = speed; }

    // ---- The string
    float windPower = 0, gravity = 0, damping = 0, inert = 0;
    float maxSwing = 0, regression = 0;  // the force grows by the latter at that distance from `pushTarget`
    int damp = 0, damptstop = 0;         // it is rigid until the one, counting frames, reaches the other
    Ref<RectTransform> pushTarget;       // a button

    // ---- The spin
    float push = 0, affect = 0, elastic = 0, angularMomentum = 0, angularDrag = 0;
    float spin = 0;  // degrees, from -90 to 90
    std::vector<Ref<RectTransform>> card;
    Ref<RectTransform> rotateTarget;  // never turns about the vertical

    // ---- The picture
    Ref<Image> front, back;
    std::vector<Ref<Material>> scene;
    float phase = 0;  // of the change to `back`; the formation raises it to 1
    float transitionSpeed = 0.05f, currentTransitionSpeed = 0;

    static void Describe(TypeBuilder<UIBoneUpdate>& t);

protected:
    void Start() override;
    void Update() override;

private:
    float Sway();  // returns the wind's force
    void Spin(float wind);
    void FadePicture();

    Ref<DynamicBoneBuiltin> bone;
    Ref<UIWindField> field;
    std::vector<Ref<HotArea>> zone;
    float ratio = 1, stiff = 0, eassing = 0;
    float force = 0, forceRandom = 0, spinSpeed = 0;
    bool pushing = false;
    size_t sceneNumber = 0;
};

/// Keeps an element on a bone of a card's string; without a bone, turns it against the card's spin.
class UIBoneReposition : public Component
{
public:
    Ref<Transform> bone;

    static void Describe(TypeBuilder<UIBoneReposition>& t);

protected:
    void Start() override;
    void Update() override;

private:
    Vector2 offset;
    Ref<UIBoneUpdate> boneUpdate;
};

}
