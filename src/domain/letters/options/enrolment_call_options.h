// The print dialog for the three calls to students: VYZVY, VYZVYZ and VYZVYP. The run of calls uses it.
#pragma once
#include "domain/letters/options/letter_options.h"

struct EnrolmentCallDialog {
  QString Code = "VYZVY";
  QString CallId = "-1";  // of the call that is printed again; "-1" a new one; empty or "0" the whole list
  QString StudyId = {};
  QString ReferentCode = {}, ReferentName = {};                    // whose office the call names
  bool Editable = true;                                            // its PDF may be made
  std::function<void(const LetterOptions& options)> Preview = {};  // without it a preview closes the dialog
};
// Action says how it was closed; the rest is filled also after a cancel. Office is empty in bulk. At the university
// Call is filled as SaveStud2Vyzva takes it; its reference number is empty until the records service gives one.
LetterOptions ShowEnrolmentCallDialog(const EnrolmentCallDialog& dialog);
