// Reads any bytes as the ad part of the remote configuration, and then asks the manager for ads. Begin with
// the corpus in tools/showroom/samples/game/configuration.

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/data/Xml.h"
#include "runtime/device/Extension.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Accepts every call and reports nothing.
struct MuteLibrary : Extension
{
    Value Call(const std::string&, const std::vector<Value>&) override { return true; }
};

const Extension::Library CHARTBOOST("com.extensions.ads.chartboost", [] { return Make<MuteLibrary>(); });

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    SetLogHook([](std::string_view) {});
    Velm::Config::ad_tracker_enabled = false;
    IAPList::ads_enabled = true;
    AdServices::Reset();
    AdServices::EnableShow();
    try {
        AdServices::ReadConfig(Xml::TryRead({reinterpret_cast<const char*>(data), size}));
    } catch (const Error&) {
        // The game window catches this.
    }
    AdServices::EnableLogging();
    for (const std::string& keyword : AdLocation::ALL_KEYWORDS) {
        AdServices::Update(1);
        AdServices::CanShowAd(keyword);
        AdServices::ShowAd(keyword);
    }
    AdServices::PrintStatus();
    AdServices::Reset();
    return 0;
}
