/*
 * Builds the records that the attachment tests dress their models with, and reads back what hangs
 * where. Hung fills the part common to all worn things, a model id with its two bones, and the
 * other builders add what their kind needs. The readers turn a model's hierarchy into text, names
 * or counts, so that a test can compare it as a whole. The fixture at the end joins the builders
 * into one full record and applies records to models.
 */
#pragma once

#include "character/animation/manager/playable_manager.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "host/render/renderer.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;
using namespace Draxen::Entites;

constexpr int Sword = 5001, Hat = 6001, Fur = 6002, Horse = 40001, Wings = 40002, Zither = 50001;

// The first bone is for the thing in use and the second for when it is put away. An empty name
// leaves that bone unset. The hang data is optional in the record, so it is created here before
// anything is written to it.
template <class Item>
Item Hung(int modelId, std::string inUse, std::string putAway)
{
    Item item;
    item.modelId = modelId;
    item.hangData.emplace().attachHp = std::move(inUse);
    item.hangData->hangHp = std::move(putAway);
    return item;
}

// One pair in slot 0 and an empty slot 1. The second sword has the left hand for both bones, so it
// stays there while the first one moves between hand and back.
inline std::vector<WeaponItemInfo> Swords(float scale = 1)
{
    auto pair = Hung<WeaponItemInfo>(Sword, "HP_hand_right", "HP_back");
    pair.modelId2 = Sword;
    pair.modelScale = scale;
    pair.hangData->attachHp1 = pair.hangData->hangHp1 = "HP_hand_left";
    return {pair, {}};
}

inline DecorationItemInfo Decoration(int modelId, int type, int appearanceId)
{
    auto item = Hung<DecorationItemInfo>(modelId, "", "Bip001 Head");
    item.type = type;
    item.appearanceId = appearanceId;
    return item;
}

// Both bones are the same, so the addon hangs there whether it is in use or not.
inline AddonItemInfo AnimatedAddon(std::string bone)
{
    auto item = Hung<AddonItemInfo>(Zither, bone, bone);
    item.folder = 1;
    item.hasAni = true;
    return item;
}

inline RideFlyInfo Ride(int modelId)
{
    auto ride = Hung<RideFlyInfo>(modelId, modelId == Wings ? "HP_back" : "HP_ride", "");
    // The path holds the id twice: 40001 gives "40001/ani/40001_ani".
    ride.isWing = modelId == Wings;
    ride.animator = Format("{0}/ani/{0}_ani", modelId);
    return ride;
}

// Two mounts on top of each other. The bottom one's id can be chosen, while the ride itself and
// the top entry stay the horse.
inline RideFlyInfo Stack(int bottomId = Horse)
{
    RideFlyInfo ride = Ride(Horse);
    ride.stackRideInfo.emplace().infoList = {{Horse, 0, 1, ride.animator, {0, 1, 0}, ""},
                                             {bottomId, 0, 2, ride.animator, {0, 2, 0}, "HP_saddlebag"}};
    return ride;
}

inline InstrumentInfo Instrument(int addons)
{
    auto instrument = Hung<InstrumentInfo>(Zither, "", "HP_player");
    instrument.modelAnimatorName = "50001_ani";
    instrument.addonModelList.assign(addons, Hung<InstrumentAddonInfo>(Wings, "HP_hand_left", ""));
    return instrument;
}

// Writes names and nesting in child order, as in "a(b()c())". Two equal texts mean the same
// hierarchy; components aren't compared.
inline std::string Tree(const Transform& node)
{
    std::string text = node.name() + "(";
    for (const Transform* child : node.children()) text += Tree(*child);
    return text + ")";
}

inline int CountNamed(const ModelView& model, std::string_view name)
{
    return static_cast<int>(std::ranges::count_if(model.shaderView->GetRenderer(), [&](auto r) { return r->name() == name; }));
}

inline std::string ParentOf(const Ref<Transform>& node)
{
    return node && node->parent() ? node->parent()->name() : "";
}

// Looks for the renderer among inactive objects too, since a hidden thing is what it is asked
// about. The node must have a renderer at or below it.
inline bool IsDrawn(const Ref<Transform>& node)
{
    const auto renderer = node->gameObject().InChildren<Renderer>(true);
    return renderer->enabled() && renderer->gameObject().activeInHierarchy();
}

inline int Controllers()
{
    return AppFacade::playableManager->controllerCount();
}

/// Models of the sample that wear what it has.
class AttachmentTest : public ModelTest
{
protected:
    static Record Everything()
    {
        const Record record = Person();
        record->rideFlyInfo = Ride(Horse);
        record->weaponsInfo = Swords();
        record->addonInfo = {AnimatedAddon("HP_saddlebag")};
        record->decorationInfo = {Decoration(Hat, 1, 11)};
        record->instrumentInfo = Instrument(1);
        record->foxEarInfo = Hung<FoxPartItemInfo>(Fur, "", "Bip001 Head");
        return record;
    }
    // Waits until the loading has come to rest, so that the caller may check the result at once.
    static void Change(const Ref<ModelView>& model, const Record& record)
    {
        model->ChangeModel(record.Get());
        Settle(model);
    }
};
