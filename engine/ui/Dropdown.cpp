#include "engine/ui/Dropdown.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Look.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

int Dropdown::Allowed(int wanted) const {
    return std::clamp(wanted, -1, std::max(int(options.size()) - 1, 0));
}

void Dropdown::SetValue(int newValue) {
    newValue = Allowed(newValue);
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
    SetValueSilently(value);
}

void Dropdown::AddOptions(const std::vector<std::string>& more) {
    options.insert(options.end(), more.begin(), more.end());
    ShowValue();
}

void Dropdown::ClearOptions() {
    options.clear();
    SetValueSilently(0);
}

std::string Dropdown::Chosen() const {
    return value >= 0 && value < int(options.size()) ? options[size_t(value)] : "";
}

void Dropdown::ShowValue() {
    if (caption) caption->text = Chosen();
}

void Dropdown::OnStart() {
    Control::OnStart();
    SetValueSilently(value);  // as the content has it
}

void Dropdown::OnDisable() {
    Control::OnDisable();
    Close();
}

void Dropdown::OpenOrClose() {
    if (IsOpen())
        Close();
    else
        Open();
}

// A sheet over the whole canvas catches the click beside the list.
void Dropdown::Open() {
    auto canvas = object.GetComponent<Rectangle>()->GetCanvas();
    if (!CanInteract() || IsOpen() || !canvas) return;
    constexpr float MOST_LINES = 6, MARGIN = 14;

    auto sheet = SceneObject::Create("Options", &canvas->object)->AddComponent<Image>();
    sheet->color = Color::Clear;
    sheet->Area().FillParent();
    list = &sheet->object;
    sheet->object.AddComponent<Button>()->clicked.AddListener(this, [this](auto&) { Close(); });

    auto own = object.GetComponent<Rectangle>()->Corners();
    auto toCanvas = [&](Vector3 corner) { return canvas->transform.PointToLocal(corner).XY(); };
    Vector2 min = toCanvas(own[0]), max = toCanvas(own[2]);
    Rect whole = sheet->Area().Area();
    float lineHeight = max.y - min.y;  // as easy to hit as the dropdown itself
    float height = lineHeight * std::min(float(options.size()), MOST_LINES) + 2 * MARGIN;
    bool above = min.y - height < whole.y && max.y + height <= whole.Max().y;

    auto view = SceneObject::Create("List", list)->AddComponent<ScrollView>();
    Rectangle& area = *view->object.GetComponent<Rectangle>();
    area.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    area.SetPivot({0, above ? 0.0f : 1.0f});
    area.SetRelativeSize({max.x - min.x, height});
    area.SetAnchoredPosition(Vector2{min.x, above ? max.y : min.y} - whole.Center());
    SceneObject& content = view->Content().object;
    view->object.GetComponent<Image>()->look = Look::Shape::Sheet;
    content.GetComponent<VerticalLayout>()->spacing = 0;
    for (int i = 0; i < int(options.size()); i++) {
        auto line = SceneObject::Create(options[size_t(i)], &content)->AddComponent<Image>();
        line->color = i == value ? WithAlpha(Look::ACCENT, 0.6f) : Color::White;
        line->Area().SetRelativeSize({100, lineHeight});
        auto button = line->object.AddComponent<Button>();
        button->colors = {{1, 1, 1, i == value ? 1.0f : 0.0f},
                          WithAlpha(Look::ACCENT, 0.4f),
                          WithAlpha(Look::ACCENT, 0.8f)};
        button->SetLabel(options[size_t(i)]);
        if (caption) button->object.GetComponentInChildren<Text>()->size = caption->size.Get();
        button->clicked.AddListener(this, [this, i](auto&) {
            Close();
            SetValue(i);
        });
    }
    if (value > 0) view->SetPosition({0, 1 - float(value) / float(options.size() - 1)});
}

void Dropdown::Close() {
    if (list) list->Destroy(), list->SetActive(false);
    list = nullptr;
}

void Dropdown::MakeParts() {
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
