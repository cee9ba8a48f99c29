#include "runtime/picture/SvgCost.h"

#include "runtime/base/Geometry.h"
#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <map>
#include <string>
#include <vector>

namespace Runtime
{

namespace
{

// What things take, in seconds, measured with librsvg on one core.
constexpr double ELEMENT = 2e-5;
constexpr double POINT = 5e-6;    // of a path
constexpr double CROSSING = 4e-6; // of two lines of a path
constexpr double PIECE = 1e-5;    // of a curve, whose number of pieces grows with the root of its length
constexpr double LETTER = 1.5e-4;
constexpr double FILTER_STEP = 0.003;
constexpr double DASH = 1e-6;
constexpr double MATCH = 6e-8;      // of an element with a rule of a style sheet
constexpr double COMPARISON = 1e-8; // of two lines, here

constexpr size_t LONGEST_PATTERN = 500; // letters of the dashes of a line that are looked at
constexpr double LETTERS_OF_POINT = 8;  // at least, in the data of a path

constexpr double ENDLESS = 1e9; // finite, so that it can be multiplied by 0
constexpr double FARTHEST = 1e9;
constexpr double LONG_CURVE = 1000; // shorter ones count as points
constexpr double LONG_ENOUGH = 1;   // no caller accepts as much, so counting stops there

struct Line
{
    double top, bottom, left, right;
    Point from, to;
};

/// The straight lines that join the points of a path, those that control its curves included.
class Outline
{
public:
    void Move(Point to) { at = start = to; }
    void Draw(Point to)
    {
        lines.push_back(
            {std::min(at.y, to.y), std::max(at.y, to.y), std::min(at.x, to.x), std::max(at.x, to.x), at, to});
        at = to;
    }
    void Close() { Draw(start); }
    Point At() const { return at; }
    double Cost(double zoom);
    double Length() const;

private:
    std::vector<Line> lines;
    Point at, start;
};

bool Cross(const Line& a, const Line& b)
{
    const auto side = [](const Line& line, Point point) {
        return (line.to.x - line.from.x) * (point.y - line.from.y) -
               (line.to.y - line.from.y) * (point.x - line.from.x);
    };
    return side(a, b.from) * side(a, b.to) < 0 && side(b, a.from) * side(b, a.to) < 0;
}

double CurveCost(double length)
{
    return length > LONG_CURVE ? PIECE * std::sqrt(length) : 0;
}

double Outline::Cost(double zoom)
{
    std::ranges::sort(lines, {}, &Line::top);
    double cost = POINT * double(lines.size());
    for (const Line& line : lines)
        cost += CurveCost(zoom * std::max(line.bottom - line.top, line.right - line.left));
    for (size_t i = 0; i < lines.size() && cost < LONG_ENOUGH; i++) {
        const Line& line = lines[i];
        size_t next = i + 1;
        for (; next < lines.size() && lines[next].top < line.bottom; next++) {
            const Line& other = lines[next];
            if (other.left < line.right && line.left < other.right && Cross(line, other))
                cost += CROSSING;
        }
        cost += COMPARISON * double(next - i);
    }
    return cost;
}

double Outline::Length() const
{
    double length = 0;
    for (const Line& line : lines)
        length += std::hypot(line.to.x - line.from.x, line.to.y - line.from.y);
    return length;
}

/// Reads the next number of path data, or NaN if a letter or the end comes first.
double TakeNumber(const char*& text)
{
    while (*text == ',' || std::isspace(uint8_t(*text)))
        text++;
    char* end = nullptr;
    const double number = std::isalpha(uint8_t(*text)) ? 0 : std::strtod(text, &end);
    if (!end || end == text)
        return std::numeric_limits<double>::quiet_NaN();
    text = end;
    return number;
}

/// Reads a flag of an arc. Nothing has to separate it from what follows.
double TakeFlag(const char*& text)
{
    while (*text == ',' || std::isspace(uint8_t(*text)))
        text++;
    return *text == '0' || *text == '1' ? *text++ - '0' : std::numeric_limits<double>::quiet_NaN();
}

/// How many numbers each command of a path takes.
int NumbersOf(char command)
{
    switch (std::toupper(command)) {
    case 'M':
    case 'L':
    case 'T':
        return 2;
    case 'H':
    case 'V':
        return 1;
    case 'C':
        return 6;
    case 'S':
    case 'Q':
        return 4;
    case 'A':
        return 7;
    default:
        return 0;
    }
}

/// Draws lines along an elliptical arc, as if the ellipse were upright.
void DrawArc(Outline& outline, Point radii, bool is_large, bool is_clockwise, Point to)
{
    const Point from = outline.At();
    const auto scaled = [&](Point point) { return Point{point.x / radii.x, point.y / radii.y}; };
    const Point half = scaled((from - to) * 0.5); // on a circle with the radius 1
    const double square = half.x * half.x + half.y * half.y;
    if (!(square > 0 && std::isfinite(square)))
        return outline.Draw(to);
    radii = radii * std::max(1.0, std::sqrt(square)); // one that is too small grows until it reaches
    const double away = std::sqrt(std::max(0.0, 1 / square - 1)) * (is_large == is_clockwise ? -1 : 1);
    const Point centre = (from + to) * 0.5 + Point{radii.x * away * half.y, -radii.y * away * half.x};
    const auto angle = [&](Point point) {
        return std::atan2(scaled(point - centre).y, scaled(point - centre).x);
    };
    const double start = angle(from);
    double turn = angle(to) - start;
    if (is_clockwise != (turn > 0))
        turn += is_clockwise ? 2 * M_PI : -2 * M_PI;
    const int lines = 1 + int(std::abs(turn) / (M_PI / 4));
    for (int i = 1; i < lines; i++) {
        const double at = start + turn * i / lines;
        outline.Draw(centre + Point{radii.x * std::cos(at), radii.y * std::sin(at)});
    }
    outline.Draw(to);
}

void Draw(Outline& outline, char command, const double* numbers)
{
    const bool is_relative = std::islower(command);
    const Point from = is_relative ? outline.At() : Point{};
    const Point at = outline.At();
    switch (std::toupper(command)) {
    case 'M':
        return outline.Move(from + Point{numbers[0], numbers[1]});
    case 'H':
        return outline.Draw({from.x + numbers[0], at.y});
    case 'V':
        return outline.Draw({at.x, from.y + numbers[0]});
    case 'A':
        return DrawArc(outline, {std::abs(numbers[0]), std::abs(numbers[1])}, numbers[3] != 0,
                       numbers[4] != 0, from + Point{numbers[5], numbers[6]});
    default:
        for (int i = 0; i < NumbersOf(command); i += 2)
            outline.Draw(from + Point{numbers[i], numbers[i + 1]});
    }
}

Outline ReadPath(const std::string& data)
{
    Outline outline;
    char command = 0;
    for (const char* text = data.c_str(); *text;) {
        double numbers[7] = {TakeNumber(text)};
        if (std::isnan(numbers[0])) { // a letter follows
            command = *text ? *text++ : command;
            if (std::toupper(command) == 'Z')
                outline.Close();
            continue;
        }
        const int count = NumbersOf(command);
        for (int i = 1; i < count; i++)
            numbers[i] =
                std::toupper(command) == 'A' && (i == 3 || i == 4) ? TakeFlag(text) : TakeNumber(text);
        if (count > 0 &&
            std::all_of(numbers, numbers + count, [](double n) { return std::abs(n) < FARTHEST; }))
            Draw(outline, command, numbers);
        if (std::toupper(command) == 'M') // further pairs are lines
            command = command == 'M' ? 'L' : 'l';
    }
    return outline;
}

/// Returns the length of the outline of a rectangle, an ellipse or a line, or more.
double LengthOf(const Xml& shape)
{
    constexpr double SIDES = 7; // the circumference of a circle with the radius 1 is the longest
    constexpr double LARGEST_UNIT = 96;
    double length = 0;
    for (const char* attribute : {"width", "height", "r", "rx", "ry", "x1", "y1", "x2", "y2"}) {
        const std::string value = shape.Attribute(attribute);
        const double unit = value.empty() || std::isdigit(uint8_t(value.back())) ? 1 : LARGEST_UNIT;
        length += SIDES * unit * std::min(std::abs(Numbers::Or(Numbers::LeadingReal(value), 0)), FARTHEST);
    }
    return length;
}

/// Returns how many times larger an element's contents are drawn than they are written, or more.
double ZoomOf(const Xml& element)
{
    double zoom = 1;
    const std::string text = element.Attribute("transform") + element.Attribute("style");
    for (const auto& [name, count] : {std::pair<std::string_view, int>{"scale(", 2}, {"matrix(", 4}}) {
        for (size_t at = text.find(name); at != text.npos; at = text.find(name, at + 1)) {
            const char* rest = text.c_str() + at + name.size();
            double largest = 0;
            for (int i = 0; i < count; i++)
                largest = std::max(largest, std::abs(Numbers::Or(TakeNumber(rest), 0)));
            zoom *= largest;
        }
    }
    if (const std::string view = element.Attribute("viewBox"); !view.empty()) {
        const char* rest = view.c_str();
        double box[4];
        for (double& number : box)
            number = Numbers::Or(TakeNumber(rest), 0);
        const double width = Numbers::Or(Numbers::LeadingReal(element.Attribute("width")), 0),
                     height = Numbers::Or(Numbers::LeadingReal(element.Attribute("height")), 0);
        if (box[2] > 0 && box[3] > 0 && width + height > 0)
            zoom *= std::max(width / box[2], height / box[3]);
    }
    return std::min(zoom, FARTHEST);
}

/// Returns how many dashes a line of the length 1 can have, judging by all patterns in the markup. Which one
/// applies to which line is hard to tell, since elements inherit them.
double DashesIn(std::string_view markup)
{
    constexpr std::string_view NAME = "dasharray";
    double most = 0;
    for (size_t at = markup.find(NAME); at != markup.npos; at = markup.find(NAME, at + 1)) {
        const std::string pattern(markup.substr(at + NAME.size(), LONGEST_PATTERN));
        double sum = 0, count = 0;
        for (size_t i = pattern.find_first_not_of(" \t\r\n=:'\""); i < pattern.size();) {
            char* end = nullptr;
            sum += std::strtod(pattern.c_str() + i, &end);
            if (std::strchr("&/", pattern[i])) // a disguised number
                return ENDLESS;
            if (end == pattern.c_str() + i)
                break;
            count++;
            if (*end == '%' || *end == 'e' || *end == 'r') // of something that may be tiny
                return ENDLESS;
            i = pattern.find_first_not_of(" \t\r\n,pxtcmin", size_t(end - pattern.c_str()));
        }
        if (sum > 0)
            most = std::max(most, count / sum);
    }
    return most;
}

/// Returns the ids that a value refers to, as "#id" or "url(#id)".
std::vector<std::string> References(const std::string& value)
{
    std::vector<std::string> ids;
    for (size_t at = value.find('#'); at != value.npos; at = value.find('#', at + 1))
        ids.push_back(value.substr(at + 1, value.find_first_of(")'\" ;", at) - at - 1));
    return ids;
}

/// A backslash can disguise any word of a style, and another style sheet can be imported.
bool HidesWords(const std::string& style)
{
    return style.find('\\') != style.npos || style.find("@import") != style.npos;
}

/// Returns true for a convolution, since librsvg ends the program if its matrix has another size than it
/// says, and for names with a prefix, which could hide one.
bool IsRefused(const Xml& element)
{
    const std::string name = element.Name();
    return name == "feConvolveMatrix" || name.find(':') != name.npos ||
           HidesWords(element.Attribute("style"));
}

class Estimate
{
public:
    Estimate(const Xml& root, double dashes)
        : dashes(dashes)
    {
        Find(root);
        for (const std::string& id : References(style))
            styled += OfId(id);
        styled_points = style.find("marker") != style.npos;
        rules = double(std::ranges::count(style, '{') + std::ranges::count(style, ','));
        total = HidesWords(style) ? ENDLESS : Of(root);
    }
    double Total() const { return total; }

private:
    void Find(const Xml& element)
    {
        if (element.HasAttribute("id"))
            elements.emplace(element.Attribute("id"), element);
        if (element.Name() == "style")
            style += element.Text();
        for (const Xml& child : element.Children())
            Find(child);
    }

    double OfId(const std::string& id)
    {
        const auto element = elements.find(id);
        if (element == elements.end())
            return 0;
        const auto [known, is_new] = costs.try_emplace(id, 0); // 0 also ends a circle
        if (is_new) {
            const double cost = Of(element->second);
            costs[id] = cost;
            return cost;
        }
        return known->second;
    }

    double Of(const Xml& element)
    {
        const std::string name = element.Name();
        if (name == "style")
            return 0;
        if (counted > LONG_ENOUGH || IsRefused(element))
            return ENDLESS;
        const double outer_zoom = zoom;
        zoom = std::min(zoom * ZoomOf(element), FARTHEST);
        double cost = ELEMENT + MATCH * rules + LETTER * double(element.Text().size());
        if (name.starts_with("fe"))
            cost += FILTER_STEP;
        double points = 1, length = LengthOf(element);
        if (element.HasAttribute("r") || element.HasAttribute("rx") || element.HasAttribute("ry"))
            cost += CurveCost(zoom * length);
        for (const std::string& attribute : element.AttributeNames()) {
            const std::string value = element.Attribute(attribute);
            if (attribute == "d" || attribute == "points") {
                Outline outline = ReadPath(attribute == "d" ? value : "M" + value);
                cost += outline.Cost(zoom);
                length += outline.Length();
                points = double(value.size()) / LETTERS_OF_POINT;
            }
        }
        if (length > 0 && dashes > 0)
            cost += DASH * dashes * length;
        cost += styled * (styled_points ? points : 1);
        counted += cost;
        for (const std::string& attribute : element.AttributeNames()) {
            const std::string value = element.Attribute(attribute);
            const bool is_marker = (attribute + value).find("marker") != value.npos; // drawn at each point
            for (const std::string& id : References(value))
                cost += OfId(id) * (is_marker ? points : 1);
        }
        for (const Xml& child : element.Children())
            cost += Of(child);
        zoom = outer_zoom;
        return std::min(cost, ENDLESS);
    }

    std::map<std::string, Xml> elements;
    std::map<std::string, double> costs;
    const double dashes;        // of a line of the length 1
    std::string style;          // all style sheets
    double rules = 0;           // in them
    double styled = 0;          // what they may add to each element
    bool styled_points = false; // and to each point of a path
    double zoom = 1;            // of the present element
    double counted = 0;         // without what is reused
    double total = 0;
};

} // namespace

double SvgCost(std::string_view markup)
{
    // One entity may stand for a long text, and a style sheet may be hidden.
    if (markup.find("<!ENTITY") != markup.npos || markup.find("<?xml-stylesheet") != markup.npos)
        return ENDLESS;
    Xml root = Xml::TryRead(markup);
    if (!root)
        root = Xml::TryRead("<svg>" + std::string(markup) + "</svg>");
    return root ? Estimate(root, DashesIn(markup)).Total() : ENDLESS;
}

} // namespace Runtime
