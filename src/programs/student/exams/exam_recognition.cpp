/*
 * Carries out the recognition of an examination: whether the row allows it, the reason and date
 * asked from the user, the fields that record it, and the credits that follow.
 * ConfirmRecognitionTimetableRemoval yields the Recognition that MarkRecognised writes into the
 * row. A RecognitionRun is passed along for several examinations, so that a reason chosen for all
 * is not asked again. An empty optional means the user gave up or no value could be determined.
 */
#include "programs/student/exams/exam_recognition.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/calendar/timetable_entries.h"
#include "domain/checks/check_settings.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_marks.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool CheckExamRowEditable(Dataset& exam, const QString& subjectFaculty) {
  // Shows the text and yields false, so that a refusal fits into one return.
  const auto refuse = [](void (*show)(const QString&), const QString& text) {
    show(text);
    return false;
  };
  if (const QString refusal = RefusalOfOtherFaculty(exam["ZPOVINN"].Text(), subjectFaculty); !refusal.isEmpty())
    return refuse(ShowWarning, refusal);
  // A pending edit is posted first, so the checks below read stored values. If that fails, the
  // edit is dropped and the error shown.
  try {
    exam.Post();
  } catch (const Error& error) {
    exam.Cancel();
    return refuse(ShowError, "Chyba: " + error.Text);
  }
  const QString fulfilment = exam["ZSPLSEM"].Text();
  // Each character of "1DIM" is a type of its own. A row with fulfilment U gets past this test.
  if (AtUniversity() && IsOneOf(exam["ZTYP"].Text(), "1DIM") && fulfilment != "U")
    return refuse(ShowWarning, "Státnice, diplomku, rigorózní zkoušku a rigorózní práci nelze uznávat");
  // Refuses without a message, unlike the other refusals here.
  if (exam["ZVYSL"].Text() == "U") return false;
  return fulfilment != "N" || refuse(ShowInformation, "Uznat lze jen splněný semestr povinnosti");
}

namespace {

struct TFVyberUDuvod : TVanteroForm {
  UI(TComboBox, cbUDuvod)
  UI(TEdit, EditUDuvod)
  UI(TCheckBox, chbVse)
  UI(TEdit, edDatum)
  UI(TButton, BOk, BZmiz)

  TFVyberUDuvod(const QString& subject, bool forSeveral)
      : TVanteroForm("FVyberUDuvod", "Důvod uznání zkoušky " + subject) {
    Body({ Label("Vyberte &důvod uznání zkoušky :"), cbUDuvod, EditUDuvod,
           chbVse("použít pro &všechny další označené zkoušky"),
           Row({ Label("Datum &původního splnění předmětu"), edDatum, Spring }),
           Buttons({}, { BOk("&OK"), BZmiz("&Návrat") }) },
         420);
    SetFixedSize(true);
    // The hidden field carries the code of the reason, preset from the settings, and the binding
    // below ties it to the visible list.
    EditUDuvod.SetVisible(false);
    EditUDuvod.SetText(ExamCheckSettings.UDuvod);
    chbVse.SetVisible(forSeveral);
    edDatum.SetMaxLength(10);
    BZmiz.SetHint("Přeruší se uznávání zkoušky");
    BindCodeListEdit({ .Table = "UDUVOD", .CodeEdit = &EditUDuvod, .Picker = &cbUDuvod, .Required = true });
    // The window closes with OK only when both the reason and the date pass; otherwise it stays
    // open for correction.
    BOk.OnClick = [this](TComponent*) {
      if (CheckCodeListBinding(cbUDuvod, "Důvod uznání zkoušky") &&
          CheckDateEdit({ edDatum, "Datum původního splnění předmětu" }))
        ModalResult = mrOk;
    };
  }
};

}  // namespace

static std::optional<Recognition> AskRecognitionReason(const QString& subject, RecognitionRun& run) {
  // Only the reason is carried over to further examinations. The date of first fulfilment belongs
  // to a single one, so it stays unset here.
  if (run.ReasonForAll) return Recognition{ .Reason = *run.ReasonForAll };
  TFVyberUDuvod window(subject, run.ForSeveral);
  if (window.ShowModal() != mrOk) return {};
  const QString reason = GetComboCode("UDUVOD", window.cbUDuvod);
  // Reached only after OK, so a cancelled window leaves the run as it was.
  if (window.chbVse.Checked()) run.ReasonForAll = reason;
  return Recognition{ .Reason = reason, .FirstPassed = EnteredDate(window.edDatum).date() };
}

std::optional<Recognition> ConfirmRecognitionTimetableRemoval(Dataset& exam, RecognitionRun& run) {
  const QString subject = exam["ZPOVINN"].Text();
  const int entries = CountTimetableEntries(exam);
  // A negative count gives up the recognition.
  if (entries < 0) return {};
  const QString question =
      "Protože se zkouška %1 označuje jako Uznaná,\r\nbude studentovi pro ak. rok/sem. %2/%3\r\nvymazána z rozvrhu. Souhlasíte";
  // The question is put only for a single examination with entries in the timetable; a run over
  // several skips it.
  if (entries > 0 && !run.ForSeveral &&
      !AskIcon(question.arg(Quoted(subject), exam["ZSKR"].Text(), exam["ZSEM"].Text())))
    return {};
  std::optional<Recognition> recognition = AskRecognitionReason(subject, run);
  // Nothing is removed here; the flag just records that entries exist.
  if (recognition) recognition->LeavesTimetable = entries > 0;
  return recognition;
}

// Sets the fields without posting, which is left to the caller.
void MarkRecognised(Dataset& exam, const Recognition& recognition) {
  exam["ZSPLSEM"].Set("U");
  exam["ZZACOU"].Set(recognition.Reason);
  exam["ZPUVDATUM"].Set(recognition.FirstPassed);
}

std::optional<int> GetSubjectCreditsForStudy(Dataset& exam) {
  const QString type = exam["ZTYP"].Text();
  const QString part = exam["ZNSEM"].Text();
  // A type of two characters whose part doesn't match the semester gets no value. That differs
  // from the 0 below, which is a definite number of credits.
  if (type.size() == 2 && part != exam["ZSEM"].Text()) return {};
  const QVariantMap key{ { "STUDY", exam["ZIDENT"].Value() }, { "MARX", exam["ZMARX"].Value() } };
  // The maximum ignores nulls, so an R on one part is enough when the other has no sign.
  if (Value("select max(ZSIGN) from ZKOUS where ZIDENT = :STUDY and ZMARX = :MARX", key) == "R")
    return 0;  // differential
  // The study is asked only when the installation is not in the list.
  const bool ects =
      Settings().EctsCreditInstallations.Contains(InstallationCode) ||
      Value("select SKREDITNI from STUDIUM where SIDENT = :ID", { { "ID", exam["ZIDENT"].Value() } }) == "A";
  const Where valid = MakeSubjectCondition(exam["ZPOVINN"].Text(), exam["ZSKR"].Text().toInt(), 'P');
  QueryRows subject = Rows("select * from POVINN where " + valid.Sql(), valid.Values);
  if (subject.Empty() || subject["VTYP"].Text() != type) return {};
  // The column name is put together: part 2 with ECTS reads V2EBODY, part 1 without it V1BODY.
  return subject[QString(part == "2" ? "V2" : "V1") + (ects ? "EBODY" : "BODY")].AsInt();
}

QString ChangeOfCredits(Dataset& recognised, int credits) {
  const int before = recognised["ZBODY"].AsInt();
  if (before == credits) return {};
  return QString("Uznání předmětu %1 je zrušeno. Jako uznaný měl body: %2, nyní má body: %3.")
      .arg(recognised["ZPOVINN"].Text())
      .arg(before)
      .arg(credits);
}

// Only the row of part 1 receives the total. Parts with 3 credits and null give 3. The sum is read
// from the table, so changed credits must be stored before this call.
void SumCreditsOfParts(Dataset& exam, const QString& failure) {
  Change(R"(
    update ZKOUS
       set ZBODYCELK = (select sum(nvl(p.ZBODY, 0)) from ZKOUS p where p.ZIDENT = :STUDY and p.ZMARX = :MARX)
     where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = '1')",
         { { "STUDY", exam["ZIDENT"].Value() }, { "MARX", exam["ZMARX"].Value() } }, failure);
}

// The sample is built for several examinations, so the check box is visible in it.
static const Picture picture("FVyberUDuvod", [](const QString&) { return new TFVyberUDuvod("INF101", true); });
