/*
 * Records that a decision has come into legal force, for one delivery or for all due documents of
 * a list. For one delivery the window shows the computed day, checks a waiver if that is chosen,
 * and Confirm writes the row; only afterwards is the records service told, and only of a waiver.
 * For a list the same window merely asks for confirmation, and the changes are then made person by
 * person and reported together. Both ways take the day from DayOfLegalForce and the condition from
 * MayComeIntoForce.
 */
#include "domain/documents/window/legal_force_dialog.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/services/records_service/soap_exchange.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"

// It is typed at a student's appeal, and the rector's answer about a fee has the day of its delivery.
static QString OrDayIsMissing() {
  return WorksOnStudies() ? ", nebo u zamítnutého chybí den doručení či nabytí právní moci" : "";
}

namespace {

// Midnight counts as no time given: 5 March 0:00 shows as 05.03. with its year, 5 March 14:30 also
// shows 14:30:00.
QString FullTime(const QDateTime& time) {
  return time.toString(time.time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss");
}

// It keeps copies of the row's values and not the dataset. An empty id_ marks the window of the
// whole list, for which Confirm stores nothing.
struct TFePisemnost : TVanteroForm {
  UI(TLabel, LTyp1, LPoslano, LPoslano1, LDoruc, LDoruc1, LPravo, LPravo1, LObdobi, LObdobi1, LDnePM, LDneV)
  UI(TGroupBox, gbZpusob)
  UI(TRadioButton, rbPM, rbV)
  UI(TEdit, eDPM, eDV)
  UI(TButton, bOK, bNavrat)

  QDateTime Waived;                          // set once a waiver has been stored
  explicit TFePisemnost(Dataset* delivery);  // null: for the whole list

 private:
  void ShowDelivery();
  void OfferNow();
  bool CheckWaiver();
  void Confirm();

  QString id_;
  QDateTime sent_, delivered_, inForce_;
  QString waiverWay_;
};

TFePisemnost::TFePisemnost(Dataset* delivery) : TVanteroForm("FePisemnost", "Potvrzení nabytí právní moci") {
  Body({ Lines({ { Label("Typ písemnosti: "), LTyp1 },
                 { LPoslano("Odesláno:"), LPoslano1 },
                 { LDoruc("Doručeno:"), LDoruc1 },
                 { LPravo("Lze se vzdát práva na odvol.?"), LPravo1 },
                 { LObdobi("Období pro vzdání se OP:"), LObdobi1 } }),
         In(gbZpusob(" Způsob nabytí právní moci "),
            { Grid(3, { rbPM("Nabytí &právní moci"), LDnePM("dne"), eDPM, rbV("&Vzdání se opravného prostředku"), LDneV("dne"), eDV }) }),
         Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
       500);
  LObdobi.SetHint("Období pro vzdání se opravného prostředku");
  eDPM.SetReadOnly(true);
  eDPM.SetFieldLabel("Datum nabytí právní moci");
  eDV.SetFieldLabel("Datum vzdání se opravného prostředku");
  for (TEdit* date : { &eDPM, &eDV }) date->SetWidth(140);
  bOK.OnClick = [this](TComponent*) { Confirm(); };
  // For a list there is no single day to show, so the dates and the waiver are hidden and the one
  // remaining way is chosen in advance.
  if (!delivery) {
    LTyp1.SetText("Bez omezení typu písemnosti");
    SetVisible(
        { LPoslano, LPoslano1, LDoruc, LDoruc1, LPravo, LPravo1, LObdobi, LObdobi1, LDnePM, eDPM, rbV, LDneV, eDV },
        false);
    rbPM.SetChecked(true);
    return;
  }
  Dataset& row = *delivery;
  id_ = row["ID"].Text();
  sent_ = row["DATUMODESLANI"].AsDate();
  delivered_ = row["DATUMDORUCENI"].AsDate();
  // The database computes the day with the same expression that Confirm later writes, so the user
  // sees the day that will be stored.
  inForce_ =
      Value("select " + DayOfLegalForce("d") + " from DORUCOVANI d where ID = :ID", { { "ID", id_ } }).toDateTime();
  waiverWay_ = row["VZDANIPO"].Text();
  LTyp1.SetText(GetCodeName("TPISEMNOSTI", row["TYPSOUBORU"].Text()));
  LTyp1.SetHint(LTyp1.Text());
  LPoslano1.SetText(row["DATUMODESLANI"].Text());
  LDoruc1.SetText(row["DATUMDORUCENI"].Text());
  eDV.SetText(row["DATUMVZDANI"].Text());
  ShowDelivery();
}

void TFePisemnost::ShowDelivery() {
  const bool waivable = !waiverWay_.isEmpty();
  LPravo1.SetText(waivable ? "Ano (" + waiverWay_ + ")" : "Ne");
  if (waivable) LPravo1.SetHint("P = písemně\nE = elektronicky");
  LObdobi1.SetText(LPoslano1.Text() + " - " + FullTime(inForce_));
  eDPM.SetText(FullTime(inForce_));
  SetVisible({ LObdobi, LObdobi1, rbV, LDneV, eDV }, waivable);
  // The ordinary way is open only once the computed day has come; until then a waiver is the only
  // way to confirm.
  rbPM.SetEnabled(inForce_.date() <= GetServerDateTime().date());
  // A written waiver (P) that already has its day is chosen in advance and cannot be typed over.
  // If a waiver is possible but none is recorded, nothing is chosen here and the user must decide.
  const bool recorded = waiverWay_ == "P" && !eDV.Text().isEmpty();
  if (!waivable && rbPM.Enabled()) rbPM.SetChecked(true);
  if (recorded) rbV.SetChecked(true);
  eDV.SetReadOnly(recorded);
  if (!recorded) eDV.SetHint("Pokud není vyplněn čas, program doplní \"23:59:59\"");
  // Characters below the space, such as backspace, must pass, or the text could not be corrected.
  eDV.OnKeyPress = [](TComponent*, QChar& typed) {
    if (typed >= ' ' && !typed.isDigit() && !QStringView(u":. S").contains(typed)) typed = QChar(0);
  };
  rbV.OnClick = [this](TComponent*) { OfferNow(); };
}

// The present time is offered only into an empty field, and only where CheckWaiver could accept
// it: not once the day of legal force has passed. A delivery dated in the future also prevents the
// offer.
void TFePisemnost::OfferNow() {
  const QDateTime now = GetServerDateTime();
  if (rbV.Checked() && eDV.Text().trimmed().isEmpty() && (delivered_.isNull() || delivered_ <= now) &&
      inForce_.date() >= now.date())
    eDV.SetText(FullTime(now));
}

bool TFePisemnost::CheckWaiver() {
  const QString label = "\"Datum vzdání se opravného prostředku\"";
  const CheckedItem item{ eDV, label, true };
  const bool timeGiven = eDV.Text().contains(':');
  // The future is refused before the time is filled in, so the added 23:59:59 is not itself
  // measured against the present.
  if (!CheckDateEdit(item, { .Parts = DateParts::DateTime, .After = Future::Refused })) return false;
  // A bare day is taken to its end. A letter sent on 5 March at 14:00 and waived on 5 March gives
  // 23:59:59, which is not before the sending; midnight would be refused.
  if (!timeGiven) eDV.SetText(DateToText(EnteredDate(eDV).date()) + " 23:59:59");
  const QDateTime waived = EnteredDate(eDV);
  if (!sent_.isNull() && waived < sent_) return Refuse(item, label + " zadejte větší nebo rovno \"Datum odeslání\"");
  // Only the days are compared, so a waiver at any hour of the last day still passes.
  return waived.date() <= inForce_.date() ||
         Refuse(item, label + " zadejte menší nebo rovno \"Datum nabytí právní moci\"");
}

// The window stays, with what was typed, when the row cannot be written.
void TFePisemnost::Confirm() {
  if (!rbPM.Checked() && !rbV.Checked()) {
    ShowMsg("Zadejte způsob nabytí právní moci");
    return;
  }
  if (rbV.Checked() && !CheckWaiver()) return;
  // An appeal or a gap in the dates does not forbid the confirmation; the user may insist.
  if (!id_.isEmpty() &&
      Value("select 1 from DORUCOVANI d where d.ID = :ID and " + MayComeIntoForce("d"), { { "ID", id_ } }).isNull() &&
      !AskYesNo("Proti rozhodnutí bylo podáno odvolání" + OrDayIsMissing() + ". Opravdu potvrdit nabytí právní moci",
                true))
    return;
  if (!id_.isEmpty()) {
    QVariantMap values = { { "ID", id_ } };
    QString changes = "PRAVNIMOC = 'A'";
    if (rbV.Checked()) {
      values["KDY"] = EnteredDate(eDV);
      // A recorded waiver keeps its own day and only sets the day of legal force. A newly typed
      // one is stored in both columns.
      changes += eDV.ReadOnly() ? ", DATUMPRAVNIMOCI = :KDY"
                                : ", DATUMPRAVNIMOCI = :KDY, DATUMVZDANI = :KDY, SPSLOVERDATUMPM = 'N'";
    } else {
      changes += ", SPSLOVERDATUMPM = 'N', DATUMPRAVNIMOCI = " + DayOfLegalForce("r");
      // Whoever chooses the ordinary way although a waiver is recorded takes that waiver back, so
      // its day is cleared.
      if (eDV.ReadOnly()) changes += ", DATUMVZDANI = null";
    }
    const QString failure = "Nastavení nabytí právní moci se nezdařilo";
    // The conditions are repeated inside the update, so a row that was confirmed or cancelled
    // while the window was open is not overwritten; no changed row leads to the message.
    if (!Change(
            "update DORUCOVANI r set " + changes +
                " where ID in (select d.ID from DORUCOVANI d where d.ID = :ID and nvl(d.PRAVNIMOC, 'N') <> 'A' and " +
                NotCancelled("d") + ")",
            values, failure)) {
      ShowMsg(failure + ": písemnost mezitím změnil někdo jiný.");
      return;
    }
    // The ordinary way puts no KDY among the values, so Waived stays null and SetLegalForce sends
    // nothing.
    Waived = values.value("KDY").toDateTime();
  }
  ModalResult = mrOk;
}

// Returns quietly when the service is not active for the person. A refusal is only shown, as the
// day is already stored in the database. The key column follows the agenda: the letter S gives
// SIDENT.
void TellRecordsService(Dataset& delivery, const QDateTime& inForce) {
  DocumentPerson person(delivery[AgendaLetter() + QString("IDENT")].Text());
  if (!person.ServiceActive(true)) return;
  const QString faculty = person.Text("FAK");
  const QString id = delivery["ID"].Text();
  const QString type = delivery["TYPSOUBORU"].Text();
  const SpslId document = SpslDocumentOf(id.toInt());
  const SpslAnswer answer =
      SendSpslRequest({ .Kind = SpslKind::LegalForce,
                        .PersonName = person.Name(),
                        .Params = { faculty, FullTime(inForce), id, GetCodeListColumn("FAK", faculty, "IDORG"), type,
                                    document.Value, "0", person.Ident, document.Source } });
  if (!answer) ShowMsg("Nepovedlo se uložit datum právni moci do spisovky.\r\n" + answer.ErrorText);
}

}  // namespace

bool SetLegalForce(Dataset& delivery) {
  TFePisemnost window(&delivery);
  if (window.ShowModal() != mrOk) return false;
  // The row is stored by now, so the result is true whatever the service answers. A document
  // without CJ is not reported to it.
  if (!window.Waived.isNull() && !delivery["CJ"].IsNull())
    Attempt([&] { TellRecordsService(delivery, window.Waived); });
  return true;
}

void SetLegalForceOfList(Dataset& list) {
  if (TFePisemnost(nullptr).ShowModal() != mrOk) return;
  const QString kind = AgendaLetter();
  const auto named = [&](Dataset& row) {
    return row[kind + "IDENT"].Text() + " - " + row[kind + "PRIJMENI"].Text() + " " + row[kind + "JMENO"].Text();
  };
  QStringList without;
  // The text ends with an open "and", so that each user can add its own last condition. The limit
  // takes in the whole of today: on the 10th, 23:59:59 of the 10th passes and midnight of the 11th
  // does not.
  const QString due = QString(R"(
    select d.ID from DORUCOVANI d
     where d.%1IDENT = :IDENT and nvl(d.PRAVNIMOC, 'N') <> 'A' and %4 < trunc(sysdate) + 1
       and %2 and %3 and )")
                          .arg(kind, OwnDocuments("d"), NotCancelled("d"), DayOfLegalForce("d"));
  const QString confirm = "update DORUCOVANI r set PRAVNIMOC = 'A', DATUMPRAVNIMOCI = " + DayOfLegalForce("r") +
                          " where ID in (" + due + MayComeIntoForce("d") + ")";
  // Documents already in force get their day computed again where it is outdated, so a run over
  // the list also corrects earlier confirmations.
  const QString follow = "update DORUCOVANI r set DATUMPRAVNIMOCI = " + DayOfLegalForce("r") + " where r." + kind +
                         "IDENT = :IDENT and r.PRAVNIMOC = 'A' and " + OwnDocuments("r") + " and " + IsDayOutdated("r");
  // With StopAtFault off, a fault at one person does not end the walk; it is reported at the end
  // from Faults.
  const ListWalk walk{ .Key = kind + "IDENT", .StopAtFault = false, .Name = named };
  const WalkEnd end = WalkAndReturn(list, walk, [&](Dataset& row) {
    const QVariantMap person{ { "IDENT", row[kind + "IDENT"].Text() } };
    if (DocumentPerson(person["IDENT"].toString()).FileElsewhere()) {
      without << named(row) + " (spis je uzavřený)";
      return;
    }
    // Corrected days count too, so a person with nothing but a correction is not listed as having
    // no documents.
    const int confirmed = Change(confirm, person) + Change(follow, person);
    // Looks for documents whose day has come but which may not be confirmed. The person is listed
    // even if others of his documents were. MayComeIntoForce must stay one condition that "not"
    // can negate as a whole.
    if (!Value(due + "not " + MayComeIntoForce("d"), person).isNull())
      without << named(row) + " (proti rozhodnutí bylo podáno odvolání" + OrDayIsMissing() + ")";
    else if (confirmed == 0)
      without << named(row);
  });
  QStringList report = { "Nastavení právni moci:", "Akce ukončena" };
  if (!without.isEmpty())
    report << "Pro následující studenty/uchazeče nebyly nalezeny písemnosti k nastavení PM:\r\n" + without.join("\r\n");
  if (!end.Faults.isEmpty())
    report << "Pro následující studenty/uchazeče nastavení PM zkončilo chybou:\r\n" + end.Faults.join("\r\n");
  ShowMsg(report.join("\r\n\r\n"), { .AsMemo = true });
}

// Shows the newest student document with a day of legal force. The query may end with this
// function, because the window has copied what it needs.
static const Picture picture("FePisemnost", [](const QString&) {
  QueryRows newest = Rows(
      "select SIDENT, ID from DORUCOVANI where SIDENT is not null and DATUMPRAVNIMOCI is not null order by ID desc");
  Query deliveries;
  OpenDeliveryList('S', newest["SIDENT"].Text(), newest["ID"].Text(), deliveries);
  return new TFePisemnost(&deliveries);
});
