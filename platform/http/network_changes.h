#pragma once

// Has `changed` called on the interface thread whenever the machine has come into another network, as long as the
// program runs. Only where what depends on the network must hear of it.
void whenNetworkChanges(void (*changed)());
