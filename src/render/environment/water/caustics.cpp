/*
 * Swaps one material slot of the object's renderer for an animated copy kept by CausticsManager,
 * and puts the source material back later. Awake caches the renderer, turns away bad setups and
 * registers; RestoreMaterial shows the source again, and OnDestroy also withdraws from the
 * manager. The source stays in causticsMaterial throughout, since it is the key under which the
 * manager finds the copy.
 */
#include "render/environment/water/caustics.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/water/caustics_manager.h"

namespace Draxen
{

void Caustics::Awake()
{
    rend = gameObject().GetComponent<Renderer>();
    std::vector<Ref<Caustics>> onThisObject;
    gameObject().AddComponentsTo(onThisObject);
    // The list includes this component itself, so only a second entry means a duplicate.
    if (onThisObject.size() > 1) return GameLog::Error("[Caustics]{0}挂了多余的焦散脚本，@美术修一下", name());
    if (fileFormat.empty()) return GameLog::Error("[Caustics]{0}焦散脚本数据错误，@美术修一下", name());
    RegisterAndReplaceMaterial();
}

void Caustics::OnDestroy()
{
    // Restore first: unregistering may destroy the copy that the renderer shows, and this user is
    // erased from the list before Release restores the users in it.
    RestoreMaterial();
    CausticsManager::instance().UnregisterMaterial(this, causticsMaterial);
}

size_t Caustics::Slot() const
{
    // With 2 materials, an index of 5 or -1 gives slot 0.
    return materialIndex >= 0 && materialIndex < rend->materialCount() ? materialIndex : 0;
}

void Caustics::Show(const Ref<Material>& material)
{
    std::vector<Ref<Material>> materials = rend->sharedMaterials();
    // Slot() gives 0 for an empty list, so there must be one element to write to.
    if (materials.empty()) materials.emplace_back();
    materials[Slot()] = material;
    rend->SetSharedMaterials(materials);
}

void Caustics::RegisterAndReplaceMaterial()
{
    if (!rend || rend->materialCount() == 0) return;
    if (!causticsMaterial) causticsMaterial = rend->sharedMaterials()[Slot()];  // else a copy, which shows the first one's
    Show(CausticsManager::instance().RegisterMaterial(this, causticsMaterial.Get(), mainTexIndex, fileFormat, originalTexFormat,
                                                      frameCount));
}

void Caustics::RestoreMaterial()
{
    if (rend && causticsMaterial) Show(causticsMaterial);
}

void Caustics::Describe(TypeBuilder<Caustics>& t)
{
    t.Name("Caustics").Base<Component>();
    t.Saved("mainTexIndex", &Caustics::mainTexIndex);
    t.Saved("fileFormat", &Caustics::fileFormat);
    t.Saved("originalTexFormat", &Caustics::originalTexFormat);
    t.Saved("frameCount", &Caustics::frameCount);
    t.Saved("materialIndex", &Caustics::materialIndex);
    t.Saved<Access::None>("causticsMaterial", &Caustics::causticsMaterial);
}

static const Registered<Caustics> registered;

}
