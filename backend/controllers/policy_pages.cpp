#include "backend/server/routes.h"

// Stand-ins for the pages of the product's web site.
static Reply policyPage(const char *title)
{
    return Reply::bytes("text/html; charset=utf-8",
                        QByteArray("<!doctype html><title>Tamiro</title><body style='font:16px "
                                   "sans-serif;max-width:32em;margin:4em auto'><h1>") +
                            title +
                            "</h1><p>개발용 서버예요. 실제 약관은 정식 배포 버전에서 볼 수 있어요."
                            "<p>This is a development server. The released app shows the real text here.");
}

static Reply termsOfUse(Call &) { return policyPage("이용약관 · Terms of Use"); }
static Reply privacyPolicy(Call &) { return policyPage("개인정보처리방침 · Privacy Policy"); }
static Reply home(Call &) { return policyPage("Tamiro"); }

static const Routes routes{{"GET", "/", home, For::Everybody},
                           {"GET", "/terms_of_use", termsOfUse, For::Everybody},
                           {"GET", "/privacy_policy", privacyPolicy, For::Everybody}};
