/*
 * Runs a feedback dialog as a state machine that follows the labels of its own timeline. `Show`
 * starts the opening animation, `Update` moves on when the playhead reaches the expected label,
 * and `CheckTouch` turns touches into steps. `Send` passes the text to a `DataLoader` and starts
 * the closing animation, at whose end `Update` calls `Close`. The request is polled apart from the
 * dialog's state.
 */
#include "promo/GiveFeedback.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/SavedData.h"
#include "core/UI/TextObj.h"
#include "promo/MoreApps/AppsData.h"

#include "runtime/base/Text.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{

const ClipClass<GiveFeedback> REGISTERED("Velm.Quibbo.GiveFeedback");

constexpr const char* LABEL_ANIM_IN = "anim_in";
constexpr const char* LABEL_FIRST_MSG = "first_msg";
constexpr const char* LABEL_SUBMIT = "submit_form";
constexpr const char* LABEL_ANIM_OUT = "anim_out";

} // namespace

GiveFeedback::GiveFeedback(const Symbol& art)
    : Clip(art)
    , feedback_field(RequiredChild<TextObj>("feedback_field"))
{
    Stop();
    SetVisible(false);
}

GiveFeedback::~GiveFeedback() = default;

bool GiveFeedback::Show(bool automatic)
{
    if (!MoreApps::AppsData::list.feedback_enabled)
        return false;
    if (automatic && SavedData::GetGlobalInt(feedback_key) > 0) {
        feedback_given = true;
        return false;
    }
    SetVisible(true);
    feedback_field->Show("");
    feedback_field->SetVisible(true); // an earlier `Send` has hidden it
    RequiredChild<Clip>("fade")->GoToAndPlay(LABEL_ANIM_IN);
    GoToAndPlay(LABEL_ANIM_IN);
    state = STAT_ANIM_IN;
    return true;
}

void GiveFeedback::Close()
{
    GoToAndStop(LABEL_ANIM_IN);
    SetVisible(false);
    state = STAT_DISABLED;
    // Each way out ends here, so declining or closing the dialog stops automatic showing just as
    // sending does.
    SavedData::SetGlobal(feedback_key, 1);
}

bool GiveFeedback::CheckTouch(const Ref<InputPoint>& point)
{
    // The conditions below test the state before the button, so `btn_no`, `btn_yes` and `btn_send`
    // are looked up only in the step that uses them. `btn_close` is looked up in each state but
    // the disabled one, so it also works during the animations.
    const auto hits = [&](const char* button) { return RequiredChild(button)->HitsBox(point->Position()); };
    if (state == STAT_DISABLED)
        return false;
    if (hits("btn_close") || (state == STAT_GIVE_FEEDBACK && hits("btn_no"))) {
        Close();
    } else if (state == STAT_GIVE_FEEDBACK && hits("btn_yes")) {
        GoToAndPlay(LABEL_FIRST_MSG);
        state = STAT_SUBMIT_FORM;
    } else if (state == STAT_SUBMIT_FORM && hits("btn_send")) {
        Send();
    } else {
        return false;
    }
    return true;
}

void GiveFeedback::Send()
{
    const std::string text = feedback_field->t_text->Text();
    // Empty text leaves the form open for another try. A hidden field means that the text has
    // already been sent.
    if (text.empty() || !feedback_field->IsVisible())
        return;
    GoToAndStop(LABEL_SUBMIT); // a jump to that frame would stop there
    Play();
    // The text is encoded because a typed "&" or "=" would otherwise be read as part of the
    // query's structure.
    const std::string url = "insert/save_rate_feedback?action=save_rate_feedback&app_title=Quibbo"
                            "&bundle_id=com.quibbo.app&platform=" +
                            Config::device_name + "&app_id=0&rate_feedback=" + Text::EncodeQuery(text);
    request = Make<DataLoader>();
    request->Load(url);
    ErrorLog::Trace("FeedbackDialog::Send() url: " + url);
    feedback_field->SetVisible(false);
    state = STAT_ANIM_OUT;
}

void GiveFeedback::WatchRequest()
{
    if (!request || request->state == DataLoader::STAT_LOADING)
        return;
    // The outcome reaches only the log: the dialog closes in the same way after a failure.
    ErrorLog::Trace(request->state == DataLoader::STAT_LOADED
                        ? "FeedbackDialog::Update() Feedback send success"
                        : "FeedbackDialog::Update() Feedback send failed");
    // Without this, the finished request would be logged again on each update.
    request = nullptr;
}

void GiveFeedback::Update(double /*dt*/)
{
    // Comes before the state checks and depends on none of them, so a request is still followed
    // when the state is `STAT_DISABLED`.
    WatchRequest();
    if (state == STAT_ANIM_IN && FrameLabel() == LABEL_FIRST_MSG)
        state = STAT_GIVE_FEEDBACK;
    else if (state == STAT_ANIM_OUT && FrameLabel() == LABEL_ANIM_OUT)
        Close();
}

} // namespace Velm::Quibbo
