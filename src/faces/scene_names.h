#pragma once

// The screens of the program, for `Scenes::change`. `src/app/scenes.cpp` makes them.
namespace kv::scene {

inline constexpr auto BOOT = "boot";
inline constexpr auto LOGIN = "login";
inline constexpr auto CHARACTERS = "characters";
inline constexpr auto WORLD = "world";

}  // namespace kv::scene
