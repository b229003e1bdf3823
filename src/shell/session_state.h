// The values of the running session that the whole program reads: who works, in which role and faculty, and what
// the installation and its faculties are set to. Each is written only by the file that its comment names.
#pragma once

// Program and login: written by common/program_kind, programs/start/program_start, programs/start/login_window,
// programs/start/role_choice. Which program runs: S students, U applicants, O appeals; K writes its messages to a log
// file. To choose between students' and applicants' records ask AgendaLetter().
inline QChar RunningProgram = ' ';
inline QString ExeVersion = "1.0.0.1";
inline QString LogFileName;           // kind K only
inline bool IsRestrictedMode = true;  // started with the launch code of the restricted mode
inline bool IsLdapMode = false;
inline bool IsTestDbHost = false;
inline bool ConnectAllowed = true;  // false once the message loop runs
inline bool IsGestureLogin = false;
inline QString CurrentLogin;   // database user name of the user
inline QString CurrentUserId;  // OIDENT; "-1" for the administrative accounts
inline QString CurrentUserName, CurrentUserNameTitled, CurrentUserPersonalNo;
inline QString CurrentDbUser;        // the account the session is connected under, upper case
inline QString CurrentEmployeeCode;  // of the chosen faculty
inline QString CurrentFaculty;       // or the installation code for the whole university
inline QString RoleFaculty, RoleReferent, RoleDepartment;
inline int CurrentRoleId = 0;
inline QStringList UserRoleList;                         // the user's role lines, see programs/start/role_choice
inline QString RoleHistoryClass;                         // which changes of studies the role sees; "6" = all
inline bool HasEnrolmentCountAttributes = false;         // subjects may say how often they can be enrolled
inline int FeesAcademicYear = 0;                         // 0 = the installation keeps no fee years
inline bool IsFacultyView = true;                        // the user works within one faculty
inline bool LoadSemafor = true;                          // run the control checks at the start
inline QString PersonTablePrefix;                        // "ST" while persons stand in STOSOBA
inline QString OnlineHelpDocument;                       // id of the help page in use
inline const QString DefaultHistoryDate = "01.01.1348";  // a value that held from the beginning

// The installation's record: written by programs/start/installation_record.
inline QString InstallationCode;
inline bool IsMultiFaculty = false;
inline QString WebAppUrl, RecordsServiceUrl, RecordsServiceLogin, RecordsServicePassword;
inline QString ParSmtp, ParSpravceEmail, ParProstredi, ParSaltMail, ParMsmtUrlUch, ParIcoDicInfo, ParBbmOrgUrl,
    ParBbmOrgLogin, ParBbmOrgHeslo;
inline QChar ParOsobaSluc = ' ';
inline bool ParBlokaceLoginu = false, ParBlokaceUcit = false, ParBlokaceUstav = false, ParVlastniOboryProStaz = false,
            ParJenTest = false, ParBodyDleSplCelk = false, ParSplnDleReq = false, ParOsFoto = false;
inline int ParLimitK = 730, ParSpDoLimit = 10, ParSpNadLimit = 15, ParDPredLim = 97, ParPrezerva = 30,
           ParPosunSpla = 14, ParPlusDny = 0;
inline QDateTime ParMezniDobHajoby, ParAbsDOdPovtrzovat;
inline QString ScholarshipTypeCondition;
inline bool ShowStateExamDeadlines = false, UsesPersonRegistry = false, CheckForeignCodes = false,
            CheckNameCharacters = false;

// Folders and the workstation's own settings: written by common/workstation_settings, programs/start/post_login_setup,
// shell/faculty_parameters and the dialog of working folders. Both end with a separator.
inline QString WorkDir, DocumentsDir;
inline QString RegistryTemporary, RegistryDocuments;  // as the user wrote them

// What follows from the faculties' parameters: written by shell/faculty_parameters.
inline const QDate HistoryStartDate(1999, 1, 1);
inline int ProgrammeMaxRepeats = 1;
inline QChar ProgrammeRepeatRestricted = 'N';
inline bool FacultyParamsLoaded = false;
inline int PlanAcademicYear = 1996, ExamEntryYear = 1995, ExamEntrySemester = 0;
inline QString CurrentAdmissionYear;
inline bool UsesSignatoryTable = false;  // letters take the signing dean or rector from the signatory records
inline QStringList FacultyDeanList;      // code padded to 5 characters, then the dean
inline QString CommonFacultyTown, CommonProgrammeTown;  // empty when towns differ
inline QString DefaultTown;                             // of the first faculty
inline bool TermOccupancyWatch = false, HasGraduationCeremonies = false, CheckUsedBirthNumbers = false,
            CheckUsedLogins = false, RetakeTermsConfigured = false;
