#pragma once

#include "app/build_settings.h"
#include "core/names.h"

/// The updater's addresses that don't come from its configuration.
namespace Draxen::Update::GlobalUpdateConfig
{

inline constexpr BuildSetting RELEASE_TEST_DOMAIN{"RELEASE_TEST_DOMAIN"};            // https://HOST:6678/patch_list/qz3hmt/
inline constexpr BuildSetting RELEASE_TEST_SERVER_LIST{"RELEASE_TEST_SERVER_LIST"};  // https://HOST/server_list_inner.txt
inline constexpr BuildSetting REVIEW_SERVER_LIST{"REVIEW_SERVER_LIST"};              // https://HOST/server_list_20003_new.txt
inline constexpr BuildSetting HUB_SDK_CONFIG_HOST{"HUB_SDK_CONFIG_HOST"};            // https://HOST

// What follows a project's name in the name of its patch host.
inline constexpr BuildSetting PUBLIC_PATCH_HOST_SUFFIX{"PUBLIC_PATCH_HOST_SUFFIX"};
inline constexpr BuildSetting INTERNAL_PATCH_HOST_SUFFIX{"INTERNAL_PATCH_HOST_SUFFIX"};

}
