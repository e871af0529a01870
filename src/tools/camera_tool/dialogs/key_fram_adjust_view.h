#pragma once

#include "host/scene/component.h"
#include "tools/camera_tool/controls.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen::PCCameraTool
{

/// Edits the six tangents and the place of one position key. Every change goes into the shot at once.
class KeyFramAdjustView : public Component
{
public:
    void Show(Held<CutScene> scene, float time);
    void Hide();

    static void Describe(TypeBuilder<KeyFramAdjustView>& t);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void SetTangent(CurveBase::Axis axis, CurveBase::Tangent side, float value);
    void onEndEdit(std::string_view text);
    Vector3 GetPos(std::string_view text) const;

    Held<CutScene> cutScene;
    Vector3 curPos;
    std::array<SliderInst, 6> sliders;
    Ref<InputField> inputField;
};

}
