#include "app/app.h"

int main() {
    kv::App app;
    app.run();
}
