#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Asks the platform kit where the phone is, and passes the answers to the scripts.
class LocationManager : public DZ::Core::BaseManager
{
public:
    struct LocationInfo : Shared {
        double lat = 0, log = 0;  // latitude and longitude

        static void Describe(TypeBuilder<LocationInfo>& t);
    };
    /// The address of a position.
    struct ReGEOInfo : Shared {
        int adCode = 0, cityCode = 0;
        std::string city, country, district, province;

        static void Describe(TypeBuilder<ReGEOInfo>& t);
    };

    void CheckLbsAuthorization();
    void OnCheckLbsAuthorization(bool isAllowed);
    void ReqGetLocation(std::string_view serverId);
    void ReqGetReGEO(std::string_view serverId);

    // The kit's answers.
    void OnReqLocationCallback(const Json& answer);
    void OnReqReGEOCallback(const Json& answer);

    static void Describe(TypeBuilder<LocationManager>& t);
};

}
