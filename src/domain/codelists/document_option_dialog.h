// Three fixed sets of questions before a bulk action with documents.
#pragma once
#include "platform/ui/forms.h"

// Page 1: a bulk download. Inputs: "1" when documents can be chosen by dispatch, date and time from, date and time to.
//   Answers: "0" all, "1" by creation, "2" by dispatch; the four texts; "1" = single files.
// Page 2: enrolment sheets. Input: "0" nothing is asked, "1" the kind of output is. Answers: empty; "1" = one file.
// Page 3: a note. Input: what it is for. Answer: the note.
// None = cancelled.
std::optional<QStringList> AskOptions(int page, const QStringList& inputs = {}, const QString& caption = {});
