/*
 * Runs a whole application inside a test: the temporary folders are made first, then the
 * application that is given them, then its stage is fetched.
 */
#pragma once

#include "TemporaryFolder.h"

#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Application.h"

#include <filesystem>

/// An application for one test: offscreen, silent, on the simulated clock, with fresh empty folders.
///
///     TestApplication test;
///     test.stage->Add(clip);
///     test.Beat(3);
struct TestApplication
{
    explicit TestApplication(int width = 1024, int height = 768)
        : folder(MakeFolders(temporary.path))
        , application(Runtime::Make<Runtime::Application>(Settings(folder, width, height)))
        , stage(application->GetStage())
    {
    }
    // Lets go of the stage before its application, and of both before the temporary folder, which
    // as a member outlives this body.
    ~TestApplication()
    {
        stage = nullptr;
        application = nullptr;
    }

    // The step is fixed, so Beat(3) is 0.05 seconds however long it really takes.
    void Beat(int count = 1)
    {
        for (int i = 0; i < count; i++)
            application->Beat(1.0 / 60);
    }

    // Declared first, because members are initialised in this order and the others depend on its
    // path.
    const TemporaryFolder temporary;
    std::string folder; // its path; it holds "app" and "home"
    Runtime::Ref<Runtime::Application> application;
    Runtime::Ref<Runtime::Stage> stage;

private:
    static std::string MakeFolders(const std::string& folder)
    {
        std::filesystem::create_directories(folder + "/app");
        std::filesystem::create_directories(folder + "/home");
        return folder;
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
