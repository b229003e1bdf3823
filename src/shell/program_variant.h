// What differs between the three programs, in one read-only structure chosen at the start. Shared windows and
// procedures ask it instead of testing which program runs.
#pragma once

struct PersonWindowVariant {
  bool KeepsRecords = true;       // parenthood, specific needs and recognitions are edited for the listed record
  bool ConsentsOfStudies = true;  // there is a current study to which a consent can belong
  bool HandsOverCards = true;
  bool TestsOfAdmissionYear = false;  // else the person's latest national tests are shown
};

struct AppealVariant {
  // Also the calls to the appellant, the data box of his representative, and the appeal's way back to the faculty.
  bool WholeRecord = false;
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
