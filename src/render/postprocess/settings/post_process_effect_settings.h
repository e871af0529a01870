#pragma once

#include "host/object/data_asset.h"
#include "render/postprocess/settings/parameter_override.h"

#include <memory>
#include <span>

namespace Draxen::PostProcessing
{

class PostProcessEffectRenderer;
class PostProcessEffectSettings;
class PostProcessRenderContext;

enum class PostProcessEvent : int { BeforeForwardAlpha, BeforeImgEffect, AfterImgEffect };

/// The attribute of every settings class.
struct PostProcessAttribute {
    std::unique_ptr<PostProcessEffectRenderer> (*renderer)(PostProcessEffectSettings& settings);  // creates the renderer
    PostProcessEvent eventType;  // for tools only: the layer has a fixed order
    const char* menuItem;
    bool allowInSceneView;
};

/// What an effect is to look like. Its parameters are those that its class names in `Describe`.
class PostProcessEffectSettings : public DataAsset
{
public:
    bool active = true;  // else the blend ignores it
    BoolParameter enabled{false, true};

    PostProcessEffectSettings() = default;
    PostProcessEffectSettings(const PostProcessEffectSettings&) = delete;  // `Instantiate` copies

    virtual bool IsEnabledAndSupported(const PostProcessRenderContext& context) const { return enabled; }

    /// In the same order for all objects of a class.
    std::span<ParameterBase* const> parameters() const { return parameters_; }
    int effectIndex() const { return effectIndex_; }  // of its class in `RuntimeUtilities::GetAllEffectTypes`, or -1
    void SetAllOverridesTo(bool state, bool excludeEnabled = true);
    uint32_t GetHash() const;

    static void Describe(TypeBuilder<PostProcessEffectSettings>& t);

protected:
    void OnEnable() override;

private:
    std::vector<ParameterBase*> parameters_;
    int effectIndex_ = -1;
};

}
