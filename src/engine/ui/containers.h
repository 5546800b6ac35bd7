#pragma once

#include <span>
#include <vector>

#include "engine/ui/control.h"

namespace kv {

// Places its children by their needs. Hidden ones take no place and no gap.
class Container : public Control {
public:
    bool places_children() const final { return true; }

protected:
    std::vector<Control*> placed() const;  // the visible children
    float widest() const;                  // need of them
    // The child's rectangle within the room it was given, by its sizing.
    static Rect fitted(Control& child, const Rect& room);
    static float width_in(Control& child, float room);

    struct Need {
        float length;
        float expand;
    };
    // Lengths that fill the room: those that expand share what the others leave, by their ratio,
    // but never get less than they need.
    static std::vector<float> share(std::span<const Need> needs, float room);
};

// Its children follow each other.
class Sequence : public Container {
public:
    void set_gap(float gap);
    void set_align(Align align);  // where the children stand when none expands

protected:
    Sequence(float gap, Align align) : gap_(gap), align_(align) {}

    float gap_;
    Align align_;
};

// Side by side.
class Row : public Sequence {
public:
    explicit Row(float gap = 8, Align align = Align::start) : Sequence(gap, align) {}

protected:
    float content_width() override;
    float content_height(float width) override;
    void arrange() override;

private:
    std::vector<float> widths(const std::vector<Control*>& children, float room) const;
};

// One below the other.
class Column : public Sequence {
public:
    explicit Column(float gap = 8, Align align = Align::start) : Sequence(gap, align) {}

protected:
    float content_width() override { return widest(); }
    float content_height(float width) override;
    void arrange() override;
};

class Grid : public Container {
public:
    explicit Grid(int columns, Vec2 gaps = {8, 8}) : columns_(columns), gaps_(gaps) {}
    void set_columns(int columns);

protected:
    float content_width() override;
    float content_height(float width) override;
    void arrange() override;

private:
    std::vector<float> widths(const std::vector<Control*>& children, float room) const;
    std::vector<Need> row_needs(const std::vector<Control*>& children,
                                std::span<const float> widths) const;

    int columns_;
    Vec2 gaps_;
};

// Side by side, going on in further lines where the width ends.
class Wrap : public Container {
public:
    explicit Wrap(Vec2 gaps = {8, 8}) : gaps_(gaps) {}

protected:
    float content_width() override { return widest(); }
    float content_height(float width) override { return lay(width, false); }
    void arrange() override { lay(size().x, true); }

private:
    float lay(float width, bool placing);  // gives the height

    Vec2 gaps_;
};

// Margins around its children, which lie on top of each other.
class Padding : public Container {
public:
    explicit Padding(const Sides& margins = 0) : margins_(margins) {}

protected:
    virtual Sides inset() const { return margins_; }
    float content_width() override;
    float content_height(float width) override;
    void arrange() override;

private:
    const Sides margins_;
};

// A background with the margins of its style box. Stops the pointer.
class Panel : public Padding {
public:
    Panel() { catches = Catch::stop; }
    explicit Panel(StyleBoxPtr box) : Panel() { set_style(Box::panel, std::move(box)); }

    Widget widget() const override { return Widget::panel; }
    void draw(Canvas& canvas) override { style(Box::panel)->draw(canvas, area()); }

protected:
    Sides inset() const override { return (*style(Box::panel))->margins; }
};

}  // namespace kv
