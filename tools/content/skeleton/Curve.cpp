#include "content/skeleton/Curve.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <cmath>

namespace Content::Skeleton
{

namespace Text = Runtime::Text;

std::vector<std::pair<double, std::string>> ReadKeys(const Element& element, const char* attribute)
{
    std::vector<std::pair<double, std::string>> keys;
    for (const std::string& word : Text::Split(element.Text(attribute), " ")) {
        if (word.empty())
            continue;
        const size_t colon = word.find(':');
        const double frame =
            colon == std::string::npos ? 0 : Runtime::Numbers::WholeReal(word.substr(0, colon));
        if (!(frame >= 0) || (!keys.empty() && !(frame > keys.back().first)))
            element.Fail(std::string(attribute) + ": \"" + word + "\" comes at no later frame");
        keys.emplace_back(frame, word.substr(colon == std::string::npos ? 0 : colon + 1));
    }
    return keys;
}

// Curve

Curve::Curve(const Element& element, const char* attribute, double loop)
    : loop(loop)
{
    for (auto& [frame, word] : ReadKeys(element, attribute)) {
        Key key;
        key.frame = frame;
        key.hits = word.ends_with("!");
        if (key.hits)
            word.pop_back();
        key.value = Runtime::Numbers::WholeReal(word);
        if (word.empty() || !std::isfinite(key.value))
            element.Fail(std::string(attribute) + ": \"" + word + "\" is no number");
        keys.push_back(key);
    }
    // In a loop the last frame is the first one again.
    if (loop > 0 && keys.size() > 1 && keys.back().frame == loop && keys.front().frame == 0)
        keys.pop_back();
    FindSlopes();
}

bool Curve::Neighbour(size_t key, int step, Key& found) const
{
    const size_t count = keys.size();
    const bool leaves = step < 0 ? key == 0 : key + 1 == count;
    if (leaves && !(loop > 0))
        return false;
    found = keys[(key + count + size_t(step)) % count];
    if (leaves)
        found.frame += step * loop;
    return true;
}

/// Smooth keys use the harmonic mean of the slopes on both sides, which never overshoots a key. Next to a "!"
/// key the curve is a parabola.
void Curve::FindSlopes()
{
    const auto slope = [](const Key& from, const Key& to) {
        return (to.value - from.value) / (to.frame - from.frame);
    };
    for (size_t i = 0; i < keys.size() && keys.size() > 1; i++) {
        Key before, after;
        if (keys[i].hits || !Neighbour(i, -1, before) || !Neighbour(i, 1, after))
            continue;
        const double in = slope(before, keys[i]), out = slope(keys[i], after);
        keys[i].slope_in = keys[i].slope_out = in * out > 0 ? 2 * in * out / (in + out) : 0;
    }
    for (size_t i = 0; i < keys.size() && keys.size() > 1; i++) {
        Key other;
        if (!keys[i].hits)
            continue;
        if (Neighbour(i, -1, other)) {
            const double straight = slope(other, keys[i]);
            keys[i].slope_in = other.hits ? straight : 2 * straight - other.slope_out;
        }
        if (Neighbour(i, 1, other)) {
            const double straight = slope(keys[i], other);
            keys[i].slope_out = other.hits ? straight : 2 * straight - other.slope_in;
        }
    }
}

double Curve::Between(const Key& from, const Key& to, double frame)
{
    const double length = to.frame - from.frame;
    const double t = (frame - from.frame) / length, u = 1 - t;
    return u * u * (1 + 2 * t) * from.value + t * t * (1 + 2 * u) * to.value +
           length * t * u * (u * from.slope_out - t * to.slope_in);
}

double Curve::At(double frame) const
{
    if (keys.empty())
        return 0;
    if (keys.size() == 1)
        return keys[0].value;
    if (loop > 0)
        frame -= std::floor((frame - keys[0].frame) / loop) * loop;
    size_t next = 0;
    while (next < keys.size() && keys[next].frame <= frame)
        next++;
    if (next == 0)
        return keys.front().value;
    Key after;
    if (!Neighbour(next - 1, 1, after))
        return keys.back().value;
    return Between(keys[next - 1], after, frame);
}

// Steps

Steps::Steps(const Element& element, const char* attribute, double loop)
    : steps(ReadKeys(element, attribute))
    , loop(loop)
{
}

const std::string& Steps::At(double frame) const
{
    static const std::string NONE;
    if (loop > 0)
        frame -= std::floor(frame / loop) * loop;
    const std::string* word = loop > 0 && !steps.empty() ? &steps.back().second : &NONE;
    for (const auto& step : steps)
        if (step.first <= frame + 1e-9)
            word = &step.second;
    return *word;
}

std::vector<std::string> Steps::Words() const
{
    std::vector<std::string> words;
    words.reserve(steps.size());
    for (const auto& step : steps)
        words.push_back(step.second);
    return words;
}

} // namespace Content::Skeleton
