#pragma once

class Json;
class Reading;
struct MachineRun;

// Adds what the file says to what the machine already has from a template.
void ReadMachine(const Json& json, MachineRun& run, Reading& reading);
