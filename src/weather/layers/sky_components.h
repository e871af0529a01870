/*
 * Declares the sky layers, each of which owns the object it draws with. The two dome layers
 * override UpdateFade to correct their material after the common blend, while the painted sky
 * needs only ApplyValue for its target and UpdateHigh to move its fade along.
 */
#pragma once

#include "weather/effects/painting_sky.h"
#include "weather/layers/backdrop.h"
#include "weather/layers/weather_component.h"

namespace Draxen::Weather
{

/// The dome of the scattering sky.
class SkyComponent : public WeatherComponent<SkyModel>
{
public:
    SkyComponent();

    void UpdateFade(float t) override;
    void ApplyValue(float amount) override;
    // Also how ApplyValue turns the layer off when its blended model is disabled.
    void Reset() override { dome.Show(false); }

    void PrepareSkyResources() { dome.Prepare(); }
    int GetLayer() const { return dome.layer(); }
    void SetLayer(int layer) { dome.SetLayer(layer); }

private:
    Backdrop dome;
};

/// The dome of the gradient sky.
class SkyV2Component : public WeatherComponent<SkyV2Model>
{
public:
    SkyV2Component();

    void UpdateFade(float t) override;
    void ApplyValue(float amount) override;

    void PrepareSkyboxResources() { dome.Prepare(); }
    void ResetSkyboxResources() { dome.Show(false); }
    void SetLayer(int layer) { dome.SetLayer(layer); }

private:
    Backdrop dome;
};

/// Tells the painted sky which backdrop to fade to.
class PaintingSkyComponent : public WeatherComponent<PaintingSkyModel>
{
public:
    // Does nothing while WeatherContext::disablePaintingSky is set, so fades can't undo
    // SetPaintingSkyOn(false).
    void ApplyValue(float amount) override;
    void UpdateHigh(float deltaTime) override { paintingSky.Update(deltaTime); }
    void OnDestroy() override { paintingSky.Dispose(); }

    void SetPaintingSkyOn(bool on);  // at once
    void SetLayer(int layer) { paintingSky.ChangeLayer(layer); }

private:
    PaintingSky paintingSky;
};

}
