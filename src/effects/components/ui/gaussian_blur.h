#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Utility
{

/// Shows a blurred copy of the picture of the raw image beside it, made once each time it is enabled.
class GaussianBlur : public Component
{
public:
    static constexpr int MAX_GUASSIAN_BLUR_COUNT = 7;  // the one that reaches it shows the default picture
    static constexpr std::string_view ShaderName = "Hidden/Velmara Shaders/Util/GuassianBlur";
    inline static bool ENABLE_GAUSSIAN_BLUR = true;

    Ref<RenderTexture> DoGuassianBlur(Texture& source);  // a temporary, which the caller gives back
    Ref<Material> material();

    // Both setters throw `std::out_of_range`.
    int DownSampleNum() const { return downSampleNum; }
    void SetDownSampleNum(int halvings);
    int BlurIterations() const { return blurIterations; }
    void SetBlurIterations(int iterations);

    std::string defaultTexPath;
    float BlurSpreadSize = 6;

    static void Describe(TypeBuilder<GaussianBlur>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ShowPicture();

    inline static int currentBlurCount = 0;

    int downSampleNum = 2, blurIterations = 2;
    Ref<RawImage> image;
    Ref<Texture> originTex, shownTex;  // the picture, and what replaces it
    Ref<RenderTexture> blurTex;
    Ref<Texture2D> blurTexDefault;
    bool isCounted = false, replacedTex = false;
    Ref<Material> material_;
};

}
