/*
 * Gives the hub a server that returns recorded touches, and plays the card game by itself on
 * command. Uploads stay with the server and are turned into records whenever a download is
 * requested; made-up crowds are kept in the archive and join the answer for their scene. The
 * room's commands either add such a crowd or queue finger steps, which the frame callback then
 * works off one at a time. The room and its download route share the archive, whose mutex covers
 * both.
 */
#include "framework/GamePlay/GamePlay.h"
#include "showroom/Room.h"
#include "templates/Template20/Template20Play.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/data/Json.h"
#include "runtime/input/Input.h"
#include "runtime/loop/Application.h"

#include <deque>
#include <mutex>
#include <random>

namespace Showroom
{

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr const char* UPLOAD_PATH = "/api/v3/insert/scene_testing";
constexpr const char* DOWNLOAD_PATH = "/api/v3/get/scene_testing";

/// Returns an upload as a record of a download: its query fields, and the file in its form.
Value RecordOf(const Server::Request& upload)
{
    // For a target ending in "?scene_id=3&x=a%20b" this sets scene_id to "3" and x to the decoded
    // text. Only values are decoded, and fields without an equals sign are skipped.
    Value record = Value::NewMap();
    for (const std::string& field : Text::Split(upload.target.substr(upload.target.find('?') + 1), "&"))
        if (const size_t equals = field.find('='); equals != std::string::npos)
            record.Entries().Set(field.substr(0, equals), Text::Decode(field.substr(equals + 1)));
    // The file's content follows the blank line after its content type and is cut at the first
    // carriage return, which drops the form's closing boundary. Touch data therefore must not
    // contain a carriage return itself.
    const std::string file = Text::Split(upload.body, "application/octet-stream\r\n\r\n").back();
    record.Entries().Set("touch_data", file.substr(0, file.find('\r')));
    return record;
}

/// Makes up one player's touches: taps near the spots, the first ones more often, and curved drags from each
/// spot of the first half to one of the second.
std::string MadeUpTouches(const std::vector<Point>& spots, std::mt19937& random)
{
    // There must be at least one spot, since every turn picks one for its tap.
    constexpr int TAPS = 12, DRAG_SAMPLES = 4;
    std::normal_distribution<double> aim(0, 28);
    std::uniform_real_distribution<double> share;
    std::string data;
    double time = share(random);
    const auto near = [&](Point spot) { return spot + Point{aim(random), aim(random)}; };
    // Appends one "x;y;time;" group. Time only moves forward, across taps and drags alike, and the
    // extra semicolon added after each stroke leaves an empty field that separates it from the
    // next.
    const auto sample = [&](Point at, double seconds_later) {
        time += seconds_later;
        data += Numbers::ToFixed(at.x, 1) + ";" + Numbers::ToFixed(at.y, 1) + ";" +
                Numbers::ToFixed(time, 2) + ";";
    };

    const size_t half = spots.size() / 2;
    for (size_t turn = 0; turn < TAPS; turn++) {
        // The product of two shares leans towards 0: with 6 spots, shares of 0.5 and 0.5 give 1.5
        // and so spot 1, where a single share of 0.5 would give spot 3.
        const Point tap = near(spots[size_t(share(random) * share(random) * double(spots.size()))]);
        sample(tap, share(random) * 3);
        sample(tap, 0.15);
        data += ";";
        // Turns beyond the first half only tap. With a single spot half is 0, so this also keeps
        // the remainder by half below from dividing by zero.
        if (turn >= half)
            continue;
        const Point from = near(spots[turn]), to = near(spots[half + random() % half]), bend = near({}) * 4;
        time += share(random) * 3;
        for (int step = 0; step <= DRAG_SAMPLES; step++) {
            const double along = double(step) / DRAG_SAMPLES;
            // The factor along * (1 - along) is 0 at both ends and 0.25 in the middle, so the drag
            // starts and ends exactly at its two points. As bend is four times a random offset,
            // the middle sample is off the straight line by just that offset.
            sample(from + (to - from) * along + bend * (along * (1 - along)), 0.25);
        }
        data += ";";
    }
    return data;
}

/// The server's side of touch tracking: it hands the uploaded records back.
class TouchArchive
{
public:
    void AddCrowd(const std::string& scene_id, int players, const std::vector<Point>& spots)
    {
        const std::lock_guard lock(mutex);
        // The generator has its default seed, so the same arguments make the same crowd again. A
        // further call for a scene adds to its crowd.
        std::mt19937 random;
        for (int i = 0; i < players; i++)
            crowds[scene_id].push_back(MadeUpTouches(spots, random));
    }

    Server::Answer Answer(const Server& server, const Server::Request& request)
    {
        const std::lock_guard lock(mutex);
        // A copy, because looking up a missing name with [] inserts it and the request is const.
        std::map<std::string, std::string> query = request.query;
        Value::List records;
        for (const Server::Request& upload : server.Uploads(UPLOAD_PATH))
            if (const Value record = RecordOf(upload); record["bundle_id"] == query["bundle_id"])
                records.push_back(record);
        // A preview gets the records of one session, any other request those of the whole scene
        // with its crowd.
        if (query.contains("player_preview"))
            KeepNextSession(records, query["scene_id"]);
        else
            KeepScene(records, query["scene_id"]);

        Value document = Value::NewMap();
        document.Entries().Set("data", Value::NewList(records));
        return {Json::Write(document), "application/json"};
    }

private:
    /// Each run of the hub counts as one player. Those who have played the scene take turns.
    void KeepNextSession(Value::List& records, const std::string& scene_id)
    {
        Value::List sessions;
        for (const Value& record : records)
            if (record["scene_id"] == scene_id && !std::ranges::count(sessions, record["session_id"]))
                sessions.push_back(record["session_id"]);
        if (sessions.empty())
            return records.clear();
        // The turn moves on with each preview answered, whatever its scene: with 3 sessions, turn
        // 4 picks index 1. The check above keeps the remainder from dividing by zero.
        const Value session = sessions[turn++ % sessions.size()];
        // Filters by session alone, so the chosen player's records from other scenes stay in the
        // answer.
        std::erase_if(records, [&](const Value& record) { return record["session_id"] != session; });
    }

    void KeepScene(Value::List& records, const std::string& scene_id)
    {
        std::erase_if(records, [&](const Value& record) { return record["scene_id"] != scene_id; });
        // Added after the filter, which would drop these records because they carry no scene_id.
        for (const std::string& touches : crowds[scene_id])
            records.emplace_back(Value::NewMap()).Entries().Set("touch_data", touches);
    }

    // Guards crowds and turn. The two Keep methods use them without locking, so they may only be
    // called while Answer holds it.
    std::mutex mutex;
    std::map<std::string, std::vector<std::string>> crowds; // made-up players' touches, by scene id
    size_t turn = 0;
};

/// The unchanged hub, with a server that keeps the recorded touches and hands them back.
class PreviewRoom : public Room
{
public:
    explicit PreviewRoom(Server& server);

    bool ShowsHub() const override { return true; }
    bool Obey(const Words& command) override;

private:
    void PlanToWin();
    void MoveFinger(double dt);

    const std::shared_ptr<TouchArchive> archive = std::make_shared<TouchArchive>(); // the route shares it
    std::deque<std::function<void()>> finger_steps;                                 // one for each frame
};

const RoomKind<PreviewRoom> REGISTERED("preview");

PreviewRoom::PreviewRoom(Server& server)
    : Room(server)
{
    // The route holds its own reference to the archive, so it does not depend on the room's
    // lifetime. The server is captured by reference.
    server.AddRoute(DOWNLOAD_PATH, [archive = archive, &server](const Server::Request& request) {
        return archive->Answer(server, request);
    });
    // Needs a current Application, so one must exist before the room is made.
    Application::Current()->on_frame.Add(this, &PreviewRoom::MoveFinger);
}

bool PreviewRoom::Obey(const Words& command)
{
    if (command == Words{"win"}) {
        PlanToWin();
        return true;
    }
    // The shortest form has five words: "crowd 7 20 100 200" adds 20 players with one spot at 100,
    // 200 to scene 7. This guarantees the spot that the made-up touches need.
    if (command[0] != "crowd" || command.size() < 5)
        return false;
    std::vector<Point> spots;
    // Reads the coordinates in pairs; an odd number left at the end is ignored.
    for (size_t i = 3; i + 1 < command.size(); i += 2)
        spots.push_back({double(Numbers::Integer(command[i])), double(Numbers::Integer(command[i + 1]))});
    archive->AddCrowd(command[1], Numbers::Integer(command[2]), spots);
    return true;
}

/// A script can't know how the cards were shuffled, so the room drags each one to its target.
void PreviewRoom::PlanToWin()
{
    // A card takes 1 + 24 + 1 + 15 = 41 frames, so five cards take 205. A second "win" queues its
    // steps behind those still waiting.
    constexpr int FINGER = 1, DRAG_FRAMES = 24, REST_FRAMES = 15;
    const auto scene = GamePlay::instance.Lock()->game.As<Template20Play>();
    for (const auto& card : scene->cards) {
        const auto target = std::ranges::find_if(
            scene->targets, [&](const auto& candidate) { return candidate->img_res == card->img_res; });
        if (target == scene->targets.end())
            throw Error("a card has no target");
        // Both positions are read now and copied into the steps, so a card must still be in its
        // place when its turn comes.
        const Point from = card->Position(), to = (*target)->Position();
        finger_steps.push_back([=] { Runtime::Input::TouchBegin(FINGER, from); });
        for (int frame = 1; frame <= DRAG_FRAMES; frame++)
            finger_steps.push_back([=] {
                // Frame 12 is halfway, and frame 24 reaches the target before the finger lifts
                // there.
                Runtime::Input::TouchMove(FINGER, from + (to - from) * (double(frame) / DRAG_FRAMES));
            });
        finger_steps.push_back([=] { Runtime::Input::TouchEnd(FINGER, to); });
        // Empty steps use up frames with the finger lifted before the next card is touched.
        finger_steps.insert(finger_steps.end(), REST_FRAMES, [] {});
    }
}

void PreviewRoom::MoveFinger(double)
{
    if (finger_steps.empty())
        return;
    // The step runs before it is removed, since removing it first would destroy the function being
    // called.
    finger_steps.front()();
    finger_steps.pop_front();
}

} // namespace
} // namespace Showroom
