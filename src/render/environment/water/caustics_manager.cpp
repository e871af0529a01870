/*
 * Keeps one animated copy per source material and steps its frames, together with a global texture
 * used under water. RegisterMaterial makes or shares a copy, and UnregisterMaterial drops it with
 * its last user. Update watches for caustics being switched off and otherwise advances the
 * animations at a fixed rate of real time. Frames are requested by name through FrameSequence, and
 * a frame that is still null is skipped, so the previous texture stays in view.
 */
#include "render/environment/water/caustics_manager.h"

#include "app/const/shader_config_data.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/object/hide_flags.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "render/environment/frame_sequence.h"
#include "render/environment/surroundings.h"
#include "render/environment/water/caustics.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/scene_settings.h"
#include "weather/weather_context.h"

namespace Draxen
{

using Weather::WeatherContext;

static constexpr int DefaultFrameCount = 16;

// Reads the number from behind the last underscore, so for caustics_003.tga parsing begins at 003.
// A name without an underscore gives -1, which LoadFrames reports.
static int GetIndexFromTextureName(std::string_view name)
{
    const size_t separator = name.rfind('_');
    return separator == name.npos ? -1 : FrameSequence::FrameNumber(name, separator + 1);
}

/// `what` begins the complaints about a frame's name.
static std::shared_ptr<FrameSequence> LoadFrames(const std::string& fileFormat, int count, const char* what)
{
    const Ref<ShaderConfigData> config = ShaderConfigData::instance();
    // A null result means there is nothing to animate, and the callers test for it. A count must
    // lie between 1 and MaxFrames.
    if (!config || fileFormat.empty() || count < 1 || count > FrameSequence::MaxFrames) return nullptr;

    // The pointer in what is captured by value, so it must outlive the frames; both callers pass
    // literals.
    const auto frames = std::make_shared<FrameSequence>(count, [what, count](std::string_view name) {
        const int index = GetIndexFromTextureName(name);
        if (index < 0) GameLog::DevError("{0} texture {1} parse index failed", what, name);
        if (index >= count) GameLog::DevError("{0} texture {1} parsed index out of array range {2}", what, name, count);
        return index;
    });
    Guarded("[Caustics] ", [&] {
        // File numbers start at 1: the pattern caustics_{0:D3}.tga with a count of 16 asks for
        // caustics_001.tga to caustics_016.tga.
        for (int number = 1; number <= count; ++number) frames->Request(config->causticsBasePath + Format(fileFormat, number));
    });
    return frames;
}

static void ShowGlobally(Texture* frame)
{
    ShaderGlobals::SetTexture("_CausticsTex"_id, frame);
}

void CausticsManager::MaterialInfo::RefreshAnimationTextures(std::string originalTexFormat, int frameCount)
{
    const Ref<ShaderConfigData> config = ShaderConfigData::instance();
    // Leaves both sequences null, after which UpdateFrame and ShowOriginal do nothing.
    if (!config || fileFormat.empty()) return;
    animatedTexs = LoadFrames(fileFormat, frameCount, "Caustic");

    if (originalTexFormat.empty()) {
        // The plain texture's name is the part before _caustics: rock_caustics_{0:D3}.tga gives
        // rock.tga. A pattern that starts with caustics_ has no such part, so no plain texture is
        // requested.
        const size_t stemLength = fileFormat.find("_caustics");
        if (stemLength == std::string::npos) return;
        originalTexFormat = fileFormat.substr(0, stemLength) + ".tga";
    }
    // There is a single slot, so whatever the texture is called it belongs at index 0.
    originalTex = std::make_shared<FrameSequence>(1, [](std::string_view) { return 0; });
    originalTex->Request(config->causticsOriginalTexBasePath + originalTexFormat);
}

// Ignores a null texture and a layer outside 0 to 3, leaving the copy as it is.
void CausticsManager::MaterialInfo::Show(Texture* texture) const
{
    static const PropertyKey layers[] = {"_Splat0", "_Splat1", "_Splat2", "_Splat3"};
    if (texture && copiedMaterial && causticsTexIndex >= 0 && causticsTexIndex < std::ssize(layers))
        copiedMaterial->SetTexture(layers[causticsTexIndex], texture);
}

void CausticsManager::MaterialInfo::ShowOriginal() const
{
    if (originalTex) Show((*originalTex)[0]);
}

void CausticsManager::MaterialInfo::UpdateFrame()
{
    if (!animatedTexs) return;
    currentFrame = animatedTexs->NextLoaded(currentFrame);
    Show((*animatedTexs)[currentFrame]);
}

// The renderers get their source material back before the copy is destroyed. Users that no longer
// exist are skipped.
void CausticsManager::MaterialInfo::Release()
{
    for (const Ref<Caustics>& user : users) {
        if (user) user->RestoreMaterial();
    }
    animatedTexs = originalTex = nullptr;
    DestroyOwned(copiedMaterial);
}

CausticsManager& CausticsManager::instance()
{
    // Allocated and never deleted, so its destructor does not run at program exit.
    static CausticsManager& manager = *new CausticsManager;
    return manager;
}

bool CausticsManager::qualityCausticsEnables()
{
    return SceneQuality() && SceneQuality()->causticsEnabled;
}

bool CausticsManager::AreCausticsOn()
{
    return qualityCausticsEnables() && WeatherContext::isCausticEnabled();
}

Ref<Material> CausticsManager::RegisterMaterial(Caustics* user, Material* material, int causticsTexIndex,
                                                const std::string& fileFormat, const std::string& originalTexFormat,
                                                int frameCount)
{
    if (!material) return nullptr;
    // A further user of the same material shares the copy only if layer and frame pattern agree.
    // Its frame count and plain texture name are not looked at; those of the first user hold.
    if (MaterialInfo* const shared = causticsMaterials.Find(material)) {
        if (shared->causticsTexIndex != causticsTexIndex || shared->fileFormat != fileFormat) return nullptr;
        shared->users.push_back(user);
        return shared->copiedMaterial;
    }

    MaterialInfo& info = causticsMaterials.Add(material, {New<Material>(*material), {user}, causticsTexIndex, fileFormat});
    info.copiedMaterial->hideFlags = HideFlags::NotSaved;
    // Only 0 selects the default of 16. A negative count reaches LoadFrames, which returns null.
    info.RefreshAnimationTextures(originalTexFormat, frameCount == 0 ? DefaultFrameCount : frameCount);
    // Update shows the plain textures only at the moment of switching off, so a copy made while
    // caustics are off has to do it here.
    if (!AreCausticsOn()) info.ShowOriginal();
    return info.copiedMaterial;
}

void CausticsManager::UnregisterMaterial(Caustics* user, const Ref<Material>& material)
{
    MaterialInfo* const info = causticsMaterials.Find(material);
    if (!info) return;
    std::erase(info->users, Ref<Caustics>(user));
    // Other users still draw with the copy, so it lives until the list is empty.
    if (!info->users.empty()) return;
    info->Release();
    causticsMaterials.Remove(material);
}

void CausticsManager::Update()
{
    const bool on = AreCausticsOn();
    // The exchange stores the new state on every tick, so the block runs once per change from on
    // to off. As preCausticEnabled starts true, a first tick with caustics off counts as such a
    // change.
    if (std::exchange(preCausticEnabled, on) && !on) {
        for (const auto& [source, info] : causticsMaterials) info.ShowOriginal();
        ShowGlobally(Texture2D::black().Get());
    }
    const double now = Time::realtimeSinceStartup();
    // A step takes 1/16 s, or 0.0625 s. At 60 ticks a second, 3 ticks are 0.05 s and too short, so
    // each fourth tick steps. The absolute value lets a clock that jumped back start again instead
    // of waiting for the old time.
    if (!on || std::abs(now - lastUpdateTime) < 1.0 / animationSpeed) return;
    lastUpdateTime = now;
    UpdateGlobalCaustics();
    for (auto& [source, info] : causticsMaterials) info.UpdateFrame();
}

void CausticsManager::UpdateGlobalCaustics()
{
    // Above water the frames are let go; the first step under water requests them again.
    if (!WeatherContext::underWater) return ClearGlobalCaustics();
    if (!globalAnimatedTexs) RefreshGlobalAnimationTextures();
    if (!globalAnimatedTexs) return;
    globalCurrentFrame = globalAnimatedTexs->NextLoaded(globalCurrentFrame);
    if (Texture* const frame = (*globalAnimatedTexs)[globalCurrentFrame]) ShowGlobally(frame);
}

void CausticsManager::SetGlobalFrameCount(int count)
{
    globalFrameCount_ = count;
    RefreshGlobalAnimationTextures();
}

void CausticsManager::RefreshGlobalAnimationTextures()
{
    // The old frames go first, so if the new ones cannot be requested the global texture is black,
    // not a leftover frame.
    if (globalAnimatedTexs) ClearGlobalCaustics();
    if (const Ref<ShaderConfigData> config = ShaderConfigData::instance())
        globalAnimatedTexs = LoadFrames(config->causticsGlobalFileFormat, globalFrameCount_, "global caustic");
}

void CausticsManager::ClearGlobalCaustics()
{
    globalAnimatedTexs = nullptr;
    ShowGlobally(Texture2D::black().Get());
}

void CausticsManager::OnSceneUnloaded()
{
    for (auto& [source, info] : causticsMaterials) info.Release();
    // Components destroyed after this still call UnregisterMaterial, which finds no entry and
    // returns.
    causticsMaterials.Clear();
    ClearGlobalCaustics();
}

}
