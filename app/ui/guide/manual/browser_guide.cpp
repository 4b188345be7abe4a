#include "app/ui/guide/manual/manual.h"

QUrl ManualScreenshot::source() const { return QUrl(u"qrc:/assets/images/safari-guide/safari-%1.webp"_s.arg(name)); }

static ManualStep pictured(TextKey title, TextKey body, ManualScreenshot picture, TextKey followUp = {})
{
    return {u"/settings"_s, {}, title, body, picture, followUp};
}

ManualSection browserGuide()
{
    return {
        .id = u"safari"_s,
        .icon = u"compass"_s,
        .title = "manual.safari.title",
        .steps =
            {
                pictured("manual.safari.s1Title", "manual.safari.s1Body",
                         {u"enable"_s, 225.0 / 73, "manual.safari.enableImage"}, "manual.safari.enableFollowUp"),
                pictured("manual.safari.menuTitle", "manual.safari.menuBody",
                         {u"menu"_s, 450.0 / 127, "manual.safari.menuImage"}),
                pictured("manual.safari.permissionTitle", "manual.safari.permissionBody",
                         {u"permission"_s, 75.0 / 79, "manual.safari.permissionImage"}),
                pictured("manual.safari.s2Title", "manual.safari.s2Body",
                         {u"connect"_s, 880.0 / 653, "manual.safari.connectImage"}),
                pictured("manual.safari.connectPageTitle", "manual.safari.connectPageBody",
                         {u"connect-page"_s, 86.0 / 91, "manual.safari.connectPageImage"}),
                pictured("manual.safari.approveTitle", "manual.safari.approveBody",
                         {u"approve"_s, 26.0 / 31, "manual.safari.approveImage"}, "manual.safari.connectFollowUp"),
                pictured("manual.safari.activateTitle", "manual.safari.activateBody",
                         {u"activate"_s, 900.0 / 1007, "manual.safari.activateImage"}),
                pictured("manual.safari.s3Title", "manual.safari.s3Body",
                         {u"selection"_s, 225.0 / 98, "manual.safari.selectionImage"}),
                pictured("manual.safari.s4Title", "manual.safari.s4Body",
                         {u"word-card"_s, 900.0 / 511, "manual.safari.wordCardImage"}),
            },
        .extraSteps =
            {
                pictured("manual.safari.translationTitle", "manual.safari.translationBody",
                         {u"translation"_s, 850.0 / 333, "manual.safari.translationImage"},
                         "manual.safari.translationFollowUp"),
                {u"/settings"_s, {}, "manual.safari.s5Title", "manual.safari.s5Body"},
                {u"/settings"_s, {}, "manual.safari.s6Title", "manual.safari.s6Body"},
            },
    };
}
