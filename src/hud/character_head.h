#pragma once

#include "engine/ui/containers.h"

namespace kv {

class IconSlot;
class Label;
class Picture;
struct UserInfo;

// Who somebody is: name, class and people on the left, clan and alliance on the right.
class CharacterHead : public Row {
public:
    CharacterHead();

    void show(const UserInfo& who);

private:
    void show_clan(const UserInfo& who);

    IconSlot* portrait_;
    Label *name_, *calling_, *title_;
    Picture *hero_, *noble_;
    Row* crests_;
    Label *clan_, *ally_;
};

}  // namespace kv
