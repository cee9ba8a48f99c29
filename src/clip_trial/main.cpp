// Draws everything in the clip file on its standard input, within ten seconds and a gigabyte. The hub runs it
// for each clip file of a downloaded package: a few kilobytes of SVG markup can keep librsvg busy for days,
// take all the memory, or end the program that draws them.

#include "runtime/display/Clip.h"
#include "runtime/display/ClipReader.h"
#include "runtime/picture/Picture.h"
#include "runtime/picture/VectorArt.h"

#include <sys/resource.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

constexpr rlim_t MOST_SECONDS = 10;
constexpr rlim_t MOST_BYTES = 1 << 30;

void Limit(int resource, rlim_t most)
{
    const rlimit limit = {most, most};
    setrlimit(resource, &limit);
}

} // namespace

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
// Cairo leaves out what it has no memory for and reports nothing, so a refused allocation ends the trial.

extern "C" void* __libc_malloc(size_t size);
extern "C" void* __libc_calloc(size_t count, size_t size);

extern "C" void* malloc(size_t size)
{
    void* const memory = __libc_malloc(size);
    if (!memory)
        _exit(1);
    return memory;
}

extern "C" void* calloc(size_t count, size_t size)
{
    void* const memory = __libc_calloc(count, size);
    if (!memory)
        _exit(1);
    return memory;
}
#endif

int main()
{
    Limit(RLIMIT_CORE, 0);
    Limit(RLIMIT_CPU, MOST_SECONDS);
#ifndef __SANITIZE_ADDRESS__ // which takes terabytes of addresses
    Limit(RLIMIT_DATA, MOST_BYTES);
#endif
    try {
        const Bytes bytes = Files::Read("/dev/stdin");
        for (const std::string& shape : ClipReader(bytes, ClipReader::Classes::NONE).Shapes())
            VectorArt::FromSvg(shape)->At(1);
        Make<Picture>(1, 1)->Draw(*ClipLibrary::Read(bytes)->Root().New()); // lays out its texts
    } catch (const std::exception&) {
        // The hub reads the file again, and reports what is wrong with it.
    }
    return 0;
}
