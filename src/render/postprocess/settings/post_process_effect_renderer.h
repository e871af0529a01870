#pragma once

namespace Draxen::PostProcessing
{

class PostProcessRenderContext;

/// Draws one effect for one layer.
class PostProcessEffectRenderer
{
public:
    virtual ~PostProcessEffectRenderer() = default;

    virtual void Init() {}
    virtual int GetCameraFlags() const { return 0; }  // `DepthTextures`
    virtual void OnEnable() {}                        // these two follow the blended value of `enabled`
    virtual void OnDisable() {}
    void ResetHistory() { resetHistory = true; }
    virtual void Release() { ResetHistory(); }
    virtual void Render(PostProcessRenderContext& context) = 0;

protected:
    bool resetHistory = true;
};

/// The renderer of the settings class `T`.
template <class T>
class EffectRenderer : public PostProcessEffectRenderer
{
public:
    explicit EffectRenderer(T& settings) : settings(settings) {}

protected:
    T& settings;  // the layer's own, blended again for each frame: a renderer may change them
};

/// The renderer of an effect that keeps nothing between frames.
template <class T, void (*render)(T&, PostProcessRenderContext&), int cameraFlags = 0>
class StatelessRenderer final : public EffectRenderer<T>
{
public:
    using EffectRenderer<T>::EffectRenderer;

    int GetCameraFlags() const override { return cameraFlags; }
    void Render(PostProcessRenderContext& context) override { render(this->settings, context); }
};

}
