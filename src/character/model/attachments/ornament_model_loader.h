#pragma once

#include "character/model/attachments/addon_model_loader.h"

namespace Draxen::Game
{

/// What decorations and fox parts add to add-ons: the record's type is the slot, an appearance id names the piece, its skin
/// follows the wearer's bones, and it plays an effect.
class OrnamentModelLoader : public AddonModelLoader
{
protected:
    /// From a decoration or a fox part that has hang data.
    template <class Record>
    static void UpdateDecorationInfo(Task& task, const Record& record)
    {
        task.TakeSettings(record);
        task.loadInCharacter = record.accessoryFolderId != 0;
        task.baseEffect = record.baseEffect;
    }

    /// Releases at once those that have an appearance id and aren't wanted.
    template <class Test>
    void DestroyOldDecoration(Test isWanted)
    {
        for (int slot = 0; slot < SlotCount; ++slot) {
            if (addonModels[slot] && addonModels[slot]->appearanceId != 0 && !isWanted(*addonModels[slot])) Release(slot);
        }
    }

    void PutOn(const Held<Task>& task);

    void ChangeAddonNode(const Held<Task>& task, const std::string& holdPosition, bool keepPos) override;
    void OnUnload(Task& task) override;
    virtual void OnSetAfloat(Task& task, Transform& floatBone) {}  // it has left the model's tree

private:
    using AddonModelLoader::InitAddonModel, AddonModelLoader::eventOnLoaded;  // for plain add-ons alone

    void SetAfloat(Task& task);
    void PlayEffect(Task& task) const;
};

}
