#include "ads/Ads/AdServices.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm::Kivoro
{

void AdServices::PrintStatus()
{
    for (const char* line : {
             "\n ===================== [ADS LOG] Current AdServices state is DISABLED, start report.. "
             "===================== \n",
             "ad_timeout_close = NaN",
             "ad_timeout = NaN",
             "ad_show_interval = NaN",
             "banner_interval = NaN",
             "banner_timeout = NaN",
             "ad_services null",
             "\n ===================== [ADS LOG] End of AdServices report.. ===================== ",
         })
        ErrorLog::Trace(line, ErrorLog::SCREEN);
}

} // namespace Velm::Kivoro
