#include "platform/device/vibrate_manager.h"

#include "core/file_util.h"
#include "core/text.h"
#include "host/kits/native_libraries.h"
#include "host/object/describe.h"
#include "resources/collect/collector_util.h"
#include "resources/resources_manager.h"

namespace Draxen::Vibrate
{

template <class R = void, class... A>
static R CallRichTap(const char* function, A... args)
{
    return NativeFunction<R(A...)>("RichTap", function)(args...);
}

void VibrateManager::Destroy()
{
    quit();
    ClearResFileCache();  // the restart may bring an update
}

void VibrateManager::luaInit()
{
    CallRichTap("init");
}

bool VibrateManager::supportRichTap()
{
    return CallRichTap<bool>("supportRichTap");
}

bool VibrateManager::isNonRichTapMode()
{
    return CallRichTap<bool>("isNonRichTapMode");
}

std::string VibrateManager::getVersionName()
{
    return CallRichTap<std::string>("getVersionName");
}

int VibrateManager::getVersionCode()
{
    return CallRichTap<int>("getVersionCode");
}

void VibrateManager::useNonRichTap(bool nonRichTap)
{
    CallRichTap("useNonRichTap", nonRichTap);
}

void VibrateManager::playPattern(std::string_view heString, int loop)
{
    CallRichTap("playPattern", heString, loop);
}

void VibrateManager::playPattern(std::string_view heString, int loop, int amplitude)
{
    CallRichTap("playPattern", heString, loop, amplitude);
}

void VibrateManager::playPattern(std::string_view heString, int loop, int interval, int amplitude)
{
    CallRichTap("playPattern", heString, loop, interval, amplitude);
}

void VibrateManager::playPattern(std::string_view heString, int loop, int interval, int amplitude, int freq)
{
    CallRichTap("playPattern", heString, loop, interval, amplitude, freq);
}

void VibrateManager::sendLoopParameter(int amplitude, int interval)
{
    CallRichTap("sendLoopParameter", amplitude, interval);
}

void VibrateManager::playExtPreBaked(int effect, int strength)
{
    CallRichTap("playExtPreBaked", effect, strength);
}

void VibrateManager::playExtPrebakedForHe(int intensity, int freq)
{
    CallRichTap("playExtPrebakedForHe", intensity, freq);
}

void VibrateManager::playOneShot(int64_t milliseconds, int amplitude)
{
    CallRichTap("playOneShot", milliseconds, amplitude);
}

void VibrateManager::playRTPStream(std::string_view filePath)
{
    CallRichTap("playRTPStream", filePath);
}

void VibrateManager::playRTPStream(std::string_view filePath, int amplitude)
{
    CallRichTap("playRTPStream", filePath, amplitude);
}

void VibrateManager::playEnvelope(const std::vector<int>& relativeTimeArr, const std::vector<float>& scaleArr,
                                  const std::vector<int>& freqArr, bool steepMode)
{
    CallRichTap("playEnvelope", relativeTimeArr, scaleArr, freqArr, steepMode);
}

void VibrateManager::playEnvelope(const std::vector<int>& relativeTimeArr, const std::vector<float>& scaleArr,
                                  const std::vector<int>& freqArr, bool steepMode, int amplitude)
{
    CallRichTap("playEnvelope", relativeTimeArr, scaleArr, freqArr, steepMode, amplitude);
}

void VibrateManager::playWaveform(const std::vector<int64_t>& timings, int repeat)
{
    CallRichTap("playWaveform", timings, repeat);
}

void VibrateManager::playWaveform(const std::vector<int64_t>& timings, const std::vector<int>& amplitudes, int repeat)
{
    CallRichTap("playWaveform", timings, amplitudes, repeat);
}

void VibrateManager::stop()
{
    CallRichTap("stop");
}

void VibrateManager::quit()
{
    CallRichTap("quit");
}

void VibrateManager::playFilePattern(std::string_view fileName, int loop, int amplitude)
{
    if (const std::string pattern = loadFileStr(fileName); !pattern.empty()) playPattern(pattern, loop, amplitude);
}

void VibrateManager::playFilePattern(std::string_view fileName, int loop, int interval, int amplitude)
{
    if (const std::string pattern = loadFileStr(fileName); !pattern.empty()) playPattern(pattern, loop, interval, amplitude);
}

void VibrateManager::playFilePattern(std::string_view fileName, int loop, int interval, int amplitude, int freq)
{
    if (const std::string pattern = loadFileStr(fileName); !pattern.empty())
        playPattern(pattern, loop, interval, amplitude, freq);
}

std::string VibrateManager::loadFileStr(std::string_view fileName)
{
    if (fileName.empty()) return {};
    const std::string relativePath = Format("VibrationRes/{0}.he", fileName);
    DZ::AssetCollect::CollectorUtil::CollectUse(fileName, relativePath);
    if (std::string cached = checkResFileCache(fileName); !cached.empty()) return cached;

    using Manager::ResourcesManager;
    std::string path;
    if (ResourcesManager::GetAssetsExtraFilePath(relativePath, path) != ResourcesManager::LoadMethod::File) return {};
    const std::string pattern = Utility::FileUtil::ReadText(path).value_or("");
    renewResFileCache(fileName, pattern);
    return pattern;
}

std::string VibrateManager::checkResFileCache(std::string_view fileName) const
{
    const auto found = resFileCache.find(fileName);
    return found == resFileCache.end() ? std::string() : found->second;
}

bool VibrateManager::renewResFileCache(std::string_view fileName, std::string_view content)
{
    if (fileName.empty() || content.empty()) return false;
    resFileCache[std::string(fileName)] = content;
    return true;
}

void VibrateManager::Describe(TypeBuilder<VibrateManager>& t)
{
    t.Name("Draxen.Vibrate.VibrateManager").Base<DZ::Core::BaseManager>();
    t.Method("supportRichTap", &VibrateManager::supportRichTap);
    t.Method("isNonRichTapMode", &VibrateManager::isNonRichTapMode);
    t.Method("getVersionName", &VibrateManager::getVersionName);
    t.Method("getVersionCode", &VibrateManager::getVersionCode);
    t.Method("useNonRichTap", &VibrateManager::useNonRichTap);
    t.Method("playPattern", Overload<void(std::string_view, int)>(&VibrateManager::playPattern));
    t.Method("playPattern", Overload<void(std::string_view, int, int)>(&VibrateManager::playPattern));
    t.Method("playPattern", Overload<void(std::string_view, int, int, int)>(&VibrateManager::playPattern));
    t.Method("playPattern", Overload<void(std::string_view, int, int, int, int)>(&VibrateManager::playPattern));
    t.Method("playFilePattern", Overload<void(std::string_view, int, int)>(&VibrateManager::playFilePattern));
    t.Method("playFilePattern", Overload<void(std::string_view, int, int, int)>(&VibrateManager::playFilePattern));
    t.Method("playFilePattern", Overload<void(std::string_view, int, int, int, int)>(&VibrateManager::playFilePattern));
    t.Method("sendLoopParameter", &VibrateManager::sendLoopParameter);
    t.Method("playExtPreBaked", &VibrateManager::playExtPreBaked);
    t.Method("playExtPrebakedForHe", &VibrateManager::playExtPrebakedForHe);
    t.Method("playOneShot", &VibrateManager::playOneShot);
    t.Method("stop", &VibrateManager::stop);
    t.Method("quit", &VibrateManager::quit);
}

static const Registered<VibrateManager> registered;

}
