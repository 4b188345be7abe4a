#pragma once

// Whether the system reads the screen out to the user. That begins and ends at any time: ask anew.
bool isScreenReaderActive();
