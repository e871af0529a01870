#pragma once

#include "character/model/attachments/addon_model_load_task.h"
#include "character/model/attachments/attachment_loader.h"
#include "host/object/event.h"

#include <array>
#include <span>

namespace Draxen::Game
{

/// Loads, hangs and animates the add-ons of one model. An add-on's slot is its place in the list; it hangs at one point while
/// the slot is active and at another while it isn't. It shows when its object is active and its renderers are enabled.
class AddonModelLoader : public AttachmentLoader
{
public:
    static constexpr int SlotCount = 9;

    /// An empty list clears all slots; otherwise those beyond its end stay. So does a slot that holds the same model.
    void InitAddonModel(std::span<const Entites::AddonItemInfo> addons, LODType lodType);
    void DestroyAllModel();
    void OnLODChanged(bool syncLoad);

    // ---- One slot. Numbers that name none are ignored.
    void ChangeAddonState(int addonId, bool active, bool keepPos);  // remembered for what is loaded later
    void SetAddonVisible(int addonId, bool active);
    void LeaveMount(const Transform& mount);  // before it goes
    void HangStrays();                        // after a mount has come
    Ref<Transform> GetAddonTrans(int addonId) const;

    // ---- The renderers of all
    bool isVisible() const { return isVisibleIgnoreCull() && !isCulled; }
    void SetModelVisible(bool visible);
    void RefreshVisible() const;
    virtual void SetCulled(bool culled);  // add-ons with `ignoreCull` stay
    std::vector<Ref<Material>> GetAllMaterials() const;

    Event<> eventOnLoaded;  // only for plain add-ons

protected:
    using Task = AddonModelLoadTask;

    void PushTask(const Held<Task>& task);
    void PushClearingTasks();  // for all slots
    void PushLodGroup(int addonId, Callback<void()> afterwards = nullptr);
    Held<Task> TaskIn(int addonId) const;  // null for an empty slot, and without a live object
    void Release(int addonId);
    virtual bool isVisibleIgnoreCull() const { return isCustomVisible; }

    ModelPiece& Wear(const Held<Task>& task);  // and puts it into its slot
    void Hang(const Held<Task>& task, bool keepPos);
    const std::string& HoldPositionOf(const Task& task) const;
    bool ShowIfHangable(Task& task, std::string_view holdPosition) const;
    Ref<Transform> FindBoneOrHide(Task& task, std::string_view boneName) const;
    void StartController(Task& task) const;

    virtual const char* tag() const { return "AddonModelLoader"; }
    virtual void OnAddonModelLoaded(const Held<Task>& task);  // it has an object
    virtual void ChangeAddonNode(const Held<Task>& task, const std::string& holdPosition, bool keepPos);
    virtual void OnUnload(Task& task) {}  // its slot is empty already

    std::array<Held<Task>, SlotCount> addonModels;
    bool isCulled = false;

private:
    static bool IsSlot(int addonId) { return addonId >= 0 && addonId < SlotCount; }

    bool OnAddonModelWillLoad(const Held<Task>& task);
    void OnTaskDone(const Held<Task>& task);
    bool OnLodMeshWillLoad(const Held<GroupTask>& group, int addonId);
    bool Shows(const Task& task) const;
    void HangOnRoot(Task& task) const;
    bool HangOnBone(Task& task, std::string_view boneName, bool keepPos) const;

    std::array<bool, SlotCount> addonStates{};
    LODLevel currentLODLevel = LODLevel::LODLevel0;
    bool isCustomVisible = true;
};

}
