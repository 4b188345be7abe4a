#pragma once
#include <QString>

// Hands a text to the user's mail program as a new mail. What is longer than the system passes on isn't put into it:
// then the user has to paste it.
enum class MailStart { withText, withoutText, failed };
MailStart startMail(const QString &text);
