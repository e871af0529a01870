#pragma once

#include "host/scene/component.h"
#include "weather/names.h"

#include <optional>
#include <vector>

namespace Draxen::Weather
{

/// A hand-painted backdrop around the camera. It has two slots, to fade from one backdrop to the next.
class PaintingSky
{
public:
    using Path = std::optional<std::string_view>;  // of a template

    bool inPrefabPreview = false;  // a tool shows a backdrop: fades are ignored

    void UpdateFade(float t, float amount, Path path);  // an amount of 0 clears it
    void ChangePaintingSky(Path path);                  // begins a fade
    void ChangePaintingSkyImmediatly(Path path);
    void UpdatePaintingSkyFade(float t);
    void Update(float deltaTime) const;
    void ChangeLayer(int newLayer);  // of these backdrops and all later ones
    void Clear();
    void Dispose() { Clear(); }

private:
    struct PaintingSkyRes {
        std::string prefabPath;
        Ref<GameObject> root;
        std::vector<Ref<Material>> materials;
        float alpha = 0, alphaFrom = 0;  // now, and when the fade began

        void Load(std::string_view path);
        void Clear();
        void PrepareMaterials();
        void SetAlpha(float newAlpha);
        void SetLayer(int layer) const;
    };

    void BeginFade();  // from what shows now: the last fade may have been cut off

    PaintingSkyRes skyRes[2];
    std::optional<std::string> resPath;  // shown, or being faded to
    int resSlot = 0;                     // that has it
    bool isFading = false;
    float progress = 0;        // of the fade
    std::optional<int> layer;  // nothing: the templates' own
};

/// A part of a painted sky that shows only while its layer is the one chosen in the weather's context.
class PaintingSkyLayer : public Component
{
public:
    int layer = 0;

    void Refresh() const;
    static void RefreshAll();  // after another layer was chosen

    static void Describe(TypeBuilder<PaintingSkyLayer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show(bool on) const;

    static inline std::vector<Ref<PaintingSkyLayer>> layers;

    std::vector<Ref<Renderer>> renderers;
};

}
