#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string_view>
#include <vector>

namespace Draxen::GUIs
{

/// Fades a message in line by line.
class ScreenCenterText : public Component
{
public:
    std::vector<Ref<Text>> textLines;

    /// Ignores a message with more lines than it has. The steps are seconds.
    void SetFadeInText(std::string_view text, float stepPerCharacter, float stepPerLine);
    void SetText(int index, std::string_view text);  // transparent
    static void SetTextColor(Text& line, float alpha);
    void UpdateText(float now);

    static void Describe(TypeBuilder<ScreenCenterText>& t);

protected:
    void Update() override;

private:
    std::vector<float> textTimeArray;  // from the start of each line to that of the next
    float startTime = 0, fadeTimePerLine = 0;
};

}
