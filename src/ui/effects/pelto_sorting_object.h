#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Keeps an effect or a nested canvas a few steps above or below the panel that it stands in.
class PeltoSortingObject : public Component
{
public:
    static constexpr int SORT_INDEX_BASE = 20000;  // as the panel

    int sortIndex = SORT_INDEX_BASE;  // the authored offset on top of the base; later the order applied last

    void SetSortingOrder(int index);                // of the panel
    void RiseAbovePanelOf(Transform& wholeEffect);  // in a hidden one, as soon as that shows

    static void Describe(TypeBuilder<PeltoSortingObject>& t);

protected:
    void Awake() override;
    void OnEnable() override;

private:
    bool Find();
    void Apply(int order);

    Ref<Renderer> r;
    Ref<Canvas> canvas;      // where there is no renderer
    Ref<Transform> effect;   // above whose panel it has yet to rise
    int cacheSortIndex = 0;  // the authored one
    bool cacheIndex = false;
};

}
