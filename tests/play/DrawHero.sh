#!/usr/bin/env bash
# Plays the real program: a hero is drawn, named and kept, and is there at the next start.
#   DrawHero.sh PROGRAM FOLDER    the pictures stay in the folder, for people to look at
set -eu
game=$1 pictures=$2 strokes=$(dirname "$0")/DrawHero.txt
rm -rf "$pictures"
mkdir -p "$pictures"
player=$pictures/player

"$game" --frames 60 --data "$player" --picture "$pictures/empty page.png"
"$game" --script "$strokes" --data "$player" --picture "$pictures/kept.png"
grep -l '"name":"[^"]*Zip' "$player"/RararadiDrawing*.json || { echo "the hero was not kept"; exit 1; }
"$game" --frames 60 --data "$player" --picture "$pictures/next start.png"
if cmp -s "$pictures/next start.png" "$pictures/empty page.png"; then
    echo "the next start does not show the hero"
    exit 1
fi
