/*
 * Checks that failed tries to open a sound device leave SDL's events running: SDL counts the users
 * of a subsystem, so three tries would show one release too many.
 */
#include "engine/audio/device.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(AudioDevice, that_cannot_be_had_leaves_the_windows_events_alone) {
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    SDL_setenv("SDL_AUDIODRIVER", "nosuch", 1);
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(AudioDevice::open(48'000, 1024, [](auto) {}));
    EXPECT_TRUE(SDL_WasInit(SDL_INIT_EVENTS));
    unsetenv("SDL_AUDIODRIVER");
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

}  // namespace
}  // namespace kv
