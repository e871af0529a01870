/*
 * Keeps one token of a score and works out what it means whenever its text is set. The width is
 * measured separately, by `RefreshSize`.
 */
#include "audio/music/sheet/note_object.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/text/text.h"

namespace Draxen::GUIs
{

static int TryParseParam(std::string_view text, char label)
{
    // With the label t, "t120" gives 120; another label or an unreadable number gives -1.
    return text.starts_with(label) ? ParseInt(text.substr(1)).value_or(-1) : -1;
}

const std::string& NoteObject::text() const
{
    return gameObject().GetComponent<Text>()->text();
}

void NoteObject::SetText(std::string_view text)
{
    constexpr std::string_view NOTE_SET = "cdefgabrnCDEFGABRN";
    gameObject().GetComponent<Text>()->SetText(text);
    // Only the first character decides, so a length or a sharp behind it makes no difference.
    isNote = !text.empty() && NOTE_SET.find(text[0]) != NOTE_SET.npos;
    tone = TryParseParam(text, 'o');
    tempo = TryParseParam(text, 't');
    volume = TryParseParam(text, 'v');
    toneTuner = (text == ">") - (text == "<");
}

RectTransform& NoteObject::rectTransform() const
{
    return *gameObject().GetComponent<RectTransform>();
}

void NoteObject::RefreshSize()
{
    constexpr int Horizontal = 0;
    // The fitting has to come first, or the width read below would be that of the old text.
    gameObject().GetComponent<SizeFitter>()->FitSize(Horizontal);
    width = rectTransform().rect().width;
}

void NoteObject::Describe(TypeBuilder<NoteObject>& t)
{
    t.Name("Draxen.GUIs.NoteObject").Base<Component>();
}

static const Registered<NoteObject> registered;

}
