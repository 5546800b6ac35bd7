#pragma once

#include "kit/modal.h"

namespace kv {

// What a window still asks about things that are no longer so: the answer is no.
inline void dismiss_questions(const Node& module) {
    for (std::size_t i = 0; i < module.children().size(); ++i)
        if (auto* question = dynamic_cast<ModalFrame*>(module.children()[i].get()))
            if (question->visible()) question->dismiss();
}

}  // namespace kv
