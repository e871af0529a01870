#pragma once

#include "app/base_manager.h"
#include "tools/log/collection_folder.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Draxen::Manager
{

/// Collects the texts that are shown in the fonts with reduced glyph sets, so that those can be built with the glyphs in use.
class TextMeshProManager : public DZ::Core::BaseManager
{
public:
    static constexpr float UPDATE_INTERVAL = 60;

    void Destroy() override;
    void CommonUpdate() override;

    void SetEnableCollect(bool v);
    void RecordTextMeshProWord(std::string_view str, std::string_view fontName);
    void CheckForceUpload();  // uploads lines that have waited too long
    void UploadCollectFile();

    static void Describe(TypeBuilder<TextMeshProManager>& t);

private:
    static constexpr float forceUploadTime = 1800;  // seconds
    static constexpr size_t linesInAFile = 100;

    bool enableCollect = false;
    CollectionFolder folder{"TextMeshProCollect", "TextMeshPro"};
    std::unordered_set<std::string> collected;  // all lines of this run
    std::vector<std::string> waiting;
    double waitingSince = 0;
};

}
