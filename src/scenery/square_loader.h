#pragma once

#include <deque>
#include <mutex>

#include "engine/base/signal.h"
#include "scenery/map_reader.h"
#include "scenery/waters.h"

namespace kv {

// Brings map squares into the scene and out of it: workers make their parts, the main thread adds a
// few in each frame. Main thread.
class SquareLoader {
public:
    // Work that is still under way when the loader goes ends by itself, and the reader with it.
    SquareLoader(std::shared_ptr<MapReader> reader, Workers& workers, const Clock& clock);
    ~SquareLoader();

    Signal<const std::string&> collision_added;  // with the key of the square
    Waters waters;

    enum class Floor { with_the_rest, at_once };
    void load(MapReader::Request square, Node& root, Floor floor);
    void unload(Node& root);  // it must not be used again
    int unload_rest();        // all of what is left of them, at once; answers how many squares

    void prioritize(const std::vector<std::string>& keys);  // the first of them first

    int loading() const { return static_cast<int>(loads_.size()); }  // squares
    float progress(const std::string& key) const;  // from 0 to 1; 1 when nobody loads it

    // What the loaded square there is built on; null without one.
    const MapBase* base_at(float x, float z) const;

    // Adds parts and frees old ones: at least one of each, and more while the time lasts.
    void run(double milliseconds);

private:
    // Of one square, shared with the worker that makes it.
    struct Load {
        const MapReader::Request square;
        const Ref<Node> root;
        Job job;
        bool started = false;
        int added = 0;                 // parts
        std::optional<MapBase> floor;  // which the worker goes on from

        std::mutex mutex;  // guards what follows
        bool has_base = false;
        int base_parts = 0;
        std::optional<MapBase> base;  // until it is settled
        std::deque<MapPart> parts;
        int expected = 1;  // after the base
        bool complete = false;

        Load(MapReader::Request s, Node& r) : square(std::move(s)), root(r) {}
    };
    using LoadPtr = std::shared_ptr<Load>;
    struct Loaded {
        Ref<Node> root;
        MapBase base;
    };

    void start_jobs();
    static void make(MapReader& reader, Load& load, const StopFlag& stop);
    static void make_floor(MapReader& reader, Load& load);
    static void make_surface(MapReader& reader, Load& load);
    void settle(Load& load, Node& root);
    bool add_part(Load& load);  // whether one was ready
    bool free_part();
    void sort();
    void forget_freed();

    const std::shared_ptr<MapReader> reader_;
    Workers& workers_;
    const Clock& clock_;
    std::vector<std::string> wanted_;
    std::vector<LoadPtr> loads_;  // what is wanted first stands first
    std::vector<Loaded> loaded_;
    std::deque<Ref<Node>> leaving_;
};

}  // namespace kv
