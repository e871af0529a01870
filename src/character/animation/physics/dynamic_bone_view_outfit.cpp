/*
 * Tunes the chains to the outfit and then to water, dance or the UI. Loading an outfit first puts
 * back the tuning each chain came with, so changes made for the last outfit don't pile up. On top
 * of that go the outfit's properties, its white list and its colliders, and last the changes for
 * water and UI. Water works on hair and head, while dance and UI work on the upper body, lower
 * body and addons.
 */
#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_physic_util.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "host/physics/dynamic_bone.h"
#include "resources/resources_manager.h"

#include <algorithm>
#include <span>

// How the chains swing: by the outfit, in water and in a dance.

namespace Draxen::DynamicBone
{

using Util = DynamicBonePhysicUtil;

static constexpr float LeastInertInUI = 0.05f;

/// `value / divisor`, and at least `least`. A divisor of 0 divides nothing.
static float Reduced(float value, float divisor, float least)
{
    // An inert of 0.2 with a divisor of 10 gives 0.02, which a least of 0.05 raises to 0.05.
    return std::max(divisor != 0 ? value / divisor : value, least);
}

static void ApplyProperty(std::string_view name, std::span<const Ref<DynamicBoneBuiltin>> chains)
{
    Ref<DynamicBoneProperty> property = Util::LoadPropertyByName(name);
    if (!property) return;
    for (const auto& chain : chains) {
        chain->SetMaterialProperty(property.Get());
        // Leaves the chain without a reference to the property, which is unloaded below.
        chain->SetMaterialProperty(nullptr);
    }
    AppFacade::resManager->UnloadAsset(property, true, -1);
}

/// A chain is listed once for every time that it is named.
static DynamicBoneView::Chains Named(const DynamicBoneView::Chains& chains, const std::vector<std::string>& names)
{
    DynamicBoneView::Chains named;
    // The result follows the order of `chains`, not of `names`. Chains that aren't named are
    // inserted zero times.
    for (const auto& chain : chains)
        named.insert(named.end(), static_cast<size_t>(std::ranges::count(names, chain->name())), chain);
    return named;
}

void DynamicBoneView::LoadDynamicBoneProperty(int physique, int bodyId, int hairId, Game::SkeletonView* skeletonView)
{
    // Sets both ids to 0, so they can be stored only after this call, and must be before
    // `SetupHighQualityCollision` looks up the outfit by them.
    UnloadDynamicBoneProperty();
    Util::LoadDynamicBoneProperty(skeletonView, nullptr, physique, bodyId, true);
    isEnableLinkCollison = Util::SetupWhiteFashion(skeletonView, *this, physique, bodyId);
    LoadDynamicBoneCollider(physique, bodyId, hairId, skeletonView);
    physiqueId = physique;
    bodyModelId = bodyId;
    isInRideWhiteList = Util::IsDynamicBoneInRideWhiteList(physique, bodyId);
    SetupHighQualityCollision();

    // The water state outlives the change of outfit but the chains' tuning doesn't, so it is
    // applied again.
    ForceRefreshInWaterState();

    const auto data = Util::GetDynamicBonePhysicData();
    if (!isUIState || !data) return;
    // Starts from the tuning just loaded, so loading twice in the UI doesn't divide twice.
    for (const auto& chain : LiveChains({Type::UPPER_BODY, Type::LOWER_BODY, Type::ADDON}))
        chain->SetInert(Reduced(chain->inert(), data->IN_UI_INERT_DIVIDE, LeastInertInUI));
}

void DynamicBoneView::UnloadDynamicBoneProperty()
{
    physiqueId = bodyModelId = 0;
    // Entries of chains that no longer exist go first, because the loop below uses each key
    // without a check.
    std::erase_if(authored, [](const auto& entry) { return !entry.first; });
    // Writes only the tuning part of the chain. Its enabled state and its exclusions are left
    // alone here.
    for (const auto& [chain, tuning] : authored) static_cast<DynamicBoneTuning&>(*chain) = tuning;  // the next outfit has its own
    ForEachChain(Type::ALL, [](DynamicBoneBuiltin& chain) {
        // Chains that gave up their property after loading are not reset here and keep their
        // enabled state.
        if (chain.materialProperty()) ResetAndDisableDynamicBone(chain);
    });
    isAlreadySetupLinkCollision = false;
}

void DynamicBoneView::LoadDynamicBoneCollider(int physique, int bodyId, int hairId, Game::SkeletonView* skeletonView,
                                              Transform* skeletonRoot)
{
    // The stored name goes in as the current one and is replaced by the result, which the next
    // load passes in again.
    colliderDataName =
        Util::LoadDynamicBoneCollider(colliderDataName, skeletonView, skeletonRoot, physique, bodyId, hairId, isUIState);
}

void DynamicBoneView::ClearWhiteFashionDynamicBone()
{
    whiteList.clear();
    // Must go together with the list: an empty list with the flag still set would stop all chains
    // of the body, while without the flag they may all run.
    haveEnableSet = false;
}

void DynamicBoneView::AddWhiteFashionDynamicBone(const std::string& name, std::vector<std::string> excludeNames)
{
    // The first entry for a name wins. Adding names restricts nothing until
    // `SetHaveEnableList(true)`.
    if (!name.empty()) whiteList.try_emplace(name, std::move(excludeNames));
}

bool DynamicBoneView::IsContaintInFashionWhiteList(std::string_view name, DynamicBoneBuiltin* chain) const
{
    if (!haveEnableSet) return true;
    if (whiteList.empty()) return false;
    const auto entry = whiteList.find(name);
    const bool isListed = entry != whiteList.end();
    // Reached only with a list in force. A chain that isn't listed loses its exclusions, while the
    // two early returns leave them as they were.
    if (chain) chain->exclusions = isListed ? entry->second : std::vector<std::string>();
    return isListed;
}

// Changes the damping and inert of hair and head chains. With `forceRefresh` the factors are
// applied again to the current values, so a forced entry is right only after the tuning has been
// restored: with a factor of 2, a damping of 0.1 would go to 0.2 and then to 0.4.
void DynamicBoneView::SetInWater(bool inWater, bool forceRefresh)
{
    if (std::exchange(isInWater, inWater) == inWater && !forceRefresh) return;
    const auto data = Util::GetDynamicBonePhysicData();
    if (!data) return;
    const Chains& hair = ListOf(Type::HAIR);
    for (const auto& chain : LiveChains({Type::HAIR, Type::HEAD})) {
        if (inWater) {
            chain->SetDamping(std::min(chain->damping() * data->IN_WATER_DAMP_MUL, data->IN_WATER_DAMP_MAX));
            chain->SetInert(std::min(chain->inert() * data->IN_WATER_INERT_MUL, data->IN_WATER_INERT_MAX));
        } else if (const auto own = authored.find(chain); own != authored.end() && std::ranges::count(hair, chain) > 0) {
            // Hair takes back its authored values, since a division can't undo the cap: 0.3
            // doubled and capped at 0.5 would come back as 0.25.
            chain->SetDamping(own->second.material.damping);
            chain->SetInert(own->second.material.inert);
        } else {
            // Other chains are divided by the same factors, down to the data's least values.
            chain->SetDamping(Reduced(chain->damping(), data->IN_WATER_DAMP_MUL, data->IN_WATER_DAMP_MIN));
            chain->SetInert(Reduced(chain->inert(), data->IN_WATER_INERT_MUL, data->IN_WATER_INERT_MIN));
        }
    }
}

void DynamicBoneView::ForceRefreshInWaterState()
{
    if (isInWater) SetInWater(true, true);
}

void DynamicBoneView::SetInDance(bool inDance)
{
    // Without a loaded outfit the flag isn't changed either, so the same call can take effect
    // after loading.
    if (isInDance == inDance || physiqueId == 0 || bodyModelId == 0) return;
    isInDance = inDance;
    const auto data = Util::GetDynamicBonePhysicData();
    if (!data) return;
    const auto dance = std::ranges::find(data->danceRibbonDataArray, physiqueId, &DanceRibbonData::physiqueId);
    if (dance == data->danceRibbonDataArray.end()) return;
    const Chains ribbons = Named(LiveChains({Type::UPPER_BODY, Type::LOWER_BODY, Type::ADDON}), dance->targetBoneNames);
    if (ribbons.empty()) return;

    if (inDance) {
        // Pairs by position: the first property goes to the first ribbon in chain order, upper
        // body before lower body before addons, whatever the order of `targetBoneNames`. With
        // three ribbons and two properties, the third ribbon stays as it is.
        for (size_t i = 0; i < std::min(ribbons.size(), dance->propertyNames.size()); ++i)
            ApplyProperty(dance->propertyNames[i], std::span(ribbons).subspan(i, 1));
    } else if (const auto* outfit = data->GetClothPhysicData(physiqueId, bodyModelId)) {
        // After the dance the outfit's own properties are applied again, to the ribbons only. If
        // several entries name a ribbon, they are applied in turn and the last comes out on top.
        for (const auto& entry : outfit->propertyArray) {
            if (const Chains named = Named(ribbons, entry.boneNames); !named.empty())
                ApplyProperty(entry.materialPropertyInGame, named);
        }
    }
}

}
