#pragma once
class QQmlEngine;

// What an engine makes ahead, such as the rows beyond the edge of a list, it makes in turns that are short enough to
// leave time for the frame they fall into. Qt's own take up to ten milliseconds.
void makeInShortTurns(QQmlEngine &engine);
