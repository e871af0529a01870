/*
 * Writes the tool's messages and timings to the log and registers its two marker components.
 * LogMessage looks up level and text by the numeric value of the type, and remembers what it has
 * reported until ClearLogMessage. The timer keeps its start times on a stack, so measurements can
 * nest. Both memories are plain globals of this file without a lock, so calls must not overlap
 * between threads.
 */
#include "render/pipeline/batch_combiner.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

#include <set>

namespace BatchCombiner
{

namespace
{

// One row of the table: the patterns use at most {0} and {1}, which is why LogMessage passes two
// parameters.
struct Message {
    LogType level;
    std::string_view pattern;
};
constexpr LogType Info = LogType::Message, Warning = LogType::Warning, Error = LogType::Error;

/// In the order of `BatchCombinerLogMessage::LogType`.
constexpr Message messages[] = {
    {Info, "{0}组下的 chnnal:{1}为空"},
    {Info, "输出时为空，自动清除 -channal 为:{0}"},
    {Info, "输出时为空 -channal 为:{0}"},
    {Info, "源texture或目标texture为空"},
    {Info, "替换{0}时， mesh为空"},
    {Info, "BatchCombiner: an unknown empty mesh renderer was passed in"},
    {Info, "BatchCombiner: UV越界mesh：{0}"},
    {Warning, "{0} 引用的mesh的uv有越界，在合批结果可能会出错，关注一下！"},
    {Warning, "BatchCombiner: 没有考虑到的mesh路径 {0} 查找lod1 mesh时可能会出错，关注一下"},
    {Error, "BatchCombiner: {0} lacks its mesh renderer or its mesh filter"},
    {Error, "BatchCombiner: {0}的 mesh丢失"},
    {Error, "BatchCombiner: {0}的 material命名和layer不符合, material: {1}"},
    {Error, "BatchCombiner: {0}有texture命名和layer不符合, texture: {1}"},
    {Error, "BatchCombiner: 材质贴图全空，相关材质:{0}"},
    {Error, "BatchCombiner: diffuse 贴图缺失，检查一下命名是否符合设定值-相关材质： {0}"},
    {Error, "BatchCombiner: 贴图尺寸有错，整套贴图的尺寸不配套: {0}"},
    {Error, "BatchCombiner: 贴图尺寸有错，不是二次幂边长的正方形-相关材质: {0}"},
    {Error, "{0} 的组件信息拷贝失败"},
    {Error, "BatchCombiner: {0}发现空的mesh引用"},
    {Error, "Replacing the template failed, its BatchCombinerObject is missing: {0}"},
    {Error, "The template {0} does not exist; object: {1}"},
    {Error, "The template {0} does not exist; object: {1}"},
    {Error, "The mesh is empty; object: {0}"},
    {Error, "{0}开启了GS Effect，但命名中没有包含gs"},
    {Error, "{0}的lod0和lod1模型有不同的submesh数量"},
    {Error, "The original template was not found while rolling back: {0}"},
    {Error, "No template was found for the object {0}"},
    {Error, "Creating the template {0} failed; check the log"},
};
// Stands in for a type whose value lies outside the table.
constexpr Message unknownType{Error, "BatchCombinerLogMessage: wrong parameters list for this log type: {0}"};

std::set<std::pair<BatchCombinerLogMessage::LogType, std::string>> reported;
std::vector<int64_t> startTimes;

}

void BatchCombinerLogMessage::LogMessage(LogType type, const std::vector<std::string>& parameters)
{
    // The key is the type plus the parameters joined by underscores: a and b become a_b. Repeating
    // the call inserts nothing and returns here, while the same type with other parameters is
    // logged.
    if (!reported.emplace(type, Join(parameters, "_")).second) return;
    const size_t index = static_cast<size_t>(type);
    // The table has 28 rows, for the types 0 to 27, so a new type needs its row at the same
    // position. A value of 28 gets unknownType, and so does a negative one, which becomes huge as
    // size_t.
    const Message& message = index < std::size(messages) ? messages[index] : unknownType;
    // A missing parameter becomes empty text, and those after the second are not used.
    const auto parameter = [&](size_t i) { return i < parameters.size() ? std::string_view(parameters[i]) : ""; };
    Log::Write(message.level, Format(message.pattern, parameter(0), parameter(1)));
}

void BatchCombinerLogMessage::ClearLogMessage()
{
    reported.clear();
}

void BatchCombinerTimer::StartTimer()
{
    startTimes.push_back(Clock::Now());
}

void BatchCombinerTimer::EndTimer(std::string_view prompt)
{
    // An end without a start is logged and leaves the stack alone.
    if (startTimes.empty()) return Log::Write(Error, "BatchCombiner Timer计时有误，计时开始和结束没有匹配");
    // Converted before dividing, so fractions of a second are kept. After starts A and B, the
    // first end measures B and the next one A.
    const double seconds = static_cast<double>(Clock::Now() - startTimes.back()) / Clock::TicksPerSecond;
    startTimes.pop_back();
    Log::Write(Info, Format("BatchCombiner {0}: {1}s", prompt, seconds));
}

void BatchCombinerMarker::Describe(TypeBuilder<BatchCombinerMarker>& t)
{
    t.Name("BatchCombiner.BatchCombinerMarker").Base<Component>();
}

void BatchCombinerObject::Describe(TypeBuilder<BatchCombinerObject>& t)
{
    t.Name("BatchCombiner.BatchCombinerObject").Base<Component>();
}

static const Registered<BatchCombinerMarker, BatchCombinerObject> registered;

}
