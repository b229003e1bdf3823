// The print dialog's pages for the letters that tell a student that the study has ended, or may be repeated.
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/letters/options/print_dialog_form.h"
#include "domain/letters/student/withdrawal_notices.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

// A letter that waits for its dispatch names its call, unless another one has left since. Else it is the last call sent
// within a year that has no such letter yet, or the last one of all. What was cancelled names nothing.
static void FindAnsweredCall(const QString& code, const QString& study, NonEnrolmentOptions& found) {
  const QVariantMap values = { { "STUDY", study }, { "CODE", code } };
  // First the call whose own letter is still waiting. The letter points to it by its note:
  // "IDVYZVY_15" belongs to the call with SVID 15. With several such calls the highest SVID wins.
  QueryRows call = Rows("select SVID, SVCJ, " + kDayOfCall + R"( as DEN from STUD2VYZVA v
     where SVSIDENT = :STUDY and nvl(SVSTAV, '-') <> 'S'
       and exists (select 1 from DORUCOVANI d
                    where d.SIDENT = :STUDY and d.TYPSOUBORU = :CODE and d.POZNAMKA = 'IDVYZVY_' || v.SVID
                      and d.DATUMODESLANI is null and )" +
                            NotCancelled("d") + " and not " + CalledAnewSince("d", "v") + ") order by SVID desc",
                        values);
  if (call.Empty()) {
    call.Close();
    // The order starts with sign(count(*)), which is 0 for a call without a letter and 1 for one
    // with one or more. So an older call that has no letter yet comes before a newer one that has
    // three; among equals the last sent wins. Here the number comes from the delivery record, not
    // from the call.
    call.SetSql("select v.SVID, d.CJ as SVCJ, " + kDayOfCall + R"( as DEN
        from STUD2VYZVA v join DORUCOVANI d on d.SIDENT = v.SVSIDENT and d.POZNAMKA = to_char(v.SVID)
       where v.SVSIDENT = :STUDY and d.TYPSOUBORU = decode(:CODE, 'NEZP01', 'VYZVYZ', 'VYZVYP')
         and d.CJ is not null and )" +
                    DayOfLeaving("d") + R"( is not null and nvl(v.SVSTAV, '-') <> 'S'
         and d.KDY > add_months(sysdate, -12)
       order by (select sign(count(*)) from DORUCOVANI n
                  where n.SIDENT = :STUDY and n.TYPSOUBORU = :CODE and n.POZNAMKA = 'IDVYZVY_' || v.SVID and )" +
                    NotCancelled("n") + "), d.KDY desc, v.SVID desc",
                values);
    call.Open();
  }
  found.CallId = call["SVID"].Text();
  found.CallNumber = call["SVCJ"].Text();
  found.CallDate = DateToText(call["DEN"].AsDay());
  // The day and the measure that the call named, also where the faculty's parameters have others by now.
  QueryRows terms = Rows(R"(
    select SVPOZNAMKA, SVTEXT, SVOPATRENI, nvl(SVDZAPISUDO, SVDZAPISU) as TERMIN from STUD2VYZVA
     where SVSIDENT = :STUDY and SVKOD = decode(:CODE, 'NEZP01', 'VYZVYZ', 'VYZVYP') and nvl(SVSTAV, '-') <> 'S'
       and SVID = nvl(:ID, SVID)
     order by SVID desc)",
                         { { "STUDY", study }, { "CODE", code }, { "ID", found.CallId } });
  // Without a call id nvl(:ID, SVID) lets through each call of this kind, so terms stands on the
  // latest one. Its day and measure must not be taken over then, as it is not the call being
  // answered.
  if (!found.CallId.isEmpty()) {
    // A value that the call lacks keeps what the options already held.
    found.SubstituteDate = DefaultIfEmpty(terms["TERMIN"].Text(), found.SubstituteDate);
    found.Measure = DefaultIfEmpty(terms["SVOPATRENI"].Text(), found.Measure);
  }
  // The original date and the type of decision belong to the letter after an interruption. They
  // are taken from the row above even if no answered call was found.
  if (code != "NEZP02") return;
  found.OriginalDate = terms["SVPOZNAMKA"].Text();
  // A positive number in SVTEXT selects the first of the two decisions; without a row the type
  // stays as it was.
  if (!terms.Empty()) found.DecisionType = DecisionAboutInterruption(terms["SVTEXT"].AsInt() > 0);
}

namespace {

// The letter about not enrolling, in its variants by document code. The fields are tied to
// Options.NonEnrolment, so their order of filling matters: the answered call is looked up before
// the controls are made.
struct NonEnrolment : LetterPage {
  UI(TEdit, edtCJNEZP, edtCDEKANANEZP, edtCJVYZVYNEZP, edtCJDTNEZP, edtDTTerminNEZP, edtPreruseni)
  UI(TComboBox, cbbROZHTYPNEzp)
  UI(TLabel, lblNelze, lblZDat)
  const bool Numbered = IsSpslActive();
  // Asked once for the student in the dialog; in bulk printing this result plays no part.
  const bool Ended = HasStudyState({ .Study = Asked.Ident, .State = "Z", .SubState = NezpKindCode(Asked.Code) });
  const bool AfterInterruption = Asked.Code == "NEZP02";
  NonEnrolmentOptions& Notice = Options.NonEnrolment;
  using LetterPage::LetterPage;

  // On leaving the field a readable date is rewritten in the usual form. What cannot be read stays
  // as typed, so the user can correct it.
  TControl& Day(TEdit& edit, QString& value) {
    edit.OnExit = [&edit](TComponent*) { edit.SetText(DefaultIfEmpty(DateToText(DateOf(edit.Text())), edit.Text())); };
    return Keeps(edit, value);
  }
  Items Layout() override {
    // When the records service does not number the letter and the faculty is the one set for it,
    // the number is prefilled with a dash and the ident, for the user to complete.
    if (!Numbered && SameCode(Settings().StudyIdReferenceFacultyCode, CurrentFaculty))
      Notice.ReferenceNumber = "-" + Asked.Ident;
    edtCJNEZP.SetMaxLength(60);
    std::vector<Items> lines = { { Label("Číslo jednací:"), Numbered ? Label("Bude vygenerované spisovou službou")
                                                                     : Keeps(edtCJNEZP, Notice.ReferenceNumber) } };
    // Has to run before the rows below, which take over the number and dates of the call, and
    // before the type of decision is preselected.
    if (Asked.Code != "PREK01") FindAnsweredCall(Asked.Code, Asked.Ident, Notice);
    if (Asked.Code == "NEZP01")
      lines.push_back({ Label("Číslo opatření děkana:"), Keeps(edtCDEKANANEZP, Notice.Measure) });
    if (Asked.Code != "PREK01") {
      lines.push_back({ Label("Číslo jednací výzvy:"), Keeps(edtCJVYZVYNEZP, Notice.CallNumber), Label("Datum výzvy:"),
                        Day(edtCJDTNEZP, Notice.CallDate) });
      lines.push_back({ Label("Datum náhradního termínu:"), Day(edtDTTerminNEZP, Notice.SubstituteDate) });
    }
    const QString ends = DecisionAboutInterruption(false).Czech;
    cbbROZHTYPNEzp.SetItems({ DecisionAboutInterruption(true).Czech, ends });
    // The comparison gives the index: 0 for the first decision, 1 when the type is the second.
    // Read relies on the same order of the two items.
    cbbROZHTYPNEzp.SetItemIndex(Notice.DecisionType.Czech == ends);
    if (AfterInterruption) {
      lines.push_back(
          { Label("Datum původního termínu zápisu po přerušení:"), Day(edtPreruseni, Notice.OriginalDate) });
      lines.push_back({ Label("Typ rozhodnutí:"), cbbROZHTYPNEzp });
    }
    lblNelze.SetInk(clRed);
    return { Lines(lines), lblZDat("Výzva, původní a náhradní termín: bude načteno z dat studenta"),
                   lblNelze("Danému studentovi není možné vygenerovat tuto písemnost, nemá odpovídající stav a důvod "
                            "zanechání studia!") };
  }
  // NEZP01 has no bulk printing.
  void SetUp() override { Form.chkHromadne.SetVisible(Asked.Code != "NEZP01"); }
  // In bulk the call and the dates differ from student to student and are loaded from their data,
  // so the fields for them are locked. The refusal for a wrong state concerns the single student
  // and is hidden.
  void BulkChanged() override {
    lblNelze.SetVisible(!Options.Bulk && !Ended);
    lblZDat.SetVisible(Options.Bulk && AfterInterruption);
    SetEnabled({ edtCJVYZVYNEZP, edtCJDTNEZP, edtDTTerminNEZP, edtPreruseni, cbbROZHTYPNEzp }, !Options.Bulk);
  }
  // Bulk lifts the condition on the student's state, but not the need for a reference number,
  // which is waived just where the records service generates it.
  bool Ready() const override { return (Options.Bulk || Ended) && (Numbered || !Notice.ReferenceNumber.isEmpty()); }
  // The box holds a position, so the decision is rebuilt from it; index 0 is the first item set in
  // Layout.
  void Read() override { Notice.DecisionType = DecisionAboutInterruption(cbbROZHTYPNEzp.ItemIndex() == 0); }
};

// Has nothing to fill in: the page is empty for a student with the declared state and otherwise
// shows why the letter cannot be printed. Bulk printing is possible in both cases.
struct Withdrawal : LetterPage {
  UI(TLabel, lblNelze)
  using LetterPage::LetterPage;

  Items Layout() override {
    if (Options.Withdrawal.Declared) return {};
    lblNelze.SetInk(clRed);
    return { lblNelze("Tento student nemá odpovídající stav a důvod zanechání studia.") };
  }
  bool Ready() const override { return Options.Bulk || Options.Withdrawal.Declared; }
};

// Allowed copies the year offered at the start, because the edit field then changes
// Options.RepeatedYear itself.
struct RepeatedYear : LetterPage {
  UI(TEdit, edtRocOpak)
  const QString Allowed = Options.RepeatedYear;
  using LetterPage::LetterPage;

  Items Layout() override {
    edtRocOpak.SetMaxLength(2);
    return { Row({ Label("Ročník, který se povoluje opakovat:"), Keeps(edtRocOpak, Options.RepeatedYear), Spring }) };
  }
  // Accepts the offered year or the next one: with "2" offered, 2 and 3 pass and 4 is refused.
  // Text that is not a number counts as 0. If no year was offered, there is nothing to compare
  // with and the entry passes.
  bool Check() override {
    const int year = Allowed.toInt(), typed = Options.RepeatedYear.toInt();
    if (Allowed.isEmpty() || typed == year || typed == year + 1) return true;
    ShowWarning(
        QString("Povolené hodnoty pro ročník, který se povoluje opakovat jsou: %1, %2.\r\rProveďte opravu ročníku.")
            .arg(year)
            .arg(year + 1));
    return false;
  }
};

}  // namespace

std::unique_ptr<LetterPage> NonEnrolmentPage(TfrmTiskVyzvy& form) { return MakePage<NonEnrolment>(form); }
std::unique_ptr<LetterPage> WithdrawalPage(TfrmTiskVyzvy& form) { return MakePage<Withdrawal>(form); }
std::unique_ptr<LetterPage> RepeatedYearPage(TfrmTiskVyzvy& form) { return MakePage<RepeatedYear>(form); }
