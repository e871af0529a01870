/*
 * Turns session and use records into lists of named fields, which are then written as a line of
 * text or posted as a form. `FieldsOf` settles both forms: its order is the order of the columns
 * in the file, and its names are the parameters of the request. Since several threads call
 * `Serialize`, the file serializer locks its stream, while the web serializers hold nothing but
 * constant addresses.
 */
#include "resources/collect/event_serializers.h"

#include "core/date.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/net/http_client.h"
#include "host/scene/time.h"
#include "resources/collect/collector_util.h"

#include <filesystem>
#include <fstream>

namespace DZ::AssetCollect::Serialize
{

using namespace host;

namespace
{

// The name is only a view and has to outlive the field, as the literals below do. The value is a
// copy.
struct Field {
    std::string_view name;
    std::string value;
};

std::vector<Field> FieldsOf(const SessionCollectInfo& info)
{
    return {{"project", info.project}, {"branch", info.branch},     {"platform", info.platform},
            {"session", info.session}, {"type", ToText(info.type)}, {"tag", info.tag}};
}

std::vector<Field> FieldsOf(const AssetCollectInfo& info)
{
    return {{"session", info.session}, {"no", ToText(info.no)}, {"time", ToText(info.time)}, {"name", info.name},
            {"path", info.path},       {"type", info.type},     {"scene", info.scene},       {"tag", info.tag}};
}

/// Answers what the service answers.
std::string Post(const std::string& url, const std::vector<Field>& fields)
{
    HttpRequest request{.method = "POST", .url = url, .usesProxy = false};
    request.SetHeader("Content-Type", "application/x-www-form-urlencoded");
    for (const Field& field : fields) {
        // Separators go between fields, not before the first: "no" 3 and "tag" "ui" give
        // "no=3&tag=ui". Values are encoded so that such signs in a path don't split it, while
        // names go in as they are.
        if (!request.body.empty()) request.body += '&';
        request.body.append(field.name).append("=").append(Utils::Utils::UrlEncode(field.value));
    }
    return HttpClient::Send(request).body;
}

}

AssetFileSerializer::AssetFileSerializer(std::string fileNamePrefix) : fileNamePrefix(std::move(fileNamePrefix)) {}
// Defined here because the header only declares `std::ofstream`, and deleting it needs the full
// type.
AssetFileSerializer::~AssetFileSerializer() = default;

/// Appends to a file that was begun in the same second.
void AssetFileSerializer::Open()
{
    const std::string folder = CollectorUtil::GetSerializeFileFolder();
    std::filesystem::create_directories(folder);
    sw = std::make_unique<std::ofstream>();
    // Set before opening, so that a failed open throws too instead of leaving a stream that
    // swallows its lines.
    sw->exceptions(std::ios::failbit | std::ios::badbit);
    sw->open(folder + "/" + fileNamePrefix + FormatDate(Clock::Now(), "yyyyMMddHHmmss") + ".txt", std::ios::app);
}

void AssetFileSerializer::Serialize(const CollectInfo& info)
{
    std::string line;
    const auto write = [&](const auto& record) {
        for (const Field& field : FieldsOf(record)) line += field.value + ",";
    };
    // The variant holds one kind, so at most one of these writes. A known record leaves at least
    // its commas, even if its texts are empty, so an empty line means another kind.
    if (const auto* session = std::get_if<SessionCollectInfo>(&info)) write(*session);
    if (const auto* asset = std::get_if<AssetCollectInfo>(&info)) write(*asset);
    if (line.empty()) return;
    // The line is complete by now. The lock covers just the output, which keeps lines from
    // different threads from mixing.
    const std::lock_guard lock(mutex);
    *sw << line << '\n';
}

void AssetFileSerializer::Close()
{
    // Without a stream, before `Open` or after an earlier `Close`, this does nothing.
    if (sw) std::exchange(sw, nullptr)->close();
}

void AssetWebSerializer::Serialize(const CollectInfo& info)
{
    if (const auto* session = std::get_if<SessionCollectInfo>(&info)) Post(sessionUrl, FieldsOf(*session));
    if (const auto* asset = std::get_if<AssetCollectInfo>(&info)) Post(assetUrl, FieldsOf(*asset));
}

void AssetPathWebSerializer::Serialize(const CollectInfo& info)
{
    if (const auto* asset = std::get_if<AssetPathCollectInfo>(&info)) Post(assetUrl, {{"path", asset->path}});
}

}
