/*
 * Edits one line of text, with a caret counted in characters and not in bytes. Selecting the field
 * begins the editing; deselecting, disabling or confirming ends it, and the text input is switched
 * on and off along with it. TakeKeys works through a frame's keys, text that is typed or set
 * passes through Allowed, and ShowValue then brings text, hint, caret and scrolling into line.
 */
#include "engine/ui/InputField.h"

#include <cctype>
#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/Look.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

// One line, within the limit, and only what the kind of field takes.
std::string InputField::Allowed(std::string_view text) const {
    std::u32string kept;
    for (char32_t character : ToCharacters(text)) {
        // A limit of 0 or less means none. Dropped characters do not count towards it.
        if (limit > 0 && int(kept.size()) >= limit) break;
        bool control = character < ' ' || character == 0x7F;
        // The range is tested first, as isalnum is undefined for values beyond an unsigned char.
        bool letter = character < 0x80 && std::isalnum(int(character));
        if (control) continue;
        if (kind == InputKind::Email && !letter &&
            std::u32string_view(U"@.!#$%&'*+-/=?^_`{|}~").find(character) == std::u32string_view::npos)
            continue;
        // One @ at most: for an email field "a b@c@d" becomes "ab@cd".
        if (kind == InputKind::Email && character == '@' && kept.find(U'@') != kept.npos) continue;
        kept += character;
    }
    return FromCharacters(kept);
}

void InputField::SetValue(std::string newValue) {
    std::string before = value;
    SetValueSilently(std::move(newValue));
    if (value != before) changed.Raise(value);
}

void InputField::SetValueSilently(std::string newValue) {
    // Whoever checks the text while it is typed leaves the caret before what stood behind it.
    size_t behind = editing ? CountCharacters(value) - caret : 0;
    value = Allowed(newValue);
    // With 1234 and the caret after the 2, two characters stand behind it; if a listener makes
    // that 12-34, the caret lands at 5 - 2 = 3. Outside editing it goes to the end.
    caret = CountCharacters(value) - std::min(behind, CountCharacters(value));
    ShowValue();
}

std::string InputField::Hint() const { return hint ? hint->text.Get() : hintText; }

void InputField::Activate() {
    if (!CanInteract() || editing) return;
    Select();  // which may already have told it
    if (!IsSelected() || editing) return;
    // Reached when the field was still selected, as after a confirm, which ends the editing but
    // not the selection.
    BeginEditing();
}

void InputField::BeginEditing() {
    editing = true;
    Input::WantText(true);
    caret = CountCharacters(value);
    ShowValue();
    selected.Raise(value);
}

void InputField::Deactivate() {
    if (!editing) return;
    // Cleared before the event, so that a listener that deselects or disables the field does not
    // raise it a second time.
    editing = false;
    Input::WantText(false);
    ShowValue();
    ended.Raise(value);
}

void InputField::OnSelect(bool byMove) {
    Control::OnSelect(byMove);
    if (CanInteract() && !editing) BeginEditing();
}

void InputField::OnDeselect() {
    Control::OnDeselect();
    Deactivate();
}

void InputField::OnDisable() {
    Control::OnDisable();
    Deactivate();
}

void InputField::OnConfirm() {
    if (!editing) return Activate();
    // Once editing has ended TakeKeys does nothing, and text typed in the same frame as the
    // confirm would be lost.
    TakeKeys();  // of this frame, too
    Deactivate();
}

bool InputField::OnMove(Vector2 direction) {
    if (!editing || direction.x == 0) return false;
    if (direction.x < 0 && caret > 0) caret--;
    if (direction.x > 0) caret = std::min(caret + 1, CountCharacters(value));
    ShowValue();
    // True even at either end of the text, where the caret stays put.
    return true;
}

void InputField::OnPointerClick(const PointerEvent& event) {
    Activate();
    if (!editing || !shownText) return;
    // A negative index is raised to 0 before the cast, which would turn it into a huge number and
    // send the caret to the end.
    caret = std::min(size_t(std::max(shownText->CharacterAt(event.position), 0)), CountCharacters(value));
    ShowValue();
}

// Held down, a key goes on after a moment.
bool InputField::Erases(std::string_view key) {
    constexpr float FIRST = 0.4f, NEXT = 0.05f;
    // A key held down erases at once, again after 0.4 seconds and then every 0.05, though no more
    // than once a call. Real time keeps this independent of the game's clock.
    bool first = Input::WentDown(key);
    if (!first && (!Input::IsDown(key) || Time::RealNow() < repeatAt)) return false;
    repeatAt = Time::RealNow() + (first ? FIRST : NEXT);
    return true;
}

void InputField::TakeKeys() {
    // A confirm may call this in a frame whose keys are already taken; a second pass would insert
    // the same text twice.
    if (!editing || keysTaken == Time::Frame()) return;
    keysTaken = Time::Frame();
    std::u32string characters = ToCharacters(value);
    std::string before = value;
    caret = std::min(caret, characters.size());
    if (Erases("Backspace") && caret > 0) characters.erase(--caret, 1);
    if (Erases("Delete") && caret < characters.size()) characters.erase(caret, 1);
    if (Input::WentDown("Home")) caret = 0;
    if (Input::WentDown("End")) caret = characters.size();

    std::string typed = Input::TypedText();
    // Counted after the erasing and the jumps, so that it fits the caret at which the text goes
    // in.
    size_t behind = characters.size() - caret;
    value = FromCharacters(characters);
    if (!typed.empty()) {
        std::string head = FromCharacters(characters.substr(0, caret)),
                    tail = FromCharacters(characters.substr(caret));
        // What no longer fits is the new text, not what stood behind it.
        std::u32string fresh = ToCharacters(Allowed(typed));
        // With a limit of 5, "abcd" and the caret after the b, typing "xy" leaves room for one:
        // the result is "abxcd" with the caret at 3.
        if (limit > 0)
            fresh.resize(std::min(fresh.size(), size_t(std::max(limit - int(characters.size()), 0))));
        // Filtered once more as a whole, since a second @ shows up only in the joined text.
        value = Allowed(head + FromCharacters(fresh) + tail);
        caret = CountCharacters(value) - std::min(behind, CountCharacters(value));
    }
    ShowValue();
    // Raised last, so that a listener may set the value again and finds text and caret settled.
    if (value != before) changed.Raise(value);
}

void InputField::ShowValue() {
    if (!shownText) return;
    size_t count = CountCharacters(value);
    std::string dots;
    // One dot for each character, so the caret's index holds for the dots as well.
    for (size_t i = 0; i < count && kind == InputKind::Masked; i++) dots += "•";
    shownText->text = kind == InputKind::Masked ? dots : value;
    if (hint) hint->SetEnabled(value.empty());
    if (!caretLine) return;
    constexpr float BLINK = 1.06f;
    // Shown for the first 0.53 of every 1.06 seconds. TakeKeys comes through here even when no key
    // is pressed, which keeps it blinking.
    caretLine->SetEnabled(editing && std::fmod(Time::RealNow(), BLINK) < BLINK / 2);
    Rectangle& line = shownText->Area();
    Vector2 place = shownText->Caret(int(caret)) - line.Area().Min();
    caretLine->Area().SetAnchoredPosition(place);
    // A line longer than its window moves left, so that the caret stays inside.
    auto window = line.object.Parent();
    if (!window || !window->GetComponent<Mask>()) return;
    float room = window->GetComponent<Rectangle>()->Width() - caretLine->Area().Width();
    // In a window with room for 297, a caret at 350 moves the line by -53. Without editing the
    // line returns to its start.
    line.SetAnchoredPosition({editing ? std::min(room - place.x, 0.0f) : 0, line.AnchoredPosition().y});
}

void InputField::MakeParts() {
    if (shownText || object.GetComponentInChildren<Image>(true)) return;
    auto image = object.AddComponent<Image>();
    image->look = Look::Shape::Field;
    graphic = image;
    auto window = SceneObject::Create("Window", &object)->AddComponent<Rectangle>();
    window->FillParent(22);
    window->SetOffsets({22, 6}, {-22, -6});
    // ShowValue looks for this mask and scrolls a long line only if it is there.
    window->object.AddComponent<Mask>();
    auto line = [&](const char* name, Color color) {
        auto text = Look::AddText(window->object, name, "");
        text->alignment = TextAlignment::Left;
        text->color = color;
        text->Area().SetPivot({0, 0.5f});
        return text;
    };
    hint = line("Hint", Look::FAINT_INK);
    hint->text = hintText;
    shownText = line("Text", Look::INK);
}

void InputField::OnStart() {
    Control::OnStart();
    if (!shownText) return;
    // Typed text has to appear as it stands, on one line and with its tags unread.
    shownText->wraps = shownText->tags = false;
    auto image = Look::AddImage(shownText->object, "Caret", Look::Shape::Plain, Look::INK);
    image->catchesPointer = false;
    // Anchored to the lower left corner, from which ShowValue measures the caret's place.
    image->Area().SetAnchors({0, 0}, {0, 0});
    image->Area().SetPivot({0, 0});
    image->Area().SetRelativeSize({3, shownText->size * 1.2f});
    caretLine = image;
    ShowValue();
}

REFLECT(InputField) {
    BASE(Control);
    FIELD(kind);
    FIELD(limit);
    FIELD(changed);
    FIELD(ended);
    FIELD(selected);
    FIELD(shownText);
    FIELD(hint);
    // Set through the method, so that text from the content is filtered, too.
    PROPERTY(value, Value, SetValueSilently);
    FIELD_AS("hintText", hintText);
    OPERATION(SetValue);
    OPERATION(SetValueSilently);
    OPERATION(Activate);
    OPERATION(Deactivate);
}
