#pragma once

#include <memory>
#include <string>

#include "engine/data/Json.h"

class Component;
class SceneObject;

// Scenes ("content/scenes/NAME.json") and templates (any ".json" that is loaded as a Template) look so:
//
//   {
//     "objects": [
//       {
//         "name": "Door", "tag": "Exit", "layer": "Terrain", "active": true,
//         "position": [0, 2, 0], "turn": [0, 90, 0], "scale": [1, 1, 1],
//         "BoxCollider": { "size": [1, 2, 0.2] },
//         "Door": {
//           "speed": 2,
//           "lamp": "Door/Lamp",
//           "opened": [ { "target": "Hero", "operation": "Cheer", "argument": 3 } ]
//         },
//         "children": [ { "name": "Lamp", "Lamp": { "enabled": false } } ]
//       },
//       {
//         "template": "Prefabs/Chest", "name": "Left chest", "position": [4, 0, 0],
//         "Chest": { "coins": 10 },
//         "changes": { "Lid/Lock": { "active": false, "Lock": { "key": "Door" } } }
//       }
//     ]
//   }
//
// A template's file holds one such object. Everything may be left out and then has its default.
// - A member with a capital letter is a component by the name of its class, with its described fields;
//   a list stands for several of the same class: "Spring": [ {}, { "force": 2 } ].
// - "template" copies a template; the members beside it change or add to its top object, "children" adds,
//   and "changes" does the same to the objects below, by path.
// - "at" names a mark of the scene's terrain: the object stands there, its "position" counts from there, and
//   without a "name" it has the mark's. Further marks of that name get copies, "Gem 2", "Gem 3", which
//   nothing in the file can refer to.
// - A reference is a path of names, from the top of the file or from any object in it: "Door/Lamp"; "." is
//   the object itself, "./Lid" lies below it, "../Lamp" beside it. A field that wants a component gets the
//   first fitting one there; "Door/Lamp:Spring" says which. Templates, pictures and the like go by resource
//   path. A path that fits several objects is reported; one from the top of the file goes before the others.
// - An event is a list of bindings: the target's first component with that operation is called, with the
//   constant argument or else with the event's own value. The target of a static operation is its class.
//
// What cannot be understood is logged with file and place, and left out.
namespace SceneFile {
// Creates the objects in the active scene; nothing in them runs before the whole scene wakes.
void Build(const Json& content, const std::string& file);

// One object with everything below it, in no scene: a template.
std::unique_ptr<SceneObject> Read(const Json& content, const std::string& file);

// The fields of a component that is already there. References begin with "." or "..".
void Fill(Component& component, const Json& fields, const std::string& file);

// A component's field of this name gets, as one object, all the members that are no other field.
constexpr const char* OTHER_MEMBERS = "*";
}  // namespace SceneFile
