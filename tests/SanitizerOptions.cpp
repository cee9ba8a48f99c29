/// Up to GCC 13 the sanitizer can misread the bounds of thread-local storage, and its leak check then crashes
/// at exit ("Tracer caught signal 11"). This option avoids that; the leak check itself stays on.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}
