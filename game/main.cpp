/*
 * Prepares memory and the content folder, then launches with the arguments after the program's
 * name.
 */
#include "engine/core/Memory.h"
#include "engine/data/Resource.h"
#include "game/appflow/Launch.h"

int main(int count, char** arguments) {
    Memory::KeepPicturesApart();
    Resources::SetFolder(CONTENT_FOLDER);
    return Launch({arguments + 1, arguments + count});
}
