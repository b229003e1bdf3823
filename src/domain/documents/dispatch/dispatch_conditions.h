// What is asked before a document leaves. Single and bulk dispatch and the filing office use it.
#pragma once

// False for a positive decision to an applicant who is not admitted, and the reverse. A decision that fits is marked
// for an e-mail notice when the applicant is admitted.
bool DecisionMatchesAdmission(const QString& application, int deliveryId);
// Despite its name this is DocumentsMissingAfterDeadline of the application.
bool ApplicantPodkladyDodany(const QString& application, bool* hasSupplementaryResult = nullptr);
bool KeepsSpslFile(const QString& ident);          // the study or application has a file in the records service
bool HasLegalForceDocument(const QString& codes);  // one of the types comes into legal force
// It is signed only after its dispatch, in the records service, and so may go to a data box unsigned.
bool IsSignedInRecordsService(const QString& documentType);
bool MustBeSigned(const QString& documentType, int type);  // nobody signs it later on this way

inline const QString kDecisionMismatch =
    "stav přijetí uchazeče neodpovídá typu dokumentu (přijat/nepřijat versus kladné/záporné rozhodnutí)";

// Why the row must not leave as it stands in the database now, or an empty text. A dispatch asks after its last
// question to the user, because a colleague may have dispatched or cancelled the document meanwhile.
QString ObstacleToDispatch(int deliveryId);
