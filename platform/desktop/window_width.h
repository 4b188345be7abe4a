#pragma once
class QWindow;

// Keeps a window, also when maximised, at most `width` wide with its frame, where the system can do so and leave the
// window its maximise button. Elsewhere the window may grow, and what it shows keeps its own width.
void limitWidth(QWindow &window, int width);
