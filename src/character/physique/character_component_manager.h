#pragma once

#include "app/base_manager.h"
#include "character/physique/skeleton_scale_comp.h"
#include "character/render/effects/hair_dye_hight_light_show_comp.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"

#include <memory>
#include <unordered_set>

namespace Draxen::Manager
{

/// Keeps small components of models under their instance ids, and runs them after all updates of the frame.
class CharacterComponentManager : public DZ::Core::BaseManager
{
public:
    void CommonLateUpdate() override;

    // ---- The proportions of skeletons
    void RegistSkeletonScale(int instanceId, int physiqueId, Transform* rootBone,
                             Transform* skeletonRoot);  // the first one stays
    void UnregistSkeletonScale(int instanceId);  // another model may wear the skeleton next, so it gets its own proportions back
    void SetSkeletonScaleEnable(Game::ModelView* modelView, bool enable);
    void SetSkeletonScaleOffsetEnable(Game::ModelView* modelView, bool enable);
    void SetSkeletonScaleOffsetEnable(int instanceId, bool enable);

    // ---- The blinking of a hair's dye areas
    void RegistHairDyeHightLight(Game::ModelView* modelView);
    void UnregistHairDyeHightLight(Game::ModelView* modelView);
    void SetHairDyeHightLightIndex(Game::ModelView* modelView, int index);
    void SetHairDyeHightLightColor(Game::ModelView* modelView, const Color& color);

    // ---- The models that need scattering in their skin. It is switched off after the last one.
    void RegistSSSModel(int instanceId) { sssModelSet.insert(instanceId); }
    void UnregistSSSModel(int instanceId);

    static void Describe(TypeBuilder<CharacterComponentManager>& t);

private:
    Game::HairDyeHightLightShowComp* FindHighlight(Game::ModelView* modelView);

    OrderedMap<int, Game::SkeletonScaleComp> skeletonScales;
    OrderedMap<Ref<Game::ModelView>, std::unique_ptr<Game::HairDyeHightLightShowComp>> hairHighlights;
    std::unordered_set<int> sssModelSet;
};

}
