#pragma once

#include <string>

#include "engine/base/result.h"
#include "kit/crest_image.h"
#include "kit/modal.h"

namespace kv {

class Button;
class Label;
class Picture;

// A crest for the server, and as all players will see it.
struct NewCrest {
    Bytes upload;
    Image shown;
};
// From a picture of the player. Slow: belongs to a worker. Fails with a text for him.
Result<NewCrest> prepare_crest(const Files& files, const std::string& path, CrestOf whose);

// The player chooses a picture, sees what becomes of it, and sends it or takes the old one away.
class CrestEditor : public ModalWindow {
public:
    CrestEditor(CrestOf whose, TexturePtr current);
    void ready() override;

    void load(const std::string& path);

private:
    void choose();
    void show(const Result<NewCrest>& made);
    void remove();
    void send(Bytes picture, const char* done);

    const CrestOf whose_;
    Picture *large_, *small_;
    Label* status_;
    Button *choose_, *set_;
    Bytes upload_;  // empty until a picture was good
};

void open_crest_editor(Node& from, CrestOf whose, TexturePtr current);

}  // namespace kv
