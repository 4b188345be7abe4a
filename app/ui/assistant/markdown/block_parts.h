#pragma once
#include "app/domain/chat/markdown/reply_blocks.h"

// What arrives is laid out anew with each piece of it, so a long block is cut into several that look like one. These
// end with a line, or else a sentence, and stay as they are while more arrives.
QList<ReplyBlock> partsOf(const ReplyBlock &block);
