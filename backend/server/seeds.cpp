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

void Seed::sowAll(const Backend &backend)
{
    if (backend.db.count("pragma user_version") != 0)
        return;
    Backend target = backend;
    target.db.script("begin");
    for (const auto &[order, seed] : seeds())
        seed.sow(target, readSeed(seed.file));
    target.db.script("pragma user_version = " + std::to_string(Schema::version()) + "; commit");
}
