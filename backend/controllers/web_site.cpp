#include "backend/server/routes.h"

// Stand-ins for the pages of the product's web site.
static Reply page(const char *title, const char *text)
{
    return Reply::bytes("text/html; charset=utf-8",
                        QByteArray("<!doctype html><title>Tamiro</title><body style='font:16px "
                                   "sans-serif;max-width:32em;margin:4em auto'><h1>") +
                            title + "</h1>" + text);
}
static Reply policyPage(const char *title)
{
    return page(title, "<p>개발용 서버예요. 실제 약관은 정식 배포 버전에서 볼 수 있어요."
                       "<p>This is a development server. The released app shows the real text here.");
}

static Reply termsOfUse(Call &) { return policyPage("이용약관 · Terms of Use"); }
static Reply privacyPolicy(Call &) { return policyPage("개인정보처리방침 · Privacy Policy"); }
static Reply keyGuide(Call &)
{
    return page("API 키 · API keys", "<p>개발용 서버에서는 형식만 맞으면 어떤 키든 쓸 수 있어요."
                                     "<p>With this development server any key of the right form will do."
                                     "<h2 id=openai-api-key>OpenAI</h2><code>sk-test</code><h2 "
                                     "id=claude-api-key>Claude</h2><code>sk-ant-test</code>");
}
static Reply home(Call &) { return policyPage("Tamiro"); }

static const Routes routes{{"GET", "/", home, For::Everybody},
                           {"GET", "/terms_of_use", termsOfUse, For::Everybody},
                           {"GET", "/privacy_policy", privacyPolicy, For::Everybody},
                           {"GET", "/guide/ai/", keyGuide, For::Everybody}};
