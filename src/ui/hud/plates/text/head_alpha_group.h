#pragma once

#include "core/names.h"
#include "host/ui/ui_component.h"

#include <vector>

namespace Draxen::TopLogos
{

class HeadTextMesh;

/// Fades the head texts and the groups below it.
class HeadAlphaGroup : public UiComponent
{
public:
    float alpha() const { return alpha_; }
    void SetAlpha(float alpha);

    void RegisterTextMesh(HeadTextMesh& mesh);
    void UnregisterTextMesh(HeadTextMesh& mesh);

    static Ref<HeadAlphaGroup> Above(const Transform& node);  // the nearest, not on the node itself

    static void Describe(TypeBuilder<HeadAlphaGroup>& t);

protected:
    void Awake() override;
    void OnEnable() override { OnParentChanged(); }  // which it isn't told while it is hidden
    void OnDestroy() override;
    void OnParentChanged() override { SetParentGroup(Above(transform())); }

private:
    void SetParentGroup(const Ref<HeadAlphaGroup>& group);
    void SetParentAlpha(float alpha);
    void UpdateAlpha();

    bool inited = false;  // nothing is handed down before
    float alpha_ = 1, parentAlpha = 1, finalAlpha = 1;
    Ref<HeadAlphaGroup> parentGroup;
    std::vector<Ref<HeadTextMesh>> textList;
    std::vector<Ref<HeadAlphaGroup>> groupList;
};

}
