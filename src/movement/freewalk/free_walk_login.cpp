/*
 * Fills the login panel of the free walk and enters the scene chosen there. Start switches the
 * free walk mode on, loads the scene list into the manager and restores the last choices from the
 * preferences. A click, or autoLogin in its place, applies the quality and starts the Login
 * routine, which hands the scene and a start position to the scripts and then stores the choices.
 * The scene dropdown and the manager's levelList share their indices, so the list must not be
 * reordered while the panel is in use.
 */
#include "movement/freewalk/free_walk_login.h"

#include "host/device/preferences.h"
#include "host/object/describe.h"
#include "host/ui/controls/dropdown.h"
#include "host/ui/text/text.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/freewalk/panel_parts.h"
#include "render/quality/quality_manager.h"
#include "render/quality/shader_preload.h"
#include "resources/resources_manager.h"
#include "update/language.h"

#include <algorithm>

namespace Draxen::FreeWalk
{

using Manager::LoadSessionKey;

static constexpr char CONFIG_PATH[] = "Configs/freewalk.asset";
static constexpr char LELVEL_KEY[] = "freewalk_scene_name", DEVICE_KEY[] = "freewalk_scene_device",
                      QUALITY_KEY[] = "freewalk_scene_quality";
static constexpr char DEF_SCENE_NAME[] = "fb_lx_01";
// Both are positions in the label lists in Start: the adapted device and the HD quality. The
// preferences store such positions too, so reordering those lists changes what a saved choice
// means.
static constexpr int DEF_DEVICE_IDX = 4, DEF_QULITY_IDX = 4;
static constexpr int ONLINE_SCENE = 6;

// The labels are copied into the options, so the views need to live only until this returns.
static void Offer(Dropdown& dropdown, const std::vector<std::string_view>& labels, int chosen)
{
    dropdown.options.clear();
    for (const std::string_view label : labels) dropdown.options.push_back({std::string(label), {}});
    dropdown.SetValue(chosen);
    dropdown.RefreshShown();
}

/// As in a dictionary: punctuation before digits before letters, and case only decides between equals.
static bool IsSortedBefore(const FreeWalkSceneInfo& a, const FreeWalkSceneInfo& b)
{
    // The first part puts punctuation ahead of letters and digits, with bytes above 127 counted as
    // letters; the second folds case and puts the underscore ahead of other punctuation. So "a_b"
    // comes before "a1", and "a1" before "ab".
    const auto rank = [](unsigned char c) { return std::pair(std::isalnum(c) || c > 127, c == '_' ? 0 : std::tolower(c)); };
    // Names that differ in case alone are put in descending byte order, lower case first.
    // Identical names give false both ways, as a sort requires, and keep their order from the
    // asset.
    if (std::ranges::equal(a.sceneName, b.sceneName, {}, rank, rank)) return a.sceneName > b.sceneName;
    return std::ranges::lexicographical_compare(a.sceneName, b.sceneName, {}, rank, rank);
}

// Stores the scene as if it had been the last one used, so ListScenes preselects it. A name that
// is not in the list falls back to the first scene.
void FreeWalkLogin::ConfigInitScene(std::string_view sceneName)
{
    Preferences::SetText(LELVEL_KEY, sceneName);
    autoLogin = true;
}

void FreeWalkLogin::Start()
{
    FreeWalkManager::EnterFreeWalk();
    dropDownLevel->onValueChanged.Add(this, &FreeWalkLogin::OnLevelOptionChanged);
    ListScenes();
    Offer(*dropDownDevice,
          {Language::FREE_WALK_LOGIN_DEVICE_LIST_PC, Language::FREE_WALK_LOGIN_DEVICE_LIST_TOP_MACHINE,
           Language::FREE_WALK_LOGIN_DEVICE_LIST_MID_MACHINE, Language::FREE_WALK_LOGIN_DEVICE_LIST_LOW_MACHINE,
           Language::FREE_WALK_LOGIN_DEVICE_LIST_ADAPTED_MACHINE},
          Preferences::GetInt(DEVICE_KEY, DEF_DEVICE_IDX));
    Offer(*dropDownQuality,
          {Language::FREE_WALK_LOGIN_QUALITY_MINIMALIST, Language::FREE_WALK_LOGIN_QUALITY_POWER_SAVING,
           Language::FREE_WALK_LOGIN_QUALITY_SMOOTH, Language::FREE_WALK_LOGIN_QUALITY_DELICATE,
           Language::FREE_WALK_LOGIN_QUALITY_HD, Language::FREE_WALK_LOGIN_QUALITY_EXTREME},
          Preferences::GetInt(QUALITY_KEY, DEF_QULITY_IDX));
    // Comes last because the login reads all three dropdowns. The exchange clears the flag, so a
    // later panel waits for a click again.
    if (std::exchange(autoLogin, false)) OnLoginClick();
}

void FreeWalkLogin::ListScenes()
{
    std::vector<FreeWalkSceneInfo>& levels = AppFacade::freewalkManager->levelList;
    // Cleared before loading, so a missing asset leaves an empty list instead of the previous one.
    levels.clear();
    if (auto config = AppFacade::resManager->LoadAsset<ConfigAsset>(CONFIG_PATH, LoadSessionKey::InvalidKey)) {
        // Copied out before the asset is unloaded, since the list is needed for as long as the
        // free walk lasts.
        levels = config->levels;
        AppFacade::resManager->UnloadAsset(config, LoadSessionKey::InvalidKey);
    }
    std::ranges::stable_sort(levels, IsSortedBefore);

    const std::string lastScene = Preferences::GetText(LELVEL_KEY, DEF_SCENE_NAME);
    std::vector<std::string_view> names;
    int chosen = 0;
    for (const FreeWalkSceneInfo& level : levels) {
        if (level.sceneName == lastScene) chosen = static_cast<int>(names.size());
        names.push_back(level.sceneName);
    }
    Offer(*dropDownLevel, names, chosen);
    // Called directly, so that the label is right even if setting the dropdown's value raises no
    // event.
    OnLevelOptionChanged(chosen);
}

void FreeWalkLogin::OnLevelOptionChanged(int value)
{
    // A negative value turns into a huge index here and fails the range test below, which leaves
    // the label alone.
    const auto index = static_cast<size_t>(value);
    if (dropLabelLevel && index < dropDownLevel->options.size()) dropLabelLevel->SetText(dropDownLevel->options[index].text);
}

void FreeWalkLogin::OnLoginClick()
{
    AppFacade::qualityManager->SetFreeWalkQuality(dropDownDevice->value(), dropDownQuality->value());
    StartRoutine(Login());
}

Routine FreeWalkLogin::Login()
{
    Quality::ShaderPreload::LoadSwitchShader();
    for (int frame = 0; frame < SHADER_SWITCH_FRAMES; ++frame) co_await NextFrame{};
    if (AppFacade::resManager) AppFacade::resManager->OnBackToLogin();

    const FreeWalkManager& manager = *AppFacade::freewalkManager;
    const auto level = static_cast<size_t>(dropDownLevel->value());
    // An empty list ends the login here, before the scripts are called or any preference is
    // written.
    if (level >= manager.levelList.size()) co_return;
    const std::string scene = manager.levelList[level].sceneName;
    const int device = dropDownDevice->value(), quality = dropDownQuality->value();  // the scripts may close the panel
    // GetLastPosition falls back to the scene's born position for a scene not visited before.
    AppFacade::luaManager->CallFunction("clientEntityUtils.freewalkEnterScene", scene, manager.GetLastPosition(scene));
    Preferences::SetText(LELVEL_KEY, scene);
    Preferences::SetInt(DEVICE_KEY, device);
    Preferences::SetInt(QUALITY_KEY, quality);
}

// Unlike the way back from a scene, there is no player position to save here. The mode is left
// after the scene change has been requested.
void FreeWalkLogin::OnOnLineClick()
{
    DestroyLater(&gameObject());
    AppFacade::instance().ChangeScene(ONLINE_SCENE);
    FreeWalkManager::LeaveFreeWalk();
    AppFacade::freewalkManager->CloseLoginPanel();
}

void FreeWalkLogin::Describe(TypeBuilder<FreeWalkLogin>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkLogin").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("dropDownLevel", &FreeWalkLogin::dropDownLevel);
    t.Saved<Access::None>("dropLabelLevel", &FreeWalkLogin::dropLabelLevel);
    t.Saved<Access::None>("dropDownDevice", &FreeWalkLogin::dropDownDevice);
    t.Saved<Access::None>("dropDownQuality", &FreeWalkLogin::dropDownQuality);
    t.Method<Access::None>("OnLoginClick", &FreeWalkLogin::OnLoginClick);
    t.Method<Access::None>("OnOnLineClick", &FreeWalkLogin::OnOnLineClick);
}

static const Registered<FreeWalkLogin> registered;

}
