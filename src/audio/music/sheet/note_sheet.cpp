/*
 * Edits the tokens of a score at a caret and lays them out in lines. `notes` keeps them in order;
 * `RefreshNotes` places them and records in `lineIndexer` the index at which each line begins,
 * which `LocateCaret` needs to turn a click into a caret position. While `selecting` is set, the
 * caret position means the note itself, otherwise the gap before it. After a change to `notes` the
 * layout has to be refreshed before clicks and the caret are right again.
 */
#include "audio/music/sheet/note_sheet.h"

#include "app/app_facade.h"
#include "audio/music/sheet/note_object.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "host/ui/events/pointer_event.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

constexpr Vector2 NORMAL_CARET_SIZE{2, 40};

// Trims both ends but leaves breaks in the middle: "\r\nc4\n" gives "c4". Of a text with nothing
// but breaks, nothing is left: the last search then finds nothing, and its result plus 1 wraps
// round to 0.
static std::string_view WithoutLineBreaks(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
    return text.substr(0, text.find_last_not_of("\r\n") + 1);
}

std::string NoteSheet::text() const
{
    std::string all;
    for (const Ref<NoteObject>& note : notes) all += note->text();
    return all;
}

int NoteSheet::noteNum() const
{
    return static_cast<int>(std::ranges::count_if(notes, [](const Ref<NoteObject>& note) { return note->isNote; }));
}

Ref<NoteObject> NoteSheet::InsertNote()
{
    const Ref<GameObject> item = AppFacade::uiManager->InstantiateItem(notePrefabName, content.Get(), true);
    const Ref<NoteObject> note = item ? item->GetComponent<NoteObject>() : nullptr;
    // An item without a `NoteObject` is destroyed again, and the list stays as it was.
    if (note)
        notes.insert(notes.begin() + caretInList(), note);
    else if (item)
        AppFacade::uiManager->DestroyItem(item.Get());
    return note;
}

void NoteSheet::AddNote(std::string_view text, bool refresh)
{
    // With all selected, the new token replaces the whole score.
    if (selectAll) Clear();
    const int position = caretInList();
    // A selected note is given the new text in place; otherwise a new one goes in at the caret.
    const Ref<NoteObject> note = HasSelectedNote() ? notes[position] : InsertNote();
    if (!note) return;

    note->isReturn = text == "\n" || text == "\r\n" || text == "\n\r";
    note->SetText(note->isReturn ? text : WithoutLineBreaks(text));
    // The layout reads this width, so it has to be measured before `RefreshNotes`.
    note->RefreshSize();
    selecting = false;
    SetCaretPosition(position + 1);
    // Without the refresh, positions and line starts are out of date until the caller refreshes
    // them, as `LoadNotes` does once for all its texts.
    if (refresh) RefreshNotes();
}

void NoteSheet::RemoveNote()
{
    if (selectAll) return Clear();
    // Without a selection it removes the note before the caret, as a backspace does; at the very
    // beginning there is none.
    const int position = HasSelectedNote() ? caretPosition_ : caretInList() - 1;
    if (position < 0) return;
    AppFacade::uiManager->DestroyItem(&notes[position]->gameObject());
    notes.erase(notes.begin() + position);
    selecting = false;
    // Set directly, since `RefreshNotes` draws the caret anyway, once the remaining notes have
    // their new places.
    caretPosition_ = position;
    RefreshNotes();
}

void NoteSheet::LoadNotes(const std::vector<std::string>& texts)
{
    Clear();
    for (const std::string& text : texts) AddNote(text, false);
    RefreshNotes();
}

/// Notes that came while it was hidden have had no size.
void NoteSheet::OnEnable()
{
    ScrollView::OnEnable();
    needsSizes = true;
}

void NoteSheet::LateUpdate()
{
    // The flag is cleared even for an empty sheet, as `AddNote` measures each later note itself.
    if (std::exchange(needsSizes, false) && !notes.empty()) {
        for (const Ref<NoteObject>& note : notes) note->RefreshSize();
        RefreshNotes();
    }
    ScrollView::LateUpdate();
}

void NoteSheet::Clear()
{
    for (const Ref<NoteObject>& note : notes) {
        if (note) DestroyLater(&note->gameObject());
    }
    notes.clear();
    selecting = selectAll = false;
    caretPosition_ = 0;
    RefreshNotes();
}

void NoteSheet::RefreshNotes()
{
    const float usableWidth = content->rect().width - padding.left - padding.right;
    // There is a first line even without notes, so `LocateCaret` always has one to choose.
    lineIndexer.assign(1, 0);
    const auto lineTop = [&](size_t line) { return padding.top + lineHeight() * static_cast<float>(line); };
    float x = 0;
    for (int i = 0; i < count(); ++i) {
        const NoteObject& note = *notes[i];
        // A line break begins the new line itself. With a usable width of 100, a spacing of 10 and
        // notes of 40, the second note ends at 90 and fits; the third would end at 140 and wraps.
        if (note.isReturn || x + note.width > usableWidth) {
            lineIndexer.push_back(i);
            x = 0;
        }
        // The position is the centre of the note, and y falls from the top of the content.
        note.transform().SetLocalPosition(
            {padding.left + x + note.width / 2, -(lineTop(lineIndexer.size() - 1) + textHeight / 2), 0});
        x += note.width + spacing.x;
    }
    const float ownHeight = gameObject().GetComponent<RectTransform>()->rect().height;
    // Room for one more line than there is, but never less than the height of the sheet itself.
    content->SetSizeDelta({content->sizeDelta().x, std::max(ownHeight, lineTop(lineIndexer.size() + 1))});
    RefreshCaret();
}

void NoteSheet::SetCaretPosition(int position)
{
    // It isn't clamped here. At the number of notes or beyond, the caret is drawn behind the last
    // one.
    caretPosition_ = position;
    RefreshCaret();
}

void NoteSheet::DrawCaret(Vector2 size, Vector3 centre, bool isInFront)
{
    caret->SetSizeDelta(size);
    caret->SetLocalPosition(centre);
    // A box that marks a selection goes behind the notes, so that it doesn't cover their text.
    isInFront ? caret->SetAsLastSibling() : caret->SetAsFirstSibling();
}

void NoteSheet::RefreshCaret()
{
    if (notes.empty())
        return DrawCaret(NORMAL_CARET_SIZE, {padding.left + NORMAL_CARET_SIZE.x / 2, -(padding.top + NORMAL_CARET_SIZE.y / 2), 0},
                         false);
    if (selectAll) {
        const Rect all = content->rect();
        return DrawCaret({all.width, all.height}, {all.width / 2 + padding.left, -(all.height / 2 + padding.top), 0}, false);
    }

    const NoteObject& note = *notes[std::min(caretInList(), count() - 1)];
    const Rect box = note.rectTransform().rect();
    // From the centre of a note to the middle of the gap beside it: 25 for a width of 40 and a
    // spacing of 10.
    const Vector3 centre = note.transform().localPosition(), toGap{(note.width + spacing.x) / 2, 0, 0};
    if (caretPosition_ >= count())
        DrawCaret(NORMAL_CARET_SIZE, centre + toGap, false);
    else if (HasSelectedNote())
        DrawCaret({box.width, box.height}, centre, false);
    else
        DrawCaret(NORMAL_CARET_SIZE, centre - toGap, true);
}

void NoteSheet::OnPointerClick(PointerEvent& event)
{
    if (event.dragging) return;  // it has scrolled
    clickPosition = event.position.WithZ(0);
    // The caret moves before the callback runs, so that the callback finds it in its new place.
    LocateCaret(AppFacade::uiManager->ScreenPointToLocalPoint(*content, event.position));
    actionClick();
}

void NoteSheet::LocateCaret(Vector2 point)
{
    const int lines = static_cast<int>(lineIndexer.size());
    const int line = std::clamp(Mathx::FloorToInt((-point.y - padding.top) / lineHeight()), 0, lines - 1);
    const int end = line + 1 < lines ? lineIndexer[line + 1] : count();
    selecting = selectAll = false;
    int position = lineIndexer[line];
    for (; position < end; ++position) {
        // A strip of `clickWidth` at each side of a note belongs to the gap. For a width of 40 and
        // a strip of 8, a click within 12 of the centre selects the note; one further left puts
        // the caret before it, and one further right moves on to the next.
        const float centre = notes[position]->transform().localPosition().x, reach = notes[position]->width / 2 - clickWidth;
        if (point.x < centre - reach) break;
        selecting = point.x < centre + reach;
        if (selecting) break;
    }
    SetCaretPosition(position);
}

void NoteSheet::HighlightNote(int charIndex)
{
    int end = 0;
    for (int i = 0; i < count(); ++i) {
        // `charIndex` counts UTF-16 units over the joined texts. For "c4", "d" and "e8", index 2
        // selects "d". An index past the end changes nothing.
        end += static_cast<int>(ToUtf16(notes[i]->text()).size());
        if (end <= charIndex) continue;
        selecting = true, selectAll = false;
        return SetCaretPosition(i);
    }
}

void NoteSheet::PlaceCaretBehind(int pos)
{
    selecting = selectAll = false;
    // `pos` is the note to stand behind, and -1 means the very beginning. In an empty sheet this
    // gives 0.
    SetCaretPosition(std::clamp(pos, -1, count() - 1) + 1);
}

void NoteSheet::SelectAll()
{
    if (!std::exchange(selectAll, true)) RefreshCaret();
}

/// Shifts count against their direction: after "o4" and ">" it returns 3.
int NoteSheet::GetCurrentTone(int otherwise) const
{
    int64_t tone = otherwise, shift = 0;
    for (int i = caretInList() - 1; i >= 0; --i) {
        // Only shifts between the caret and the nearest tone setting before it count. Without such
        // a setting they apply to `otherwise`.
        shift -= notes[i]->toneTuner;
        if (notes[i]->tone < 0) continue;
        tone = notes[i]->tone;
        break;
    }
    return static_cast<int>(tone + shift);
}

int NoteSheet::LastBeforeCaret(Setting setting, int otherwise) const
{
    for (int i = caretInList() - 1; i >= 0; --i) {
        // The nearest setting wins. As -1 marks the other texts, a value of 0, as in "v0", still
        // counts.
        if (const int value = setting == Setting::Tempo ? notes[i]->tempo : notes[i]->volume; value >= 0) return value;
    }
    return otherwise;
}

void NotePadding::Describe(TypeBuilder<NotePadding>& t)
{
    t.Name("Draxen.GUIs.NotePadding");
    t.Saved("top", &NotePadding::top);
    t.Saved("left", &NotePadding::left);
    t.Saved("right", &NotePadding::right);
}

void NoteSheet::Describe(TypeBuilder<NoteSheet>& t)
{
    t.Name("Draxen.GUIs.NoteSheet").Base<ScrollView>();
    t.Saved("notePrefabName", &NoteSheet::notePrefabName);
    t.Saved("textHeight", &NoteSheet::textHeight);
    t.Saved("spacing", &NoteSheet::spacing);
    t.Saved("clickWidth", &NoteSheet::clickWidth);
    t.Saved("padding", &NoteSheet::padding);
    t.Saved("caret", &NoteSheet::caret);
    t.Field("clickPosition", &NoteSheet::clickPosition);
    t.Field<Access::Write>("actionClick", &NoteSheet::actionClick);
    // The text and the number of notes are worked out from `notes`, so they have no setter.
    t.Property("text", &NoteSheet::text, nullptr);
    t.Property("noteNum", &NoteSheet::noteNum, nullptr);
    t.Property("caretPosition", &NoteSheet::caretPosition, &NoteSheet::SetCaretPosition);
    t.Method("AddNote", &NoteSheet::AddNote, {Value::Of(true)});
    t.Method("RemoveNote", &NoteSheet::RemoveNote);
    t.Method("Clear", &NoteSheet::Clear);
    t.Method("LoadNotes", &NoteSheet::LoadNotes);
    t.Method("RefreshNotes", &NoteSheet::RefreshNotes);
    t.Method("SelectAll", &NoteSheet::SelectAll);
    t.Method("HighlightNote", &NoteSheet::HighlightNote);
    t.Method("PlaceCaretBehind", &NoteSheet::PlaceCaretBehind);
    t.Method("GetCurrentTone", &NoteSheet::GetCurrentTone);
    t.Method("GetCurrentTempo", &NoteSheet::GetCurrentTempo);
    t.Method("GetCurrentVolume", &NoteSheet::GetCurrentVolume);
}

static const Registered<NotePadding, NoteSheet> registered;

}
