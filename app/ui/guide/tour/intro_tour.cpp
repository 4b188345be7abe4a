#include "app/ui/guide/tour/intro_tour.h"

using namespace Qt::StringLiterals;

Tour introTour()
{
    return {.steps = {{u"/words"_s, u"nav.settings"_s, "onboarding.tour.s1Title", "onboarding.tour.s1Body"},
                      {u"/settings"_s, u"settings.manual"_s, "onboarding.tour.s2Title", "onboarding.tour.s2Body"},
                      {u"/settings/manual"_s, u"manual.word-detail"_s, "onboarding.tour.s3Title",
                       "onboarding.tour.s3Body"}},
            .live = true};
}
