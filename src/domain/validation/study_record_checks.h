// Checks of a study's record against the parameters of its field, its plan, its history and the person's other studies:
// before the student window, the transfer of applicants and bulk changes save it.
#pragma once
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/checked_item.h"

enum class UsedFor { Anything, Students, Applicants };  // the field's parameters tell who may use it
struct FieldParams {
  QString Fid = {}, Language = {}, Town = {}, Mus = {}, DiplomaType = {};
  QString SecondFaculty = {}, Referent = {}, SecondReferent = {};  // no Referent: it stays as it is
  bool AllFields = false;
};
// The row by its number, else by the codes that are given. None: not known or not allowed, which is told when `focus`
// is given.
std::optional<FieldParams> FindFieldParams(const ProgrammeKey& key, UsedFor program, TControl* focus = nullptr);
bool CheckFieldOfStudy(const CheckedItem& item, const ProgrammeKey& study, UsedFor program);

bool CheckSpecialization(const CheckedItem& item, const ProgrammeKey& study);
struct ProgrammeFields {
  QString Faculty = {}, Programme = {};
  QString MainField = {}, MainFieldInRegister = {};
  QString NewFocus = {};    // chosen by the student
  bool AskToClear = false;  // the programme changes: the specialisation may go
};
bool CheckSpecializationForProgramme(const CheckedItem& item, const ProgrammeFields& fields);

bool CheckStudyYear(const CheckedItem& item, const QString& fid);
bool CheckStateExamResult(const CheckedItem& item, const QString& faculty);
bool CheckCreditPlan(const QString& plan, bool creditStudy, const QString& kind, bool showErrors = true);
// Why a study may not be financed so in this language of teaching; "" = it may.
QString FaultOfFinancing(const QString& financing, const QString& language, const QString& kind);
bool AllowsFinancing12(int admissionYear, const QString& kind, const QString& programme);
bool RequiresFinancing13(const QString& faculty, const QString& field, const QDate& enrolled);

enum class DuplicateFor { Nothing, NewStudy, EnrolmentChange, ProgrammeEnrolmentChange = 4 };
struct DuplicateProgramme {
  QString Faculty = {}, Programme = {}, Kind = {};
  int Person = 0, Study = 0;  // Study 0 = a new one
  QDate Enrolled = {};
  DuplicateFor Purpose = DuplicateFor::Nothing;
  QString* Message = nullptr;  // takes the text; null = it is shown
};
// true: there is one already, or it could not be found out.
bool CheckDuplicateProgramme(const DuplicateProgramme& study);

// level: the letter of the previous education; combo: must be filled when given.
bool CheckPreviousEducation(TComboBox* combo, QChar level, const QString& kind, const QString& label,
                            bool showErrors = true);
struct SecondarySchool {
  TControl &Country, &School, &ForeignSchool;
  QString Kind = {};
  QChar Education = 'S';  // S secondary school, V university
  QString SecondCode = {};
  int Year = 0;
  QString CountryLabel = {}, SchoolLabel = {};
};
bool CheckSecondarySchool(const SecondarySchool& school);

struct TrackedValue {  // of a study or a person: its history keeps what it was before
  QChar Table = 'S';   // S study, O person
  int Id = 0;
  QString Type = {}, Subtype = {};               // of its rows in the history
  bool ValueChanged = true, DateChanged = true;  // in this edit
  QDate Enrolled = {}, End = {};                 // the study; null = no limit
  QDate Replaced = {};                           // since when the former value held; null = never told
};
// Since when does the value hold? The date's label is that of the value.
bool CheckHistoryValidFrom(const CheckedItem& date, const TrackedValue& value);
// Without a history the date is emptied.
bool CheckChangeDateAfterHistory(const CheckedItem& date, const TrackedValue& value);

int CountForeignStays(int study);
bool CheckSemesterEvents(int year, const QString& faculty);  // both semesters stand in the calendar
bool SupervisorRequiredFor(const QString& value);
bool CheckDecisionId(const CheckedItem& item, int study);
