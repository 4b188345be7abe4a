#pragma once
#include "api/dictionary.h"
#include "l10n/text_key.h"

// What can be wrong in the dictionary, as it is offered in a report and shown among what the user sent in.
TextKey dictionaryErrorDetailLabel(SubmitErrorReportRequestDetail detail);
