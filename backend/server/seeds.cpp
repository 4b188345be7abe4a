#include "backend/server/seeds.h"

#include <QFile>

struct SeedEntry
{
    std::string file;
    Seed::Sow sow;
};

static std::multimap<int, SeedEntry> &seeds()
{
    static std::multimap<int, SeedEntry> all;
    return all;
}

Seed::Seed(int order, const char *file, Sow sow) { seeds().insert({order, {file, sow}}); }

Json readSeed(const std::string &name)
{
    QFile file(u":/seed/"_s + QString::fromStdString(name));
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("no seed " + name);
    return Json::parse(file.readAll().toStdString());
}

// What is written in two languages, {"ko": …, "en": …}, is sown in one.
static void keepLanguage(Json &content, const std::string &language)
{
    if (content.contains("ko")) {
        content = Json(content.at(language));
    } else if (content.is_structured()) {
        for (Json &part : content)
            keepLanguage(part, language);
    }
}

bool Seed::sowAll(const Backend &backend, const std::string &language)
{
    if (backend.db.count("pragma user_version") != 0)
        return false;
    Backend target = backend;
    for (const auto &[order, seed] : seeds()) {
        Json content = readSeed(seed.file);
        keepLanguage(content, language);
        seed.sow(target, content);
    }
    return true;
}
