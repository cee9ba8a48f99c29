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
    /// What the locked object is told: "<" when the opening starts, ">" when the lock is open.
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
    /// The lock in the controller, which from now on tells the listener.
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
    /// The hub has no videos, so the lock is put where one would have put it.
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
