/*
 * Exposes ray tracing and FRC controls as named methods and properties of QualityManager, mostly
 * by forwarding to static members of HuaweiRTCore and FRCController. The lambdas ignore the
 * manager they are given, so what a call changes is shared state of those two classes.
 */
#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

namespace Draxen::Quality
{

// Taking the variable itself as a template argument lets both lambdas reach it without a capture,
// so each setting gets its own getter and setter from one line.
template <int& setting>
static void DescribeSetting(TypeBuilder<QualityManager>& t, const char* name)
{
    t.Property(name, [](const QualityManager&) { return setting; }, [](QualityManager&, int value) { setting = value; });
}

void QualityManager::DescribePlugins(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    using Huawei::HuaweiRTCore;
    t.Method("IsSupportRTCore", [](T&) { return HuaweiRTCore::IsSupportRT(); });
    t.Method("OnApplyRTCoreQuality", [](T&, bool open) { HuaweiRTCore::SetEnableRTForLua(open); });
    // The answer is fixed, and the matching apply method just logs its argument, so neither
    // touches HuaweiRTCore.
    t.Method("IsSupportRayTracing", [](T&) { return false; });
    t.Method("OnApplyRayTracingQuality",
             [](T&, bool open) { Log::Write(LogType::Message, Format("OnApplyRayTracingQuality {0}", open)); });

    t.Method("IsSupportFRC", [](T&) { return FRCController::CheckFRCSupport(); });
    t.Method("IsSupportFRCUI", [](T&) { return FRCController::CheckFRCSupportUI(); });
    t.Method("ShouldShowFRCBtn", [](T&) { return FRCController::CheckFRCSupport() && FRCController::ShouldShowFRCBtn(); });
    t.Method("OnApplyFRCQuality", [](T&, bool open) { FRCController::EnableFRCDelay(open); });
    t.Method("CloseFRCTemp", [](T&) { FRCController::CloseFRCTemp(); });
    t.Method("ResumeFRCTemp", [](T&) { FRCController::ResumeFRCTemp(); });
    // forceClose changes before the call, here and in the resume method, so that the FRCController
    // code running next already sees the new value.
    t.Method("CloseFRCTempForce", [](T&) {
        FRCController::forceClose = true;
        FRCController::CloseFRCTemp();
    });
    t.Method("ResumeFRCTempForce", [](T&) {
        FRCController::forceClose = false;
        FRCController::ResumeFRCTemp();
    });
    DescribeSetting<FRCController::defaultWidth>(t, "FRCDefaultWidth");
    DescribeSetting<FRCController::defaultHeight>(t, "FRCDefaultHeight");
    DescribeSetting<FRCController::maxParticleCount>(t, "FRCMaxParticleCount");
}

}
