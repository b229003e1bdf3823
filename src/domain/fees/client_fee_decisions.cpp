// The two decisions on a fee in the university's fee detail: the faculty's with its prints, and the rector's, which is
// kept in the latest review request.
#include <QFile>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/reminder_states.h"
#include "domain/fees/review_request.h"
#include "domain/letters/student/fee_agreement_and_sheet.h"
#include "domain/persons/person_facts.h"
#include "domain/services/web_application/web_requests.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/desktop/open_file.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// DateOf serves the amount CASTKA as well as real dates, and its third argument takes extra
// controls such as bDejCenu. What is typed here belongs to the fee's own row, while the second box
// below mostly shows the row of a review.
Item TFPopEditVQ::FirstDecisionBox() {
  return In(gbPrvni("Prvoinstanční rozhodnutí"), { Lines({
    { Named("Vygener. částka"), DateOf(DBcastka, "CASTKA", { bDejCenu }), Named("Měna"), ComboOf(EditMena, "MENA", cbMena) },
    { Named("Vznik poplatku"), DateOf(DBvznik, "VZNIK"), Named("Datum rozhodnutí"), DateOf(DBrozhodnuti, "ROZHODNUTI") },
    { Named("Poplatek na období od"), DateOf(DBplatnostod, "PLATNOSTOD", { bDopoctiOd }),
      Named("Poplatek na období do"), DateOf(DBplatnostdo, "PLATNOSTDO", { bDopoctiDo }) },
    { LSp1Splatnostr("Splatnost reálná"), DateOf(DBsplatnostr1, "SP1SPLATNOSTR"), Named("Tisk rozhodnutí"), DateOf(DBtisk1, "SP1TISK") },
    { Lzadostdo1("Žádost o přezkum"), DateOf(DBzadostdo1, "SP1ZADOSTDO"), Named("Rozh. odesl."), DateOf(DBrozhOdes1, "SP1ROZHODES") },
    { Lodpoveddo1("Odpověď přezkum"), DateOf(DBodpoveddo1, "SP1ODPOVEDDO"), Named("Rozh. doruč."), DateOf(DBrozhDoru1, "SP1ROZHDORU") },
    { Named("Jak doruč."), ComboOf(dbedtJakDoruceno, "JAKDORUCENO", cbbJakDoruceno),
      Named("Uveřejněno na úř. des."), DateOf(dbedtDUredniDeska, "DUREDNIDESKA") },
    { Named("Typ"), ComboOf(EditSpTyp1, "SP1TYP", cbSpTyp1), Named("Písmeno"),
      Row({ Of(dbedtPISMENO, "PISMENO"), Named("Bod"), Of(dbedtBod, "BOD"), Spring }) } }),
    Flow({ Of(DBcb306, "TYP306")("možno promin. dle opatř. rek. 12/2003"), cbOR042007("možno promin. dle opatř. rek. 4/2007") }),
    Flow({ bTiskRozh("&Rozhodnutí"), btnSavePDF("Zobrazit prvoinst. PDF") }) });
}

// Three edits here are bound to POPREZKUM by ConnectDecisions. eRozCastka and eRozSplatnost have
// no column: OpenLatestReview fills them, SecondInstance reads them back and StoreSecondInstance
// writes them. The two fields for the manner of delivery and the notice board are not moved to
// dsPrezk1, so StoreSecondInstance does not handle them.
Item TFPopEditVQ::SecondDecisionBox() {
  return In(gbDruhe("Druhoinstanční rozhodnutí"), { Lines({
    { Label("Datum rozhodnutí"), DateOf(dbDRozhodnuti, "DROZHODNUTI"), Label("Rozhodnutí:"), Row({ LRozhodnuti, Spring }) },
    { Label("Výše poplatku"), Row({ eRozCastka, Spring }), Label("Splatnost"), Row({ eRozSplatnost, Spring }) },
    { Label("Žádost doručena"), DateOf(DbDPODATELNA, "DPODATELNA"), Label("Rozhodnutí doručeno"), DateOf(DbDDORUCENI, "DDORUCENI") },
    { Named("Jak doruč."), ComboOf(dbedtJakDorucenoPrezkum, "JAKDORUCENOPREZKUM", cbbJakDorucenoPrezkum),
      Named("Uveřejněno na úř. des."), DateOf(dbedtDUredniDeskaPrezkum, "DUREDNIDESKAPREZKUM") } }) });
}

void TFPopEditVQ::ConnectDecisions() {
  // Typing must not put the row into edit mode. Only OpenLatestReview does that, and only when
  // mayEdit_ is set.
  dsPrezk1.AutoEdit = false;
  // DPODATELNA and DDORUCENI each have two edits in the window. All of them share this one row, so
  // a change made in either place reaches the same field.
  for (TDBEdit* ofReview : { &dbDRozhodnuti, &DbDPODATELNA, &DbDDORUCENI, &dbedtDPODATELNA, &dbedtDDORUCENI }) {
    ofReview->SetDataSource(&dsPrezk1);
  }
  DBcb306.SetVisible(!AtInstallation(Settings().InstallationB));
  // FinalAmount reads this edit, so the sum of the instalments has to be compared again once the
  // decided amount has been typed.
  eRozCastka.OnExit = [this](TComponent*) { ShowInstalmentWarning(); };
  bTiskRozh.SetHint("ROZP");
  btnSavePDF.SetHint("Umožní zobrazit prvoinstamční rozhodnutí v PDF a následně jej uložit, nebo vytisknout");
  // IssueFeeDecisions receives only the id of the fee, so what is typed has to be stored first. A
  // refused save prints nothing.
  bTiskRozh.OnClick = [this](TComponent*) {
    if (!SaveTyped()) return;
    IssueFeeDecisions({ FeeId() }, false);
    RereadFee();
  };
  btnSavePDF.OnClick = [this](TComponent*) { ShowStoredDecision(); };
  bTiskFormulare.OnClick = [this](TComponent*) { PrintSheet(); };
}

// The date, the amount and the due date as they stand in the window.
QStringList TFPopEditVQ::SecondInstance() {
  // The order matters: CheckSecondInstance takes the last item for the due date. Without an open
  // review the date is an empty string, not an error.
  return { QPrezk1.Active() ? QPrezk1["DROZHODNUTI"].Text() : QString(), eRozCastka.Text().trimmed(),
           eRozSplatnost.Text().trimmed() };
}

// Tells whether the review row holds something not yet saved. StoreTypedText has to run before the
// comparison, which reads the fields of the row.
bool TFPopEditVQ::HasTypedElsewhere() {
  if (!QPrezk1.Editing()) return false;
  QPrezk1.StoreTypedText();
  return SecondInstance() != loadedSecondInstance_ || QPrezk1["DPODATELNA"].Changed() || QPrezk1["DDORUCENI"].Changed();
}

// The row is only a sheet to type on: StoreSecondInstance writes what it holds.
void TFPopEditVQ::OpenLatestReview() {
  // A reread must not wipe out a decision or a date that the user has typed but not saved.
  if (WorksOnApplications() || HasTypedElsewhere()) return;
  // The row stays in edit mode while the window is open, even untouched. Nothing is lost by the
  // cancel, as the line above has found no typed change.
  if (QPrezk1.Editing()) QPrezk1.Cancel();
  // For a fee without reviews max(ID) is null, the condition matches no row and the list opens
  // empty, which leads to Insert below.
  const Where latest("ID = (select max(ID) from POPREZKUM where POPID = :FEE)", { { "FEE", request_.Fee } });
  if (!OpenList(QPrezk1, "select * from POPREZKUM", latest, "ID", "Nepovedlo se otevřít přezkumy")) return;
  // Without a decision date both edits stay empty. With one, a column that the review leaves null
  // is taken from the fee: RRSNIZENO null and ACASTKA 5000 show 5000.
  const auto decided = [this](const char* column, const char* ofFee) {
    if (QPrezk1["DROZHODNUTI"].IsNull()) return QString();
    return (QPrezk1[column].IsNull() ? Fee(ofFee) : QPrezk1[column]).DisplayText();
  };
  eRozCastka.SetText(decided("RRSNIZENO", "ACASTKA"));
  eRozSplatnost.SetText(decided("RRODLOZENO", "ASPLATNOST"));
  LRozhodnuti.SetText(QPrezk1["ROZREKTORA"].IsNull() ? "nerozhodnuto"
                                                     : GetCodeName("ROZHOD", QPrezk1["ROZREKTORA"].Text()));
  // Must follow the filling of the edits. DecidesNow, CheckSecondInstance and HasTypedElsewhere
  // all compare with this copy to find out whether the decision has changed.
  loadedSecondInstance_ = SecondInstance();
  // The state chosen here is used later: Edit means that the review exists and will be updated,
  // Insert that a new one may be added.
  if (mayEdit_) QPrezk1.Empty() ? QPrezk1.Insert() : QPrezk1.Edit();
}

// An empty QString equals QString(), so one missing item of the three is enough for false: a date
// and an amount without a due date are not yet a decision.
bool TFPopEditVQ::HasSecondInstance() { return IsXSAMO() && !isNew_ && !SecondInstance().contains(QString()); }

bool TFPopEditVQ::CheckSecondInstance() {
  // Only changed dates are checked, so an odd date stored earlier does not block the saving of
  // something else.
  for (const auto& [column, edit, label] : { std::tuple("DPODATELNA", &dbedtDPODATELNA, "datum podání žádosti"),
                                             { "DDORUCENI", &dbedtDDORUCENI, "datum doručení rozhodnutí" } })
    if (QPrezk1.Editing() && QPrezk1[column].Changed() && !CheckDateEdit({ *edit, label })) return false;
  const QStringList entered = SecondInstance();
  // A decision with all three items cleared passes, which is how it can be taken back. Only a
  // partly filled one is refused below.
  if (!IsXSAMO() || isNew_ || entered == loadedSecondInstance_ || entered.join("").isEmpty()) return true;
  if (entered.contains(QString())) {
    return Refuse(
        { dbDRozhodnuti },
        "Pro druhoinstanční rozhodnutí je nutne vyplnit minimálně \"Datum rozhodnutí\", \"Výši poplatku\" a \"Splatnost\".");
  }
  // The due date may lie in the future, the decision date gets no such permission. The deadline is
  // checked only when the due date itself differs from the loaded one, and only after its text has
  // passed as a date.
  return CheckDateEdit({ dbDRozhodnuti, "Datum rozhodnutí" }) && CheckDigits({ eRozCastka, "Výše poplatku" }) &&
         CheckDateEdit({ eRozSplatnost, "Splatnost" }, { .After = Future::Allowed }) &&
         (entered.last() == loadedSecondInstance_.last() ||
          AcceptsDeadline("Splatnost", EnteredDate(eRozSplatnost).date()));
}

// A decision that is only shown must not undo what was decided after it.
bool TFPopEditVQ::DecidesNow() { return HasSecondInstance() && SecondInstance() != loadedSecondInstance_; }

// What the fee will have to pay once it is saved.
Money TFPopEditVQ::FinalAmount() {
  // With ACASTKA 5000 and a newly typed decision on 3000 the result is 3000 although the fee still
  // holds 5000. An unreadable amount counts as 0.
  return DecidesNow() ? ReadMoney(eRozCastka.Text()).value_or(0) : Fee("ACASTKA").AsMoney();
}

// FillAmounts calls this after it has copied ACASTKA to SP1CASTKA, so the decision has the last
// word. With CASTKA 5000 and a decision on 3000, SP1CASTKA ends as 5000 and ACASTKA as 3000.
void TFPopEditVQ::ApplySecondInstance() {
  if (!DecidesNow()) return;
  Fee("SP1CASTKA").Set(Fee("CASTKA").Value());
  Fee("ACASTKA").SetMoney(FinalAmount());
  Fee("ASPLATNOST").Set(EnteredDate(eRozSplatnost));
}

// A second row would hide the decision that a colleague has written since the window was opened.
void TFPopEditVQ::RequireLatestReview() {
  // No review at all gives null, which toInt turns into 0, the same value as for a row being
  // inserted. If the window holds review 41 and a colleague has added 42, the numbers differ and
  // the save stops.
  const QVariant latest = Value("select max(ID) from POPREZKUM where POPID = :FEE", { { "FEE", FeeId() } });
  if (latest.toInt() != (QPrezk1.State() == DatasetState::Edit ? QPrezk1["ID"].AsInt() : 0))
    throw Error("Žádost o přezkum mezitím založil nebo smazal jiný uživatel. Otevřete poplatek znovu.");
}

// Collects the changed values and writes them by a statement of its own instead of posting
// QPrezk1. Save runs it inside its transaction, after the fee has been posted, and cancels the row
// afterwards.
void TFPopEditVQ::StoreSecondInstance(QStringList& notes) {
  if (!QPrezk1.Editing()) return;
  const bool known = QPrezk1.State() == DatasetState::Edit;
  const bool decided = DecidesNow();
  QVariantMap values;
  // A cleared date counts as changed too, so its null is written and removes the stored value.
  for (const char* column : { "DROZHODNUTI", "DPODATELNA", "DDORUCENI" }) {
    if (QPrezk1[column].Changed()) values[column] = QPrezk1[column].Value();
  }
  if (decided) {
    values.insert({ { "POPID", FeeId() },
                    { "RRSNIZENO", SqlMoney(FinalAmount()) },
                    { "RRODLOZENO", EnteredDate(eRozSplatnost) } });
    // A decision typed without the date of its application gets the server's present time for it.
    if (QPrezk1["DPODATELNA"].IsNull()) values["DPODATELNA"] = GetServerDateTime();
    // A new review gets A for PZSNIZENI and N for the other three. A known one keeps its answers
    // and only the null ones are filled.
    for (const QString subject : { "PZPROMINUTI", "PZSNIZENI", "PZODLOZENI", "NAPADNUTI" }) {
      if (!known || QPrezk1[subject].IsNull()) values[subject] = subject == "PZSNIZENI" ? "A" : "N";
    }
  }
  // The row may be in insert mode without anything typed. Without this return, each save of a fee
  // without a review would add an empty one.
  if (values.isEmpty()) return;
  // Comes after the test for changes, so a fee whose review was left alone can be saved even if a
  // colleague has touched the reviews.
  RequireLatestReview();
  values.insert({ { "POPID", FeeId() }, { "KDO", CurrentLogin }, { "DT", Clock() } });
  known ? UpdateById("POPREZKUM", QPrezk1["ID"].AsInt(), values) : InsertValues("POPREZKUM", values);
  if (values.contains("DPODATELNA") || values.contains("DDORUCENI"))
    PutOffLegalForce(FeeId(), QPrezk1["DPODATELNA"].AsDay(), QPrezk1["DDORUCENI"].AsDay());
  // Only a decision whose date was there and has been cleared gets past this line. What
  // LeftByDecision says about its amount and due date is then added to the notes for the user.
  if (QPrezk1["DROZHODNUTI"].OldText().isEmpty() || !QPrezk1["DROZHODNUTI"].IsNull()) return;
  const QString left = LeftByDecision(FeeId(), QPrezk1["RRSNIZENO"].Value(), QPrezk1["RRODLOZENO"].Value());
  if (!left.isEmpty()) notes << left;
}

void TFPopEditVQ::ShowStoredDecision() {
  const QString number = Fee("CISJED").Text();
  if (WebAppUrl.isEmpty())
    throw Error("V Parametrech není nadefinována cesta k webu Tevor, není možné podat žádost o ztažení dokumentu.");
  if (number.isEmpty()) throw Error("Daný poplatek nemá přiřazeno jednací číslo, akce bude přerušená.");
  const QString key = OneTimeKey(number);
  const QString file = PrivateFileName();
  // The object lives until the end of the method, so it is still there while SendWebRequest calls
  // the web application with the same key.
  const WebHandOver request("Stahni_prvoinst_ROZH", key, Fee("ID").Text());
  const QString answer =
      SendWebRequest({ .Kind = 1, .Key = number, .Redirect = "Stahni_prvoinst_ROZH~" + key, .FileName = file });
  if (answer == "0") throw Error("Soubor není možne zobrazit, protože nebyl nalezen");
  // Success is judged by the file, not by the answer. Any answer other than 0 is only added to the
  // message when the file is not there.
  if (!QFile::exists(file)) throw Error(("Soubor se nepodařilo načíst\r\n" + answer).trimmed());
  OpenDocument(file);
}

// Unlike the printing of the decision, this does not save first: the sheet takes its values from
// the fee as it is open in the window.
void TFPopEditVQ::PrintSheet() {
  PrintFeePaymentSheet({ .PersonName = GetPersonNameWithTitles(StudyInfo, {}).Name,
                         .BirthNumber = payer_.rc,
                         .FieldName = GetCodeName("OBOR", payer_.obor),
                         .StudyId = QString::number(payer_.sid),
                         .FeeTypeCode = Type(),
                         .Amount = Fee("ACASTKA").DisplayText(),
                         .PaidAmount = Fee("UHRAZENO").DisplayText(),
                         .Currency = Fee("MENA").Text(),
                         .RefNo = Fee("CISJED").Text(),
                         .VarSymbol = Fee("VARS").Text(),
                         .SpecSymbol = Fee("SPECSYMB").Text(),
                         .NoticeSent = DateToText(NewestCallFor(QPop, "SP1").Sent),
                         .ValidFrom = Fee("PLATNOSTOD").AsDay(),
                         .ValidTo = Fee("PLATNOSTDO").AsDay(),
                         .DueDate = Fee("ASPLATNOST").AsDay(),
                         .PaidOn = Fee("SP1SPLACENO").AsDay() },
                       QPla);
}
