// Marks of the current study that the header and the tabs show: register codes, warnings, the doctoral plan; and what
// follows from the parameters of its field.
#pragma once

struct SimsLabelCodes {  // without Obor: those of the current study
  QString Obor = {}, Druh = {}, Stupr = {}, Stupr2 = {}, NObor1 = {}, NObor2 = {};
};
void ShowSimsLabels(const SimsLabelCodes& codes = {});

// Both while a study is edited; newStudy: whatever its saved field is.
void SetFieldSpecialisationEditable(bool newStudy);
void FillFromFieldParams(bool newStudy);

void EnableAttachmentButtons();  // for the current attachment
void ShowSpecialNeedsText();
void ShowDoctoralPlanState();
QString DescribeDoctoralPlanState(const QString& state);  // who is to act on a plan or an evaluation
QString DescribeDoctoralEvaluation(const QString& code);

bool HasOverdueFees(int studyId);
bool HasActiveStudyCondition(const QString& studyId);  // expelled conditionally, today
// 0 = none, -1 = failed; lastYear: of its evaluations, "0" = none.
int GetDoctoralPlanId(const QString& studyId, QString* lastYear = nullptr);
