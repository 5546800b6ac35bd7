#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>

#include "engine/base/object.h"
#include "engine/base/workers.h"

namespace kv {

class Engine;
class ReportFile;

// Notices from a thread of its own when no more frames come, and writes into the device report what
// the main thread was doing:
//
//     service<HangWatch>().at(HangWatch::PHASE_MINIMAP);
//
// Marks are cheap enough for many in a frame: one stands at the start of every larger piece of it.
class HangWatch : public Object {
public:
    HangWatch(ReportFile& report, Engine& engine);
    ~HangWatch() override;

    static constexpr int TICK_MS = 500;
    void start();
    void look();  // every tick, on the thread

    // --- main thread ---

    using Phase = const char*;
    void at(Phase phase);
    void packet(int key);  // the opcode, or 0xFE00 plus the second one

    // Untranslated: for the report.
    // clang-format off
    static constexpr Phase
        PHASE_NONE = "-",
        PHASE_MODEL_FILES = "файлы моделей",
        PHASE_MODEL_BUILD = "сборка модели",
        PHASE_CROWD_MODE = "режим толпы",
        PHASE_SIMPLE_FIGURES = "упрощённые фигуры",
        PHASE_CHESTS = "сундуки",
        PHASE_MODEL_SWEEP = "чистка моделей",
        PHASE_MAP = "карта",
        PHASE_SQUARE_STREAM = "подгрузка квадратов",
        PHASE_TELEPORT = "телепорт",
        PHASE_LOADING_SCREEN = "экран загрузки",
        PHASE_EFFECTS = "эффекты",
        PHASE_WORLD = "мир",
        PHASE_UI = "интерфейс",
        PHASE_SHADER_WARM = "прогрев шейдеров",
        PHASE_GROUND_SNAP = "объекты на пол",
        PHASE_OBJECTS_FRAME = "кадр объектов",
        PHASE_DRAW = "отрисовка",
        PHASE_AFTER_DRAW = "после отрисовки",
        PHASE_SQUARE_LOAD = "загрузка квадрата",
        PHASE_FX_PRELOAD = "эффекты: предзагрузка и прогрев",
        PHASE_FX_SWEEP = "эффекты: чистка",
        PHASE_FX_PARTICLES = "эффекты: частицы",
        PHASE_AFTER_FX = "после эффектов (узлы объектов: анимации, скелеты, надписи)",
        PHASE_ENGINE_FX = "эффекты движка",
        PHASE_VISUAL_STATES = "визуальные состояния",
        PHASE_DOORS = "двери",
        PHASE_DAY_NIGHT = "день и ночь",
        PHASE_WEATHER = "погода",
        PHASE_AUDIO = "звук",
        PHASE_GRASS = "трава",
        PHASE_DEST_MARKER = "метка цели",
        PHASE_POWER = "питание",
        PHASE_LOADING_WINDOW = "окно загрузки",
        PHASE_HUD = "HUD",
        PHASE_BUFFS = "баффы",
        PHASE_STATUS = "статус",
        PHASE_JOYSTICK = "джойстик",
        PHASE_CONTROLS = "кнопки управления",
        PHASE_MINIMAP = "миникарта",
        PHASE_CHAT = "чат",
        PHASE_SHORTCUTS = "панель ярлыков",
        PHASE_SKILLS = "умения",
        PHASE_AUTOUSE = "автоиспользование",
        PHASE_PARTY = "группа";
    // clang-format on

private:
    void watch();
    void tell_of_stall(std::int64_t stall_ms);
    void write(const std::string& text);

    ReportFile& report_;
    Engine& engine_;

    // What the main thread does.
    std::atomic<Phase> phase_ = PHASE_NONE;
    std::atomic<std::int64_t> phase_ms_ = 0;  // its start
    std::atomic<int> packet_ = -1;            // the last one's key
    std::atomic<bool> background_ = false;    // no frames are expected

    // The thread's own.
    std::int64_t frame_ = -1, frame_ms_ = 0;  // the last one, and when it was seen
    std::size_t told_ = 0;                    // lines about the present stall

    std::mutex mutex_;
    std::condition_variable wake_;
    bool stopping_ = false;
    std::optional<Thread> thread_;
};

}  // namespace kv
