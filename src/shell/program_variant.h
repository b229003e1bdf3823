// What differs between the three programs, in one read-only structure chosen at the start. Shared windows and
// procedures ask it instead of testing which program runs.
#pragma once
#include "shell/agenda_tables.h"

struct PersonWindowVariant {
  bool KeepsRecords = true;       // parenthood, specific needs and recognitions are edited for the listed record
  bool ConsentsOfStudies = true;  // there is a current study to which a consent can belong
  bool HandsOverCards = true;
  bool TestsOfAdmissionYear = false;  // else the person's latest national tests are shown
};

struct AppealVariant {  // the faculties' program and the rectorate's own
  // Also the calls to the appellant, the data box of his representative, and the appeal's way back to the faculty.
  bool WholeRecord = false;
  tCo List = tbPREZKUMY;                // whose filter and sort bulk processing takes
  bool LawyerWritesUnusual = false;     // no text is made for decisions that grant, annul or stop
  bool DeanOfDecisionDay = false;       // else today's dean counts
  bool ChecksSpelling = false;          // the editor of the justification has more tools
  bool BulkCancelsDeanDecision = true;  // a bulk publication of an annulled decision cancels its letter
  int CommonValueLevel = 2;             // from this right on, bulk processing offers the common value
  bool BulkShowsDispatch = false;       // in place of the referent's name
  bool AsksWhoSigns = false;            // and checks the data boxes before a decision is printed
};

struct ProgramVariant {
  QChar Kind = 'S';
  QString Title = "Student";  // of the application; also names the running instance
  QString LaunchCode = "STUD";
  QString Version = "25.02.0.1";
  bool (*MayRun)() = nullptr;  // whether CurrentRights let a role run this program
  QString NoRightText = "Program nemáte právo spouštět se zvolenou rolí, končím";
  bool RoleChoosesAgenda = false;  // the same program works on students or on applicants, as the role says
  bool MayReconnect = false;       // a lost session may connect again while the program runs
  QString MainTable = "STUDIUM";   // table of the main list's records
  QString MainKey = "SIDENT";
  QString SettingsKey = "Student";          // subkey of the workstation's settings
  QString CodeTableColumn = "TSTUDENT";     // column of TABNUM that says which code lists the program offers
  bool HasGestureLogin = true;              // a drawn gesture may stand for the password
  bool AsksAboutSemaphore = true;           // the login offers to leave out the control checks
  bool HasSubjectPicker = true;             // conditions on subjects take them from it, else from the code list
  bool ChoosesCodesOfAllFaculties = false;  // in conditions of filters
  bool ReportsOnStudents = true;            // the agendas that the report generator offers
  bool ReportsOnApplicants = false;
  bool RunsWholeScripts = false;  // all statements of an SQL script are run and saved, not only the first one shown
  PersonWindowVariant Persons = {};
  AppealVariant Appeals = {};
  // What the list of windows shows of the open ones: caption, name of the form.
  std::vector<std::pair<QString, QString>> WindowList = {};
};

const ProgramVariant& Variant();
void ChooseVariant(QChar kind);  // S, U or O; called once, by the program's start
