#pragma once
#include <QString>

#include <cstdint>

// One language's texts in the order of `textKeyHashes`, each followed by a zero.
struct TextTable
{
    const char16_t *texts;
    const std::uint32_t *starts;

    QString at(int index) const
    {
        return QString::fromRawData(reinterpret_cast<const QChar *>(texts + starts[index]),
                                    starts[index + 1] - starts[index] - 1);
    }
};
extern const TextTable koreanTable;
extern const TextTable englishTable;
