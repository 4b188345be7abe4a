#pragma once

// The number on the program's icon; 0 takes it away. Where the system shows none, nothing happens.
void setAppBadge(int count);
