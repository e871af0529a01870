/*
 * Two tests: one sends cloth settings from an asset object into the host's shared settings and
 * reads them into a second object; the other loads an asset and looks its entries up by name. The
 * first works on process-wide state, so it copies the settings on entry and puts them back at the
 * end.
 */
#include "character/animation/physics/cloth_physics_data.h"
#include "character/animation/physics/cloth_setting_data.h"
#include "resources/resources_manager.h"
#include "support/loaded_content.h"

using namespace host;
using Draxen::ClothPhysic::ClothPhysicsData;
using Draxen::ClothPhysic::ClothSettingData;

TEST(ClothSettingData, ReplacesTheHostsSettingsAndReadsThemBack)
{
    ClothSettings& settings = ClothSettings::current();
    const ClothSettings before = settings;
    // Five groups stand in the host beforehand, so that the single group read back later shows
    // that saving replaces the lists and doesn't append to them.
    settings.colliderPriorityGroups.resize(5);
    settings.colliderPriorityGroupNames.resize(5);
    const Ref<ClothSettingData> written = New<ClothSettingData>(), read = New<ClothSettingData>();
    written->turbulenceHorizontalFreq = 7;
    written->waveConfigs = {{"gusts", {{}, {}}}};
    written->windTemplateCurves.curves.resize(3);
    written->colliderPriorityGroupNames = {"skirt"};
    // One group name is given while the groups themselves haven't been sized, and the save refuses
    // that pair. With two groups and the same one name it goes through.
    EXPECT_THROW(written->SaveToEngine(), std::invalid_argument);

    written->colliderPriorityGroups.resize(2);
    written->SaveToEngine();
    EXPECT_EQ(settings.turbulenceHorizontalFreq, 7);
    EXPECT_EQ(settings.windVelocityTemplateCurves.size(), 3u);
    read->LoadFromEngine();
    EXPECT_EQ(read->turbulenceHorizontalFreq, 7);
    EXPECT_EQ(read->colliderPriorityGroups.size(), 1u);
    EXPECT_EQ(read->waveConfigs.at(0).waves.size(), 2u);
    // The trip isn't symmetric: three curves reach the host but two come back, and of the two
    // groups written one comes back.
    EXPECT_EQ(read->windTemplateCurves.curves.size(), 2u);

    settings = before;
    DestroyNow(written.Get());
    DestroyNow(read.Get());
}

TEST(ClothPhysicsData, IsSearchedByBothNamesOfItsClothing)
{
    LoadedContent content;
    content.Write("cloth.asset", R"("type": "Draxen.ClothPhysic.ClothPhysicsData", "clothDataArray": [
        {"ouputAssetName": "", "ouputAssetLodName": "lost"}, {"ouputAssetName": "skirt", "simulateAssetPath": "old"},
        {"ouputAssetName": "skirt", "ouputAssetLodName": "skirt_lod", "simulateAssetPath": "new"}])");
    const auto data = Draxen::AppFacade::resManager->LoadAsset<ClothPhysicsData>("cloth.asset", -1);
    ASSERT_TRUE(data);
    // Two entries share the name "skirt", and the later one wins.
    EXPECT_EQ(data->GetClothData("skirt")->simulateAssetPath, "new");
    EXPECT_EQ(data->GetClothData("skirt_lod"), data->GetClothData("skirt"));
    // An entry without a main name is left out altogether, so its other name "lost" finds nothing
    // either.
    EXPECT_FALSE(data->ContainClothData("") || data->ContainClothData("lost"));
}
