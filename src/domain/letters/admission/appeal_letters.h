// Two answers to an appeal against a decision not to admit an applicant.
#pragma once
#include "common/sql/statements.h"
#include "domain/letters/engine/letter_inputs.h"

// The resolution that stops the appeal, because its defect was not removed after the call VYZVOO. The signer's name and
// Czech function are printed as given; a named signer signs on behalf of the dean.
struct AppealStopped {
  QString CallParagraph = {};  // with <R>, <DV>, <B>, <O>, <V>, <O3> and <DDV>
  QString DeanName = {}, DeanTitle = {};
};
void GenerateUSNEZPO(const LetterInputs& letter, const AppealStopped& resolution);
// The call to mend the appeal that was delivered last, with its appeal. Without one there is nothing to stop.
QueryRows DeliveredAppealCall(const QString& application);
QString DefaultAppealCallParagraph();  // what the print dialog offers

struct PrematureAppeal {  // it was lodged before the decision was issued
  QString Filed = {}, DecisionIssued = {};
};
void GenerateSDELPNR(const LetterInputs& letter, const PrematureAppeal& appeal);
