/*
 * Gives one result to the undecided requests of a chosen type across the filtered applications,
 * one application at a time. CheckEntries validates the entries and fixes the decision date, Begin
 * resets the counters and gives the walk its callbacks, Step writes one request or throws LeftOut
 * with the reason, and End turns faults and notes into a text protocol. Counter and notes live in
 * the single window object and hold for one run.
 */
#include "domain/requests/bulk_request_results.h"

#include "common/forms/form_entries.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/batch_dialog.h"
#include "domain/letters/dispatcher/applicant_conditions.h"
#include "domain/requests/distance_enrolment_mail.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/request_saving.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"
#include "shell/session_state.h"

namespace {

struct TFHromZadostVysl : BatchDialog {
  UI(TEdit, eTypKod, eTyp, eVysledekKod, eDatum)
  UI(TSpeedButton, btTyp)
  UI(TComboBox, cbVysledek)
  UI(TMemo, mOduvodneni)
  UI(TLabel, LPosledni)

  TFHromZadostVysl();
  // The window is created on the first call and never deleted, so references and pointers to it
  // stay valid until the program ends.
  static TFHromZadostVysl& The() {
    static TFHromZadostVysl* const window = new TFHromZadostVysl;
    return *window;
  }
  void Start();

 protected:
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& application) override;
  void End(const WalkEnd& end) override;

 private:
  QString Reasons() const;

  // Assigned by CheckEntries once the date has passed its check; Step relies on it for comparison
  // and for the stored value.
  QDate decided_;
  // Counts applications reported through the Stored callback. Those left out are not in it, so End
  // adds them separately.
  int set_ = 0;
  // Remarks on requests that were set but need attention afterwards; they do not lower the count.
  QStringList notes_;
};

TFHromZadostVysl::TFHromZadostVysl() : BatchDialog("FHromZadostVysl", "Hromadné nastavení výsledku žádosti") {
  Body({ Lines({ { Label("Typ žádosti"), Coded(eTypKod, eTyp, btTyp) },
                 { Label("Výsledek žádosti"), Coded(eVysledekKod, cbVysledek) },
                 { Label("Datum výsledku žádosti"), Row({ eDatum, Spring }) } }),
         Label("Odůvodnění k výsledku žádosti"), Fill(mOduvodneni),
         Row({ Label("Poslední zpracovaný uchazeč:"), Fill(LPosledni) }), Progress(), BatchButtons() },
       560, 420);
  SetVisible({ RGod, RGzmena }, false);
  for (TEdit* code : { &eTypKod, &eVysledekKod }) {
    code->SetMaxLength(1);
    code->SetLetters(Letters::Upper);
  }
  eDatum.SetWidth(86);
  mOduvodneni.SetFieldLabel("Odůvodnění k výsledku žádosti");
  // The limit counts UTF-8 bytes, not characters: a letter such as "á" takes two, so 2000 of them
  // already fill it.
  SetMemoMaxLengthUtf8(mOduvodneni, 4000);
  LPosledni.SetAccelerator(false);
}

void TFHromZadostVysl::Start() {
  Prepare();
  eTypKod.SetText({});
  // The undecided result is only a starting value. CheckEntries refuses it, so the user has to
  // pick a real one before a run.
  eVysledekKod.SetText(kUndecided);
  BindCodeList(
      { .Table = "TZADOSTI", .CodeEdit = &eTypKod, .NameEdit = &eTyp, .Picker = &btTyp, .Condition = "KOD <> \"F\"" });
  BindCodeList({ .Table = "VYSLZADOSTI", .CodeEdit = &eVysledekKod, .Picker = &cbVysledek, .Required = true });
  eDatum.SetText(DateToText(GetServerDateTime().date()));
  mOduvodneni.SetText({});
  LPosledni.SetText({});
  Show();
  eTypKod.SetFocus();
}

// Trims each line, joins them with CRLF and trims the whole, so blank lines vanish at both ends
// but stay in the middle: "  a ", "", "b " becomes "a", an empty line, "b".
QString TFHromZadostVysl::Reasons() const {
  QStringList lines = mOduvodneni.Lines();
  for (QString& line : lines) line = line.trimmed();
  return lines.join("\r\n").trimmed();
}

bool TFHromZadostVysl::CheckEntries() {
  if (!CheckFilled(eTypKod, "\"Typ žádosti\"") || !CheckCodeListBinding(btTyp, "Typ žádosti") ||
      !CheckCodeListBinding(cbVysledek, "Výsledek žádosti"))
    return false;
  // The code list already leaves this type out; the check holds the same rule for the entered code
  // itself.
  if (eTypKod.Text() == "F") return Refuse({ eTypKod }, "Výsledek žádosti tohoto typu se nenastavuje.");
  if (eVysledekKod.Text() == kUndecided) return Refuse({ cbVysledek }, "Nastavte \"Výsledek žádosti\"");
  if (!CheckDateEdit({ eDatum, "Datum výsledku žádosti", true })) return false;
  decided_ = TextToDate(eDatum.Text());
  RGod.SetItemIndex(0);  // every run takes all
  return CheckFilled(mOduvodneni, "\"Odůvodnění k výsledku žádosti\"");
}

void TFHromZadostVysl::Begin(ListWalk& walk) {
  set_ = 0;
  notes_.clear();
  walk.OnlyFiltered = true;
  walk.Name = [](Dataset& row) { return "ID přihlášky " + row["UIDENT"].Text() + " (" + PersonNameOf(&row) + ")"; };
  // Throwing LeftOut here skips the applicant whose file is open elsewhere, and the text becomes
  // the reason.
  walk.LookAgain = [](Dataset& now) {
    if (IsApplicantFileElsewhere(now["USPIS"].Text()))
      throw LeftOut{ "uchazeč nemá otevřený spis, zamčeno pro úpravy" };
  };
  // Follow-up for an application whose result has been set. Trouble found here becomes a note, and
  // the result stays.
  walk.Stored = [this](Dataset& row) {
    ++set_;
    LPosledni.SetText(PersonNameOf(&row));
    const auto note = [&](const QString& text) {
      notes_ << FitToWidth("ID přihlášky " + row["UIDENT"].Text(), 23, true) + " (" + PersonNameOf(&row) + "): " + text;
    };
    if (eTypKod.Text() == "R" && eVysledekKod.Text() == kGranted) {
      if (const QString stopped = StaysStoppedAsUnpaid(row["UIDENT"].AsInt()); !stopped.isEmpty()) note(stopped);
    }
    if (eTypKod.Text() == "J" && eVysledekKod.Text() == kGranted) {
      if (const QString refused = StaysRefused(row["UIDENT"].AsInt()); !refused.isEmpty()) note(refused);
    }
    // The order of the operands matters: the last one sends the mail, so it may be reached only
    // for a granted request of type Z. The silent flag keeps message windows out of the run.
    if (eTypKod.Text() != "Z" || eVysledekKod.Text() != kGranted || SendDistanceEnrolmentApprovalMail(row, true))
      return;
    note("Nepodařilo se odeslání e-mailu uchazeči o schválení žádosti o distanční zápis do studia.");
  };
}

// Each check that fails throws LeftOut before anything is written. The checks before the update
// only read, so their order just decides which reason is reported.
void TFHromZadostVysl::Step(Dataset& application) {
  const QVariantMap open{ { "ID", application["UIDENT"].Value() }, { "TYP", eTypKod.Text() } };
  // The count and the select share this text, so the row read is the one that was counted.
  const QString which =
      " from UZADOSTI z where UIDENT = :ID and TYP = :TYP and VYSLEDEKZ = 'X' and " + RequestInForce("z");
  const int count = Value("select count(*)" + which, open, "Chyba při kontrole dat").toInt();
  if (count == 0) throw LeftOut{ "uchazeč nemá nevyřízenou žádost daného typu" };
  if (count > 1) throw LeftOut{ "uchazeč má více jak jednu nevyřízenou žádost daného typu" };
  QueryRows request = Rows("select *" + which, open, "Chyba při kontrole dat");
  // Whoever enters what was decided some days ago has no answer to a request that came since.
  if (const QDate received = request["DZADOST"].AsDay(); received > decided_)
    throw LeftOut{ "žádost byla obdržena až " + DateToText(received) };
  if (IsCopiedRequest(request)) throw LeftOut{ "žádost je kopie, výsledek se zadává u jejího originálu" };
  if (IsOneOf(eTypKod.Text(), "JP") && request["PREDANO"].AsFlag())
    throw LeftOut{ "odvolání je předané rektorátu, který o něm rozhodne" };
  if (eTypKod.Text() == "P" && !AccessToRequest(request, {}).Result)
    throw LeftOut{ "výsledek odvolání z podatelny se zadává v přihlášce" };
  if (eTypKod.Text() == "Z" && eVysledekKod.Text() == kGranted) {  // he is told by e-mail that he may enrol
    // The application is read anew here. A refusing result blocks the approval unless it is still
    // undecided or a later admission outweighs it.
    QueryRows now = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application["UIDENT"].Value() } });
    const bool later = IsAdmittedLater(now["UVPRDOPLNOVACI"].Text(), now["UVPRPREZKUM"].Text());
    if (IsRefusingResult(now["UVPR"].Text()) && !IsUndecided(now) && !later) throw LeftOut{ "uchazeč není přijat" };
  }
  // A request is stopped when its defects were not removed. Among those who were called for that some have done it, or
  // were called last week.
  if (const QString why = eVysledekKod.Text() == kStopped ? WhyDefectsAreNotLeft(request) : ""; !why.isEmpty())
    throw LeftOut{ why };
  const bool refused = eVysledekKod.Text() == kRefused;
  const QDate mends = refused ? LastDayToMend(request) : QDate();
  // The last day itself still belongs to the period: with 15 May the request is left out on the
  // 15th and can be refused from the 16th. For other results the date is invalid, which sorts
  // before any real one.
  if (mends >= Clock().date()) throw LeftOut{ "lhůta z výzvy ještě běží, do " + DateToText(mends) };
  QVariantMap values{ { "REQUEST", request["ID"].Value() } };
  values.insert(
      { { "VYSLEDEK", eVysledekKod.Text() },
        { "DATUM", decided_.startOfDay() },
        { "ODUVODNENI", Reasons() },
        { "DETAIL", QString::number(refused ? SubstituteDetail::WeakReasons : SubstituteDetail::NoObjection) },
        { "KDO", CurrentUserId } });
  // The condition on 'X' is repeated so that a result entered by someone else since the select is
  // not overwritten; zero changed rows reveal that. DETAIL is kept only for type N, otherwise
  // null. IDRODIC survives only where it equals the row's own ID: with ID 50, 50 stays and 40
  // becomes null.
  const int set = Change(R"(
    update UZADOSTI
       set VYSLEDEKZ = :VYSLEDEK, DVYSLEDEKZ = :DATUM, ODUVODNENIZ = :ODUVODNENI, KDO = :KDO, DT = sysdate,
           VYSLEDEKN = decode(TYP, 'N', :DETAIL), DVYSLEDEKN = null, IDRODIC = decode(IDRODIC, ID, ID)
     where ID = :REQUEST and VYSLEDEKZ = 'X')",
                         values, "Nepodařil se zápis do databáze");
  if (set == 0) throw LeftOut{ "žádost mezitím vyřídil jiný uživatel" };
  // Read again because the earlier row still holds the values from before the update, and the
  // copies must follow the stored ones.
  QueryRows decided = Rows("select * from UZADOSTI where ID = :ID", { { "ID", request["ID"].Value() } });
  WriteCopies(decided);
}

void TFHromZadostVysl::End(const WalkEnd& end) {
  QStringList protocol;
  // After a failed walk the last entry is the failure itself, not a skipped application, so it
  // gets no number and is not counted.
  const qsizetype skipped = end.Faults.size() - (end.Why == WalkEnd::Failed ? 1 : 0);
  for (qsizetype index = 0; index < end.Faults.size(); ++index) {
    const QString& fault = end.Faults[index];
    // The text is split before the bracketed name, so number and application fit one column of 23
    // and the names line up.
    const qsizetype name = fault.indexOf(" (");
    const QString number = index < skipped ? QString::number(index + 1) + ". " : QString();
    protocol << FitToWidth(number + fault.left(name), 23, true) + fault.mid(name);
  }
  protocol << notes_;
  // A run without faults or notes writes no protocol. Otherwise the totals add both groups: 10 set
  // and 2 skipped give 12 processed, "(nastaveno: 10)".
  if (!protocol.isEmpty()) {
    const auto total = [](const QString& caption, qsizetype count, const QString& more) {
      return PadLeft(caption, 27) + PadLeft(QString::number(count), 5) + PadRight(more, 18);
    };
    protocol << ""
             << "Hromadné nastavení výsledku žádosti: Typ: " + Quoted(eTyp.Text()) +
                    "; Výsledek: " + Quoted(cbVysledek.Text())
             << total("Počet přihlášek ve filtru :", List().Count(), {})
             << total("z toho zpracováno :", set_ + skipped, QString(" (nastaveno: %1)").arg(set_)) << ""
             << "Vytvořeno: " + GetServerDateTime().toString("dd.MM.yyyy HH:mm:ss");
    SaveListToTextFile(protocol,
                       { .FileName = DocumentsDir + "PROTOKOL_Hrom. nastaveni vysledku zadosti.txt", .Cut250 = true });
  }
  BZmiz.SetFocus();
}

}  // namespace

void ShowBulkRequestResults() {
  TFHromZadostVysl& window = TFHromZadostVysl::The();
  // Start would clear the entries, so a window already visible is only brought forward.
  window.Visible() ? window.BringToFront() : window.Start();
}

static const PictureIn picture('U', "FHromZadostVysl", [](const QString&) {
  TFHromZadostVysl::The().Start();
  return &TFHromZadostVysl::The();
});
