#pragma once

#include "movement/areas/area_component.h"
#include "render/environment/surroundings.h"
#include "render/environment/template_instance.h"

namespace Draxen
{

class FFTOcean;

/// Over a stretch of sea: replaces the baked water below it by an `FFTOcean` once that has loaded, while the quality allows it.
class FFTOceanArea : public Area::AreaComponent
{
public:
    enum class FftLodStatus : int { close, waitloadFFt, setLowClose, on };

    inline static bool fftQualityOn = true;  // as the area that ticked last saw it

    bool noLod = false;  // wherever the player is
    std::string fftOceanPath;

    FFTOceanArea();

    FftLodStatus lodStatus() const { return lodStatus_; }
    static void setFFTQualityOn(bool) {}  // each area reads the setting itself

    static void Describe(TypeBuilder<FFTOceanArea>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnUpdate() override;
    AreaList* areaList() override;

private:
    void TakeOver();  // one step
    void HandBack();
    void ShowBakedWater(bool shown);

    FftLodStatus lodStatus_ = FftLodStatus::close;
    bool inited = false;
    std::vector<Ref<Renderer>> waters;
    TemplateInstance fftOcean;
    Ref<FFTOcean> theFFT;
    DepthResolveRequest depthResolve;
};

}
