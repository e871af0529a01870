/*
 * Recolours a list of graphics between a normal and a grey look. ProcessChange prepares the
 * records: it drops duplicates, finds each graphic and captures its colour. SetGray then relies on
 * those stored graphics and colours, and does nothing when the state stays the same.
 */
#include "ui/effects/game_object_gray_state.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/text/mesh_text.h"
#include "host/ui/text/text.h"

namespace Draxen
{

void GameObjectGrayState::SetGray(bool gray)
{
    if (isGray == gray) return;
    isGray = gray;
    for (const GameObjectColor& record : goColorList) {
        if (record.graphic) record.graphic->SetColor(gray ? record.grayColor : record.color);
    }
}

// The first record of an object wins. Later ones are emptied instead of erased, so the other
// records keep their places in the list: A, B, A becomes A, B and an empty record. Records without
// an object are not compared.
void GameObjectGrayState::ResetDuplicates()
{
    for (size_t i = 0; i < goColorList.size(); ++i) {
        const Ref<GameObject> go = goColorList[i].go;
        for (size_t later = goColorList.size() - 1; go && later > i; --later) {
            if (goColorList[later].go != go) continue;
            GameLog::Warn("gameObject {0} is already exist", go->name);
            goColorList[later] = {};
        }
    }
}

void GameObjectGrayState::ProcessChange()
{
    ResetDuplicates();
    for (GameObjectColor& record : goColorList) {
        if (!record.go) continue;
        record.graphic = record.go->GetComponent<Graphic>();
        if (!record.graphic) {
            GameLog::Warn("{0} need a graphic", record.go->name);
            // Without its object the record is skipped from now on, so the warning is not repeated
            // at the next call.
            record.go = nullptr;
            continue;
        }
        // The colour is captured only once. A second capture while the graphic is grey would store
        // the grey as its normal colour.
        if (!std::exchange(record.mStart, true)) {
            record.color = record.graphic->color();
            record.textGrayColor = GameObjectColor::TextGray;
            record.grayColor = GameObjectColor::Gray;
        }
        const bool isText = record.graphic.As<Text>() || record.graphic.As<MeshText>();
        record.graphic->SetColor(!isGray ? record.color : isText ? record.textGrayColor : record.grayColor);
    }
}

void GameObjectColor::Describe(TypeBuilder<GameObjectColor>& t)
{
    t.Name("GameObjectColor");
    t.Saved("go", &GameObjectColor::go);
    t.Saved("color", &GameObjectColor::color);
    t.Saved("grayColor", &GameObjectColor::grayColor);
    t.Saved("textGrayColor", &GameObjectColor::textGrayColor);
    t.Saved("graphic", &GameObjectColor::graphic);
    t.Saved("mStart", &GameObjectColor::mStart);
}

void GameObjectGrayState::Describe(TypeBuilder<GameObjectGrayState>& t)
{
    t.Name("GameObjectGrayState").Base<Component>();
    t.Saved<Access::None>("goColorList", &GameObjectGrayState::goColorList);
    t.Saved("isGray", &GameObjectGrayState::isGray);
    t.Method("SetGray", &GameObjectGrayState::SetGray);
    t.Method("ProcessChange", &GameObjectGrayState::ProcessChange);
}

static const Registered<GameObjectColor, GameObjectGrayState> registered;

}
