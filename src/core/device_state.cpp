#include "core/device_state.h"

#include "engine/base/numbers.h"
#include "engine/files/config_file.h"
#include "engine/files/quick_write.h"

namespace kv {
namespace {

void fields(auto& state, auto&& field) {
    field("session", "loading", state.loading);
    field("session", "t", state.loading_since);
    field("session", "fails", state.failed_loads);
    field("session", "world", state.in_world);
    field("session", "wt", state.in_world_since);
    field("session", "wfails", state.failed_stays);
    field("session", "memwarn", state.memory_warning);
    field("session", "lobby", state.lobby_since);
    field("session", "lfails", state.failed_lobbies);
    field("session", "msg", state.message);
    field("mem", "lean", state.lean);
    field("renderer", "pending", state.expected_renderer);
    field("renderer", "auto_gl", state.renderer_replaced);
    field("auto", "v", state.first_settings);
}

void read(const Value& value, bool& flag) { flag = value.as_bool(); }
void read(const Value& value, int& number) { number = saturated<int>(value.as_int()); }
void read(const Value& value, std::int64_t& number) { number = value.as_int(); }
void read(const Value& value, std::string& text) { text = value.as_text(); }

}  // namespace

void DeviceState::load(Files& files) {
    ConfigFile file;
    const auto found = file.read(files, PATH);
    fields(*this, [&](auto section, auto key, auto& to) { read(file.get(section, key), to); });
    if (found != ConfigFile::Loaded::ok) save(files);
}

void DeviceState::save(Files& files) const {
    ConfigFile file;
    fields(*this,
           [&](auto section, auto key, const auto& value) { file.set(section, key, value); });
    write_quickly(files, PATH, file.text());
}

}  // namespace kv
