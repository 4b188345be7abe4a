#pragma once
class QWindow;

// Shows a tool window above other programs' and keeps it there while one of them is in use, also where the system
// hides a program's tools then.
void showAbovePrograms(QWindow &window);

// After a click on such a window: the program that had the keyboard before gets it back, but no other window of ours.
void giveKeyboardBack(QWindow &window);
