// The calls for payment in the university's fee detail: the records of those that were sent, and the letters.
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_lists.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/records_service_use.h"

// Keeps the records of calls for payment and prints the letters. One query feeds both the list and
// the edits below it: a button starts the editing, and each change of state redraws the commands
// until the record is stored or cancelled. Letters go another way: the fee is saved, the letter
// issued, its reference copied into the fee and the fee read again. For applications the query is
// not opened here.
Item TFPopEditVQ::CallsPage() {
  const Item dates = Lines({ { Label("Číslo jednací"), Of(dbCjVyzvy, "CJFAK") },
                             { Label("Datum odeslání"), DateOf(dbOdeslani, "DVYRIZENI") },
                             { Label("Datum doručení"), DateOf(dbDoruceni, "OBDRZENO") } });
  return In(tsVyzvy("Výzvy k uhrazení"), {
    Fill(gVyzvy),
    Flow({ bVZalozit("Založit"), bVUpravit("Upravit"), bVSmazat("Smazat"), btnVyzvaOK("OK"), btnVyzvaCancel("Návrat") }),
    In(pVyzva, { Row({ Fill(dates), Of(rgTypVyzvy, "TYP")("Typ výzvy"), Of(rgPuvodVyzvy, "KDOZMENIL")("Původ výzvy"),
                       Fill(Col({ Label("Poznámka"), Of(dbPozn, "POZN") })) }) }) });
}

void TFPopEditVQ::ConnectCalls() {
  rgTypVyzvy.SetItems({ "k zaplacení", "k doplacení", "jiná výzva" });
  // The values match the items by position, so "k doplacení" is stored as VD. The list below
  // selects by the same three codes: a type added only here would be missing from it once saved.
  rgTypVyzvy.Values = { "VZ", "VD", "VJ" };
  rgPuvodVyzvy.SetItems({ "fakultní", "rektorátní" });
  rgPuvodVyzvy.Values = { "F", "R" };
  dbPozn.SetHeight(64);
  dbPozn.OnEnter = [this](TComponent*) { SetDBMemoMaxLength(dbPozn); };
  // Typing in an edit does not start a change by itself, only the buttons do.
  dsVyzvy.AutoEdit = false;
  BindFields(pVyzva, dsVyzvy);
  gVyzvy.SetDataSource(&dsVyzvy);
  SetListColumns(gVyzvy, { { "TYP", "Typ výzvy", 4 },
                           { "CJFAK", "Číslo jednací", 24 },
                           { "DVYRIZENI", "Datum odeslání", 10 },
                           { "OBDRZENO", "Datum doručení", 10 },
                           { "KDO", "Kdo", 12 },
                           { "DT", "Kdy", 19 } });
  if (!WorksOnApplications()) {
    // A call that names no fee is listed with each fee of its payer: with fees 7 and 8, it shows
    // under both, but one stored for 7 only under 7.
    const Where calls("TYP in ('VZ', 'VD', 'VJ') and IDENT = :PAYER and (POPLATKY_ID is null or POPLATKY_ID = :FEE)",
                      { { "PAYER", payer_.sid }, { "FEE", request_.Fee } });
    OpenList(QVyzvy, "select * from SPREZKUMY", calls, "DVYRIZENI, ID", {});
  }
  dsVyzvy.OnStateChange = [this] { ShowCommands(); };
  bVZalozit.OnClick = [this](TComponent*) {
    QVyzvy.Insert();
    // The list is filtered by the payer, so a record without him would be gone when it is read
    // again after saving.
    QVyzvy["IDENT"].Set(payer_.sid);
    QVyzvy["POPLATKY_ID"].Set(FeeId());
    dbCjVyzvy.SetFocus();
  };
  bVUpravit.OnClick = [this](TComponent*) {
    QVyzvy.Edit();
    dbCjVyzvy.SetFocus();
  };
  bVSmazat.OnClick = [this](TComponent*) {
    if (AskYesNo("Opravdu smazat vybraný záznam", true)) QVyzvy.Delete();
    // After the last record is deleted, there is nothing left to change or delete.
    ShowCommands();
  };
  btnVyzvaOK.OnClick = [this](TComponent*) { SaveCall(); };
  btnVyzvaCancel.SetCancel(true);
  btnVyzvaCancel.OnClick = [this](TComponent*) { QVyzvy.Cancel(); };
  btnTiskVyzva.SetHint("VYZVP1");
  btnTiskVyzva2.SetHint("VYZVP2");
  btnTiskVyzva.OnClick = [this](TComponent*) { PrintCallLetter("VYZVP1"); };
  btnTiskVyzva2.OnClick = [this](TComponent*) { PrintCallLetter("VYZVP2"); };
}

void TFPopEditVQ::ShowCallCommands() {
  const bool editing = QVyzvy.Editing();
  // Calls can be added only to a fee that is already stored, and not while another call is being
  // edited.
  const bool free = mayEdit_ && !isNew_ && QVyzvy.Active() && !editing;
  SetVisible({ btnVyzvaOK, btnVyzvaCancel }, editing);
  SetEnabled({ bVUpravit, bVSmazat }, free && HasRow(QVyzvy));
  SetEnabled({ rgTypVyzvy, rgPuvodVyzvy }, editing);
  bVZalozit.SetEnabled(free);
  // The edits belong to the current row, so no other may be chosen until this one is stored or
  // cancelled.
  gVyzvy.SetEnabled(!editing);
}

void TFPopEditVQ::SaveCall() {
  const auto check = [this] {
    return CheckDateEdit({ dbOdeslani, "datum odeslání", true }) && CheckDateEdit({ dbDoruceni, "datum doručení" }) &&
           CheckRadioGroupSelected(rgTypVyzvy, "typ výzvy") && CheckRadioGroupSelected(rgPuvodVyzvy, "původ výzvy");
  };
  const auto store = [this](QStringList&) {
    // Login and time are stamped at every save: they tell who changed the record last, not who
    // created it.
    QVyzvy["KDO"].Set(CurrentLogin);
    QVyzvy["DT"].Set(Clock());
    QVyzvy.Post();
  };
  if (LeaveFieldFor(btnVyzvaOK) && SaveRecord(QVyzvy, { .Check = check, .Store = store })) RefreshP(QVyzvy);
}

// Of the newest call that was not cancelled.
QString TFPopEditVQ::DeliveredCallReference() {
  // An empty STORNO or STAV counts as valid. Calls without a reference are passed over: if 12 has
  // none yet and 11 has one, that of 11 is returned. The result is empty if there is none at all.
  return Value(R"(
    select CJ from DORUCOVANI
     where POPLATEKID = :FEE and TYPSOUBORU in ('VYZVP1', 'VYZVP2') and nvl(STORNO, 'N') = 'N' and nvl(STAV, 'A') <> 'S'
       and CJ is not null
     order by ID desc)",
               { { "FEE", request_.Fee } })
      .toString();
}

void TFPopEditVQ::ShowCallReference() {
  // Where the records service numbers the calls, the clerk sees the reference as plain text.
  // Elsewhere he has the field for it.
  const bool byService = !WorksOnApplications() && AtUniversity() && IsSpslActive();
  lblCJVyzvyInfo.SetVisible(byService);
  DBvyzvaCJ1.SetVisible(!byService);
  if (!byService) return;
  QString reference = DeliveredCallReference();
  // The reference of a delivery goes before the one stored in the fee, which may be older.
  if (reference.isEmpty()) reference = Fee("SP1VYZVACJ").Text();
  lblCJVyzvyInfo.SetText(reference.isEmpty() ? "bude generováno spisovkou po\r\nvytvoření PDF dokumentu výzvy"
                                             : reference);
}

void TFPopEditVQ::PrintCallLetter(const QString& code) {
  if (Fee("SP1CASTKA").IsNull()) throw Error("Poplatek nemá vyplněnou částku");
  // Saving comes first, since the fee is read again at the end and unsaved typing would be lost.
  if (!SaveTyped()) return;
  IssueFeeCall(code, QPop);
  // Looked up only after the letter is issued, so that a reference made with it is found. Without
  // one, the fee keeps what it had.
  if (const QString reference = IsSpslActive() ? DeliveredCallReference() : QString(); !reference.isEmpty()) {
    UpdateFee(FeeId(), { { "SP1VYZVACJ", reference } });
  }
  RereadFee();
}
