/*
 * Creates the objects that the tracks of a cutscene refer to, binds them and releases them.
 * `CopyReferences` makes private records, `ValidEntries` selects from them, and a factory creates
 * the objects at once or asynchronously; the results reach the record and the director through
 * `Bind`. Entries whose object comes from the scripts wait in `dynamicRefList` for
 * `SetDynamicRef`, and in the synchronous case those with a load time wait in
 * `cacheNeedLoadAsset`. `UnloadRefAssets` ends this by emptying the lists and giving the objects
 * back.
 */
#include "cutscene/cutscene_initializer.h"

#include "app/app_facade.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/references/async_asset_factory.h"
#include "host/device/log.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"

#include <unordered_map>
#include <unordered_set>

// Creating an object may call the scripts, and these may dispose the cutscene: then `player` is null.

namespace Draxen::Timeline
{

// A dynamic record without a name isn't kept waiting, since `SetDynamicRef` finds its entries by
// name.
static bool WaitsForScripts(const RefAsset& record)
{
    return record.bindType() == RefBindingType::Dynamic && !record.bindName.empty();
}

// The asynchronous factory takes precedence. One of the two has to exist, which `UnloadRefAssets`
// checks before it asks.
AssetFactoryBase& CutsceneInitializer::anyFactory() const
{
    if (asyncFactory) return *asyncFactory;
    return *factory;
}

/// The stored records are shared with any other playback of the same cutscene.
void CutsceneInitializer::CopyReferences()
{
    references = refData->reference;
    // Entries that share a record must share its copy too: if entries 0 and 3 point to one record,
    // both get the same clone. Otherwise one object would be created twice and counted as two
    // characters.
    std::unordered_map<Ref<RefAsset>, Ref<RefAsset>> copies;
    for (RefInfo& entry : references) {
        if (!entry.refAsset) continue;
        Ref<RefAsset>& copy = copies[entry.refAsset];
        if (!copy) {
            copy = entry.refAsset->Clone();
            // The clone must not start with an object that was bound to the stored record.
            copy->SetAsset(nullptr);
        }
        entry.refAsset = copy;
    }
}

// ---- Which entries are created

bool CutsceneInitializer::WillCreateAsset(const RefInfo& entry) const
{
    return entry.refAsset && entry.refKey && !entry.refKey->IsRefMuted(muted) && !entry.refKey.As<NoneRef>();
}

bool CutsceneInitializer::ValidCreateAsset(const RefInfo& entry, bool limit) const
{
    return WillCreateAsset(entry) && (!limit || entry.refAsset->isMainAsset());
}

// Counts distinct records, so a character used by several tracks counts once. With room for 5
// characters, 5 are within the limit and 6 are beyond it. Without a quality manager the limit
// counts as exceeded, and then `ValidCreateAsset` lets through main assets alone.
bool CutsceneInitializer::CheckCharacterBeyondLimit() const
{
    std::unordered_set<Ref<RefAsset>> characters;
    for (const RefInfo& entry : references) {
        if (!WillCreateAsset(entry)) continue;
        RefAsset& record = *entry.refAsset;
        if (record.Exactly<ModelAvatar>() || record.Exactly<PlayerAvatar>() || record.Exactly<DynamicNpcAvatar>())
            characters.insert(entry.refAsset);
    }
    const auto quality = AppFacade::qualityManager;
    return !quality || quality->settings().cache.cutsceneCharSize < std::ssize(characters);
}

std::vector<RefInfo> CutsceneInitializer::ValidEntries() const
{
    const bool limit = CheckCharacterBeyondLimit();
    // The caller gets a copy to loop over, so it stays intact when scripts called during the
    // creation lead to `references` being emptied.
    std::vector<RefInfo> entries = references;
    std::erase_if(entries, [&](const RefInfo& entry) { return !ValidCreateAsset(entry, limit); });
    return entries;
}

// ---- Creating and binding

void CutsceneInitializer::Bind(const RefInfo& entry, const Ref<Object>& object)
{
    if (!player) return;
    // The record is filled first because the next line derives the bound object from the entry and
    // not from `object`.
    entry.refAsset->SetAsset(object);
    if (entry.refKey && director()) entry.refKey->SetReference(*director(), AssetFactoryBase::GetRefObject(entry));
    const auto body = object.As<GameObject>();
    const auto wearer = body ? OwnerOf<Game::ModelView>(&body->transform()) : nullptr;
    // A body that hangs below a model view can be replaced while its wearer stays. The handler
    // keeps the entry and this body, so that the binding is dropped when the skeleton is unloaded.
    if (wearer && &wearer->gameObject() != body)
        wearer->physiqueModel->eventSkeletonUnload.Add(this, &CutsceneInitializer::LetGo, entry, object);
}

void CutsceneInitializer::LetGo(const RefInfo& entry, const Ref<Object>& body)
{
    // The comparison keeps a late event for an old body from clearing the binding of its
    // successor.
    if (player && (!entry.refAsset->asset() || entry.refAsset->asset() == body)) Bind(entry, nullptr);
}

void CutsceneInitializer::CreateAsset()
{
    for (const RefInfo& entry : ValidEntries()) {
        // Tested in each round, because creating the previous object may have disposed the
        // cutscene.
        if (!player) return;
        if (entry.refAsset->loadTime != 0)
            cacheNeedLoadAsset.push_back(entry);
        else
            CreateAsset(entry);
    }
}

void CutsceneInitializer::CreateAsset(const RefInfo& entry)
{
    if (entry.refAsset->isCreated())
        Bind(entry, factory->CreateAsset(entry.refAsset.Get(), player->transform().Get()));
    else if (WaitsForScripts(*entry.refAsset))
        dynamicRefList.push_back(entry);
}

/// No entry waits for its `loadTime` here.
void CutsceneInitializer::CreateAssetAsync()
{
    const std::vector<RefInfo> entries = ValidEntries();
    // With 3 entries the counter starts at 4. If all three finish at once it is down to 1 after
    // the loop, and the call at the end brings it to 0.
    assetsToArrive = static_cast<int>(entries.size()) + 1;  // and one for this loop, so that it can't finish early
    for (const RefInfo& entry : entries) {
        // Entries skipped after the player is gone aren't counted off, so the counter stays above
        // 0 and the preload callbacks don't run.
        if (player) CreateAssetAsync(entry, true);
    }
    OnAssetLoaded();
}

void CutsceneInitializer::CreateAssetAsync(const RefInfo& entry, bool isCounted)
{
    if (entry.refAsset->isCreated()) {
        const auto onArrival = Call(this, &CutsceneInitializer::OnAssetArrived, entry, isCounted);
        // Once the factory has accepted the request, `OnAssetArrived` counts the entry. If it
        // declines, the entry is counted below, so that it is counted once either way.
        if (asyncFactory->CreateAssetAsync(entry.refAsset.Get(), player->transform().Get(), onArrival)) return;
    } else if (WaitsForScripts(*entry.refAsset)) {
        dynamicRefList.push_back(entry);
    }
    if (isCounted) OnAssetLoaded();
}

void CutsceneInitializer::OnAssetArrived(const RefInfo& entry, bool isCounted, Ref<Object> object)
{
    // An error while binding one object must not keep the counter from going down, or the preload
    // would not finish.
    Guarded("Cutscene Ref Error, ", [&] { Bind(entry, object); });
    if (isCounted) OnAssetLoaded();
}

void CutsceneInitializer::OnAssetLoaded()
{
    if (--assetsToArrive != 0) return;
    if (director()) player->RebuildGraph();
    // The list is emptied before the calls, so a callback can register another one without
    // disturbing this loop.
    for (const Callback<void()>& callback : std::exchange(onAllAssetPreloaded, {})) Log::Guard(callback);
}

bool CutsceneInitializer::SetDynamicRef(std::string_view key, Object* object)
{
    if (!director()) return false;
    bool isTaken = false;
    // Several entries may wait for the same key and each gets the object. They stay in the list,
    // so a later call with that key can replace it.
    for (const RefInfo& entry : dynamicRefList) {
        if (!entry.refKey || !entry.refAsset || entry.refAsset->bindName != key) continue;
        const auto* placed = dynamic_cast<GameObject*>(object);
        anyFactory().PostCreateAsset(*entry.refAsset, object, placed ? placed->transform().parent() : nullptr);
        Bind(entry, object);
        isTaken = true;
    }
    return isTaken;
}

void CutsceneInitializer::ReBindRefInstance()
{
    // Loops over a copy because creating an object may call scripts that empty `references`.
    for (const RefInfo& entry : std::vector(references)) {
        if (!player || !entry.refAsset.As<RefSceneObject>() || !entry.refAsset->isCreated()) continue;
        // Not counted, since these entries are no part of a preload and would upset
        // `assetsToArrive`.
        if (asyncFactory)
            CreateAssetAsync(entry, false);
        else
            CreateAsset(entry);
    }
}

// ---- By the time of playback

void CutsceneInitializer::LoadAssetByTime(double time)
{
    for (size_t i = 0; i < cacheNeedLoadAsset.size();) {
        if (cacheNeedLoadAsset[i].refAsset->loadTime < time) {
            // The entry is taken out of the list before its object is created, so scripts called
            // meanwhile don't find it there again. The index stays, as the next entry moves into
            // this place.
            const RefInfo entry = std::move(cacheNeedLoadAsset[i]);
            cacheNeedLoadAsset.erase(cacheNeedLoadAsset.begin() + static_cast<ptrdiff_t>(i));
            CreateAsset(entry);
        } else {
            ++i;
        }
    }
}

void CutsceneInitializer::UnloadAssetByTime(double time)
{
    isUnloadedByTime.resize(references.size());
    for (size_t i = 0; i < references.size(); ++i) {
        const Ref<RefAsset> record = references[i].refAsset;
        // An unload time of 0 means none. The comparison is strict: with 2.5 the object goes at
        // the first update after 2.5, not at 2.5 itself.
        if (isUnloadedByTime[i] || !record || record->unloadTime == 0 || !(record->unloadTime < time)) continue;
        // Marked beforehand, so that the entry isn't released again at the next update.
        isUnloadedByTime[i] = true;
        UnloadRefAsset(i);
    }
}

// ---- Releasing

/// The resources manager empties the references that it is given, and the table is needed for the next playback.
void CutsceneInitializer::UnloadRefAsset(size_t place)
{
    Ref<RefKey> key = refData->reference[place].refKey;
    Ref<RefAsset> record = refData->reference[place].refAsset;
    if (!key && !record) return GameLog::DevError("{0} refInfo is Null", refData->name);

    // Both tables have the same order, so one place finds the stored record and its private copy.
    // The factory gets back the copy, which holds the object of this playback.
    const Ref<RefAsset> own = place < references.size() ? references[place].refAsset : nullptr;
    if (own && own->isCreated()) anyFactory().UnloadAsset(*own);
    if (const auto resources = AppFacade::resManager) {
        resources->UnloadAsset(key, Manager::LoadSessionKey::InvalidKey);
        resources->UnloadAsset(record, Manager::LoadSessionKey::InvalidKey);
    }
}

void CutsceneInitializer::UnloadRefAssets()
{
    cacheNeedLoadAsset.clear();
    dynamicRefList.clear();
    // Has to run before `references` is emptied, because `UnloadRefAsset` finds the private
    // records there by their place.
    for (size_t i = 0; refData && i < refData->reference.size(); ++i) UnloadRefAsset(i);
    for (const RefInfo& entry : std::exchange(references, {})) DestroyLater(entry.refAsset.Get());
    if (factory || asyncFactory) anyFactory().DestroyObjects();
}

}
