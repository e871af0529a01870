#include "update/config/version_records.h"

#include "host/object/describe.h"

namespace Draxen::Update
{

void ResVersion::Describe(TypeBuilder<ResVersion>& t)
{
    t.Name("Draxen.Update.ResVersion");
    t.Saved("res_type", &ResVersion::res_type);
    t.Saved("version", &ResVersion::version);
}

void LocalVersionExInfo::Describe(TypeBuilder<LocalVersionExInfo>& t)
{
    t.Name("Draxen.Update.LocalVersionExInfo");
    t.Saved("version", &LocalVersionExInfo::version);
    t.Saved("branch_name", &LocalVersionExInfo::branch_name);
    t.Saved("build_number", &LocalVersionExInfo::build_number);
    t.Saved("res_versions", &LocalVersionExInfo::res_versions);
}

void ChannelVersionInfo::Describe(TypeBuilder<ChannelVersionInfo>& t)
{
    t.Name("Draxen.Update.ChannelVersionInfo").Base<Shared>();
    t.Saved("version", &ChannelVersionInfo::version);
    t.Saved("branch_name", &ChannelVersionInfo::branch_name);
    t.Saved("build_number", &ChannelVersionInfo::build_number);
    t.Saved("review_version", &ChannelVersionInfo::review_version);
    t.Saved("min_version", &ChannelVersionInfo::min_version);
    t.Saved("res_pack_version", &ChannelVersionInfo::res_pack_version);
    t.Saved("review_res_pack_version", &ChannelVersionInfo::review_res_pack_version);
    t.Saved("next_version", &ChannelVersionInfo::next_version);
    t.Saved("recommend_version", &ChannelVersionInfo::recommend_version);
    t.Saved("recommend_res_pack_version", &ChannelVersionInfo::recommend_res_pack_version);
}

void ChannelVersion::Describe(TypeBuilder<ChannelVersion>& t)
{
    t.Name("Draxen.Update.ChannelVersion");
    t.Saved("channel", &ChannelVersion::channel);
    t.Saved("version_info", &ChannelVersion::version_info);
}

void VersionInfo::Describe(TypeBuilder<VersionInfo>& t)
{
    t.Name("Draxen.Update.VersionInfo").Base<ChannelVersionInfo>();
    t.Saved("channel_versions", &VersionInfo::channel_versions);
    t.Saved("temp_min_version", &VersionInfo::temp_min_version);
    t.Saved("temp_version", &VersionInfo::temp_version);
    t.Saved("temp_channel_versions", &VersionInfo::temp_channel_versions);
}

void BuiltinResTypeModel::Describe(TypeBuilder<BuiltinResTypeModel>& t)
{
    t.Name("Draxen.Update.BuiltinResTypeModel");
    t.Saved("res_types", &BuiltinResTypeModel::res_types);
}

static const Registered<ResVersion, LocalVersionExInfo, ChannelVersionInfo, ChannelVersion, VersionInfo, BuiltinResTypeModel>
    registered;

}
