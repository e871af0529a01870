#pragma once

#include "app/base_manager.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/object/name_map.h"

#include <optional>

namespace Draxen::Game
{

/// Highlights one part of a face, or all, on the face's own material. The colliders below it are the parts, each named
/// "number#key#l" or "number#key#r"; without a side it is the right one.
class FacialTouch : public DZ::Core::DZBehaviour
{
public:
    static constexpr std::string_view FACIAL_TOUCH_MASK_KEY = "_FACIALTOUCHMASK_ON";
    static constexpr float FACIAL_TOUCH_STEP = 1.0f / 32;  // the width of one part's band in the mask
    static constexpr float tickInterval = 1.0f / 30;       // seconds
    static constexpr int AllParts = -1;

    Ref<Texture2D> touchMask, touchPart, touchFlow;
    AnimationCurve startCurve, loopCurve, flowCurve;  // the strength for all parts and for one, and the flow; each from 0 to 1
    float playingSpeed = 1, flowPlayingSpeed = 1;
    Ref<Camera> castCamera;  // the world's unless it is set
    LayerMask castLayer;

    void SetFaceMaterial(Material* faceMaterial);
    std::optional<std::string> RayCast(Vector2 screenPos);              // the name of the collider that was hit
    void SelectPart(int maskId, std::string_view key, bool rightFace);  // 0 ends the highlight
    void ShowAllParts();                                                // once, for the length of `startCurve`

    static void Describe(TypeBuilder<FacialTouch>& t);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    enum class Playing { Nothing, Start, Loop };

    void SetTextures(Texture* mask, Texture* part, Texture* flow);
    void Highlight(float from, float to, Playing animation);
    void Sample(float seconds);

    Ref<Material> material;
    NameMap<Vector3> centerDict;  // in this object's space
    Vector3 touchCenter;
    Playing playing = Playing::Nothing;
    float playingAmount = 0, flowPlayAmount = 0, tickPassed = 0;
};

}
