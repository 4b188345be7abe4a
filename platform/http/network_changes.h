#pragma once

// Has `changed` called on the interface thread whenever the machine has come into another network, as long as the
// program runs.
void whenNetworkChanges(void (*changed)());
