/// Keeps libraries loaded to the end, so that the leak check can tell whose a leak is: the graphics driver
/// keeps a few kilobytes in its own variables, which look lost once it has been unloaded.
extern "C" int dlclose(void*)
{
    return 0;
}
