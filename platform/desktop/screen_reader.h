#pragma once

// Whether the system reads the screen out to the user.
bool isScreenReaderActive();
