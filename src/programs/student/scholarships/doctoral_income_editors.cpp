/*
 * Lets a clerk edit one decision, one monthly surcharge or one income, and withdraws the
 * confirmation of the decisions concerned. The three dialogs share RowDialog: the constructor
 * loads the row through Begin, the OK button runs Check and then Store, and Run returns the id of
 * the saved row. Saving a decision or a surcharge fails if that decision has been dispatched,
 * whereas saving an income just passes over the dispatched ones. Store posts the row itself and
 * reports failure by throwing, so its steps rely on the caller's transaction to be undone
 * together.
 */
#include "programs/student/scholarships/doctoral_income_editors.h"

#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/requests/review_request_rules.h"
#include "domain/rules/study_values_at_date.h"
#include "domain/services/institution_dialog.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/scholarships/doctoral_decisions.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/record_editor.h"

// No updated row means either dispatched or deleted, hence the wording of the message. The
// exception is meant to leave the caller's transaction, so a change already made there is dropped
// with it.
void ReopenDecision(int decision) {
  if (!MarkForRecomputation(decision)) throw Error("Rozhodnutí už bylo vypraveno nebo smazáno, nelze je měnit.");
}

// The result is ignored on purpose: a dispatched decision stays as it is and must not stop the
// change of an income.
void ReopenDecisionsOfStudy(int study) {
  for (Dataset& decision : Rows("select ID from DP_ROZHODNUTI where SIDENT = :STUDY", { { "STUDY", study } }))
    MarkForRecomputation(decision["ID"].AsInt());
}

QString PassSurchargesOn(int decision) {
  QueryRows row = Rows("select SIDENT, ID_ROZHODNUTI from DP_ROZHODNUTI where ID = :ID", { { "ID", decision } });
  // This works on the whole study, not on the one decision. The months are named after it, so that
  // they describe the state it leaves.
  FollowDoctoralDecisions(row["SIDENT"].AsInt());
  // The months of a new decision are still being entered. It names them when it is confirmed.
  return row["ID_ROZHODNUTI"].IsNull() ? QString() : NamePaidOtherwise(decision);
}

namespace {

// A derived constructor has to call Begin before it touches QRow. Check and Store are virtual and
// run from the OK click, when the derived dialog is complete.
struct RowDialog : TVanteroForm {
  UI(TOraQuery, QRow)
  DataSource SRow{ &QRow };
  UI(TButton, bOK, bNavrat)

  using TVanteroForm::TVanteroForm;
  ~RowDialog() override {
    // A dialog closed without saving still has its row in edit or insert mode. After a successful
    // save the row is posted and there is nothing to cancel.
    if (QRow.Editing()) QRow.Cancel();
  }
  int Run() { return ShowModal() == mrOk ? QRow["ID"].AsInt() : 0; }

 protected:
  void Begin(const QString& table, int id, const Item& fields, Items moreButtons = {}) {
    Body({ fields, Buttons(std::move(moreButtons), { bOK("&OK"), bNavrat("&Návrat") }) }, 460, 0);
    BindFields(*this, SRow);
    QRow.SetSql("select * from " + table + " where ID = :ID", { { "ID", id } });
    RunQuery(QRow);
    // For id 0 an empty result is expected and leads to Insert. For a real id it means that the
    // row has gone since the list was read.
    if (id && QRow.Empty()) throw Error("Záznam mezitím smazal jiný uživatel.");
    id ? QRow.Edit() : QRow.Insert();
    NameFieldsByLabels(*this, QRow);
    // ModalResult is set after both steps succeed, so a refused or failed save leaves the dialog
    // open with what was typed.
    bOK.OnClick = [this](TComponent*) {
      const SaveSteps steps{ .Check = [this] { return Check(); },
                             .Store =
                                 [this](QStringList& notes) {
                                   // The returned text is a message that goes with a successful
                                   // save. To prevent the save Store has to throw.
                                   const QString note = Store();
                                   if (!note.isEmpty()) notes << note;
                                 } };
      if (LeaveFieldFor(bOK) && SaveRecord(QRow, steps)) ModalResult = mrOk;
    };
  }
  // An empty amount passes unless it is required. Zero is accepted; a negative amount is refused.
  static bool CheckAmount(TDBEdit& edit, bool required) {
    const CheckedItem item{ edit, edit.FieldLabel() };
    if (edit.BoundField()->IsNull()) return !required || RefuseEmpty(item);
    return edit.BoundField()->AsMoney() >= 0 || Refuse(item, "\"" + item.Label + "\": částka nesmí být záporná");
  }
  virtual bool Check() = 0;
  virtual QString Store() = 0;  // a note for the clerk, or nothing
};

struct DecisionDialog : RowDialog {
  UI(TOraQuery, QZadosti)
  DataSource SZadosti{ &QZadosti };
  UI(TDBEdit, EditSKR, EditOBDOBIOD, EditHODNOCENI, EditCASTKA, EditNAVYSENIOR)
  UI(TDBLookupComboBox, cbZadost)

  DecisionDialog(int study, int id)
      : RowDialog("FDSPRozhodnuti", "Rozhodnutí o doktorském studijním příjmu"), isNew_(!id) {
    cbZadost.DataField = "ID_ZADOSTI";
    Begin(
        "DP_ROZHODNUTI", id,
        Lines({ { Label("Akademický rok"), EditSKR },
                  { Label("Od měsíce (RRRRMM)"), EditOBDOBIOD },
                  { Label("Žádost"), cbZadost },
                  { Label("Hodnocení OR"), EditHODNOCENI },
                  { Label("Měsíční částka (Kč)"), EditCASTKA },
                  { Label("Navýšení OR (Kč)"), EditNAVYSENIOR } }));
    for (TDBEdit* edit : { &EditSKR, &EditOBDOBIOD, &EditHODNOCENI, &EditCASTKA, &EditNAVYSENIOR }) edit->SetWidth(86);
    EditHODNOCENI.SetLetters(Letters::Upper);
    // The request already chosen is listed even if it has been cancelled or is of another kind, so
    // an old decision keeps showing it. The null row lets the clerk choose none. Begin must have
    // loaded QRow before this, since its ID_ZADOSTI is a parameter.
    QZadosti.SetSql(
        R"(
      select p.ID, trim(to_char(p.OBDRZENO, 'DD.MM.YYYY') || ' ' || t.NAZEV) POPIS
        from SPREZKUMY p join PRTYP t on t.KOD = p.TYP
       where p.IDENT = :STUDY and (t.KMEN in ('E', 'EZ') and nvl(p.STAV, '-') <> :CANCELLED or p.ID = :CHOSEN)
      union all select null, null from DUAL
       order by 1 desc nulls last)",
        { { "STUDY", study }, { "CANCELLED", kRequestCancelled }, { "CHOSEN", QRow["ID_ZADOSTI"].AsInt() } });
    RunQuery(QZadosti);
    cbZadost.SetList(&SZadosti, "ID", "POPIS");
    if (!isNew_) return;
    // The order matters: the handler of SKR reads SIDENT through OfferFirstMonth, and it has to be
    // attached before SKR is set so that the first month is filled in as well.
    QRow["SIDENT"].Set(study);
    QRow["SKR"].OnChange = [this](const Field& year) { QRow["OBDOBIOD"].Set(OfferFirstMonth(year.Text())); };
    QRow["SKR"].Set(QString::number(GetFacultyParams().pmAktSkr));
    // The list starts with the highest id, so this offers the latest request, or none if just the
    // null row is there.
    QRow["ID_ZADOSTI"].Set(QZadosti["ID"].Value());
    // For a new decision KontrolaHodnoceniOR fills both fields after the row is posted, which is
    // why Check does not ask for them then.
    for (TDBEdit* computed : { &EditHODNOCENI, &EditCASTKA }) {
      computed->SetReadOnly(true);
      computed->SetHint("Doplní se při uložení podle hodnocení oborové rady");
    }
  }

 private:
  // Of the academic year, with a full-time study; else that of the enrolment, which may lie ahead.
  QString FirstMonthOfStudy(const QString& year) {
    // Takes the twelve months from October, for 2024 those from 202410 to 202509, removes the ones
    // without study or in another form, and returns the first that is left. If October and
    // November drop out, that is 202412.
    const int study = QRow["SIDENT"].AsInt();
    QStringList months;
    for (int n = 0; n < 12; ++n) months << QDate(year.toInt(), 10, 1).addMonths(n).toString("yyyyMM");
    const QStringList without = MonthsWithoutStudy(study, months) + MonthsOfOtherForm(study, months);
    months.removeIf([&](const QString& month) { return without.contains(month); });
    const char enrolled[] = "select to_char(SDSTUPR, 'YYYYMM') from STUDIUM where SIDENT = :STUDY";
    return months.value(0, Value(enrolled, { { "STUDY", study } }).toString());
  }
  // The first decision of an academic year may come late, and another one takes the place of a cancelled one. Both also
  // grant the months that are closed by then, which the programs name. Those until September are the former year's.
  QString OfferFirstMonth(const QString& year) {
    // The latest decision of the same year decides. If it is valid, the new one starts with the
    // current scholarship month; if it was cancelled, the new one takes over its first month; if
    // there is none, the study itself gives the month.
    QueryRows last = Rows(BuildDecisionsSelect() + "where r.SIDENT = :STUDY and r.SKR = :YEAR order by r.ID desc",
                          { { "STUDY", QRow["SIDENT"].Value() }, { "YEAR", year } });
    const QString since = last.Empty()              ? FirstMonthOfStudy(year)
                          : last["PLATNE"].AsFlag() ? GetCurrentScholarshipMonth()
                                                    : last["OBDOBIOD"].Text();
    // October is the lower limit. For 2025 a current month of 202509 is raised to 202510, while
    // 202512 stays.
    return std::max(since, year + "10");
  }
  bool Check() override {
    if (!CheckAcademicYear({ EditSKR, "Akademický rok", true }) || !CheckMonth({ EditOBDOBIOD, "Od měsíce" }))
      return false;
    // The next year's decisions are prepared in September, while the former one is offered. They would grant nothing.
    const QString lastMonth = QString::number(QRow["SKR"].AsInt() + 1) + "09", first = QRow["OBDOBIOD"].Text();
    if (first > lastMonth) {
      return Refuse({ EditSKR }, "\"Akademický rok\": končí měsícem " + MonthText(lastMonth) +
                                     ", rozhodnutí však platí až od " + MonthText(first) + ".");
    }
    if (!isNew_ && !IsOneOf(QRow["HODNOCENI"].Text(), "ABCD"))
      return Refuse({ EditHODNOCENI }, "\"Hodnocení OR\": zadejte A, B, C nebo D");
    return CheckAmount(EditCASTKA, !isNew_) && CheckAmount(EditNAVYSENIOR, false);
  }
  // The amount that followed from the evaluation goes on to do so; one that was typed stays.
  bool FollowsEvaluation() {
    // Must run before the row is posted, because it depends on the old values. The amount counts
    // as derived if it equals what the old grade and old year give; AmountForGrade returns crowns
    // and the field is compared in hundredths, so 12500 crowns is matched as 1250000.
    const Field &amount = QRow["CASTKA"], &year = QRow["SKR"], &grade = QRow["HODNOCENI"];
    return !amount.Changed() && (year.Changed() || grade.Changed()) &&
           amount.AsMoney() == 100 * AmountForGrade(grade.OldText(), year.OldText().toInt(), QRow["SIDENT"].AsInt());
  }
  // The months before its first one are those of the decision before it, if there is one.
  void GiveEarlierMonthsBack() {
    // The inner join leaves out decisions without a letter. Of the others that begin earlier and
    // are not cancelled the one with the highest id is taken; max returns null if there is none,
    // and then nothing is linked.
    const QVariant earlier = Value(
        "select max(r.ID) from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI"
        " where r.SIDENT = :STUDY and r.ID <> :ID and r.OBDOBIOD < :MONTH and " +
            NotCancelled("d"),
        { { "STUDY", QRow["SIDENT"].Value() }, { "ID", QRow["ID"].Value() }, { "MONTH", QRow["OBDOBIOD"].Text() } });
    if (!earlier.isNull()) LinkScholarshipsToDecision(QRow["SIDENT"].Text(), {}, earlier.toString());
  }
  QString Store() override {
    // Both flags are taken before Post, which ends the difference between old and new values.
    const bool typedGrade = QRow["HODNOCENI"].Changed(), follows = !isNew_ && FollowsEvaluation();
    // A grade typed by the clerk is priced here and not looked up again. If only the year changed,
    // the evaluation is read anew below.
    if (follows && typedGrade) {
      QRow["CASTKA"].Set(AmountForGrade(QRow["HODNOCENI"].Text(), QRow["SKR"].Text().toInt(), QRow["SIDENT"].AsInt()));
    }
    QRow.Post();
    const int id = QRow["ID"].AsInt();
    // This updates the row in the table, so the row has to be posted first. The grade "-" makes a
    // grade that is found count as new, and the amount is set even where one is already stored.
    if (isNew_ || (follows && !typedGrade))
      KontrolaHodnoceniOR({ .Study = QRow["SIDENT"].AsInt(), .Id = id, .Year = QRow["SKR"].Text(), .Grade = "-" });
    // Throws for a dispatched decision, and the post above is then given up with the rest of the
    // save.
    ReopenDecision(id);
    if (isNew_) return {};
    GiveEarlierMonthsBack();
    return PassSurchargesOn(id);
  }

  const bool isNew_;
};

struct SurchargeDialog : RowDialog {
  UI(TDBEdit, EditROKMESOD, EditCASTKA, EditVYPLATIT)

  SurchargeDialog(int decision, int id) : RowDialog("FDSPDoplatek", "Měsíční doplatek"), decision_(decision) {
    Begin("DP_DOPLATEK", id,
          Lines({ { Label("Měsíc (RRRRMM)"), EditROKMESOD },
                  { Label("Doplatek (Kč)"), EditCASTKA },
                  { Label("Vyplatit (Kč)"), EditVYPLATIT } }));
    for (TDBEdit* edit : { &EditROKMESOD, &EditCASTKA, &EditVYPLATIT }) edit->SetWidth(86);
    EditVYPLATIT.SetHint("Nevyplněno = celý doplatek");
    if (!id) FollowLastMonth();
  }

 private:
  void FollowLastMonth() {
    // The left join returns a row even when the decision has no surcharge yet, so its first month
    // is at hand for the first one.
    QueryRows last = Rows(R"(
      select r.OBDOBIOD, m.ROKMESOD, m.CASTKA
        from DP_ROZHODNUTI r left join DP_DOPLATEK m on m.IDROZHODNUTI = r.ID
       where r.ID = :ID
       order by m.ROKMESOD desc)",
                          { { "ID", decision_ } });
    // After 202412 this offers 202501. Without a surcharge there is no valid date and the text is
    // empty, so the decision's first month is used.
    const QString next = FirstDayOfMonth(last["ROKMESOD"].Text()).addMonths(1).toString("yyyyMM");
    QRow["IDROZHODNUTI"].Set(decision_);
    QRow["ROKMESOD"].Set(next.isEmpty() ? last["OBDOBIOD"].Text() : next);
    QRow["CASTKA"].Set(last["CASTKA"].Value());
  }
  bool Check() override {
    if (!CheckMonth({ EditROKMESOD, "Měsíc" }) || !CheckAmount(EditCASTKA, true) || !CheckAmount(EditVYPLATIT, false))
      return false;
    // A decision without a first month gives an empty text here, and then no month is too early.
    const QString first =
        Value("select OBDOBIOD from DP_ROZHODNUTI where ID = :ID", { { "ID", decision_ } }).toString();
    return QRow["ROKMESOD"].Text() >= first ||
           Refuse({ EditROKMESOD }, "Rozhodnutí platí až od měsíce " + MonthText(first) + ".");
  }
  QString Store() override {
    ReopenDecision(decision_);  // it also keeps a colleague from entering the same month meanwhile
    const QVariantMap month{ { "DECISION", decision_ },
                             { "MONTH", QRow["ROKMESOD"].Text() },
                             { "ID", QRow["ID"].AsInt() } };
    // Counted after the decision's row has been updated: a colleague who enters a surcharge for it
    // waits for that row, and then finds this month. The record's own id is left out, so that it
    // can be saved again.
    if (Value("select count(*) from DP_DOPLATEK where IDROZHODNUTI = :DECISION and ROKMESOD = :MONTH and ID <> :ID",
              month)
            .toInt())
      throw Error("Tento měsíc už doplatek má.");
    Field &whole = QRow["CASTKA"], &paid = QRow["VYPLATIT"];
    // The paid amount follows the whole one if they were equal and it was not touched. From 5000
    // and 5000 a change to 6000 gives 6000 in both; from 5000 and 3000 the 3000 stays. An emptied
    // field takes the whole amount.
    const bool paidWhole = !paid.Changed() && MoneyOf(paid.OldValue()) == MoneyOf(whole.OldValue());
    if (paid.IsNull() || paidWhole) paid.Set(whole.Value());
    QRow.Post();
    return PassSurchargesOn(decision_);
  }

  const int decision_;
};

struct IncomeDialog : RowDialog {
  UI(TDBEdit, EditINSTITUCE, EditODKDY, EditDOKDY, EditCASTKA)
  UI(TEdit, eInstituce)
  UI(TBitBtn, btInstituce)
  UI(TButton, bNovaInstituce)

  IncomeDialog(int study, int id) : RowDialog("FDSPPrijem", "Příjem od instituce") {
    Begin("DP_FINANCE", id,
          Lines({ { Label("Instituce"), Coded(EditINSTITUCE, eInstituce, btInstituce) },
                  { Label("Od"), EditODKDY, Row({ Label("do"), EditDOKDY, Spring }) },
                  { Label("Částka (Kč)"), EditCASTKA } }),
                            { bNovaInstituce("Nová &instituce") });
    for (TDBEdit* edit : { &EditODKDY, &EditDOKDY, &EditCASTKA }) edit->SetWidth(86);
    BindCodeList({ .Table = "INSTITUCE",
                   .CodeEdit = &EditINSTITUCE,
                   .NameEdit = &eInstituce,
                   .Picker = &btInstituce,
                   .Required = true });
    bNovaInstituce.OnClick = [this](TComponent*) {
      // The code is filled in only if the other dialog was accepted; otherwise the present
      // institution stays.
      if (QString code; EditInstitution(code)) QRow["INSTITUCE"].Set(code);
    };
    if (!id) QRow["SIDENT"].Set(study);
  }

 private:
  bool Check() override {
    const CheckedItem from{ EditODKDY, "Od", true };
    const CheckedItem to{ EditDOKDY, "Do" };
    // Both dates may lie ahead, as an income can be agreed in advance. The end may be empty or the
    // same day as the beginning.
    return CheckCodeListBinding(btInstituce, "Instituce") && CheckDateEdit(from, { .After = Future::Allowed }) &&
           CheckDateEdit(to, { .After = Future::Allowed }) &&
           (QRow["DOKDY"].IsNull() || CompareDateEdits(from, to, { .OrEqual = true })) &&
           CheckAmount(EditCASTKA, false);
  }
  QString Store() override {
    QRow["KDO"].Set(CurrentUserId);
    QRow["KDY"].Set(Clock());
    QRow.Post();
    // An income belongs to the study and not to one decision, so all of the study's decisions that
    // were not dispatched need a new confirmation.
    ReopenDecisionsOfStudy(QRow["SIDENT"].AsInt());
    return {};
  }
};

}  // namespace

int EditDoctoralDecision(int study, int id) { return DecisionDialog(study, id).Run(); }

int EditSurcharge(int decision, int id) { return SurchargeDialog(decision, id).Run(); }

int EditDoctoralIncome(int study, int id) { return IncomeDialog(study, id).Run(); }

// The pictures use id 0, so the dialogs open as new records and need no existing row to edit.
static const Picture decisionPicture("FDSPRozhodnuti", [](const QString&) { return new DecisionDialog(1, 0); });
static const Picture surchargePicture("FDSPDoplatek", [](const QString&) { return new SurchargeDialog(1, 0); });
static const Picture incomePicture("FDSPPrijem", [](const QString&) { return new IncomeDialog(1, 0); });
