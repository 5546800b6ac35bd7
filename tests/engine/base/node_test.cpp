/*
 * Checks the life of nodes in the tree: entering, getting ready, updating, leaving and being
 * freed, along with calls put off to the end of a frame. Most tests let nodes write marks into a
 * shared string and compare the order. Hooks that free, take or add nodes in the middle of a step
 * get special attention, because the tree is then changing under its own walk. A node taken out of
 * the tree stays alive with whoever holds it and can be added again.
 */
#include "engine/base/node.h"

#include "support/test_engine.h"

namespace kv {
namespace {

// Writes down its life, and may do something at one of its steps.
struct Diary : Node {
    // The string is held by reference and written to even by the destructor, so it must outlive
    // the node. The tests declare it before the engine for that reason.
    Diary(std::string title, std::string& text, std::function<void(Diary&)> on_enter = {})
        : text_(text), on_enter_(std::move(on_enter)) {
        set_name(std::move(title));
    }
    // Marks in the text: + enter, ! ready, . update, - exit, ~ destroyed, each followed by the
    // name.
    ~Diary() override { text_ += "~" + name(); }
    void enter() override {
        text_ += "+" + name();
        if (on_enter_) on_enter_(*this);
    }
    void ready() override { text_ += "!" + name(); }
    void update(double) override { text_ += "." + name(); }
    void exit() override { text_ += "-" + name(); }

private:
    std::string& text_;
    std::function<void(Diary&)> on_enter_;
};

TEST(Node, enters_parents_first_and_leaves_the_last_sibling_first) {
    std::string text;
    TestEngine engine;
    // Put together outside the tree, so no hook runs until the whole family is added.
    auto family = std::make_unique<Diary>("p", text);
    family->make<Diary>("a", text);
    family->make<Diary>("b", text);
    Node& parent = engine.tree.root().add(std::move(family));
    // Parents enter before their children, but become ready after them, so a ready hook can count
    // on its children.
    EXPECT_EQ(text, "+p+a+b!a!b!p");

    text.clear();
    auto parked = parent.take();
    EXPECT_EQ(text, "-b-a-p");
    text.clear();
    engine.tree.root().add(std::move(parked)).free_now();
    EXPECT_EQ(text, "+p+a+b-b-a-p~b~a~p");  // no second "ready"
}

TEST(Node, hooks_may_free_their_own_family) {
    std::string text;
    TestEngine engine;
    auto family = std::make_unique<Diary>("p", text);
    // Frees the parent while the family is still entering. Since b has not entered yet, it gets no
    // exit but is destroyed all the same, and nobody becomes ready.
    family->make<Diary>("a", text, [](Diary& a) { a.parent()->free_now(); });
    family->make<Diary>("b", text);
    // A Ref turns empty when its node dies, so it can be asked afterwards where a plain reference
    // could not.
    const Ref<Node> parent = *family;
    engine.tree.root().add(std::move(family));
    EXPECT_FALSE(parent);
    EXPECT_EQ(text, "+p+a-a-p~b~a~p");
    EXPECT_EQ(engine.tree.node_count(), 1);

    const Ref<Node> home = engine.tree.root().make<Node>();
    // Here the parent is already in the tree and dies inside its own add call, so what add returns
    // must not be used.
    home->add(std::make_unique<Diary>("c", text, [](Diary& c) { c.parent()->free_now(); }));
    EXPECT_FALSE(home);
}

struct Leaver : Node {
    std::function<void(Leaver&)> on_exit;
    void exit() override { on_exit(*this); }
};

TEST(Node, exit_hooks_may_free_take_and_add_nodes) {
    // Each hook interferes with a removal already under way: it frees the same node again, its
    // parent or its siblings, or adds a child that joins a group while leaving.
    const std::function<void(Leaver&)> hooks[] = {
        [](Leaver& self) { self.free_now(); },
        [](Leaver& self) { self.parent()->free_now(); },
        [](Leaver& self) { self.parent()->free_children(); },
        [](Leaver& self) { self.make<Node>().join_group("late"); },
    };
    for (const auto& hook : hooks) {
        for (const bool whole_family : {false, true}) {
            TestEngine engine;
            Node& root = engine.tree.root();
            Node& parent = root.make<Node>();
            auto& leaver = parent.make<Leaver>();
            leaver.on_exit = hook;
            const Ref<Node> gone = leaver;
            (whole_family ? parent : leaver).free_now();
            // Gives anything put off to the end of the frame a chance to run before the counts are
            // checked.
            engine.frame();
            EXPECT_FALSE(gone);
            EXPECT_TRUE(engine.tree.group("late").empty());
            // The root plus its direct children must be the whole tree. A leaver or late child
            // still counted would make the number too large.
            EXPECT_EQ(engine.tree.node_count(), 1 + static_cast<int>(root.children().size()));
        }
    }
}

TEST(Node, who_is_taken_out_before_the_end_of_the_frame_escapes_being_freed) {
    std::string text;
    TestEngine engine;
    auto& node = engine.tree.root().make<Diary>("a", text);
    node.set_updating(true);
    // Unlike free_now, free waits for the end of the frame. Taking the node out first calls it
    // off, also for later: the frame after the node's return doesn't free it.
    node.free();
    auto parked = node.take();
    engine.frame();
    text.clear();
    engine.tree.root().add(std::move(parked));
    engine.frame();
    EXPECT_EQ(text, "+a.a");
    node.free();
    engine.frame();
    EXPECT_EQ(text, "+a.a-a~a");
}

TEST(Node, updates_by_priority_then_in_tree_order_and_skips_who_was_switched_off) {
    std::string text;
    TestEngine engine;
    Node& root = engine.tree.root();
    auto& group = root.make<Node>();
    auto& late = group.make<Diary>("late", text);
    // A higher number updates later. This node stands first in the tree, so by tree order alone it
    // would come first.
    late.set_update_priority(5);
    auto& first = group.make<Diary>("a", text);
    auto& second = root.make<Diary>("b", text);
    for (Node* node : {&late, &first, &second}) node->set_updating(true);
    text.clear();
    engine.frame();
    EXPECT_EQ(text, ".a.b.late");

    text.clear();
    late.set_updating(false);
    engine.frame();
    EXPECT_EQ(text, ".a.b");
    text.clear();
}

TEST(Node, equal_siblings_get_a_number) {
    Node parent;
    const std::vector<std::string> names{"Имя", "Имя", "a b"};
    for (const auto& name : names) parent.make<Node>().set_name(name);
    EXPECT_EQ(parent.children()[1]->name(), "Имя2");
    EXPECT_EQ(parent.child("a b")->index(), 2);
}

TEST(Node, a_frame_ends_with_frees_and_deferred_calls) {
    TestEngine engine;
    Node& root = engine.tree.root();
    auto& panel = root.make<Node>();
    auto& row = panel.make<Node>();
    std::string text;
    // The call for "c" is queued while the calls run, so it follows "b" but still belongs to this
    // frame. The freed row is still a child inside the callback and is gone when the frame ends.
    panel.defer([&] {
        text += "a";
        root.defer([&] { text += "c"; });
        row.free();
        EXPECT_EQ(panel.children().size(), 1u);
    });
    panel.defer([&] { text += "b"; });
    engine.frame();
    EXPECT_EQ(text, "abc");
    EXPECT_TRUE(panel.children().empty());
}

struct Bag : Node {
    int rebuilt = 0;
    bool again = false;
    // Calling redraw only notes a request. However many there are, rebuild runs once for them in
    // the frame.
    Coalesced redraw{*this, &Bag::rebuild};
    void rebuild() {
        ++rebuilt;
        // A request made during the rebuild waits for the next frame, so it can't loop within one.
        if (again) redraw();
    }
};

TEST(Node, coalesced_requests_run_once_a_frame) {
    TestEngine engine;
    auto& bag = engine.tree.root().make<Bag>();
    for (int i = 0; i < 100; ++i) bag.redraw();
    engine.frame();
    EXPECT_EQ(bag.rebuilt, 1);
    bag.again = true;
    bag.redraw();
    engine.frame();
    EXPECT_EQ(bag.rebuilt, 2);
    engine.frame();
    EXPECT_EQ(bag.rebuilt, 3);
}

// Being outside the tree doesn't silence a node: its coalesced call still runs in the next frame.
TEST(Node, a_parked_node_still_hears_signals) {
    TestEngine engine;
    auto& bag = engine.tree.root().make<Bag>();
    const auto parked = bag.take();
    bag.redraw();
    engine.frame();
    EXPECT_EQ(bag.rebuilt, 1);
}

TEST(Node, a_coalesced_call_sees_what_later_listeners_have_done) {
    struct Window : Node {
        int items = 0;
        std::string shown;
        Coalesced redraw{*this, &Window::rebuild};
        void rebuild() { shown += std::to_string(items) + " "; }
    };
    TestEngine engine;
    auto& window = engine.tree.root().make<Window>();
    Signal<> packet;
    // This listener asks for the redraw before the other one has counted the item. As the call
    // waits for the frame, it sees both packets and writes "2 " once.
    packet.connect(window, [&] { window.redraw(); });
    packet.connect(window, [&] { ++window.items; });
    packet.emit();
    packet.emit();
    engine.frame();
    EXPECT_EQ(window.shown, "2 ");
}

}  // namespace
}  // namespace kv
