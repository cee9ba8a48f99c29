/*
 * Runs the rating dialog as a state machine over local_state. InitRateUs has to come before a
 * showing, since it finds the address that OpenStorePage opens. Ask resets the buttons and starts
 * the first message. From then on Update polls the buttons, and Step moves from state to state: to
 * the store, or through the form, the sending and the thanks. CheckTouch only rates and dismisses;
 * the other answers are read from the buttons' clicks.
 */
#include "framework/RateDialog/RateDialog.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/GlobalMessage.h"
#include "data/AppData/AppData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/device/Device.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<RateDialog> REGISTERED("Velm.Kivoro.RateDialog");

// The timeline halts at these frames, so that a message stays until a button or a timer sends the
// clip to another label.
constexpr int STOP_FRAMES[] = {115, 189, 290, 450};
constexpr double LONGEST_SENDING = 7; // seconds
constexpr double THANKS_TIME = 2;

/// Returns the game's page in this device's store, or nullopt if it has none.
std::optional<std::string> StoreLink(const AppData& app)
{
    const std::string bundle_id = Text::EncodeQuery(app.bundle_id);
    switch (Config::device) {
    case Config::DEVICE_IOS:
        // In the editor a missing id still gives a link, so the rate button can be shown there
        // before the game has a store page.
        if (app.apple_id.empty() && !Config::editor_mode)
            return {};
        return MakerSettings::ios_store_url + Text::EncodeQuery(app.apple_id);
    case Config::DEVICE_AND:
        if (bundle_id.empty() && !Config::editor_mode)
            return {};
        // Games of this account are listed under a prefixed id: "game.one" becomes "air.game.one".
        return std::string("market://details?id=") + (app.account == AppData::ACCOUNT_VELM ? "air." : "") +
               bundle_id + "&reviewId=0";
    case Config::DEVICE_AMAZON:
        return MakerSettings::amazon_store_url + bundle_id;
    }
    // An empty string still counts as a link for InitRateUs, unlike the nullopt below.
    if (Config::editor_mode)
        return "";
    ErrorLog::Trace("Uknown Device Family", ErrorLog::INFORMATION);
    return {};
}

void NeverComeByItself()
{
    SavedData::Set("RatePopUp", 1);
}

} // namespace

RateDialog::RateDialog(const Symbol& art)
    : Clip(art)
    , feedback_field(RequiredChild<TextObj>("feedback_field"))
    , rate_bg(RequiredChild("rate_bg"))
    , rate_stars(Child<GuiRateStars>("rate_stars"))
    , btn_yes(RequiredChild<Button>("btn_yes"))
    , btn_no(RequiredChild<Button>("btn_no"))
    , btn_send(RequiredChild<Button>("btn_send"))
    , btn_cancel(RequiredChild<Button>("btn_cancel"))
    , btn_rate(Child<Button>("btn_rate"))
    , btn_x(RequiredChild<Container>("btn_x_obj")->Child<Button>("btn_x"))
    , fade(RequiredChild<Clip>("fade"))
{
    for (const int frame : STOP_FRAMES)
        AddStop(frame);
    Stop();
    SetVisible(false);
}

void RateDialog::InitRateUs()
{
    if (!Config::show_rate_us)
        return;
    const std::optional<std::string> link = StoreLink(*Data::current_app);
    rate_button_visible = link.has_value();
    app_url = link.value_or("");
    // A game in child mode keeps its link, so the dialog can still be opened by hand.
    if (!link || Data::current_app->child_mode)
        NeverComeByItself();
    btn_x->SetX(Data::border_x);
}

void RateDialog::ShowRateManual()
{
    if (!Config::show_rate_us)
        return;
    if (Config::editor_mode)
        return GlobalMessage::Show("Only availiable on device.");
    Ask(false);
}

void RateDialog::ShowRateAuto()
{
    if (Config::show_rate_us)
        Ask(true);
}

void RateDialog::Ask(bool by_itself)
{
    // TakeFirstAnswer needs this: a yes leads straight to the store in a dialog opened by hand,
    // but to a second question in one that came by itself.
    pop_up = by_itself;
    canceled = false;
    // A late click from the previous showing must not count as an answer now.
    for (const Ref<Button>& button : {btn_yes, btn_no, btn_send, btn_cancel, btn_rate, btn_x})
        if (button)
            button->Reset();
    SetVisible(true);
    fade->GoToAndPlay("anim_in");
    GoToAndPlay("first_message");
    // SendFeedback hides the field, so a second showing has to bring it back.
    feedback_field->SetVisible(true);
    local_state = FIRST_MESSAGE;
    // One showing of either kind is enough, whatever the player answers.
    NeverComeByItself();
}

bool RateDialog::CheckTouch(const Ref<InputPoint>& point)
{
    if (!Config::show_rate_us)
        return false;
    // The stars' return value is ignored: whether the touch belongs to the dialog is decided by
    // the background alone.
    if (rate_stars && rate_stars->HitsBox(point->Position()))
        rate_stars->CheckTouch(point);
    if (rate_bg->HitsBox(point->Position()))
        return true;
    Dismiss(INACTIVE);
    return false;
}

void RateDialog::Update(double dt)
{
    rate_button_visible = Config::show_rate_us;
    // An error in one step is reported with the state it happened in and does not reach the
    // caller. The state stays as it was at that moment, so the next update goes on from there.
    try {
        // Tested before Step, so closing wins over an answer clicked in the same step.
        if (local_state != INACTIVE && btn_x->Clicked()) {
            ErrorLog::Trace("RateDialog.Update: clicked btn_x_obj.btn_x");
            return Dismiss(INACTIVE);
        }
        Step(dt);
    } catch (const Error& error) {
        ErrorLog::Report("RateDialog.Update error: " + error.Message() +
                         ", state: " + Numbers::ToText(local_state));
    }
}

void RateDialog::Step(double dt)
{
    switch (local_state) {
    case FIRST_MESSAGE:
        return TakeFirstAnswer();
    case SUBMIT_DISLIKE:
        if (btn_send->Clicked())
            SendFeedback();
        else if (btn_cancel->Clicked())
            Dismiss(FIRST_MESSAGE);
        return;
    case SENDING:
        send_timer += dt;
        // The player is thanked whether or not the sending succeeds: as soon as the loader stops
        // loading, or when the wait passes 7 seconds. Counted from 0 in steps of 0.5, that is the
        // 15th step, at 7.5.
        if (send_timer > LONGEST_SENDING)
            send_timer = 0;
        else if (loader->state == DataLoader::STAT_LOADING)
            return;
        local_state = TIMER;
        return;
    case TIMER:
        thanks_timer += dt;
        if (thanks_timer > THANKS_TIME) {
            // Cleared for the next feedback, which would otherwise be thanked for too short a
            // time.
            thanks_timer = 0;
            local_state = INACTIVE;
            fade->GoToAndPlay("anim_out");
        }
        return;
    case RATE_FINAL:
        // Without this button in the art, the player can still leave by cancelling, by the X or by
        // touching outside.
        if (btn_rate && btn_rate->Clicked()) {
            OpenStorePage();
            Dismiss(RATE_FINAL);
        } else if (btn_cancel->Clicked()) {
            Dismiss(INACTIVE);
        }
        return;
    }
}

void RateDialog::TakeFirstAnswer()
{
    if (btn_yes->Clicked()) {
        // The manual path hides the dialog without setting `canceled`; its end is signalled by the
        // fade that OpenStorePage starts.
        if (!pop_up) {
            OpenStorePage();
            return SetVisible(false);
        }
        ErrorLog::Trace("FinalRateVisible", ErrorLog::INFORMATION);
        GoToAndPlay("final_rate");
        local_state = RATE_FINAL;
    } else if (btn_no->Clicked()) {
        feedback_field->SetVisible(true);
        feedback_field->Show("");
        GoToAndPlay("submit_form");
        local_state = SUBMIT_DISLIKE;
    }
}

void RateDialog::Dismiss(int next_state)
{
    // Disappears at once, without the fade, which is why `canceled` has to tell the owner that the
    // dialog has ended.
    SetVisible(false);
    canceled = true;
    local_state = next_state;
}

void RateDialog::OpenStorePage()
{
    ErrorLog::Trace("app_url: " + app_url, ErrorLog::INFORMATION);
    Device::OpenAddress(app_url);
    GoToAndPlay("completed");
    // Playing the fade out lets it reach the label that marks the end of the dialog.
    fade->GoToAndPlay("anim_out");
}

void RateDialog::SendFeedback()
{
    // A visible field supplies its text, and otherwise the number of stars is sent, so three stars
    // become "3".
    const std::string feedback =
        feedback_field->IsVisible() ? feedback_field->t_text->Text() : Numbers::ToText(rate_stars->rate);
    // Nothing has changed yet at this point, so an empty form simply stays open for another try.
    if (feedback.empty())
        return;
    GoToAndPlay("thank_you");
    const AppData& app = *Data::current_app;
    loader = Make<DataLoader>();
    // The texts are encoded because they may contain characters that separate parameters: a typed
    // "&" would otherwise cut the feedback short.
    loader->Load("insert/save_rate_feedback?action=save_rate_feedback&app_title=" +
                 Text::EncodeQuery(app.title) + "&bundle_id=" + Text::EncodeQuery(app.bundle_id) +
                 "&platform=" + Text::EncodeQuery(Config::device_name) +
                 "&app_id=" + Numbers::ToText(app.id) + "&rate_feedback=" + Text::EncodeQuery(feedback));
    // Hidden only now, since its visibility decided above which answer to send.
    feedback_field->SetVisible(false);
    local_state = SENDING;
}

} // namespace Velm::Kivoro
