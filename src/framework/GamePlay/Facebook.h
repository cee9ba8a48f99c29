#pragma once

#include "runtime/net/Request.h"

namespace Velm::Kivoro
{

/// Finds out whether the player has liked the maker's page. It saves the number of likes and opens the page,
/// and later checks whether the number has grown. The page and the access keys are in `MakerSettings`.
class Facebook : public Runtime::Object
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_WAITING,  // waiting for an answer; also the state after the number is saved
        STAT_COMPLETED // the comparison is done, or a request failed
    };

    /// Requests the number of likes. With `compare` it is compared with the saved number; otherwise it is
    /// saved and the page is opened.
    void CheckFacebookLikes(bool compare);

    int state = STAT_ENABLED;
    bool unlock_branch = false; // the number has grown; reset when a new number is requested for saving
    int facebook_like_count = 0;

private:
    bool ReadCount(const Runtime::Request& request);
    void Record(Runtime::Request& request);
    void Compare(Runtime::Request& request);
    void Failed(Runtime::Request& request);
    static void TraceStatus(Runtime::Request& request);
    static void TraceProgress(Runtime::Request& request);

    bool can_close = false; // open the page when the answer arrives
};

} // namespace Velm::Kivoro
