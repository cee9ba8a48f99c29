#pragma once

#include "drive/Shortcuts.h"
#include "drive/Toddler.h"

#include <set>

namespace Drive
{

class Session;

/// A long run of random fingers, keys and focus changes, to find rare errors and memory that is never freed.
/// It plays in rounds. A round opens every scene of every branch and plays on the world map between the
/// branches. It ends in the same friend's world each time, so that the heaps of two rounds can be compared.
class Soak
{
public:
    /// `stay` is the number of seconds that it plays after it has opened a scene or gone back to the map.
    Soak(Session& session, Shortcuts hub, double stay, unsigned seed);
    Soak(const Soak&) = delete;

    /// Plays whole rounds until that many seconds have passed, and prints a line after each. If `only` is not
    /// empty, it opens only the branch of that keyword. Throws at the end if the log has reported an error.
    void Run(double seconds, const std::string& only);

private:
    void PlayRound(const std::string& only);
    void PlayBranch(const std::string& keyword);
    void Play();
    void NoteScene();
    void PrintRound(int round) const;

    Session& session;
    Shortcuts hub;
    Toddler toddler;
    const double stay;
    std::set<std::pair<std::string, int>> shown; // the scenes of this round, by branch title and scene id
};

} // namespace Drive
