// What the desktop's input method hears of the hub's window.

#include "TemporaryFolder.h"

#include "runtime/files/Files.h"
#include "runtime/web/VirtualDisplay.h"

#include <atomic>
#include <gio/gio.h>
#include <gtest/gtest.h>
#include <string_view>

using namespace Runtime;

namespace
{

/// A private bus on which IBus seems to run.
struct FakeIBus
{
    FakeIBus()
    {
        g_test_dbus_up(bus);
        connection = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
        g_dbus_connection_set_exit_on_close(connection, false);
        g_dbus_connection_add_filter(connection, &Hear, &contexts, nullptr);
        name = g_bus_own_name_on_connection(connection, "org.freedesktop.portal.IBus",
                                            G_BUS_NAME_OWNER_FLAGS_NONE, nullptr, nullptr, nullptr, nullptr);
        g_dbus_connection_flush_sync(connection, nullptr, nullptr);
        Files::WriteText(address, "IBUS_ADDRESS=unix:path=" + folder / "none" + "\n");
        setenv("IBUS_ADDRESS", address.c_str(), 1);
    }
    ~FakeIBus()
    {
        unsetenv("IBUS_ADDRESS");
        g_bus_unown_name(name);
        g_object_unref(connection);
        g_test_dbus_stop(bus);
        g_object_unref(bus);
    }

    static GDBusMessage* Hear(GDBusConnection*, GDBusMessage* message, int is_incoming, void* contexts)
    {
        const char* member = g_dbus_message_get_member(message);
        if (is_incoming && member && std::string_view(member) == "CreateInputContext")
            ++*static_cast<std::atomic<int>*>(contexts);
        return message;
    }

    const TemporaryFolder folder;
    const std::string address = folder / "address";
    std::atomic<int> contexts = 0; // the windows that want to be typed into
    GTestDBus* bus = g_test_dbus_new(G_TEST_DBUS_NONE);
    GDBusConnection* connection = nullptr;
    unsigned name = 0;
};

} // namespace

// GNOME opens its on-screen keyboard for such a window as soon as it gets the focus.
TEST(Screen, IsNoPlaceToTypeForTheDesktop)
{
    const FakeIBus ibus;
    const VirtualDisplay display;
    const Runtime::Screen screen("window", 320, 240, false, false);
    EXPECT_EQ(ibus.contexts, 0);
    EXPECT_EQ(getenv("IBUS_ADDRESS"), ibus.address); // for the programs that the hub starts
}
