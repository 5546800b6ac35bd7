#pragma once

#include <functional>
#include <map>
#include <span>
#include <string>

#include "kit/look.h"
#include "kit/ui_tex.h"

namespace kv {

// Grey stone and thin gold, from the pictures of the world's data. What those lack has no box.
class ClassicLook : public Look {
public:
    ClassicLook(Engine& engine, UiTex& pictures) : engine_(engine), pictures_(pictures) {}
    StyleBoxPtr box(const Recipe& recipe) override;
    bool draws_crosses() const override { return true; }

private:
    StyleBoxPtr make(const WindowBox& box);
    StyleBoxPtr make(const ButtonBox& box);
    StyleBoxPtr make(const TabBox& box);
    StyleBoxPtr make(const SlotBox& box);
    StyleBoxPtr make(const TitleBox& box);
    StyleBoxPtr make(const CloseBox& box);
    StyleBoxPtr make(const EditBox& box);
    StyleBoxPtr make(const ScrollBox& box);

    // One picture made of several; null when one of them is missing.
    using Combine = std::function<Image(std::span<const Image>)>;
    TexturePtr combined(const std::string& key, std::span<const std::string_view> names,
                        const Combine& combine);
    TexturePtr drawn(const std::string& key, std::function<Image()> draw);

    Engine& engine_;
    UiTex& pictures_;
    std::map<std::string, TexturePtr> textures_;  // drawn or combined, by key
};

}  // namespace kv
