#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string>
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
    /// How long a message takes. `textTimeArray` gets the time from the start of each line to that of the next.
    static float CalcDuration(const std::vector<std::string>& lines, float stepPerCharacter, float stepPerLine,
                              std::vector<float>& textTimeArray);
    void SetText(int index, std::string_view text);  // transparent
    static void SetTextColor(Text& line, float alpha);
    void UpdateText(double now);

    static void Describe(TypeBuilder<ScreenCenterText>& t);

protected:
    void Update() override;

private:
    std::vector<float> textTimeArray;
    double startTime = 0;
    float fadeTimePerLine = 0;
};

}
