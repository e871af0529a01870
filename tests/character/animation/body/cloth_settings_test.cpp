#include "character/animation/physics/cloth_setting_data.h"

#include <gtest/gtest.h>

using namespace host;
using Draxen::ClothPhysic::ClothSettingData;

TEST(ClothSettingData, ReplacesTheHostsSettingsAndReadsThemBack)
{
    ClothSettings& settings = ClothSettings::current();
    const ClothSettings before = settings;
    settings.colliderPriorityGroups.resize(5);
    settings.colliderPriorityGroupNames.resize(5);
    const Ref<ClothSettingData> written = New<ClothSettingData>(), read = New<ClothSettingData>();
    written->m_TBXFreq = 7;
    written->m_TBWaveConfigs = {{"gusts", {{}, {}}}};
    written->m_WindTemplateCurves.curves.resize(3);
    written->m_ColliderPriorityGroupNames = {"skirt"};
    EXPECT_THROW(written->SaveToEngine(), std::invalid_argument);

    written->m_ColliderPriorityGroups.resize(2);
    written->SaveToEngine();
    EXPECT_EQ(settings.turbulenceHorizontalFreq, 7);
    EXPECT_EQ(settings.windVelocityTemplateCurves.size(), 3u);
    read->LoadFromEngine();
    EXPECT_EQ(read->m_TBXFreq, 7);
    EXPECT_EQ(read->m_ColliderPriorityGroups.size(), 1u);
    EXPECT_EQ(read->m_TBWaveConfigs.at(0).waves.size(), 2u);
    EXPECT_EQ(read->m_WindTemplateCurves.curves.size(), 2u);

    settings = before;
    DestroyNow(written.Get());
    DestroyNow(read.Get());
}
