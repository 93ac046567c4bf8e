/*
 * Keeps a chosen index within a list of options, shows that option's text in the caption, and
 * builds the list anew each time it opens. The list is a clear sheet over the whole canvas with a
 * scroll view on it, so that a click beside the lines meets the sheet and closes it. A click on a
 * line closes the list and then goes through SetValue, which tells the listeners when the index
 * has changed.
 */
#include "engine/ui/Dropdown.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Look.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace {
// Catches the click beside an open list. It is no button, which keys would move to though nobody sees it.
struct ListCloser : Component, PointerClick {
    Ref<Dropdown> dropdown;
    void OnPointerClick(const PointerEvent&) override { dropdown->Close(); }
};
}  // namespace

int Dropdown::Allowed(int wanted) const {
    // With three options 7 becomes 2 and -5 becomes -1. Without options the upper bound is still
    // 0, so that the default index 0 survives until options are set.
    return std::clamp(wanted, -1, std::max(int(options.size()) - 1, 0));
}

void Dropdown::SetValue(int newValue) {
    newValue = Allowed(newValue);
    // Compared after clamping: asking for 9 of three options while 2 is chosen raises nothing.
    if (newValue == value) return;
    SetValueSilently(newValue);
    changed.Raise(value);
}

void Dropdown::SetValueSilently(int newValue) {
    value = Allowed(newValue);
    ShowValue();
}

void Dropdown::SetOptions(std::vector<std::string> newOptions) {
    options = std::move(newOptions);
    // Clamps the old index to the new options and renews the caption. The event stays silent, even
    // if the index moves or now means another text.
    SetValueSilently(value);
}

std::string Dropdown::Chosen() const {
    return value >= 0 && value < int(options.size()) ? options[size_t(value)] : "";
}

void Dropdown::ShowValue() {
    if (caption) caption->text = Chosen();
}

void Dropdown::OnStart() {
    Control::OnStart();
    // Reflection writes options and value straight into their fields, past Allowed, so the index
    // is clamped here.
    SetValueSilently(value);  // as the content has it
}

void Dropdown::OnDisable() {
    Control::OnDisable();
    // The list hangs on the canvas and not below the dropdown, so it has to be closed by hand.
    Close();
}

void Dropdown::OnConfirm() {
    if (TakeConfirm()) OpenOrClose();
}

void Dropdown::OpenOrClose() {
    if (IsOpen())
        Close();
    else
        Open();
}

// Below the dropdown, or above it when there is room only there.
static Ref<ScrollView> MakeList(Rectangle& sheet, Rect dropdown, size_t lines) {
    constexpr float MOST_LINES = 6, MARGIN = 14;
    Rect room = sheet.Area();
    // A dropdown 60 high with ten options gets a list of 60 * 6 + 28 = 388; the other lines are
    // reached by scrolling.
    float height = dropdown.height * std::min(float(lines), MOST_LINES) + 2 * MARGIN;
    // If the list fits on neither side, it goes below.
    bool above = dropdown.y - height < room.y && dropdown.Max().y + height <= room.Max().y;

    auto view = SceneObject::Create("List", &sheet.object)->AddComponent<ScrollView>();
    Rectangle& area = *view->object.GetComponent<Rectangle>();
    area.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    // The pivot lies on the edge that touches the dropdown, so the height grows away from it. The
    // anchors are in the middle of the sheet, hence the position relative to the room's centre.
    area.SetPivot({0, above ? 0.0f : 1.0f});
    area.SetRelativeSize({dropdown.width, height});
    area.SetAnchoredPosition(Vector2{dropdown.x, above ? dropdown.Max().y : dropdown.y} - room.Center());
    view->Content().object.GetComponent<VerticalLayout>()->spacing = 0;
    view->object.GetComponent<Image>()->look = Look::Shape::Sheet;
    return view;
}

void Dropdown::Open() {
    auto canvas = object.GetComponent<Rectangle>()->GetCanvas();
    if (!CanInteract() || IsOpen() || !canvas) return;
    auto sheet = SceneObject::Create("Options", &canvas->object)->AddComponent<Image>();
    sheet->color = Color::Clear;
    sheet->Area().FillParent();
    sheet->object.AddComponent<ListCloser>()->dropdown = this;
    list = &sheet->object;

    auto corners = object.GetComponent<Rectangle>()->Corners();
    auto toCanvas = [&](Vector3 corner) { return canvas->transform.PointToLocal(corner).XY(); };
    Rect own = Rect::FromCorners(toCanvas(corners[0]), toCanvas(corners[2]));
    auto view = MakeList(sheet->Area(), own, options.size());
    for (int i = 0; i < int(options.size()); i++) AddLine(view->Content().object, i, own.height);
    // Scrolls to the chosen line: of five options, index 2 gives 0.5 and the last gives 0. An
    // index above 0 within the options means that there are at least two, so the divisor is not 0.
    if (value > 0) view->SetPosition({0, 1 - float(value) / float(options.size() - 1)});
}

// Each is as high as the dropdown itself, and so as easy to hit.
void Dropdown::AddLine(SceneObject& content, int index, float height) {
    bool chosen = index == value;
    auto line = SceneObject::Create(options[size_t(index)], &content)->AddComponent<Image>();
    line->color = chosen ? WithAlpha(Look::ACCENT, 0.6f) : Color::White;
    line->Area().SetRelativeSize({100, height});
    auto button = line->object.AddComponent<Button>();
    button->colors = {{1, 1, 1, chosen ? 1.0f : 0.0f},
                      WithAlpha(Look::ACCENT, 0.4f),
                      WithAlpha(Look::ACCENT, 0.8f),
                      colors.Get().selected};
    button->SetLabel(options[size_t(index)]);
    if (caption) button->object.GetComponentInChildren<Text>()->size = caption->size.Get();
    button->clicked.AddListener(this, [this, index](auto&) {
        // Closed first, so that listeners of the change find the list gone.
        Close();
        SetValue(index);
    });
}

void Dropdown::Close() {
    if (!list) return;
    list->Destroy();
    list->SetActive(false);
    // IsOpen goes by this reference, and Open does nothing while it is set.
    list = nullptr;
}

void Dropdown::MakeParts() {
    // Content that brings its own caption or image is left as it is.
    if (caption || object.GetComponentInChildren<Image>(true)) return;
    auto image = object.AddComponent<Image>();
    image->look = Look::Shape::Field;
    graphic = image;
    caption = Look::AddText(object, "Caption", "");
    caption->alignment = TextAlignment::Left;
    caption->Area().SetOffsets({24, 0}, {-64, 0});
    auto arrow = Look::AddImage(object, "Arrow", Look::Shape::Arrow, Look::INK);
    arrow->catchesPointer = false;
    arrow->Area().SetAnchors({1, 0.5f}, {1, 0.5f});
    arrow->Area().SetRelativeSize({32, 32});
    arrow->Area().SetAnchoredPosition({-38, 0});
}

REFLECT(Dropdown) {
    BASE(Control);
    FIELD(changed);
    FIELD(caption);
    FIELD(options);
    FIELD(value);
    OPERATION(SetValue);
    OPERATION(SetValueSilently);
    OPERATION(Open);
    OPERATION(Close);
}
