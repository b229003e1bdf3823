/*
 * Answers the print commands of the student window: results of examinations, documents of a
 * doctoral plan, confirmations and graduation invitations. The web prints go one way: a current
 * study is demanded, a dialog asks for the details, its answers become address parameters, and a
 * WebPrint carries them to PrintDocumentViaWeb. A cancelled dialog returns an empty optional,
 * which ends the command with no output. Invitations, and visa confirmations for which a template
 * exists, go through HromadnePIS instead. The registration at the end ties the handlers to the
 * menu items of the window.
 */
#include "programs/student/prints/print_menu.h"

#include "common/sql/statements.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/options/print_templates.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_length.h"
#include "platform/house.h"
#include "programs/student/dialogs/confirmation_choice.h"
#include "programs/student/dialogs/years_and_semesters_dialog.h"
#include "programs/student/doctoral/plan_print_dialogs.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"

static constexpr int kResultsPrint = 2, kCourseGraduationPrint = 9, kRigorousGraduationPrint = 19;
static constexpr int kDaysBeforeNewYear = 90;
static const QString kNothingToPrint = "Není co tisknout";

// Does nothing while another tab is in front, so a print causes no reload of a tab that nobody
// sees.
static void RefreshDocumentsTab(TFStudent& f) {
  if (f.SNotes.ActivePage() == &f.tsPisemnosti) f.MObnovaClick();
}

// ---- results of examinations

std::optional<YearsAndSemesters> AskYearsOfResults(const QString& studies) {
  // Both inner selects are aggregates, so each gives one row even when it finds nothing, and the
  // outer min and max skip the nulls. A study with a next state is offered one year more: SROKP
  // 2021, SSKR 2023 and a filled SNSTAV give 2021 to 2024. The argument is put in twice, inside
  // "in (…)", so a key and a subselect both fit.
  const QString sql = R"(
    select min(OD) OD, max(DO) DO
      from (select min(ZSKR) OD, max(ZSKR) DO from ZKOUS where ZIDENT in (%1)
             union all
            select min(nvl(SROKP, SSKR)), max(to_char(nvl(SSKR, SROKP) + case when SNSTAV is null then 0 else 1 end))
              from STUDIUM where SIDENT in (%1)))";
  QueryRows years = Rows(sql.arg(studies), {}, "Chyba při zjišťování akad. roků pro tisk (ze ZKOUS)");
  const int to = years["DO"].AsInt();
  // With no known beginning the last year stands for it, so a single year is offered.
  return ChooseYearsAndSemesters(years["OD"].IsNull() ? to : years["OD"].AsInt(), to);
}

QString YearsInAddress(const YearsAndSemesters& years) {
  QString address;
  // The last character of an item is the semester and the rest is the year. "20251" becomes
  // "&skr[]=2025&sem2025=1", while "20253" becomes just "&skr[]=2025": a 3 names no semester, and
  // the year goes alone.
  for (const QString& item : years.Items) {
    address += "&skr[]=" + item.chopped(1);
    if (!item.endsWith('3')) address += "&sem" + item.chopped(1) + "=" + item.right(1);
  }
  return address;
}

static void PrintResults(TFStudent& f) {
  RequireWebPrints();
  const std::optional<YearsAndSemesters> years = AskYearsOfResults(QString::number(RequireStudy(kNothingToPrint)));
  if (!years) return;
  WebPrint print{ .Record = f.QStudVyber,
                  .Document = kResultsPrint,
                  .Params = "?sident=" + f.CurrentKey() + YearsInAddress(*years),
                  .Language = years->Language,
                  .OnlyPassed = years->OnlyPassed };
  PrintDocumentViaWeb(print);
}

// ---- the individual plan of a doctoral student

static QString PlanDocumentAddress(Dataset& study, int plan, const IspDocument& chosen) {
  // The parameter kdoid has to stay last here, because the callers below append its value directly
  // to this text.
  const QString appointed = "&funkce=" + chosen.Function + "&kdo_zdroj=referent&kdoid=";
  if (chosen.Kind == kDecreePrint) return appointed + "%%%";  // the print puts the study's referent there
  const QString address = "?sident=" + study["SIDENT"].Text() + "&fak=" + study["SFAK"].Text();
  if (chosen.Kind == kAppointmentPrint || chosen.Kind == kRecallPrint)
    return address + appointed + study["SREF"].Text();
  // The joined separator starts each year after the first: 2023 and 2024 give
  // "&skr[]=2023&skr[]=2024". Other documents send no years.
  const QString years = chosen.Kind == kEvaluationPrint ? "&skr[]=" + chosen.Years.join("&skr[]=") : QString();
  return address + "&planid=" + QString::number(plan) + "&kdoid=" + CurrentUserId + years;
}

static void PrintPlanDocument(TFStudent& f) {
  IspOffer offer{ .Study = RequireStudy(kNothingToPrint) };
  if (f.QStud1["SDRUH"].Text() != "D") RefuseCommand("Není co tisknout, student není doktorand");
  // A negative plan ends the command quietly, while 0 means that the student has no plan and is
  // refused with a message.
  const int plan = GetDoctoralPlanId(f.CurrentKey());
  if (plan < 0) return;
  if (plan == 0) RefuseCommand("Není co tisknout, student nemá žádný plán");
  RequireWebPrints();
  // A plan may have several rows for one year, so the years are read distinct and in order; rows
  // of type 'a' offer no year.
  for (Dataset& row : Rows("select distinct ROK from PHD_ROCNI where PLANID = :PLAN and TYP <> 'a' order by ROK",
                           { { "PLAN", plan } }, "Nepodařilo se zjistit roky pro \"Tisk ročního hodnocení\""))
    offer.Years << row["ROK"].Text();
  const std::optional<IspDocument> chosen = ChooseIspDocument(offer);
  if (!chosen) return;
  // A decree names the student, the referent and the language, which only the whole row of the view has.
  QueryRows study = Rows("select * from STUD where SIDENT = :ID", { { "ID", offer.Study } });
  const bool decree = chosen->Kind == kDecreePrint;
  // A decree shows its messages wherever it goes. Another document shows them unless it is stored
  // in the work folder, and a stored document is opened, whichever kind it is.
  WebPrint print{ .Record = study,
                  .Document = chosen->Kind,
                  .Params = PlanDocumentAddress(study, plan, *chosen),
                  .Language = chosen->Language,
                  .ToWorkFolder = chosen->ToWorkFolder,
                  .ShowMessages = decree || !chosen->ToWorkFolder,
                  .OpenFile = chosen->ToWorkFolder,
                  .AppointmentType = chosen->AppointmentType,
                  .Signing = chosen->Signing };
  PrintDocumentViaWeb(print);
  RefreshDocumentsTab(f);
}

// ---- confirmations

// A closed study may be confirmed for the coming year shortly before it begins, when it may still last then.
static bool MayLastInto(int year, Dataset& study) {
  // Gives a null date when the calendar has no beginning for that semester, which the test below
  // relies on.
  const auto begin = [&](const char* semester) {
    const Where which("SEM = :SEMESTER", { { "SEMESTER", semester } });
    return GetCalendarDate(
               { .Column = "OD", .Event = "AKADSEM", .Year = year, .Faculty = StudyFaculty, .Condition = which })
        .value_or(QDate());
  };
  const QDate winter = begin("1");
  // Both semesters must be in the calendar already. With a winter beginning on 1 October 2025 the
  // limit is 3 July, and the comparison is strict, so the coming year opens on 4 July; the study's
  // greatest length must also end after 1 October.
  return !winter.isNull() && !begin("2").isNull() && Clock().date() > winter.addDays(-kDaysBeforeNewYear) &&
         GetMaxStudyLength(study["SIDENT"].AsInt()).End > winter;
}

// The set keeps the years ascending and without duplicates, though several rules may add the same
// one. A study in state U with SSKR 2023 and SROKP 2021, in the current year 2025, gives 2022,
// 2023, 2024 and 2025, and 2026 too if MayLastInto agrees. A study in state A, P or Z, or one
// without a year, gives an empty list.
static QStringList YearsToConfirm(TFStudent& f) {
  Dataset& study = f.QStud1;
  if (IsOneOf(study["SSTAV"].AsLetter(), "APZ") || study["SSKR"].IsNull()) return {};
  const int own = study["SSKR"].AsInt();
  const int current = StudyFacultyParams.pmAktSkr;
  std::set<int> years{ own };
  if (study["SROKP"].AsInt() < own) years.insert(own - 1);
  // The year is taken from the first four characters of the window's field. Text that is not a
  // number gives 0 and adds nothing, and a year beyond the next one is left out.
  const int prepared = f.Enskr.Text().left(4).toInt();
  if (IsStudying(study["SNSTAV"].AsLetter()) && prepared && prepared <= current + 1) years.insert(prepared);
  if (study["SSTAV"].AsLetter() == 'U') {
    for (int year = own + 1; year <= current; ++year) years.insert(year);
    if (MayLastInto(current + 1, study)) years.insert(current + 1);
  }
  QStringList texts;
  for (const int year : years) texts << QString::number(year);
  return texts;
}

// The place and the extra text share one field of the print, so the document decides which of them
// is sent. Messages and opening exclude each other.
static void PrintConfirmation(TFStudent& f, const ChosenConfirmation& chosen, int document, const QString& address) {
  WebPrint print{ .Record = f.QStud1,
                  .Document = document,
                  .Params = address,
                  .Language = chosen.Language,
                  .ToWorkFolder = chosen.ToWorkFolder,
                  .ShowMessages = !chosen.Open,
                  .OpenFile = chosen.Open,
                  .WebParams = document == kAttendanceConfirmation ? chosen.Place : chosen.ExtraText };
  PrintDocumentViaWeb(print);
}

static void ConfirmDegreeStudy(TFStudent& f, ConfirmationOffer offer) {
  offer.Years = YearsToConfirm(f);
  // Looked up without messages, since a missing template is no error here: the visa confirmation
  // then comes from the web like the others.
  offer.VisaTemplate = LoadPrintTemplate({ .Record = f.QStudVyber, .Code = "PRODLVIZ", .ShowMessages = false }).Found();
  offer.NeedsVisa = f.LVizovaPovinnost.Visible();
  // The web prints are demanded before the dialog unless the visa confirmation is both needed and
  // available as a template.
  if (!offer.NeedsVisa || !offer.VisaTemplate) RequireWebPrints();
  const std::optional<ChosenConfirmation> chosen = AskConfirmationPrint(offer);
  if (!chosen) return;
  if (chosen->Document == kVisaConfirmation && offer.VisaTemplate) {
    HromadnePIS({ .Code = "PRODLVIZ" });
    return;
  }
  // Each document that the dialog can return needs its code here. Reading a missing key of a
  // constant map gives an empty string and no error, so the address would go out with an empty
  // "kod".
  static const QMap<int, QString> codes{
    { kStudyConfirmation, "stud" },     { kCourseConfirmation, "prub" }, { kInterruptionConfirmation, "prer" },
    { kGraduationConfirmation, "abs" }, { kVisaConfirmation, "vizum" },  { kAttendanceConfirmation, "ucastst" }
  };
  QString address = "&kod=" + codes[chosen->Document] + "&sident=" + f.CurrentKey() + "&uziv=" + CurrentUserId;
  if (!chosen->Year.isEmpty()) address += "&rok=" + chosen->Year;
  if (chosen->Signed) address += "&cert=1";
  if (chosen->Logo) address += "&logo=1";
  PrintConfirmation(f, *chosen, chosen->Document, address);
}

static void ConfirmOtherGraduation(TFStudent& f, ConfirmationOffer offer) {
  if (offer.State != "A") RefuseCommand("Není co tisknout, u tohoto druhu studia se potvrzuje jen absolvování");
  const auto of = [&f](const char* column) { return f.QStud1[column].Text(); };
  // Checked before the dialog, so that nobody fills in choices for a course whose documents cannot
  // be generated.
  if (offer.Kind == "P" &&
      GetCourseColumn("ZACATEK", { .Code = of("SCZV"), .Faculty = of("SFAK"), .Year = of("SROKP") }).isEmpty())
    RefuseCommand("Studentův kurz CŽV nemá vyplněno datum zahájení, nelze k němu generovat doklady.");
  RequireWebPrints();
  offer.GraduationOnly = true;
  const std::optional<ChosenConfirmation> chosen = AskConfirmationPrint(offer);
  if (!chosen) return;
  // The two prints take their parameters in different shapes. Kind R adds "&logo=1" when a logo is
  // wanted, while the other names a variant in each case: b with the logo, a without it.
  if (offer.Kind == "R") {
    const QString logo = chosen->Logo ? "&logo=1" : "";
    return PrintConfirmation(f, *chosen, kRigorousGraduationPrint,
                             "&kod=absrigo&sident=" + f.CurrentKey() + "&uziv=" + CurrentUserId + logo);
  }
  PrintConfirmation(f, *chosen, kCourseGraduationPrint,
                    "?sident=" + f.CurrentKey() + "&pdf=potvrzeni&oident=" + CurrentUserId +
                        "&varianta_potvrzeni=" + (chosen->Logo ? "b" : "a"));
}

static void PrintStudyDocument(TFStudent& f) {
  RequireStudy(kNothingToPrint);
  // Kind and state are cut to their first letter, which is what the comparisons in both branches
  // expect.
  const ConfirmationOffer offer{ .Kind = f.QStud1["SDRUH"].Text().left(1), .State = f.QStud1["SSTAV"].Text().left(1) };
  IsDegreeStudy(offer.Kind) ? ConfirmDegreeStudy(f, offer) : ConfirmOtherGraduation(f, offer);
  RefreshDocumentsTab(f);
}

// ---- invitations

static void PrintInvitation(TFStudent& f, bool wholeList) {
  RequireStudy(kNothingToPrint);
  Dataset& study = f.QStud1;
  // This condition binds the print for one study. For the whole list it is not applied, and the
  // list goes to HromadnePIS as it is.
  const bool invited =
      study["SSTAV"].AsLetter() == 'A' && !study["SDDIPL"].IsNull() && IsDegreeOrRigorous(study["SDRUH"].AsLetter());
  if (!wholeList && !invited) RefuseCommand("Pro toto studium nelze tisknout pozvánku na promoci.");
  // Taken before the print and before QStud1 is closed, so that the refresh gets the study that
  // was current at the click.
  const QString key = f.CurrentKey();
  HromadnePIS({ .Code = "POZVPROM", .List = &f.QStudVyber, .WholeList = wholeList });
  f.QStud1.Close();
  f.RefreshList(key);
}

static const StudentCommands commands([](TFStudent& f) {
  // The state is worked out at each click on the menu, because both the faculty's parameter and
  // the editing may have changed since the last one.
  f.MTisky1.OnClick = [&f](TComponent*) {
    SetEnabled({ f.MExtGenerator, f.MExtGenerator1 }, !GetFacultyParams().pmExtGenerator.isEmpty() && !f.Editing());
  };
  f.MTiskPDFVyslZk.OnClick = [&f](TComponent*) { PrintResults(f); };
  f.MTiskPDFISP.OnClick = [&f](TComponent*) { PrintPlanDocument(f); };
  f.mTiskPDFDoklad.OnClick = [&f](TComponent*) { PrintStudyDocument(f); };
  f.MTisk1PozvProm.OnClick = [&f](TComponent*) { PrintInvitation(f, false); };
  f.MTiskPozvProm.OnClick = [&f](TComponent*) { PrintInvitation(f, true); };
});
