#pragma once

#include "character/model/attachments/attachment_loader.h"
#include "entities/records/item_records.h"
#include "host/object/event.h"

#include <array>
#include <span>

namespace Draxen::Game
{

class WeaponModelLoadTask;

/// Loads and hangs the main and the secondary weapon of one model. Each may have a second model, as a pair of blades has.
/// Weapon ids 0 and 1 name a slot, which remembers what it is told for its later weapons. 100 and 101 name only the slot's
/// first model, 200 and 201 only its second. Other ids are ignored.
class WeaponModelLoader : public AttachmentLoader
{
public:
    WeaponModelLoader();
    ~WeaponModelLoader() override;

    void InitWeaponModel(bool forceSyncLoad, std::span<const Entites::WeaponItemInfo> weapons, LODType lodType);
    void DestroyAllModel();
    void OnLODChanged(bool syncLoad);
    bool HasWeapon() const { return slots[0].weapon || slots[1].weapon; }
    Ref<Transform> GetWeaponTransform(int weaponId) const;

    void ChangeWeaponState(int weaponId, bool active, bool forceRefresh);  // held or stowed
    void ActionChangeWeaponNode(int weaponId, std::string_view node);
    void SetWeaponVisible(int weaponId, bool active);
    void SetModelVisible(bool visible);

    // ---- Weapons that float beside their owner
    void ChangeSwStatus(int weaponId, bool attach, bool forceRefresh);
    void RestoreSecondWeaponPosition(Vector3 position);
    void SetSWForceRealTimeShadow(bool enable);

    Event<> eventWeaponLoaded, eventWeaponUnload, eventWeaponTaskFinished;

private:
    using Task = WeaponModelLoadTask;
    struct Slot {
        Held<Task> weapon;
        bool isHeld = false, isAttached = false, isVisible = true;
    };

    static bool IsSlot(int weaponId) { return weaponId == 0 || weaponId == 1; }
    Held<Task> ModelOf(int weaponId) const;                // for a slot its first; null without a live object
    std::vector<Held<Task>> ModelsOf(int weaponId) const;  // for a slot both

    void PushTask(const Held<Task>& task);
    bool OnWeaponModelWillLoad(const Held<Task>& task);
    void OnWeaponModelLoaded(const Held<Task>& task);
    bool OnLodMeshWillLoad(const Held<GroupTask>& group, int slot);
    void RaiseTaskFinished() { eventWeaponTaskFinished.Raise(); }
    void Release(int slot);

    void ChangeWeaponNode(Task& task, std::string_view holdPosition);
    void HangOnBone(Task& task, std::string_view boneName);
    void SetAfloat(Task& task, std::string_view attachBone);
    void EndFloating(Task& task);
    void SetWeaponAnim(Task& task);
    void PlayWeaponEffect(Task& task);

    std::array<Slot, 2> slots;
    LODLevel currentLODLevel = LODLevel::LODLevel0;
    bool isRootVisible = true;
};

}
