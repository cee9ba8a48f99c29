#pragma once

#include <cstddef>

/// Decides when the heap takes memory from the system and when it gives memory back.
///
/// Both are slow. The first write to each new page stops the thread, for up to 6 ms a megabyte in a virtual
/// machine, and the textures of a new screen are some 30 MB. So background threads do both: they fetch a
/// reserve while a screen is loading, and return all free memory once the screen has stood for a while.
///
/// This steers the allocator of the GNU C library. With any other, such as a sanitizer's, it does nothing.
namespace Runtime::Heap
{

void SetUp();

/// Announces that a new screen will be drawn within a few beats. Call it in every beat while the screen
/// loads, because decoding uses up the reserve.
void ExpectScreen();
/// Announces that a few more pictures may need textures in the next seconds.
void ExpectPicture();

/// The bytes in allocated blocks; 0 with another allocator. It waits for all background work first.
size_t AllocatedBytes();

/// Starts the background work that is due. The beat calls it.
void Update();

} // namespace Runtime::Heap
