#pragma once

#include "ads/Ads/AdServices.h"
#include "core/UI/Art.h"
#include "data/AppData/SavedBranch.h"
#include "framework/Locks/LockController.h"

namespace Velm::Kivoro
{

/// A player with coins, a level and the display of both, in front of one locked object.
struct Wallet : SavedBranch
{
    /// Records the lock's callbacks: "<" when unlocking starts, ">" when the lock is open.
    struct Listener : Runtime::Object
    {
        void Unlocking(const Runtime::Ref<PlayObj>&) { heard += "<"; }
        void Unlocked(const Runtime::Ref<PlayObj>&) { heard += ">"; }
        std::string heard;
    };

    Wallet()
    {
        display->Init();
        NewController();
    }
    ~Wallet()
    {
        AdServices::state = AdServices::STAT_DISABLED;
        AdServices::ad_completed = false;
    }

    void NewController()
    {
        controller = Runtime::Make<LockController>();
        listener->heard.clear();
    }
    /// Returns the controller's lock and connects its callbacks to the listener.
    template <class T>
    Runtime::Ref<T> Lock()
    {
        controller->SetCallbacks({listener, &Listener::Unlocking}, {listener, &Listener::Unlocked});
        for (const auto& child : controller->Children())
            if (const auto lock = child.template As<T>())
                return lock;
        return nullptr;
    }
    void Play(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Beat();
            controller->Update(1.0 / 60);
        }
    }
    /// The hub has no video ads, so this puts the lock into the state that a video would leave.
    template <class T>
    void WatchVideo(const Runtime::Ref<T>& lock, bool to_its_end)
    {
        lock->state = T::STAT_SHOWING_AD;
        AdServices::state = AdServices::STAT_SHOWING_AD;
        Play(2);
        AdServices::state = AdServices::STAT_ENABLED;
        AdServices::ad_completed = to_its_end;
        Play(1);
    }

    Art art;
    Runtime::Ref<GuiCoins> display = Runtime::Symbol::Named("Velm.Kivoro.GuiCoins").New<GuiCoins>();
    Runtime::Ref<Listener> listener = Runtime::Make<Listener>();
    Runtime::Ref<LockController> controller;
};

} // namespace Velm::Kivoro
