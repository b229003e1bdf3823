// "Hromadné zastavení přij. řízení" and "Doplnění důvodu nepřijetí": one decision is written into every application of
// the list. Who cannot be stopped stands in a protocol.
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/other_applications.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/batch_dialog.h"
#include "domain/letters/dispatcher/applicant_conditions.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/questions_about_documents.h"
#include "programs/applicant/record/application_save.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

// Every run takes the whole list.
struct DecisionForAll : BatchDialog {
  // Shared by both dialogs below. A derived dialog supplies its own check of the entries and the
  // Step that writes one application; the walk over the list, its texts and its end come from
  // here.
  UI(TLabel, LUchazec)

 protected:
  DecisionForAll(const QString& name, const QString& caption)
      : BatchDialog(name, caption, { .Interrupt = "BPrerus" }) {}
  Item LastOne() { return Row({ Label("Poslední zpracovaný uchazeč:"), Fill(LUchazec) }); }
  // Both constructors call this last, after Body() has laid out the controls. The choices RGod and
  // RGzmena are hidden, so the user cannot pick another part of the list.
  void FromTheFirst() {
    SetVisible({ RGod, RGzmena }, false);
    LUchazec.SetAccelerator(false);
    Prepare();
  }
  virtual bool CheckDecision() = 0;
  bool CheckEntries() override {
    // RGod cannot be seen here, so it is put back to its first item before the derived dialog
    // judges its own entries.
    RGod.SetItemIndex(0);
    return CheckDecision();
  }
  void Begin(ListWalk& walk) override {
    // The questions asked beforehand count the applications by ShownListCondition(). The walk has
    // to keep to the filtered ones as well, or it would change more than the user has confirmed.
    walk.OnlyFiltered = true;
    // The protocol and the messages read "ID přihlášky 801 (Černá Eva): why".
    walk.Name = [](Dataset& listed) {
      // The words before the number take 13 characters, so a width of 23 leaves ten for the number
      // itself.
      return FitToWidth("ID přihlášky " + listed["UIDENT"].Text(), 23, true) + " (" + listed["UPRIJMENI"].Text() + " " +
             listed["UJMENO"].Text() + ")";
    };
    walk.Before = [this](Dataset& listed) {
      // The name is set ahead of the step, so after a run that broke off the label shows the
      // applicant at whom it stopped.
      LUchazec.SetText(listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text());
      return true;
    };
  }
  void End(const WalkEnd& end) override {
    ShowWalkFaults(end);
    // After a finished run the start button stays disabled, so the same decision is not written
    // twice. A run that was interrupted or failed can be started again from the same dialog.
    BPracuj.SetEnabled(end.Why != WalkEnd::Finished);
    BZmiz.SetFocus();
  }
};

// ---- the procedure is stopped, or goes on

constexpr char kUnpaid[] = "P", kNotMended[] = "V";  // the reasons for those who have not paid, or left defects

struct TFHromZastavPr : DecisionForAll {
  // The box gives the direction of the whole run: ticked, the procedure is stopped with a day and
  // a reason; cleared, it is resumed. Step() writes the flag, the day and the reason together and
  // then puts the fee in order.
  UI(TCheckBox, chbZastav)
  UI(TEdit, eDatum, eDuvod)
  UI(TComboBox, cbDuvod)

  TFHromZastavPr();

 private:
  static bool ConfirmResumed();
  bool CheckDecision() override;
  void RequireStoppable(Dataset& application) const;
  static void RequireResumable(Dataset& application);
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;

  // Step() adds to it and End() shows and empties it, so a second run from the same dialog does
  // not repeat the remarks of the first.
  QStringList corrected_;  // and what else the clerk has to see to
};

TFHromZastavPr::TFHromZastavPr() : DecisionForAll("FHromZastavPr", "Hromadné vyplnění Zastavení příj. řízení") {
  Body({ chbZastav("&Usnesení o zastavení řízení "), Lines({ { Label("&Datum zastavení"), Row({ eDatum, Spring }) },
                                                              { Label("Dů&vod zastavení"), Coded(eDuvod, cbDuvod) } }),
         LastOne(), Spring, Progress(), BatchButtons() },
       460);
  eDatum.SetMaxLength(10);
  eDuvod.SetMaxLength(10);
  eDuvod.SetLetters(Letters::Upper);
  BindCodeList({ .Table = "TZASTAVENEPR", .CodeEdit = &eDuvod, .Picker = &cbDuvod });
  chbZastav.SetChecked(true);
  // The box was ticked before this handler was set, so that first tick proposes no day. A later
  // click that ticks it puts today in, but leaves a day the user has already entered.
  chbZastav.OnClick = [this](TComponent*) {
    if (chbZastav.Checked() && eDatum.Text().trimmed().isEmpty()) eDatum.SetText(DateToText(Clock().date()));
  };
  FromTheFirst();
}

// Whoever has withdrawn stands in the list beside those who have paid meanwhile.
bool TFHromZastavPr::ConfirmResumed() {
  // The stopped applications of the list are counted by reason, and a reason without a name in the
  // code list shows as "bez důvodu". If nobody is stopped, there is nothing to resume and no
  // question is asked.
  QStringList reasons;
  for (Dataset& stopped :
       Rows("select UDUVODZASTAVENI DUVOD, count(*) POCET from NUCHA where UZASTAVENEPRIJRIZ = 'A' and " +
            OpenFileCondition() + " and " + ShownListCondition() + " group by UDUVODZASTAVENI order by 1"))
    reasons << DefaultIfEmpty(GetCodeName("TZASTAVENEPR", stopped["DUVOD"].Text()), "bez důvodu") + ": " +
                   stopped["POCET"].Text();
  return reasons.isEmpty() || AskYesNo("Zastavené přijímací řízení se obnoví u všech uchazečů ze seznamu:\r\n\r\n" +
                                           reasons.join("\r\n") + "\r\n\r\nChcete pokračovat",
                                       true);
}

bool TFHromZastavPr::CheckDecision() {
  const QString reason = TrimEntry(eDuvod);
  // The entries are checked before any question, so the user does not confirm something that is
  // then refused for a missing day or reason.
  if (!CheckStopEntry({ .Box = chbZastav,
                        .Date = eDatum,
                        .ReasonControl = cbDuvod,
                        .Stop = chbZastav.Checked(),
                        .Reason = reason,
                        .DateLabel = "Datum rozhodnutí",
                        .ReasonLabel = "Důvod zastavení" }))
    return false;
  // From here the two directions part: resuming asks about those who are stopped, and stopping
  // asks only for the reason kUnpaid, because that one also cancels fees.
  if (!chbZastav.Checked()) return ConfirmResumed();
  return reason != kUnpaid ||
         AskYesNo(
             "Důvod " + Quoted(GetCodeName("TZASTAVENEPR", kUnpaid)) +
                 " lze použít jen u nezaplacených přihlášek. Zaplacené přihlášky zastaveny nebudou.\r\nU zastavených přihlášek bude zneplatněn poplatek za přijímací řízení.\r\n\r\nChcete pokračovat",
             true);
}

void TFHromZastavPr::RequireStoppable(Dataset& application) const {
  // Whoever fails a check is thrown out as LeftOut before anything is written, and the first check
  // that fails gives the reason in the protocol. Without this one a second run would overwrite the
  // day and reason of the earlier stop.
  if (application["UZASTAVENEPRIJRIZ"].AsFlag()) throw LeftOut{ "uchazeč už má pozastavené řízení" };
  if (!IsUndecided(application))
    throw LeftOut{ "\"Rozhodnutí děkana v 1. stupni\" není ve stavu \"rozhodnutí nebylo vydáno\"" };
  if (application["UVPRDOPLNOVACI"].AsFlag()) throw LeftOut{ "uchazeč je přijat v doplňovacím řízení" };
  if (eDuvod.Text() == kUnpaid && DefaultIfEmpty(application["UPLATBA"].Text(), "N") != "N")  // nor when a part is paid
    throw LeftOut{ "Nelze zadat důvod zastavení " + Quoted(GetCodeName("TZASTAVENEPR", kUnpaid)) +
                   ". Přihláška je vedena jako zaplacená." };
  // The last day still belongs to the term: with a deadline on the 15th the application is left
  // out on the 15th and passes on the 16th. For other reasons the date stays null, which in Qt is
  // earlier than any valid day, so the check passes.
  if (const QDate due = eDuvod.Text() == kUnpaid ? LastDayToPayAdmission(application["UIDENT"].AsInt()) : QDate();
      due >= Clock().date())
    throw LeftOut{ "lhůta k zaplacení ještě běží, do " + DateToText(due) };
  // These two reasons claim something that can be verified in the records, so each has its own
  // check. Other reasons give an empty text and pass.
  const QString why = eDuvod.Text() == kUnpaid      ? WhyFeeIsNotOwed(application["UIDENT"].AsInt())
                      : eDuvod.Text() == kNotMended ? WhyDefectsAreNotLeft(application["UIDENT"].Text())
                                                    : QString();
  if (!why.isEmpty()) throw LeftOut{ why };
  if (IsApplicantFileElsewhere(application["USPIS"].Text()))
    throw LeftOut{ "Nelze zastavit přij. řízení. Přihláška je uzamčena pro úpravy" };
}

// Meanwhile he may have applied anew, or a substitute may have got his place.
void TFHromZastavPr::RequireResumable(Dataset& application) {
  const auto of = [&](const char* column) { return application[column].Text(); };
  // The comparison takes the person, the year and the whole choice of study from the stopped
  // application. If another one matches, resuming this one would leave the applicant with two for
  // the same study.
  if (HasSameStudy({ .OfApplicant = true,
                     .Person = application["UOIDENT"].AsInt(),
                     .Year = application["USKR"].AsInt(),
                     .Faculty = of("UFAK"),
                     .Programme = of("USTUPR"),
                     .Kind = of("UDRUH"),
                     .Form = of("UFST"),
                     .Field = of("UOBOR"),
                     .Course = of("UCZV") }))
    throw LeftOut{ "uchazeč má mezitím jinou takovou přihlášku" };
  // Places are counted only for an applicant who would take one; if StaysAway() holds, a full
  // course does not matter.
  if (!StaysAway(application) && PlacesOfCourse(of("UCZV"), of("USKR"), of("UFAK")).Full())
    throw LeftOut{ "kapacita kurzu je mezitím naplněna. Nad stanovený limit lze řízení obnovit jen v přihlášce" };
}

void TFHromZastavPr::Step(Dataset& listed) {
  const int key = listed["UIDENT"].AsInt();
  const bool stop = chbZastav.Checked();
  // The row is read afresh and locked, so nobody can change it between the checks and the writing.
  // The list may have been loaded long before.
  QueryRows application =
      Rows("select * from PRIHLASKA where UIDENT = :ID for update", { { "ID", key } }, "Chyba při kontrole dat");
  if (application.Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
  if (stop) RequireStoppable(application);
  // An application that is not stopped needs no check for resuming, but it still goes through the
  // change below.
  if (!stop && application["UZASTAVENEPRIJRIZ"].AsFlag()) RequireResumable(application);
  ChangeListedApplication(listed, [&](Dataset& row) {
    row["UZASTAVENEPRIJRIZ"].Set(stop ? "A" : "N");
    row["UDZASTAVENEPRIJRIZ"].Set(EnteredDate(eDatum));
    row["UDUVODZASTAVENI"].Set(EnteredText(eDuvod));
  });
  // The fee is touched after the change has gone through. If that throws, the fee stays as it was.
  if (stop && eDuvod.Text() == kUnpaid) CancelAdmissionFees(key);
  // For other reasons the fee is not cancelled here. What FeeOfStoppedCourse() returns goes to the
  // clerk with the name and number of the application.
  const QString course = stop && eDuvod.Text() != kUnpaid ? FeeOfStoppedCourse(key) : QString();
  if (!course.isEmpty())
    corrected_ << listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text() + " (" + QString::number(key) +
                      "): " + course;
  // The row in "application" was read before the change, so it still holds the former flag and
  // reason. The new values could not tell that the stop was for an unpaid fee.
  if (!stop && application["UDUVODZASTAVENI"].Text() == kUnpaid) RestoreAdmissionFee(key);
  if (!stop && application["UZASTAVENEPRIJRIZ"].AsFlag()) corrected_ << CorrectedElsewhere(application);
}

void TFHromZastavPr::End(const WalkEnd& end) {
  // The base gets just the way the run ended, without the faults, because these go to the protocol
  // below and would otherwise be shown twice.
  DecisionForAll::End({ .Why = end.Why });
  // CorrectedElsewhere() is added without a test for empty text, so the empty remarks are dropped
  // here before they are joined.
  corrected_.removeAll("");
  if (!corrected_.isEmpty()) ShowMsgLarge(corrected_.join("\r\n\r\n"));
  corrected_.clear();
  if (end.Faults.isEmpty()) return;
  // The fault that broke the run is the last one in the list. It is shown at once as well as
  // saved, while those left out are found in the protocol.
  if (end.Why == WalkEnd::Failed) ShowMsg(end.Faults.last().trimmed());
  SaveListToTextFile(end.Faults + QStringList{ "", "Vytvořeno: " + Clock().toString("dd.MM.yyyy hh:mm:ss") },
                     { .FileName = DocumentsDir + "PROTOKOL_Hrom. zastaveni rizeni.txt" });
}

// ---- why nobody of the list was admitted

struct TFHromNelzePr : DecisionForAll {
  // The reason is kept in Czech and in English. With the box ticked the Czech one is required and
  // the English one may stay empty; with the box cleared both must be empty.
  UI(TCheckBox, chbNelze)
  UI(TEdit, eDuvod, eDuvodA)

  TFHromNelzePr();

 private:
  bool ConfirmOverwriting() const;
  bool CheckDecision() override;
  void Step(Dataset& listed) override;
};

TFHromNelzePr::TFHromNelzePr() : DecisionForAll("FHromNelzePr", "Hromadné doplnění důvodu nepřijetí") {
  Body({ chbNelze(" &Uchazeč nebyl přijat, protože nesplnil podmínku"),
         Lines({ { Label("&Důvod nepřijetí"), eDuvod }, { Label("Důvod nepřijetí (&AJ)"), eDuvodA } }), LastOne(), Spring,
         Progress(), BatchButtons() },
       560);
  for (TEdit* reason : { &eDuvod, &eDuvodA }) reason->SetMaxLength(1333);
  eDuvod.SetHint("Důvod nepřipuštění k přijímací zkoušce (česky)");
  eDuvodA.SetHint("Důvod nepřipuštění k přijímací zkoušce (anglicky)");
  FromTheFirst();
}

// What was written for a single applicant stands in his decision.
bool TFHromNelzePr::ConfirmOverwriting() const {
  // When the reason is being cleared, the parameter may arrive as null, and a comparison with null
  // matches no row. nvl puts "-" in its place, so the existing reasons are counted and the user is
  // asked before they are deleted.
  const int others =
      Value("select count(*) from NUCHA where UDUVODNELZEPR is not null and UDUVODNELZEPR <> nvl(:DUVOD, '-') and " +
                OpenFileCondition() + " and " + ShownListCondition(),
            { { "DUVOD", eDuvod.Text() } }, "Nepodařilo se zjistit dosavadní důvody nepřijetí")
          .toInt();
  return others == 0 ||
         AskYesNo(QString("Počet uchazečů ze seznamu, kteří už mají jiný důvod nepřijetí: %1\r\nOpravdu ho chcete %2")
                      .arg(others)
                      .arg(chbNelze.Checked() ? "přepsat" : "vymazat"),
                  true);
}

bool TFHromNelzePr::CheckDecision() {
  const QString czech = TrimEntry(eDuvod), english = TrimEntry(eDuvodA);
  // The questions follow one another and the first "no" ends them, so nothing is asked once the
  // user has declined.
  if (chbNelze.Checked())
    return CheckFilled(eDuvod, "Důvod nepřijetí") && ConfirmOverwriting() && ConfirmReasonWithUnjudged(List());
  // With the box cleared the cursor goes to the entry that is filled: if the Czech one is empty,
  // the fault must be in the English one.
  return czech.isEmpty() && english.isEmpty()
             ? ConfirmOverwriting()
             : Refuse({ czech.isEmpty() ? eDuvodA : eDuvod },
                      "Důvod nepřijetí:\r\npoložka může být vyplněna jen v případě zaškrtnutí " +
                          Quoted(chbNelze.Text().remove('&').trimmed()));
}

void TFHromNelzePr::Step(Dataset& listed) {
  // The checks stand inside the change, so they judge the row that is about to be written. They
  // come before the first Set(), and whoever is left out keeps his former values.
  ChangeListedApplication(listed, [this](Dataset& row) {
    const bool admitted = IsAdmittingResult(row["UVPR"].Text()) ||
                          IsAdmittedLater(row["UVPRDOPLNOVACI"].Text(), row["UVPRPREZKUM"].Text());
    // Being admitted bars only the ticked box. The flag can still be cleared for someone who has
    // been admitted.
    if (chbNelze.Checked() && admitted) throw LeftOut{ "uchazeč je přijat" };
    // A result that stands matters only if the flag would change. With UNELZEPR already "A" and
    // the box ticked, just the wording of the reason is replaced, and that is let through.
    if (const QString why = WhyResultStands(row); row["UNELZEPR"].AsFlag() != chbNelze.Checked() && !why.isEmpty())
      throw LeftOut{ why };
    row["UNELZEPR"].Set(chbNelze.Checked() ? "A" : "N");
    row["UDUVODNELZEPR"].Set(eDuvod.Text());
    row["UDUVODNELZEPRA"].Set(eDuvodA.Text());
  });
}

// Makes the handler of a menu command for one of the dialogs. The list tab is shown first because
// the dialog works on that list; the window lives until it is closed.
template <class Window>
Event Deciding() {
  return WithApplication([](TFUchazec& f) {
    f.ShowListTab();
    Window().ShowModal();
  });
}

}  // namespace

// The object is static, so the commands are registered at the start of the program, before anyone
// opens the window.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MZastaveniRizeni.OnClick = Deciding<TFHromZastavPr>();
  f.MHromNelzePr.OnClick = Deciding<TFHromNelzePr>();
});

static const ApplicantPicture stop("FHromZastavPr", [](TFUchazec&) { return new TFHromZastavPr; }),
    reason("FHromNelzePr", [](TFUchazec&) { return new TFHromNelzePr; });
