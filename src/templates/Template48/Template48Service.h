#pragma once

#include "framework/Scene/Reward.h"
#include "templates/Template48/Template48PlayClient.h"
#include "templates/Template48/Template48Props.h"

namespace Velm::Kivoro
{

class Template48Play;

/// The order machine. A client comes, orders, gets a stack, reacts to its grade, pays and leaves; then the
/// next one comes, until enough have been served.
class Template48Service
{
public:
    enum OrderState
    {
        STAT_NO_ORDER = 201,      // the client is appearing
        STAT_ORDER_MADE,          // the client has been dealt with
        STAT_NEW_ORDER,           // a client was just added
        STAT_NONE,                // the child builds the stack
        STAT_FINISHED,            // the scene is won
        STAT_COLLECT_MONEY,       // money waits to be tapped
        STAT_END,                 // the scene has timed out
        STAT_AUTOCOMPLETE,        // an automatically judged stack is fading out
        STAT_CLIENT_EXIT,         // the client's feedback sound is playing
        STAT_EXIT,                // the scene was stopped
        STAT_PLAY_CLIENT_FEEDBACK // a stack has just been judged automatically
    };

    explicit Template48Service(Template48Play& scene)
        : scene(scene)
    {
    }

    void AddClientTemplate(const Runtime::Xml& xml);
    /// Replaces the client by one that the seeded random generator picks.
    void AddNewClient();
    /// Takes one step. Call it every frame.
    void Update();

    /// With "autocomplete", judges a stack that has as many items as the order and is not being touched.
    void CheckIsCorrect();
    /// Returns true if a point of the object layer lies on a client who is waiting for food.
    bool IsOnWaitingClient(Runtime::Point place) const;
    /// Judges a stack that was dropped on the client, and pays for it.
    void GiveMoneyForCorrectFood();

    bool IsJudging() const;
    bool TakesFood() const;

    OrderState order_state = STAT_NO_ORDER;
    Template48Grading::Grade completed_status = Template48Grading::COMPLETED_MEDIUM; // the last grade
    int served_clients_count = 0;
    Runtime::Ref<Template48PlayClient> client;
    std::vector<Runtime::Xml> clients_xml;
    std::vector<Runtime::Xml> money_xml; // without any, a client pays at once
    std::vector<Runtime::Ref<Template48PlayMoney>> money_vector;

private:
    void WaitForClient();
    void WaitForStack();
    void PlayClientFeedback();
    void WaitForFade();
    void WaitForClientExit();
    void NextClient();
    void Win();

    Template48Grading Grading() const;
    /// Sets `completed_status` and plays the client's effect.
    void Judge(const Template48Grading& grading);
    Reward PayFor(const Template48Grading& grading) const;
    /// Pays `reward`, or leaves `coins` as money objects if the scene has any.
    void Pay(const Reward& reward, double coins);
    bool IsToBeTaken(const Template48PlayMoney& money) const;
    void CollectMoney();

    Template48Play& scene;
    int client_index = 0; // the depth of clients in the object layer
    int previous_client_id = -1;
    int money_value = 0;                      // what each money object pays
    Reward fading_stack_pay = {0, 0, "0", 0}; // for the stack that was judged automatically
};

} // namespace Velm::Kivoro
