#pragma once
class QWindow;

// Keeps a tool window up while another program is in use, also where the system hides a program's tools then. Called
// each time before the window is shown.
void makeIndependent(QWindow &window);
