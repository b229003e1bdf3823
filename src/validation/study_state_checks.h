// May a study go from one state to another? Checks the new state with its dates, reasons and stay abroad, and what a
// graduation needs: for the student window, requests of students, and bulk changes of states.
#pragma once
#include "rules/history_rows.h"
#include "validation/checked_item.h"

struct StudyStateControls {  // of the present state, or of the next one
  TDBEdit &State, &Since, &Until, &InterruptionReason, &LeavingReason;
  TComboBox &StateCombo, &InterruptionCombo, &LeavingCombo;
  TDBEdit& OtherState;  // the next state beside the present one, and the other way round
  TDBEdit &Internship, &InternshipCountry, &InternshipContract, &AfterInternship;
  TControl &InternshipPicker, &CountryPicker, &ContractPicker;
};
struct NewStudyState {
  StudyStateControls& Controls;
  Dataset& Study;  // SIDENT, SOIDENT, SDSTUPR, SDRUH
  StudyStateValues Before = {};
  int ParenthoodBefore = 0;  // record of recognised parenthood
  QString Year = {}, Faculty = {}, Financing = {};
  QDate End = {};  // of the study
  bool NextState = false, NewStudy = false, FutureAllowed = false;
  bool HistoryForced = false;  // the former state is kept in any case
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
  QDate Enrolled = {};
  QString State = {}, InterruptionReason = {};
  StudyStateValues Before = {};
  bool NextState = false, NewStudy = false;
  QStringList* Errors = nullptr;
};
bool CheckStudyStateDates(const StudyStateDates& dates, int& parenthood);

bool CheckGraduatedStateDate(TControl& date, const QString& newState, const QString& kind, int study);
bool CheckLastStateExamDate(int study, const QDate& graduation);

struct StateExamsCheck {
  int Study = 0;
  QString Kind = {};
  TControl* Focus = nullptr;
  QStringList* Errors = nullptr;
};
bool CheckStateExamsCompleted(const StateExamsCheck& check, int& thesis);

struct ActiveTheses {
  int Count = 0;
  int Thesis = 0;  // the only one
};
std::optional<ActiveTheses> CountActiveTheses(int study);                  // none: it failed
QStringList ListActiveThesesOutside(int study, const QString& faculties);  // "key*day of the defence"; faculties: "*F1*F2*"

struct ParenthoodPeriod {
  int Person = 0;
  QDate Start = {}, End = {};
  QString Entered = {};       // what is being entered, for the message
  TControl* Focus = nullptr;  // shows the message, too
};
struct ParenthoodRecord {
  int Id = 0;  // 0 = none covers the period
  QString Message = {};
};
ParenthoodRecord CheckParenthoodRecord(const ParenthoodPeriod& period);

bool CheckRewardCoefficients(const QString& supervisor, const QDate& date, QStringList* errors = nullptr);

struct CeremonyDate {
  TControl& Date;  // entered by hand
  QString Term = {}, State = {}, NextState = {};
  QStringList* Errors = nullptr;
};
bool CheckCeremonyDate(const CeremonyDate& ceremony);
struct CeremonyRemoval {
  TComboBox& State;
  TControl &Term, &Date, &Third;  // emptied when the graduate leaves the ceremony
  QString StateBefore = {}, NextStateBefore = {}, StateNow = {}, NextStateNow = {};
  int Study = 0;
};
bool ConfirmCeremonyRemoval(const CeremonyRemoval& removal);
