/*
 * Reports actions on a screenshot's video as promo events, labelled with the video's id and its
 * app's title, which stays empty if the app is gone.
 */
#include "promo/MoreApps/Details/AppScreenshot.h"

#include "promo/MoreApps/Analytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Quibbo::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<AppScreenshot> REGISTERED("Velm.Quibbo.MoreApps.Details.AppScreenshot");

} // namespace

void AppScreenshot::TrackVideo(const std::string& action) const
{
    const Ref<AppData> app = video_data->app_data.Lock();
    TrackPromoEvent(action, Numbers::ToText(video_data->id) + ", " + (app ? app->title : ""));
}

} // namespace Velm::Quibbo::MoreApps::Details
