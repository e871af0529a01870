#pragma once

#include "ui/widgets/labels/localized_text.h"

namespace Draxen
{

/// The text of the interface. Where it is wider than its box, a shader can roll it through.
class UIText : public LocalizedText
{
public:
    int textStyle = 0;  // kept for the scripts
    bool autoRoll = false;
    bool updateRollPerFrame = false;                   // otherwise in every fifth frame
    float rollHeadStopTime = 1, rollTailStopTime = 1;  // seconds
    float rollSpeed = 10;

    void CopyMesh(Mesh* target);
    void EnableAutoRoll();  // leaves `autoRoll` as it is
    void DisableAutoRoll();
    void SetRollParameters();

    void BuildMesh(VertexStream& mesh) override;
    Material* materialForRendering() override;

    static void Describe(TypeBuilder<UIText>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Roll();

    Ref<Material> rollMaterial;  // its own
    double rollStart = 0;        // game time
    float rollWidth = 0;         // of the text that rolls
    bool inclined = false;       // turned on the root canvas
};

}
