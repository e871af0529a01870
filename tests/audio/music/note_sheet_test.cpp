/*
 * Drives a note sheet through loading, clicking, selecting and editing, and reads back its text
 * and caret. The sheet, its content and its caret are built by hand below the UI camera, because
 * clicks reach the sheet as screen positions. The steps build on each other, so a check depends on
 * the edits before it.
 */
#include "audio/music/sheet/note_sheet.h"
#include "audio/music/sheet/note_object.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"
#include "support/sample_game.h"
#include "ui/framework/ui_manager.h"

using namespace Draxen;
using namespace Draxen::GUIs;

TEST_ALONE(SampleGame, TheSheetEditsAScoreAtItsCaret)
{
    const auto newRect = [](Transform& parent) {
        const Ref<RectTransform> rect = GameObject::Create("Sheet")->AddComponent<RectTransform>();
        rect->SetParent(&parent, false);
        rect->SetSizeDelta({400, 100});
        return rect;
    };
    const Ref<Camera> camera = AppFacade::uiManager->uiCamera();
    const Ref<RectTransform> frame = newRect(camera->transform());
    frame->SetLocalPosition({0, 0, 10});
    const Ref<NoteSheet> sheet = frame->gameObject().AddComponent<NoteSheet>();
    sheet->content = newRect(*frame);
    sheet->content->SetPivot({0, 1});
    sheet->caret = newRect(*sheet->content);
    sheet->notePrefabName = "GUI/prefabs/Note.prefab";
    sheet->textHeight = 40;
    sheet->spacing = {10, 5};
    sheet->clickWidth = 3;
    // Takes the way of a click backwards, from a place in the content through world to screen
    // coordinates, which the sheet has to undo.
    const auto clickBeside = [&](Vector3 place, float offset, bool scrolls = false) {
        const auto event = Make<PointerEvent>();
        event->dragging = scrolls;
        event->position = RectMath::WorldToScreen(sheet->content->TransformPoint(place + Vector3(offset, 0, 0)), camera.Get());
        sheet->OnPointerClick(*event);
    };

    sheet->LoadNotes({"t90", "o4", ">", "c4", "\n", "\r\nd\r\n", "O5"});
    EXPECT_EQ(sheet->text(), "t90o4>c4\ndO5");
    EXPECT_EQ(sheet->noteNum(), 2);
    EXPECT_EQ(sheet->GetCurrentTempo(120), 90);
    EXPECT_EQ(sheet->GetCurrentVolume(12), 12);
    EXPECT_EQ(sheet->GetCurrentTone(7), 3);
    // A row takes 40 + 5 = 45 and y runs down from the content's top, so the middle of the second
    // row is -(45 + 20) = -65.
    EXPECT_EQ(sheet->caret->localPosition().y, -65);
    EXPECT_EQ(sheet->content->rect().height, 135);

    // The argument counts characters, not notes: character 7 lies in c4, which is note 3.
    sheet->HighlightNote(7);
    EXPECT_EQ(sheet->caretPosition(), 3);
    const Vector3 place = sheet->caret->localPosition();
    const float half = sheet->caret->rect().width / 2;
    clickBeside(place, half - 1);
    EXPECT_EQ(sheet->caretPosition(), 4);
    // A hit in the middle selects c4, so v5 replaces it; the click that belongs to a drag changes
    // nothing.
    clickBeside(place, 0);
    clickBeside({}, 0, true);
    sheet->AddNote("v5");
    EXPECT_EQ(sheet->text(), "t90o4>v5\ndO5");
    EXPECT_EQ(sheet->noteNum(), 1);
    sheet->RemoveNote();
    // Positions out of range are held at the ends: behind -5 there is nothing to remove, and 99
    // appends.
    sheet->PlaceCaretBehind(-5);
    sheet->RemoveNote();
    sheet->SetCaretPosition(99);
    sheet->AddNote(std::string(40, 'c'));  // wider than the sheet
    EXPECT_EQ(sheet->caret->localPosition().y, -110);
    EXPECT_EQ(sheet->text(), "t90o4>\ndO5" + std::string(40, 'c'));
    sheet->SelectAll();
    sheet->AddNote("e");
    EXPECT_EQ(sheet->text(), "e");
    sheet->SelectAll();
    sheet->PlaceCaretBehind(0);
    sheet->AddNote("f");
    sheet->SelectAll();
    sheet->HighlightNote(0);
    sheet->AddNote("g");
    EXPECT_EQ(sheet->text(), "gf") << "the rest is selected no longer";
}
