#pragma once

#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Application.h"

#include <cstdlib>
#include <filesystem>

/// An application for one test: offscreen, silent, on the simulated clock, with fresh empty folders.
///
///     TestApplication test;
///     test.stage->Add(clip);
///     test.Beat(3);
struct TestApplication
{
    explicit TestApplication(int width = 1024, int height = 768)
        : folder(NewFolder())
        , application(Runtime::Make<Runtime::Application>(Settings(folder, width, height)))
        , stage(application->GetStage())
    {
    }
    ~TestApplication()
    {
        stage = nullptr;
        application = nullptr;
        std::filesystem::remove_all(folder);
    }

    void Beat(int count = 1)
    {
        for (int i = 0; i < count; i++)
            application->Beat(1.0 / 60);
    }

    std::string folder; // holds "app" and "home"
    Runtime::Ref<Runtime::Application> application;
    Runtime::Ref<Runtime::Stage> stage;

private:
    static std::string NewFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "hub-test-XXXXXX";
        if (!mkdtemp(name.data()))
            throw Runtime::Error("no folder for the test");
        std::filesystem::create_directories(name + "/app");
        std::filesystem::create_directories(name + "/home");
        return name;
    }
    static Runtime::ApplicationSettings Settings(const std::string& folder, int width, int height)
    {
        Runtime::ApplicationSettings settings;
        settings.title = "test";
        settings.application_folder = folder + "/app";
        settings.storage_folder = folder + "/home";
        settings.width = width;
        settings.height = height;
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        return settings;
    }
};
