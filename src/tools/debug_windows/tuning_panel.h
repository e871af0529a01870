#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "update/language.h"

#include <functional>
#include <span>
#include <vector>

namespace Draxen::GUIs
{

/// A list of live numbers, each with a label and a field, and a button that writes them all back.
class TuningPanel : public Component
{
public:
    void GetValues();
    void SetValues();  // in the rows' order, up to the first that fails

protected:
    /// Made for one reading or writing, and not kept.
    struct Row {
        float value = 0;
        std::function<void(float)> write = {};  // none for a row that only shows
        std::string suffix = {};
    };
    static auto Writing(float& field)
    {
        return [&field](float value) { field = value; };
    }
    static Row Editing(float& field) { return {field, Writing(field)}; }

    explicit TuningPanel(std::span<const LanguageText> labels) : labels(labels) {}
    virtual bool FindSources() = 0;       // whether there is something to read
    virtual std::vector<Row> Rows() = 0;  // one for each label; throws without its sources

    void Awake() override;
    void OnEnable() override;

private:
    const std::span<const LanguageText> labels;
    std::vector<Ref<InputField>> inputList;
};

}
