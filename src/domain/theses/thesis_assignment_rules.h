// The rules that guard the assignment of a thesis to a student: the list of theses, the student window and the thesis
// editor ask them. A check that refuses has shown why; a statement that fails throws.
#pragma once
#include "common/feature_switches.h"
class Dataset;
struct TControl;

// DUZAVRENO of a thesis that is archived or finalised.
bool IsClosedThesis(Dataset& thesis);
bool IsArchivedThesis(Dataset& thesis);
bool IsOtherFacultysThesis(Dataset& thesis);  // the user works for one faculty, and DFAK is another
// The study has another that was neither archived nor failed: no defence could tell which of the two it was of.
bool HasOtherFinalThesis(int study, Dataset& thesis);
// A passed defence that no thesis shows, as none or several could be meant when its result was entered, is noted at the
// only open one. Whatever changes which theses a study has calls this.
void TakePassedDefence(int study);
QDate DefenceWithoutThesis(int study);  // the day of such a defence; null = there is none
bool HasLeft(int study);
void RefuseWhoHasLeft(int study);  // his theses were archived when he left; throws
QString ShortThesisTitle(const QString& title);
QString ListedThesisTitle(Dataset& thesis);  // or its topic, as long as it has no title

// A setting of the web application's thesis module, by default of the user's faculty. When it cannot be read, the user
// is told and the action ends.
QString ThesisSetting(WConfigKey key);

struct ThesisPerson {
  int Thesis = 0;  // is not counted
  QString Code = {}, Name = {}, Faculty = {}, Year = {};
  bool Supervisor = true;    // else an opponent
  TControl* Edit = nullptr;  // gets the focus at a refusal; without it nothing is shown
};
bool CheckPersonThesisLimit(const ThesisPerson& person);

enum class ThesisStep { Assign, Confirm, Save };
bool CheckThesisLimits(int thesis, ThesisStep step);  // of its supervisor and its four opponents; Save shows nothing

struct StudyTeachers {
  QString Kind = {}, Supervisor = {}, Consultant = {};
  // What a refusal says.
  QString OtherSupervisor = "Práci nelze přidělit, vedoucí se neshoduje se školitelem.";
  QString OtherConsultant = "Práci nelze přidělit, (první) konzultant se neshoduje s konzultantem evidovaným u studia.";
};
// Those of today. A doctoral study itself names a new one only from its next edit on.
StudyTeachers TeachersOfStudy(int study);
// In a doctoral study DVEDOUCI and DKONZULT1 must be the study's own teachers.
bool CheckThesisSupervisorMatch(Dataset& thesis, const StudyTeachers& study);

struct DiplomaField {
  QString Code = {};      // of the state register
  bool SetStudy = false;  // the study has two fields, and its diploma is to show this one
};
// May let the user choose between the study's two fields. None means that the step is refused.
std::optional<DiplomaField> CheckThesisDiplomaField(ThesisStep step, int study, const QString& field);
void StoreDiplomaField(int study, const DiplomaField& field);  // writes only when SetStudy says so

struct ThesisTitle {
  QString Title = {}, Faculty = {}, Type = {};
  int Thesis = 0;
};
bool IsDuplicateThesisTitle(const ThesisTitle& title);  // among the assigned theses, where the faculty watches it

// The student has handed it in or come to its defence: it is his work, whatever its result, and nobody else's.
inline const QString kHandedInThesis =  // of DIPL
    "(coalesce(DDODEVZDANI, DDODEVZDANIELEKTRONICKE, DDUSPECH) is not null or DOBHAJOBA is not null)";
bool IsHandedInThesis(int thesis);
bool ThesisHasFiles(int thesis);             // an assignment that the program made itself does not count
void DeleteThesisAssignmentPdf(int thesis);  // where the user's faculty keeps assignments as files
