#pragma once

#include "character/model/attachments/attachment_loader.h"
#include "entities/records/item_records.h"

#include <array>

namespace Draxen::Game
{

class InstrumentModelLoadTask;
enum class InstrumentModelType { Instrument, Chair, Support, Addon };

/// Loads the instrument of one model, with its chair, its support and its add-ons.
class InstrumentModelLoader : public AttachmentLoader
{
public:
    InstrumentModelLoader();
    ~InstrumentModelLoader() override;

    void InitializeInstrumentModel(const Entites::InstrumentInfo* info);  // add-ons that it doesn't list go at once
    void DestroyAllModel();
    void SetModelVisible(bool visible);
    Ref<Transform> GetInstrumentTransform() const;

    void SetAddonAnimationEnd(bool state);
    void SetAddonAnimationPlayState(bool state);

private:
    using Task = InstrumentModelLoadTask;

    Held<Task>& ModelByType(InstrumentModelType type) { return fixedModels.at(static_cast<size_t>(type)); }
    void PushTask(const Held<Task>& task);
    void ChangeAddons(const Entites::InstrumentInfo& info);
    bool OnPreloadInstrumentModel(const Held<Task>& task);
    void OnPostloadInstrumentModel(const Held<Task>& task);
    void Place(const Task& task) const;
    void SetParameter(int hash, bool value);

    std::array<Held<Task>, 3> fixedModels;  // by type
    std::vector<Held<Task>> addonModels;    // from their request on, so that a later request can drop them
    bool isVisible = true;
};

}
