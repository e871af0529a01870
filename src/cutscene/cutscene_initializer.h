#pragma once

#include "cutscene/cutscene_links.h"
#include "cutscene/loan.h"
#include "cutscene/references/data.h"
#include "entities/names.h"

#include <unordered_map>

namespace Draxen::Timeline
{

class AssetFactoryBase;
class EventTrack;

/// Loads one cutscene, prepares it for playing, and releases it. The calls come in this order: `LoadCutscene`, `InitLuaStub`,
/// one of the two preparations, `Dispose`. The scripts may dispose it from any of their commands.
///
/// The playing copy of the timeline shares its tracks and clips with the loaded one, which stays in memory with its bundle.
class CutsceneInitializer : public Shared
{
public:
    Ref<Data> refData;
    std::vector<RefInfo> references;               // its table, with this playback's own copies of the records
    Ref<TimelineAsset> srcTimeline, instTimeline;  // as loaded; the playing copy
    Held<CutscenePlayer> player;
    Ref<StoryTelling::EnvironmentHandle> env;

    // Shared by the camera tracks.
    Ref<Camera> timeineCamera;
    bool isInTimelineCamera = true;  // false while the player has the camera

    // ---- Loading
    Held<CutsceneLuaStub> LoadCutscene(std::string_view name);  // null when neither it nor the default one loads
    bool TryLoadData(std::string_view name);
    bool IsDataValid() const { return instTimeline && refData; }
    void InitLuaStub(CutsceneLuaStub* stub, Held<LuaTable> cmd);
    void PrepareCutscene(CutsceneLuaStub* stub);  // logs a failure and stays half prepared
    void PrepareCutsceneAsync(CutsceneLuaStub* stub, Callback<void()> callback);
    void Dispose();

    static std::string GetDataPath(std::string_view name);                                                  // of the bundle
    static std::string GetTimelineDataPath(std::string_view name), GetTimelinePath(std::string_view name);  // in the project

    // ---- References
    bool WillCreateAsset(const RefInfo& entry) const;
    bool ValidCreateAsset(const RefInfo& entry, bool limit) const;
    bool CheckCharacterBeyondLimit() const;
    void LoadAssetByTime(double time);
    void UnloadAssetByTime(double time);
    bool SetDynamicRef(std::string_view key, Object* object);
    void ReBindRefInstance();  // looks for the scene's objects again where they are gone

    // ---- Adjustments. What they write into tracks and clips counts from the next graph on, and is taken back by `Dispose`.
    void HighLightAssignTrack(std::string_view groupName) { SetGroupMuted(groupName, false); }
    void HideAssignTrack(std::string_view groupName) { SetGroupMuted(groupName, true); }
    void SetTopLogoNames(const std::vector<std::string>& names);  // name and title of each logo
    void SetTopLogoNameColors(const std::vector<Color>& colors);
    void DefineCutsceneCameraLocation(Vector3 location, float yaw);
    void SwitchCanvasRenderMode(bool onUICamera);
    void CatchChangedNpc(Game::ModelView* modelView, Animator* animator);
    void RememberHome(Transform& node) { guests[&node].Borrow(&node); }  // where it returns when the cutscene ends
    void MoveUnderRoot(Transform& node);                                 // until then

private:
    /// A field of a track or clip. Playbacks of the same timeline share these.
    struct AssetField {
        using Thing = std::pair<Ref<Object>, std::string>;  // the asset and the path to the field

        static Value Read(const Thing& field);
        static void Restore(const Thing& field, const Value& value);
    };

    // Loading
    bool CommonInitFlow(CutsceneLuaStub& stub, bool async);  // false when the scripts have disposed it meanwhile
    void InitPlayer();
    void InitEnvironment(const CutsceneLuaStub& stub);
    void PresetLinks();
    Ref<TimelineDirector> director() const;

    // References
    AssetFactoryBase& anyFactory() const;
    std::vector<RefInfo> ValidEntries() const;
    void CopyReferences();
    void CreateAsset();
    void CreateAsset(const RefInfo& entry);
    void CreateAssetAsync();
    void CreateAssetAsync(const RefInfo& entry, bool isCounted);
    void OnAssetArrived(const RefInfo& entry, bool isCounted, Ref<Object> object);
    void OnAssetLoaded();
    void Bind(const RefInfo& entry, const Ref<Object>& object);
    void LetGo(const RefInfo& entry, const Ref<Object>& body);  // the next person may wear it
    void UnloadRefAsset(size_t place);                          // in the table
    void UnloadRefAssets();

    // Adjustments
    void SelectPhysiqueGroup(int physiqueId);
    void SetGroupMuted(std::string_view groupName, bool isMuted);
    void SetMuted(TimelineTrack& track, bool isMuted);
    template <class T>
    void SetLogoFields(const std::vector<T>& values, std::string_view nameField, std::string_view titleField);
    void Adjust(Object& asset, std::string_view memberPath, const Value& value);

    CutsceneLinks links;
    Ref<EventTrack> listenerTrack;
    Held<AssetFactory> factory;  // only one of the two exists, depending on the preparation
    Held<AsyncAssetFactory> asyncFactory;
    MutedSet muted;

    std::vector<RefInfo> cacheNeedLoadAsset;  // not created before their `loadTime`
    std::vector<bool> isUnloadedByTime;       // for each entry of the table
    std::vector<RefInfo> dynamicRefList;      // the scripts supply their objects
    std::vector<Loan<AssetField>> adjustments;
    std::unordered_map<Ref<Transform>, Loan<PlaceInScene>> guests;  // and where they are at home
    int assetsToArrive = 0;
    std::vector<Callback<void()>> onAllAssetPreloaded;
};

/// That of the caller's cutscene, or for a caller outside any cutscene of the one loaded last. Null while there is none.
Ref<CutsceneInitializer> InitializerOf(const ICutsceneInitializer& caller);

}
