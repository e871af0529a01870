#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"
#include "net/web_result_base.h"

#include <optional>

namespace Draxen::Dancer
{
class DanceController;
}
namespace Draxen::GUIs
{
class UIAvatar;
}

namespace Draxen::Manager
{

/// The scripts' way into the dance game: makes and ticks the controllers, asks for scores, and stores and fetches notations,
/// the scripts' own texts of composed dances.
class DancerManager : public DZ::Core::BaseManager
{
public:
    using DanceController = Dancer::DanceController;
    using NotationCallback = Callback<void(int result, const std::string& text)>;
    static constexpr int RESULT_OK = 0, RESULT_ERR = 1;

    DancerManager();
    ~DancerManager() override;
    void CommonUpdate() override;
    void Destroy() override;

    // ---- Controllers. Null for what can't dance.
    Held<DanceController> CreateDanceController(uint32_t entId);
    Held<DanceController> CreateDanceControllerOnUIAvatar(GUIs::UIAvatar* avatar, bool cameraFollow);
    Held<DanceController> GetDanceController(uint32_t entId) const;  // a destroyed one too, until the next update

    // ---- Notations
    void SaveNotation(std::string content, std::string token, NotationCallback callback);  // with the service's answer
    void LoadNotation(std::string url, NotationCallback callback);  // one that was loaded before comes within the call
    void UploadTextToS3(std::string str, std::string token, DraXen::Http::ResultCallback onUploadComplete);
    void GetText(std::string fileName, DraXen::Http::ResultCallback onDownloadComplete);

    // ---- Scores
    float AnalyzeClipScore(std::optional<std::string_view> prevClipName, std::string_view clipName, float insertPos,
                           float clipLength, Vector4 offset) const;
    void LoadMusicBeats(std::optional<std::vector<float>> musicBeats);
    std::optional<std::vector<float>> GetClipBeats(std::optional<std::string_view> clipName) const;
    void SetScoringWeight(const std::vector<float>& weightList);  // those that it lacks stay

    static void Describe(TypeBuilder<DancerManager>& t);

private:
    Held<DanceController> List(Held<DanceController> dancer);

    std::vector<Held<DanceController>> dancers;
};

}
