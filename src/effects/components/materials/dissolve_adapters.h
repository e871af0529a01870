#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Burns the renderers below it away, or in, while it is enabled. Their materials only get the keyword, and keep it for as long
/// as any adapter burns with them.
class DissolveAdapter : public Component
{
public:
    void EnableDissolve(bool on);  // switching off also removes the renderers' blocks
    static void EnableDissolve(Material& material, bool on);
    void refreshDissolveParam() const;
    virtual Vector4 GetDissolveParam() const = 0;

    float dissolveAmount = 0, dissolveEdge = 0.001f, dissolveEdgeStrength = 1;
    Ref<Texture> dissolveTex, burnLookUpTex;  // white and black where they are missing

protected:
    void OnEnable() override;
    void OnDisable() override { EnableDissolve(false); }
    void RefreshEvery(float seconds);  // a negative time: in every frame
    static Vector4 ParamOf(float amount, float edge);

private:
    std::vector<Ref<Renderer>> rendererCache;
    std::vector<Ref<Material>> burning;  // those that have the keyword from it
    double nextUpdateTime = 0;
};

/// Shows `dissolveAmount`, which a clip may animate.
class CharacterDissolveAdapter : public DissolveAdapter
{
public:
    enum class RefreshRate : int { Low_FPS16, Mid_FPS30, High_FPS60, Unlimited };

    RefreshRate refreshRate() const { return refreshRate_; }
    void SetRefreshRate(RefreshRate rate);
    Vector4 GetDissolveParam() const override;

    bool NeedRecover = false;  // enabling sets the amount to the following:
    float InitDissolveAmount = 0;

    static void Describe(TypeBuilder<CharacterDissolveAdapter>& t);

protected:
    void OnEnable() override;
    void LateUpdate() override { RefreshEvery(updateTime); }

private:
    RefreshRate refreshRate_ = RefreshRate::Low_FPS16;
    float updateTime = 0.06f;
};

/// Dissolves by time: from the start amount to `dissolveAmount` in `dissolveTime`, and beyond it at the same rate.
class CharacterFormDisDissolveAdapter : public DissolveAdapter
{
public:
    Vector4 GetDissolveParam() const override;

    float dissolveStartAmount = 0;
    float dissolveTime = 0;  // seconds from there to `dissolveAmount`

    static void Describe(TypeBuilder<CharacterFormDisDissolveAdapter>& t);

protected:
    void OnEnable() override;
    void Update() override { RefreshEvery(0.06f); }

private:
    double startTime = 0;
};

}
