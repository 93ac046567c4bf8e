/*
 * Builds objects from parsed JSON in three passes over one FileReading. Make and Apply first
 * create the whole tree, set names and local places, and only note down components' fields and
 * marks. Fill then reads those fields, when every object that a reference may name exists, and
 * runs the postponed checks. PutAtMarks comes last and sets objects on their marks, with copies
 * for further places. Problems are logged through Complain and the reading goes on, which is why
 * most steps skip an entry instead of throwing.
 */
#include "engine/core/SceneFile.h"

#include <algorithm>
#include <unordered_map>

#include "engine/core/Layers.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/core/Marks.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"

namespace {
class FileReading : public Reading {
public:
    explicit FileReading(const std::string& file) : file(file) {}

    std::vector<std::unique_ptr<SceneObject>> roots;

    void ReadRoot(const Json& json) {
        if (auto root = Make(json)) {
            // Put among the roots before its members are read; the list owns the object from here
            // on, while the later passes hold plain pointers to it.
            SceneObject& made = *roots.emplace_back(std::move(root));
            Apply(made, json);
        }
    }
    void AddUnread(Component& component, const Json& fields) { unread.push_back({&component, &fields}); }

    // Once every object is there, so that references may point anywhere.
    void Fill() {
        // The object is set for each component because "." and ".." start from it and Complain
        // names it.
        for (auto& [component, json] : unread) {
            object = &component->object;
            FillComponent(*component, *json);
        }
        // Checks run after the last component is filled, so they may look at other components'
        // fields.
        for (auto& [asking, check] : checks) {
            object = asking;
            check();
        }
    }

    // The present object is kept with the check, so that a complaint made later still names the
    // right one.
    void Afterwards(std::function<void()> check) override { checks.push_back({object, std::move(check)}); }

    void Complain(const std::string& problem) override {
        std::string where = object ? Lifecycle::PathOf(*object) : "", place = Place();
        if (!place.empty()) where += (where.empty() ? "" : ": ") + place;
        LOG_ERROR("{0}: {1}{2}{3}", file, where, where.empty() ? "" : ": ", problem);
    }
    Object* Resolve(const Json& reference) override;
    void PutAtMarks();  // after Fill, which gives the marks their map and the copies their fields

private:
    std::unique_ptr<SceneObject> Make(const Json& json);
    void Apply(SceneObject& target, const Json& json);
    void ReadMember(SceneObject& target, std::string_view name, const Json& json);
    void AddChildren(SceneObject& target, const Json& json);
    void ChangeBelow(SceneObject& target, const Json& json);
    void AddComponents(SceneObject& target, const std::string& name, const Json& json);
    void FillComponent(Component& component, const Json& json);
    std::vector<SceneObject*> FindAll(std::string_view path);
    std::vector<SceneObject*> FindFromTop(std::string_view path);
    std::vector<Vector3> PlacesOf(const std::string& mark) const;

    // What the file says, or else the present value.
    template <class T>
    T ReadOver(T present, const Json& json) {
        Codec<T>::Read(json, present, *this);
        return present;
    }

    // A reference: the caller's string has to outlive the reading.
    const std::string& file;
    SceneObject* object = nullptr;  // which is being read
    // Points into the caller's document, which must stay alive and unchanged until Fill is
    // through.
    std::vector<std::pair<Component*, const Json*>> unread;
    std::vector<std::pair<SceneObject*, std::string>> unplaced;
    std::vector<std::pair<SceneObject*, std::function<void()>>> checks;
    std::unordered_multimap<std::string_view, SceneObject*> byName;  // filled with the first reference
};

// Gives null just for JSON that is no object. If the template is missing, an empty object takes
// its place, so that the entry's other members and children are still read and references to it
// still work.
std::unique_ptr<SceneObject> FileReading::Make(const Json& json) {
    if (!json.IsObject()) {
        Complain("expected an object, found " + json.Write());
        return nullptr;
    }
    std::unique_ptr<SceneObject> made;
    if (auto* path = json.Find("template")) {
        if (auto source = Resources::Load<Template>(path->AsText())) {
            Copies copies;
            made = Lifecycle::Copy(source->Original(), copies);
        } else {
            Complain("there is no template " + path->Write());
        }
    }
    return made ? std::move(made) : std::make_unique<SceneObject>("");
}

void FileReading::Apply(SceneObject& target, const Json& json) {
    // Exchanged and put back at the end, because Apply calls itself through "children" and
    // "changes" and the outer object's remaining members must again be reported under its own
    // name.
    SceneObject* before = std::exchange(object, &target);
    // Done before the loop, so the order of the members does not matter. The mark's name also
    // replaces one that came from a template.
    if (auto* mark = json.Find("at"); mark && !json.Find("name")) target.name = mark->AsText();
    for (auto& [name, value] : json.AsMembers()) {
        bool isComponent = !name.empty() && name[0] >= 'A' && name[0] <= 'Z';
        if (isComponent)
            AddComponents(target, name, value);
        else
            ReadMember(target, name, value);
    }
    object = before;
}

void FileReading::ReadMember(SceneObject& target, std::string_view name, const Json& json) {
    Step step(*this, name);
    Transform& place = target.transform;
    if (name == "name")
        target.name = ReadOver(target.name, json);
    else if (name == "tag")
        target.tag = ReadOver(target.tag, json);
    else if (name == "layer")
        Layers::Read(json, target.layer, *this);
    else if (name == "active")
        target.SetActive(ReadOver(target.IsActiveSelf(), json));
    else if (name == "at")
        unplaced.push_back({&target, json.AsText()});
    else if (name == "position")
        place.SetLocalPosition(ReadOver(place.LocalPosition(), json));
    else if (name == "turn")
        place.SetLocalRotation(ReadOver(place.LocalRotation(), json));
    else if (name == "scale")
        place.SetLocalScale(ReadOver(place.LocalScale(), json));
    else if (name == "children")
        AddChildren(target, json);
    else if (name == "changes")
        ChangeBelow(target, json);
    else if (name != "template")  // Make has read that
        Complain("unknown member of an object");
}

void FileReading::AddChildren(SceneObject& target, const Json& json) {
    if (!json.IsArray()) Complain("expected a list, found " + json.Write());
    for (auto& child : json.AsItems()) {
        auto made = Make(child);
        if (!made) continue;
        SceneObject& added = *made;
        // Attached before its members are applied, so the child already has its parent when a
        // complaint asks for its path.
        Lifecycle::Attach(std::move(made), &target, nullptr);
        Apply(added, child);
    }
}

void FileReading::ChangeBelow(SceneObject& target, const Json& json) {
    // The path counts from the target and the first match is taken. Apply then treats the found
    // object like any other, so a change may hold components, children and further changes.
    for (auto& [path, change] : json.AsMembers()) {
        if (auto changed = target.FindChild(path))
            Apply(*changed, change);
        else
            Complain("there is no '" + path + "' to change");
    }
}

// The first root with a Marks component in it decides. If that one lacks the mark, later roots are
// not asked.
std::vector<Vector3> FileReading::PlacesOf(const std::string& mark) const {
    for (auto& root : roots)
        if (auto marks = root->GetComponentInChildren<Marks>(true)) return marks->PlacesOf(mark);
    return {};
}

// With "position" [0, 1, 0] and marks "Gem" at (5, 0, 0) and (9, 0, 0), the original goes to (5,
// 1, 0) and a copy named "Gem 2" to (9, 1, 0).
void FileReading::PutAtMarks() {
    for (auto& [original, mark] : unplaced) {
        object = original;
        std::vector<Vector3> places = PlacesOf(mark);
        if (places.empty()) {
            Complain("there is no mark \"" + mark + "\"");
            continue;
        }
        // Read before SetPosition, which overwrites the local position.
        Vector3 offset = original->transform.LocalPosition();
        original->transform.SetPosition(places[0] + offset);
        for (size_t i = 1; i < places.size(); i++) {
            Copies copies;
            auto made = Lifecycle::Copy(*original, copies);
            SceneObject& copy = *made;
            copy.name = Format("{0} {1}", original->name, i + 1);
            if (auto parent = original->Parent())
                Lifecycle::Attach(std::move(made), parent.Get(), nullptr);
            else
                roots.push_back(std::move(made));
            // After attaching, because the place is meant in the world and the parent has a say in
            // what local position that makes.
            copy.transform.SetPosition(places[i] + offset);
        }
    }
}

void FileReading::AddComponents(SceneObject& target, const std::string& name, const Json& json) {
    auto* type = TypeInfo::Find(name);
    if (!type || !type->component) return Complain("there is no component " + name);
    // Entries are matched by order with components of exactly this class. If a template brings one
    // Spring and the file lists two, the first entry changes that one and the second adds another.
    std::vector<Component*> present;  // from a template, or made by another component
    for (auto& component : target.Components())
        if (component->Class().type == type->component->type) present.push_back(component.get());
    size_t count = json.IsArray() ? json.Size() : 1;
    for (size_t i = 0; i < count; i++) {
        const Json& fields = json.IsArray() ? json[i] : json;
        // Caught for each entry, so one component that cannot be made does not cost the others.
        try {
            Component* component = i < present.size() ? present[i] : target.AddComponent(*type->component);
            unread.push_back({component, &fields});
        } catch (const std::exception& error) {
            Complain(error.what());
        }
    }
}

// Each member is tried as a described field first, so a component's own field named "enabled" goes
// before the general switch. What fits neither is gathered for the OTHER_MEMBERS field if the
// class has one, and is reported otherwise. An error thrown by one member leaves the rest to be
// read.
void FileReading::FillComponent(Component& component, const Json& json) {
    auto* type = component.Class().Description();
    Step step(*this, type->name);
    if (!json.IsObject()) return Complain("expected its fields, found " + json.Write());
    // Turns the Component pointer into the address that the description's fields count from.
    void* fields = type->fromObject(&component);
    Json others;
    for (auto& [key, value] : json.AsMembers()) {
        Step member(*this, key);
        try {
            if (type->ReadField(fields, key, value, *this)) continue;
            if (key != "enabled") {
                if (type->FindMember(SceneFile::OTHER_MEMBERS))
                    others.Append(key, value);
                else
                    Complain("there is no such field");
                continue;
            }
            bool enabled = component.IsEnabled();
            Codec<bool>::Read(value, enabled, *this);
            component.SetEnabled(enabled);
        } catch (const std::exception& error) {
            Complain(error.what());
        }
    }
    // Handed over once, after the loop, because the field takes all of them as a single object.
    // With nothing gathered it keeps its present value.
    if (!others.IsNull()) type->ReadField(fields, SceneFile::OTHER_MEMBERS, others, *this);
}

// Follows every child that fits, not just the first as FindChild does, so that Resolve can notice
// a path with several meanings.
void CollectByPath(SceneObject& from, std::string_view path, std::vector<SceneObject*>& found) {
    size_t slash = path.find('/');
    for (auto& child : from.Children()) {
        if (child->name != path.substr(0, slash)) continue;
        if (slash == path.npos)
            found.push_back(child.Get());
        else
            CollectByPath(*child, path.substr(slash + 1), found);
    }
}

std::vector<SceneObject*> FileReading::FindAll(std::string_view path) {
    auto isRelative = [&] {
        return path == "." || path.starts_with("./") || path == ".." || path.starts_with("../");
    };
    SceneObject* from = isRelative() ? object : nullptr;
    while (from && isRelative()) {
        bool up = path.starts_with("..");
        if (up) from = from->Parent().Get();
        // From "../Lamp" three characters go and "Lamp" is left to search below the parent; for a
        // bare ".." or "." the minimum stops at the end, and the empty rest means the object
        // reached.
        path.remove_prefix(std::min<size_t>(path.size(), up ? 3 : 2));
    }
    if (!from) return FindFromTop(path);  // "../Lamp" too, when the object is at the top itself
    if (path.empty()) return {from};
    std::vector<SceneObject*> found;
    CollectByPath(*from, path, found);
    return found;
}

std::vector<SceneObject*> FileReading::FindFromTop(std::string_view path) {
    // The keys are views of the objects' own names, so no indexed object may be renamed
    // afterwards. Apply has set the names before the first reference is read, and PutAtMarks names
    // only copies, which are not in the index.
    if (byName.empty()) {
        byName.reserve(roots.size() * 2);
        for (auto& root : roots)
            Lifecycle::CollectBelow(*root, [&](SceneObject& one) { byName.emplace(one.name, &one); });
    }
    std::vector<SceneObject*> found;
    size_t slash = path.find('/');
    auto [first, last] = byName.equal_range(path.substr(0, slash));
    // If "Lamp" is both a root and a child of "Door", the path "Lamp" finds the root alone and is
    // not ambiguous. Objects below others count only if the first round found nothing.
    for (bool atTop : {true, false}) {  // the top of the file before what lies below others
        for (auto named = first; named != last; ++named) {
            if (bool(named->second->Parent()) == atTop) continue;
            if (slash == path.npos)
                found.push_back(named->second);
            else
                CollectByPath(*named->second, path.substr(slash + 1), found);
        }
        if (!found.empty()) break;
    }
    return found;
}

Object* FileReading::Resolve(const Json& reference) {
    std::string_view text = reference.AsText();
    // "Door/Lamp:Spring" splits into the path "Door/Lamp" and the class "Spring". Without a colon,
    // substr takes the whole text.
    size_t colon = text.rfind(':');
    auto all = FindAll(text.substr(0, colon));
    if (all.empty()) return nullptr;
    // The hash map promises no order among roots and children of one name; sorting by Id makes the
    // pick a fixed one. An ambiguous reference is reported and still gets the first.
    std::ranges::sort(all, {}, &SceneObject::Id);
    if (all.size() > 1)
        Complain(Format("{0} is ambiguous: it may be '{1}' or '{2}'", reference.Write(),
                        Lifecycle::PathOf(*all[0]), Lifecycle::PathOf(*all[1])));
    SceneObject* found = all.front();
    if (colon == text.npos) return found;
    auto* type = TypeInfo::Find(text.substr(colon + 1));
    // The class must be exactly the named one; a derived class does not fit.
    for (auto& component : found->Components())
        if (type && component->Class().type == *type->type) return component.get();
    return nullptr;
}
}  // namespace

void SceneFile::Build(const Json& content, const std::string& file) {
    FileReading reading(file);
    const Json& objects = content["objects"];
    if (!objects.IsArray()) reading.Complain("expected a list of \"objects\"");
    for (auto& object : objects.AsItems()) reading.ReadRoot(object);
    reading.Fill();
    reading.PutAtMarks();
    // Attached to the scene only when finished. If something above throws, the objects go with the
    // reading and the scene gets none of them.
    for (auto& root : reading.roots) Lifecycle::Attach(std::move(root), nullptr, &Scenes::Active());
}

std::unique_ptr<SceneObject> SceneFile::Read(const Json& content, const std::string& file) {
    FileReading reading(file);
    reading.ReadRoot(content);
    // A nameless empty object stands in for content that is no object, so callers do not get null.
    if (reading.roots.empty()) return std::make_unique<SceneObject>("");
    reading.Fill();
    reading.PutAtMarks();
    return std::move(reading.roots.front());
}

// This reading has no roots, so a path from the top finds nothing; relative ones work through the
// component's own object.
void SceneFile::Fill(Component& component, const Json& fields, const std::string& file) {
    FileReading reading(file);
    reading.AddUnread(component, fields);
    reading.Fill();
}
