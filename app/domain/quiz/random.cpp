#include "app/domain/quiz/random.h"

constinit const Provider<std::shared_ptr<QRandomGenerator>> quizRandomProvider{
    [](Ref) { return std::make_shared<QRandomGenerator>(QRandomGenerator::securelySeeded()); }};
