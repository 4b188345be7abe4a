#pragma once

// The build includes this in every source, so that headers, too, can write u"…"_s. Some sources know nothing of Qt: its
// namespaces stand here without what is in them.
namespace Qt {
inline namespace Literals {
inline namespace StringLiterals {}
} // namespace Literals
} // namespace Qt
using namespace Qt::StringLiterals;
