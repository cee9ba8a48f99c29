#include "content/Workshop.h"

namespace Content
{

namespace
{

/// Copies a file unchanged.
Bytes CopyFile(const Element& element, Workshop& workshop)
{
    element.Expect({"name", "from"});
    const std::string name = element.Text("from", element.Text("name").c_str());
    return Runtime::Files::Read(workshop.Find(element, name));
}

const Kind FILE("file", "", CopyFile);

} // namespace

} // namespace Content
