#pragma once

#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "effects/effect_reader.h"
#include "engine/base/node.h"
#include "engine/base/workers.h"
#include "faces/preparation.h"
#include "world/shader_warm.h"

namespace kv {

class FirstDraws;

// All effects by name. A worker reads them before they are needed, and whatever they are drawn with
// is drawn once, too small to be seen: the graphics card is ready when a fight begins. Forgets what
// has not been used for a while. Stands below the world that it prepares.
class FxStore : public Node, public Preparation, public WarmedEffects {
public:
    FxStore(const Assets& assets, Textures& textures);

    using EffectPtr = std::shared_ptr<const EffectData>;

    // Null while it is read, which this begins, and when there is nothing to be seen.
    EffectPtr fx_data(const std::string& name);
    // Once it has been read, at the end of a frame; never when there is nothing to be seen.
    void when_read(const std::string& name, Task task);

    enum class Keep { while_used, always };
    void prefetch_fx(std::span<const std::string> names, Keep keep);
    // Of all, or only of some. Answers how many are forgotten.
    int trim_cache(std::int64_t idle_ms, const Names* only = nullptr);

    // --- for the one-time warm-up ---

    std::vector<std::string> all_fx_names() const override;
    Names warm_batch(std::span<const std::string> names) override;
    int warm_trim(const Names& batch) override { return trim_cache(0, &batch); }
    bool warm_idle() const override { return base_warmed_ && waiting() == 0; }
    int warmed() const override;

    // --- for the loading screen ---

    const char* what() const override;
    int waiting() const override;
    float progress() const override;
    void set_fast(bool on) override;

    void update(double dt) override;
    void exit() override { job_.stop(); }

private:
    struct Entry {
        enum State : std::uint8_t { awaited, arriving, ready } state = awaited;
        EffectPtr effect;
        bool sticky = false;
        std::int64_t used_ms = 0;
        std::vector<Task> waiting;
    };

    void start_prefetch();
    void arrive(const std::string& name, EffectPtr effect);
    void drain_prefetch();
    void warm_fx(const EffectData& effect);

    const ModelReader files_;
    const std::shared_ptr<EffectReader> reader_;  // the work's, too
    std::map<std::string, Entry> entries_;
    std::vector<std::string> queue_, arriving_;
    Job job_;
    bool fast_ = false;
    double trim_in_;  // seconds

    FirstDraws& draws_;
    bool base_warmed_ = false;
};

}  // namespace kv
