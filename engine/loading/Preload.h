#pragma once

#include <string>
#include <vector>

// Gets ready what a scene will ask for while frames go on: other threads unpack its pictures and paint its
// terrain, and its templates, materials and sounds are read a few a frame.
//
//   Preload::Begin("Level_1x1", {"Interface/Hud"});
//   co_await RealSeconds(1);   // fades out
//   Scenes::LoadInBackground("Level_1x1");
//
// Where somebody watches, a load in the background waits for it, and its progress tells how far it is.
// Whoever else comes early waits, or does the rest himself; what is left when the scene arrives is done in
// that frame.
namespace Preload {
// Follows every resource path in the scene's file, and the further ones that only code knows (with a "/" at
// the end: all in that folder). All is held until another preload begins.
void Begin(const std::string& scene, const std::vector<std::string>& furtherPaths = {});
}  // namespace Preload
