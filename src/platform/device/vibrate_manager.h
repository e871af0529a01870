#pragma once

#include "app/base_manager.h"

#include <map>

namespace Draxen::Vibrate
{

/// Plays vibrations through the RichTap haptics library, and keeps the pattern files that it has read.
class VibrateManager : public DZ::Core::BaseManager
{
public:
    void Init() override { luaInit(); }
    void Destroy() override;
    void luaInit();

    // ---- the library's own operations. A `heString` is the text of a pattern.
    bool supportRichTap();
    bool isNonRichTapMode();
    std::string getVersionName();
    int getVersionCode();
    void useNonRichTap(bool nonRichTap);
    void playPattern(std::string_view heString, int loop);
    void playPattern(std::string_view heString, int loop, int amplitude);
    void playPattern(std::string_view heString, int loop, int interval, int amplitude);
    void playPattern(std::string_view heString, int loop, int interval, int amplitude, int freq);
    void sendLoopParameter(int amplitude, int interval);
    void playExtPreBaked(int effect, int strength);
    void playExtPrebakedForHe(int intensity, int freq);
    void playOneShot(int64_t milliseconds, int amplitude);
    void playRTPStream(std::string_view filePath);
    void playRTPStream(std::string_view filePath, int amplitude);
    void playEnvelope(const std::vector<int>& relativeTimeArr, const std::vector<float>& scaleArr,
                      const std::vector<int>& freqArr, bool steepMode);
    void playEnvelope(const std::vector<int>& relativeTimeArr, const std::vector<float>& scaleArr,
                      const std::vector<int>& freqArr, bool steepMode, int amplitude);
    void playWaveform(const std::vector<int64_t>& timings, int repeat);
    void playWaveform(const std::vector<int64_t>& timings, const std::vector<int>& amplitudes, int repeat);
    void stop();
    void quit();

    // ---- patterns by name, from "VibrationRes/NAME.he" among the extra assets. A missing one plays nothing.
    void playFilePattern(std::string_view fileName, int loop, int amplitude);
    void playFilePattern(std::string_view fileName, int loop, int interval, int amplitude);
    void playFilePattern(std::string_view fileName, int loop, int interval, int amplitude, int freq);
    std::string loadFileStr(std::string_view fileName);
    std::string checkResFileCache(std::string_view fileName) const;
    bool renewResFileCache(std::string_view fileName, std::string_view content);  // false when either is empty
    void ClearResFileCache() { resFileCache.clear(); }

    static void Describe(TypeBuilder<VibrateManager>& t);

private:
    std::map<std::string, std::string, std::less<>> resFileCache;
};

}
