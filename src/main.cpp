#include "runtime/loop/Application.h"

#include <string>

int main(int, char**)
{
    return 0;
}
