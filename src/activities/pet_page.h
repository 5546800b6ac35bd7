#pragma once

#include <memory>

#include "engine/ui/containers.h"

namespace kv {

class Pet;

// A page of the pet's window.
class PetPage : public Column {
public:
    virtual void renew() = 0;  // about the pet, which has changed
};

std::unique_ptr<PetPage> pet_status_page(Pet& pet);
std::unique_ptr<PetPage> pet_skills_page(Pet& pet);
std::unique_ptr<PetPage> pet_bag_page(Pet& pet);

}  // namespace kv
