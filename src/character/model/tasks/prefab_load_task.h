#pragma once

#include "character/model/names.h"
#include "character/model/tasks/task_body.h"
#include "host/object/callback.h"

#include <string>

namespace Draxen::Game
{

/// Borrows one instance of a template from the entity cache, and returns it when it is destroyed.
class PrefabLoadTask : public ITaskBody
{
public:
    static constexpr int ItemFolder = 0, CharacterFolder = 1, HomeFolder = 2;

    // ---- Where templates lie. These throw `std::out_of_range` for a name or path that is too long.
    static std::string GetAssetName(int modelId, int modelSubId, int folderId);
    static std::string GetAssetName(int modelId, int modelSubId, bool loadInCharacter);
    static std::string GetBundlePath(int modelId, std::string_view assetName, int folderId);
    static std::string GetBundlePath(int modelId, std::string_view assetName, bool loadInCharacter);
    static std::string CheckedName(std::string name);
    static std::string CheckedPath(std::string path);

    bool TrySkipRoutine() override;
    host::Routine Routine() override;
    void Destroy() override;  // releases `piece` first
    virtual bool Valid() const { return false; }

    /// Activates the loaded instance as a piece of that model.
    ModelPiece& Wear(ModelView& modelView);

    std::string assetName, bundlePath;
    bool forceSync = false;  // spawn it within `TrySkipRoutine`
    Ref<GameObject> modelObj;
    Held<ModelPiece> piece;  // from `Wear` on

private:
    void OnSpawnFinished(Ref<GameObject> instance);
    Callback<void(Ref<GameObject>)> spawnCallback() { return Call(this, &PrefabLoadTask::OnSpawnFinished); }

    bool isSpawning = false;
};

}
