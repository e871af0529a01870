#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"
#include "host/ui/text/text_options.h"

#include <vector>

namespace Draxen
{

/// A text's whole layout, for some languages of some regions.
struct MultilingualTextConfig {
    int applyBranch = 0;  // a bit for each `MultBrancheKey`
    int languageNameSea = 0, languageNameEu = 0, languageNameKr = 0, languageNameHmt = 0,
        languageNameJp = 0;  // a bit for each locale
    bool changeFontSize = false;
    int fontSize = 0;
    Vector3 scale, rotation;
    Vector2 anchorMin, anchorMax, anchoredPosition, sizeDelta, pivot;

    // of a `Text`
    HorizontalWrap horizontalWrapMode = HorizontalWrap::Wrap;
    VerticalWrap verticalWrapMode = VerticalWrap::Truncate;
    TextAnchor textAnchor = TextAnchor::UpperLeft;

    // of a `MeshText`
    bool enableWordWrapping = false;
    int textOverflowModes = 0;
    TextAnchor textAlignmentOptions = TextAnchor::UpperLeft;

    static void Describe(TypeBuilder<MultilingualTextConfig>& t);
};

/// Gives its text the first layout that is meant for the build's region and the current language.
class MultilingualTextSetting : public Component
{
public:
    std::vector<MultilingualTextConfig> multilingualSettingList;

    // Both ignore an index outside the list.
    void ApplyData(int index);
    void RecordCurrentData(int index);  // for authoring

    static void Describe(TypeBuilder<MultilingualTextSetting>& t);

protected:
    void Start() override;

private:
    MultilingualTextConfig* ConfigAt(int index);
};

}
