// May a study go from one state to another? Checks the new state with its dates, reasons and stay abroad, and what a
// graduation needs: for the student window, requests of students, and bulk changes of states.
#pragma once
#include "domain/rules/history_rows.h"
#include "domain/validation/checked_item.h"

struct StudyStateControls {  // of the present state, or of the next one
  TDBEdit &State, &Since, &Until, &InterruptionReason, &LeavingReason;
  TList &StateCombo, &InterruptionCombo, &LeavingCombo;
  TDBEdit& OtherState;  // the next state beside the present one, and the other way round
  TDBEdit &Internship, &InternshipCountry, &InternshipContract, &AfterInternship;
  TControl &InternshipPicker, &CountryPicker, &ContractPicker;
};
struct NewStudyState {
  const StudyStateControls& Controls;
  Dataset& Study;                // SIDENT, SOIDENT, SDSTUPR, SDRUH
  StudyStateValues Before = {};  // see ReadStateBeforeEdit
  int ParenthoodBefore = 0;      // record of recognised parenthood
  QString Year = {}, Faculty = {}, Financing = {};
  QDate End = {};  // of the study
  bool NextState = false, NewStudy = false, FutureAllowed = false;
  bool HistoryForced = false;  // the former state goes into the history in any case
  QStringList* Errors = nullptr;
};
struct FoundRecords {
  int Thesis = 0, Parenthood = 0;  // 0 = none
};
// Clears reasons and dates that the new state does not have.
bool CheckNewStudyState(const NewStudyState& change, FoundRecords& found);

struct StudyStateDates {
  TControl &Since, &Until;
  int Study = 0, Person = 0;
  QString Kind = {}, Faculty = {}, Year = {};
  QDate Enrolled = {};  // into the programme
  QString State = {}, InterruptionReason = {};
  StudyStateValues Before = {};
  bool NextState = false, NewStudy = false;
  QStringList* Errors = nullptr;
};
bool CheckStudyStateDates(const StudyStateDates& dates, int& parenthood);

// The date of a graduation; other states pass.
bool CheckGraduatedStateDate(const CheckedItem& date, const QString& newState, const QString& kind, int study);
bool CheckLastStateExamDate(const CheckedItem& date, int study);  // the date is that of the last part passed

struct StateExamsCheck {
  int Study = 0;
  QString Kind = {};
};
bool CheckStateExamsCompleted(const CheckedItem& state, const StateExamsCheck& study, int& thesis);

struct ActiveTheses {
  int Count = 0;
  int Thesis = 0;  // the only one
};
std::optional<ActiveTheses> CountActiveTheses(int study);  // none: it failed
// "key*day of the defence"; faculties: "*F1*F2*".
QStringList ListActiveThesesOutside(int study, const QString& faculties);

struct ParenthoodDates {
  int Person = 0;
  QDate Start = {}, End = {};
  QString Entered = {};  // what is being entered, for the message
};
struct ParenthoodRecord {
  int Id = 0;            // 0 = none covers the period
  QString Message = {};  // why not
};
ParenthoodRecord CheckParenthoodRecord(const ParenthoodDates& period);

// May ask the user also in bulk work.
bool CheckRewardCoefficients(const QString& supervisor, const QDate& date, QStringList* errors = nullptr);

struct CeremonyOfGraduate {
  QString Term = {}, State = {}, NextState = {};
};
bool CheckCeremonyDate(const CheckedItem& date, const CeremonyOfGraduate& ceremony);  // one entered by hand
struct CeremonyRemoval {
  TControl &StateCombo, &Term, &Date, &Third;  // the last three are emptied when the graduate leaves the ceremony
  QString StateBefore = {}, NextStateBefore = {}, StateNow = {}, NextStateNow = {};
  int Study = 0;
};
bool ConfirmCeremonyRemoval(const CeremonyRemoval& removal);
