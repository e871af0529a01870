#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/ui/controls/scroll_view.h"

namespace Draxen::GUIs
{

class NoteObject;

struct NotePadding {
    float top = 0, left = 0, right = 0;

    static void Describe(TypeBuilder<NotePadding>& t);
};

/// The score editor's sheet: lays the tokens of a score out in lines, with a caret that may also select one of them or all.
class NoteSheet : public ScrollView, public IPointerClick, public IPointerDown, public IPointerUp
{
public:
    std::string notePrefabName;  // the template of a token
    float textHeight = 0;
    Vector2 spacing;       // between tokens and between lines
    float clickWidth = 0;  // at each side of a token, a click places the caret and doesn't select
    NotePadding padding;
    Ref<RectTransform> caret;  // also the box of a selection

    Callback<void()> actionClick;
    Vector3 clickPosition;  // of the last click, on the screen

    std::string text() const;
    int noteNum() const;  // tokens that are notes or rests

    void AddNote(std::string_view text, bool refresh = true);  // at the caret, or in place of the selection
    void RemoveNote();                                         // the selection, or the token before the caret
    void LoadNotes(const std::vector<std::string>& texts);
    void Clear();
    void RefreshNotes();

    int caretPosition() const { return caretPosition_; }  // it stands before that token
    void SetCaretPosition(int position);
    void PlaceCaretBehind(int pos);
    void HighlightNote(int charIndex);  // selects the token that holds this 16-bit unit of the text
    void SelectAll();

    // What holds at the caret.
    int GetCurrentTone(int otherwise) const;
    int GetCurrentTempo(int otherwise) const { return LastBeforeCaret(Setting::Tempo, otherwise); }
    int GetCurrentVolume(int otherwise) const { return LastBeforeCaret(Setting::Volume, otherwise); }

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent&) override {}  // a press stays with the sheet
    void OnPointerUp(PointerEvent&) override {}

    static void Describe(TypeBuilder<NoteSheet>& t);

private:
    enum class Setting { Tempo, Volume };

    int count() const { return static_cast<int>(notes.size()); }
    int caretInList() const { return std::clamp(caretPosition_, 0, count()); }
    bool HasSelectedNote() const { return selecting && caretPosition_ >= 0 && caretPosition_ < count(); }
    float lineHeight() const { return spacing.y + textHeight; }

    void OnEnable() override;
    void LateUpdate() override;
    Ref<NoteObject> InsertNote();
    int LastBeforeCaret(Setting setting, int otherwise) const;
    void RefreshCaret();
    void DrawCaret(Vector2 size, Vector3 centre, bool isInFront);
    void LocateCaret(Vector2 point);

    std::vector<Ref<NoteObject>> notes;
    std::vector<int> lineIndexer{0};  // the first token of each line
    int caretPosition_ = 0;
    bool selecting = false, selectAll = false;
    bool needsSizes = false;
};

}
