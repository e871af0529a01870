/*
 * Keeps a column of input fields in step with the rows that a derived panel supplies. Awake makes
 * one field for each label, OnEnable fills them if there are sources, and the OK button sends the
 * texts back through each row's `write`. Fields and rows are matched by position alone.
 */
#include "tools/debug_windows/tuning_panel.h"

#include "core/game_log.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/text/text.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"

#include <limits>

namespace Draxen::GUIs
{

static float ParseNumber(std::string_view text)
{
    const std::optional<double> number = ParseDouble(text);
    // The comparison also fails for NaN and infinity, and a number such as 1e39 is refused before
    // the cast to float.
    if (number && std::abs(*number) <= std::numeric_limits<float>::max()) return static_cast<float>(*number);
    throw std::invalid_argument(Format("\"{0}\" is no number", text));
}

void TuningPanel::Awake()
{
    RequiredChild<UIButton>(transform(), "OKButton")->onClick.Add(this, &TuningPanel::SetValues);
    for (const LanguageText& label : labels) {
        const GameObject& row = AddCopy(RequiredChild(transform(), "ItemPrefab"), RequiredChild(transform(), "Grid").transform());
        RequiredChild<Text>(row.transform(), "ParameterText")->SetText(label);
        inputList.push_back(RequiredChild<InputField>(row.transform(), "InputField"));
    }
}

void TuningPanel::OnEnable()
{
    if (FindSources()) GetValues();
}

void TuningPanel::GetValues()
{
    for (size_t i = 0; const Row& row : Rows()) inputList.at(i++)->SetText(ToText(row.value) + row.suffix);
}

void TuningPanel::SetValues()
{
    try {
        for (size_t i = 0; const Row& row : Rows()) {
            if (row.write) row.write(ParseNumber(inputList.at(i)->text()));
            // Rows that only show a value have a field too, so the index moves on for them as
            // well.
            ++i;
        }
    } catch (const std::exception& error) {
        GameLog::DevError("{0} SetValues error {1}", Class()->ShortName(), error.what());
    }
}

}
