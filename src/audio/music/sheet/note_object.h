#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GUIs
{

/// One token of a score on the sheet: a note, a setting or a line break. Its object also has a text and a size fitter.
class NoteObject : public Component
{
public:
    const std::string& text() const;
    void SetText(std::string_view text);
    void RefreshSize();
    RectTransform& rectTransform() const;

    bool isReturn = false;
    float width = 0;  // as of the last `RefreshSize`

    // What its text says.
    bool isNote = false;                     // or a rest
    int tone = -1, tempo = -1, volume = -1;  // of "o4", "t120" and "v12"; -1 for other texts
    int toneTuner = 0;                       // -1 for "<", 1 for ">"

    static void Describe(TypeBuilder<NoteObject>& t);
};

}
