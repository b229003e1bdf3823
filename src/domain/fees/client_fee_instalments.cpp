// The tab "Splátky" of the university's fee detail. Its changes are stored at once, each in a transaction of its own.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/instalments.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"

// The edits in pSplDetail only name their columns here and ConnectInstalments ties them to
// dsSplatky. The author of the calendar is a column of the fee itself, so that group is tied to
// dsPop instead.
Item TFPopEditVQ::InstalmentsPage() {
  rgAutorSpKalendare.SetColumns(2);
  const Item detail =
      In(pSplDetail, { Lines({
    { Label("Částka"), DateOf(dbSplCastka, "CASTKA"), Label("Datum splatnosti"), DateOf(dbSplSplatnost, "DSPLATNOSTI") },
    { Label("Uhrazeno"), DateOf(dbSplUhrazeno, "UHRAZENO"), Label("Datum posl. úhrady"), DateOf(dbSplDUhrazeno, "DUHRAZENO") },
    { Label("Stav"), ComboOf(dbSplStav, "STAV", cbSplStav), Label("Datum uhrazení"), DateOf(dbSplSplaceno, "DSPLACENO") },
    { Label("Datum stavu"), DateOf(dbSplDStav, "DSTAV"), Label("Datum odeslání výzvy"), DateOf(dbSplOdeslani, "DODESLANIVYZVY") },
    { Label("Č.j."), Of(dbSplCJ, "CISLOJEDNACIVYZVY"), Label("Datum doručení výzvy"), DateOf(dbSplDoruceni, "DDORUCENIVYZVY") } }) });
  const Item split = In(gbRozdelit("Rozdělení splátky"), {
    Row({ Label("Rozdělit na"), eRozdelitNa, Label("Datum první splátky"), eDPrvniSpl, Spring }),
    Row({ Label("Perioda"), edKolikPeriody, rgPerioda, Spring }), Flow({ bSplRozdelit("Rozdělit") }) });
  return In(tsSplatky("Splátky"), {
    Fill(gSplatky),
    Flow({ bSplUpravit("Upravit"), bSplSloucit("Sloučit vybrané"), btnChybiSplatka("Chybí splátka"), btnSplOK("OK"), btnSplCancel("Návrat") }),
    Row({ Fill(detail), split }),
    Row({ Of(rgAutorSpKalendare, "AUTORSPKALENDARE")("Autor splátk. kalendáře"), LAutorSplatek, Spring }) });
}

void TFPopEditVQ::ConnectInstalments() {
  rgAutorSpKalendare.SetItems({ "fakulta", "rektorát" });
  // Pairs with the items by position: fakulta is stored as F, rektorát as R.
  // ShowInstalmentCommands compares the stored author with the same two letters.
  rgAutorSpKalendare.Values = { "F", "R" };
  rgAutorSpKalendare.SetDataSource(&dsPop);
  // The order must match InstalmentSplit::Unit, because Split turns the chosen position straight
  // into that type.
  rgPerioda.SetItems({ "dny", "měsíce", "roky" });
  rgPerioda.SetColumns(3);
  rgPerioda.SetItemIndex(InstalmentSplit::Months);
  // Two digits limit a split to 99 parts.
  eRozdelitNa.SetMaxLength(2);
  edKolikPeriody.SetMaxLength(3);
  edKolikPeriody.SetText("1");
  eDPrvniSpl.SetMaxLength(10);
  // Editing may begin only through EditInstalment, otherwise typing into a field would get round
  // its test for instalments already paid.
  dsSplatky.AutoEdit = false;
  BindFields(pSplDetail, dsSplatky);
  gSplatky.SetDataSource(&dsSplatky);
  gSplatky.SetMultiSelect(true);
  QSplatky.GuardedColumns = { "CASTKA", "UHRAZENO", "STAV" };
  AddCalculatedAmount(QSplatky, "CAZBYVA");
  // An instalment of 1000 with 400 paid shows 600. The value is worked out for display and is not
  // a stored column.
  QSplatky.CalcFields = [this] {
    QSplatky["CAZBYVA"].SetMoney(QSplatky["CASTKA"].AsMoney() - QSplatky["UHRAZENO"].AsMoney());
  };
  SetListColumns(gSplatky, { { "DSPLATNOSTI", "Splatnost", 10 },
                             { "CASTKA", "Částka", 10 },
                             { "UHRAZENO", "Uhrazeno", 10 },
                             { "CAZBYVA", "Zbývá uhradit", 10 },
                             { "DUHRAZENO", "Posl. úhrada", 10 },
                             { "DSPLACENO", "Splaceno", 10 },
                             { "STAV", "Stav", 2 },
                             { "DSTAV", "Datum stavu", 10 },
                             { "CISLOJEDNACIVYZVY", "Č.j.", 14 },
                             { "DODESLANIVYZVY", "Datum odeslání výzvy", 10 },
                             { "DDORUCENIVYZVY", "Datum doručení výzvy", 10 },
                             { "KDO", "Kdo", 10 },
                             { "DT", "Kdy", 19 } });
  dsSplatky.OnStateChange = [this] { ShowCommands(); };
  // Without a field the whole row may have changed, and the first date of a split starts from its
  // due date. A change of a single field leaves alone what the user has typed there.
  dsSplatky.OnDataChange = [this](Field* changed) {
    if (!changed) eDPrvniSpl.SetText(HasRow(QSplatky) ? QSplatky["DSPLATNOSTI"].Text() : QString());
  };
  // BeginInstalmentCalendar receives only the id, so the typed fee must be stored first. The
  // reread comes after the commit to show the new calendar.
  btnChybiSplatka.OnClick = [this](TComponent*) {
    if (!SaveTyped()) return;
    DbTransaction together;
    BeginInstalmentCalendar(FeeId());
    together.Commit();
    RereadFee();
  };
  bSplUpravit.OnClick = [this](TComponent*) {
    // A merge that was given up leaves its ids behind. If they stayed, saving this ordinary edit
    // would delete the other instalments of that merge.
    merged_.clear();
    EditInstalment();
  };
  btnSplOK.OnClick = [this](TComponent*) { SaveInstalment(); };
  btnSplCancel.SetCancel(true);
  btnSplCancel.OnClick = [this](TComponent*) { QSplatky.Cancel(); };
  bSplRozdelit.OnClick = [this](TComponent*) { Split(); };
  bSplSloucit.OnClick = [this](TComponent*) { Merge(); };
}

// Called on each reread and from Check. The selection is dropped first, because it belongs to the
// list as it was before. When instalments are off and no list is open, nothing is loaded.
void TFPopEditVQ::OpenInstalments() {
  gSplatky.ClearSelection();
  if (QSplatky.Active()) {
    RefreshP(QSplatky);
  } else if (InstalmentsAreOn()) {
    // The ID in the order keeps instalments with the same due date in a steady sequence.
    OpenList(QSplatky, "select * from POPSPLATKY", { "IDPOP = :FEE", { { "FEE", request_.Fee } } }, "DSPLATNOSTI, ID",
             {});
  }
  ShowInstalmentWarning();
}

// By how much the listed instalments miss the amount; 0 for a fee without a calendar. An only instalment over the whole
// fee follows it when it is saved.
Money TFPopEditVQ::InstalmentsShortBy(Money amount) {
  if (!HasRow(QSplatky)) return 0;
  // A fee lowered from 5000 to 4000 with one instalment of 5000 gives 0 here, not -1000. The
  // comparison is with the old value, as the new one is not yet in the calendar.
  if (QSplatky.Count() == 1 && QSplatky["CASTKA"].AsMoney() == MoneyOf(Fee("ACASTKA").OldValue())) return 0;
  // An amount of 5000 with instalments of 2000 and 2000 leaves 1000. The result is negative when
  // the instalments add up to more than the amount.
  for (int row = 0; row < QSplatky.Count(); ++row) {
    const Dataset::RowScope instalment(QSplatky, row);
    amount -= QSplatky["CASTKA"].AsMoney();
  }
  return amount;
}

void TFPopEditVQ::ShowInstalmentWarning() {
  // FinalAmount lets the warning take account of a decision that is typed but not yet saved.
  const Money difference = InstalmentsShortBy(FinalAmount());
  LVarovaniSoucet.SetText("Součet splátek není roven celkové částce!! Rozdíl je " + MoneyText(difference));
  LVarovaniSoucet.SetVisible(difference != 0);
}

// The fee takes no further payment until its instalments add up.
bool TFPopEditVQ::MayLeaveInstalments() {
  // Asks only if an instalment was saved in this window. The stored amount is used, since an
  // unsaved one is not what the calendar will be measured against after closing.
  const Money difference = changedInstalments_ ? InstalmentsShortBy(MoneyOf(Fee("ACASTKA").OldValue())) : 0;
  return difference == 0 || AskYesNo("Součet splátek není roven celkové částce! Rozdíl je " + MoneyText(difference) +
                                         ".\r\nPoplatek tak nepůjde zaplatit. Opravdu chcete okno zavřít",
                                     true);
}

// Runs on each change of state of dsSplatky, so the buttons follow the beginning and the end of an
// edit.
void TFPopEditVQ::ShowInstalmentCommands() {
  const bool editing = QSplatky.Editing();
  // The stored author decides, not the one just clicked: switching the group without saving gives
  // nobody the right to change the calendar.
  const QString author = Fee("AUTORSPKALENDARE").OldText();
  // A calendar without an author is open to both sides. One marked R can be changed only when
  // working for the whole installation, one marked F only otherwise.
  const bool own =
      mayEdit_ && QSplatky.Active() && (author.isEmpty() || author == (WorksForWholeInstallation() ? "R" : "F"));
  LAutorSplatek.SetText("Autor splátek: " +
                        rgAutorSpKalendare.Items().value(rgAutorSpKalendare.ItemIndex(), "neurčeno"));
  SetVisible({ btnSplOK, btnSplCancel }, editing);
  SetEnabled({ bSplUpravit, bSplSloucit, gbRozdelit }, own && !editing && HasRow(QSplatky));
  // A calendar can be started only while the list is empty, whereas the commands above need a row.
  btnChybiSplatka.SetEnabled(own && !HasRow(QSplatky));
  rgAutorSpKalendare.SetEnabled(own && !editing);
  cbSplStav.SetEnabled(editing);
  // While a row is edited, the list is locked so that the user cannot move to another instalment.
  gSplatky.SetEnabled(!editing);
  const bool consolidated = Fee("KONSOLIDACE_ID").AsInt() != 0;  // what it owes is paid in the consolidation fee
  // The limit is applied only to fees in CZK, while a consolidated fee is closed to typed payments
  // in any currency.
  const bool limited = consolidated || (Fee("MENA").Text() == "CZK" && ExceedsPaymentLimit());
  for (TDBEdit* payment : { &dbSplUhrazeno, &dbSplDUhrazeno, &dbSplSplaceno }) payment->SetReadOnly(limited);
}

// Merge uses this as well, so the test below also covers the first of the chosen instalments.
void TFPopEditVQ::EditInstalment() {
  // State F alone is not enough: an instalment in F with 400 of 1000 paid can still be edited. A
  // fully paid one stays open only if some of the fee was paid by hand.
  const bool settled = QSplatky["STAV"].Text() == "F" && QSplatky["UHRAZENO"].AsMoney() >= QSplatky["CASTKA"].AsMoney();
  if (settled && PaidByHand(FeeId()) <= 0) throw Error("Splátka je uhrazena, nejde už upravovat.");
  QSplatky.Edit();
  NameFieldsByLabels(*this, QSplatky);
  dbSplCastka.SetFocus();
}

bool TFPopEditVQ::CheckInstalment() {
  if (!CheckFilled(dbSplCastka, "částka") || !CheckFilled(dbSplSplatnost, "datum splatnosti")) return false;
  const Money amount = QSplatky["CASTKA"].AsMoney();
  const Money paid = QSplatky["UHRAZENO"].AsMoney();
  const QDate today = Clock().date();
  const QDate sent = QSplatky["DODESLANIVYZVY"].AsDay();
  const QDate delivered = QSplatky["DDORUCENIVYZVY"].AsDay();
  if (QSplatky["DUHRAZENO"].Changed() && QSplatky["DUHRAZENO"].AsDay() > today)
    return Refuse({ dbSplDUhrazeno }, "Datum poslední úhrady nemůže být v budoucnosti.");
  // Applies when the instalment is fully paid, such as 1000 of 1000. Two empty dates are equal and
  // pass here, and the next test catches them if anything has been paid.
  if (amount <= paid && QSplatky["DUHRAZENO"].AsDay() != QSplatky["DSPLACENO"].AsDay()) {
    return Refuse({ dbSplSplaceno }, "Datum poslední úhrady není shodné s datem uhrazení!!");
  }
  if (paid > 0 && QSplatky["DUHRAZENO"].IsNull()) {
    return Refuse({ dbSplDUhrazeno }, "Je vyplněna nenulová uhrazená částka a chybí datum poslední úhrady!!");
  }
  // An empty date is an invalid QDate, which sorts before any valid one, so a notice that was not
  // sent passes.
  if (sent > today) return Refuse({ dbSplOdeslani }, "Datum odeslání výzvy nemůže být v budoucnosti.");
  // Delivery on the day of sending is refused too. The comparison of the two needs both dates.
  if (delivered > today || (sent.isValid() && delivered.isValid() && delivered <= sent)) {
    return Refuse({ dbSplDoruceni },
                  "Datum doručení výzvy musí být větší než datum odeslání výzvy a nesmí být v budoucnosti.");
  }
  // In a merge the due date comes from the merged instalments and was not typed, so the deadline
  // is not questioned.
  if (merged_.empty() && QSplatky["DSPLATNOSTI"].Changed() &&
      !AcceptsDeadline({ dbSplSplatnost, "Datum splatnosti" }, QSplatky["DSPLATNOSTI"].AsDay()))
    return false;
  // A state chosen by hand must agree with the sums only as to F: with 400 of 1000 paid F is
  // refused, while another state is accepted.
  const bool settled = InstalmentStateOf(amount, paid) == "F";
  if (QSplatky["STAV"].Changed() && settled != (QSplatky["STAV"].Text() == "F")) {
    return Refuse({ cbSplStav }, "Stav splátky neodpovídá tomu, kolik je z ní uhrazeno.");
  }
  return paid <= amount || Refuse({ dbSplUhrazeno }, "Uhrazená částka nemůže být vyšší než výše splátky!!");
}

// Returns the line that it added to the faculty's note: a payment entered by hand leaves a trace.
QString TFPopEditVQ::StoreInstalment() {
  // The lock comes before anything is read or changed, so the sums and the note below belong to
  // the state that this save works on.
  QueryRows stored = LockedFee(FeeId());
  // Merge took these sums when the edit began. If they differ now, the sums in the window are out
  // of date and the rows must not be deleted.
  if (!merged_.empty() && SumInstalments(FeeId(), merged_) != mergedSum_)
    throw Error("Splátku mezitím změnil někdo jiný.");
  // Has to be read before the post, as the trace below is the difference between the two readings.
  const Money before = PaidByHand(FeeId());
  const QString paymentBefore = PaymentOfApplication();
  // The state is derived from the sums only if the user has not set it. DSTAV moves only when the
  // state really changes, and the payment dates go when they no longer apply.
  if (!QSplatky["STAV"].Changed() && (QSplatky["CASTKA"].Changed() || QSplatky["UHRAZENO"].Changed())) {
    const QString state = InstalmentStateOf(QSplatky["CASTKA"].AsMoney(), QSplatky["UHRAZENO"].AsMoney());
    QSplatky["STAV"].Set(state);
    if (QSplatky["STAV"].Changed()) QSplatky["DSTAV"].Set(Clock().date());
    if (state != "F") QSplatky["DSPLACENO"].Clear();
    if (QSplatky["UHRAZENO"].AsMoney() == 0) QSplatky["DUHRAZENO"].Clear();
  }
  QSplatky["KDO"].Set(CurrentLogin);
  QSplatky["DT"].Set(Clock());
  QSplatky.Post();
  // Begins at 1 because the first id is the row that was just posted with the sums. When 12, 15
  // and 18 are merged, 15 and 18 are deleted.
  for (size_t at = 1; at < merged_.size(); ++at)
    Change("delete from POPSPLATKY where ID = :ID", { { "ID", merged_[at] } });
  // Must follow the deletes, otherwise the merged instalments would be counted twice.
  BalanceFee(FeeId());
  if (PaymentOfApplication() != paymentBefore) MarkApplication();
  const Money now = PaidByHand(FeeId());
  if (now == before) return {};
  // Below zero, less is recorded than the payments paired with the fee. Only a change for the
  // worse is refused: going from -200 to -300 throws, from -300 to -200 passes.
  if (now < 0 && now < before)
    throw Error("Méně, než je s poplatkem spárováno, uhrazeno být nemůže. Nejdříve zrušte párování plateb.");
  // Records the difference, not the total: 1000 raised to 1500 writes 500, and a lowered sum gives
  // a negative number.
  QString line = DateToText(Clock().date()) + ": rucni zmena uhrazeno ve vysi " + MoneyText(now - before) + " " +
                 Fee("MENA").Text();
  if (now > 0) line += ", pripsano " + QSplatky["DUHRAZENO"].Text();
  // The line is added to the note read under the lock, not to the one in the window, so what a
  // colleague has written meanwhile is kept.
  UpdateFee(FeeId(), { { "POZNAMKAF", (stored["POZNAMKAF"].Text() + "\r\n" + line).trimmed() } });
  return line;
}

void TFPopEditVQ::SaveInstalment() {
  QString trace;
  const SaveSteps steps{ .Check = [this] { return CheckInstalment(); },
                         .Store = [&](QStringList&) { trace = StoreInstalment(); } };
  if (!LeaveFieldFor(btnSplOK) || !SaveRecord(QSplatky, steps)) return;
  changedInstalments_ = true;
  Field& note = Fee("POZNAMKAF");
  // A note being edited in the window would overwrite the stored one when the fee is saved, so it
  // receives the same line. An unedited one needs nothing, as the reread fetches it.
  if (!trace.isEmpty() && note.Changed()) note.Set((note.Text() + "\r\n" + trace).trimmed());
  RereadFee();
  gSplatky.SetFocus();
}

void TFPopEditVQ::Split() {
  // Only state F stops a split here. A partly paid instalment goes on to SplitInstalment.
  if (QSplatky["STAV"].Text() == "F") throw Error("Splátka je uhrazena, nejde už rozdělovat.");
  if (!CheckDigits({ eRozdelitNa, "na kolik rozdělit splátek", true }) ||
      !CheckDigits({ edKolikPeriody, "s jakou periodou", true }) ||
      !CheckDateEdit({ eDPrvniSpl, "datum první splátky", true }, { .After = Future::Allowed })) {
    return;
  }
  const QDate first = EnteredDate(eDPrvniSpl).date();
  // Keeping the present due date as the first one raises no question, only a different date has to
  // be accepted.
  if (first != QSplatky["DSPLATNOSTI"].AsDay() && !AcceptsDeadline({ eDPrvniSpl, "Datum první splátky" }, first))
    return;
  SplitInstalment(FeeId(), QSplatky["ID"].AsInt(),
                  { eRozdelitNa.Text().toInt(), first, edKolikPeriody.Text().toInt(),
                    InstalmentSplit::Unit(rgPerioda.ItemIndex()) });
  eRozdelitNa.SetText({});
  RereadFee();
}

// The first chosen instalment is edited with the sums of all; the others go when it is saved.
void TFPopEditVQ::Merge() {
  if (gSplatky.SelectedCount() < 2) throw Error("Vyberte alespoň dvě splátky (více najednou s pomocí Ctrl).");
  merged_.clear();
  // The selection holds positions in the list, which are valid only until the refresh below, so
  // the ids are collected first.
  for (const int row : gSplatky.SelectedRows()) {
    const Dataset::RowScope chosen(QSplatky, row);
    merged_.push_back(QSplatky["ID"].AsInt());
  }
  // Kept for two uses: it fills the fields below, and StoreInstalment compares it with the sums at
  // the time of saving.
  mergedSum_ = SumInstalments(FeeId(), merged_);
  RefreshP(QSplatky);
  // The refresh may have moved the rows, so the first chosen instalment is found again by its id.
  QSplatky.Locate({ "ID" }, { QString::number(merged_[0]) });
  // Has to come before the values are set, since it puts the row into edit mode. It may also
  // refuse a paid instalment by throwing.
  EditInstalment();
  QSplatky["CASTKA"].SetMoney(mergedSum_.Amount);
  QSplatky["UHRAZENO"].SetMoney(mergedSum_.Paid);
  QSplatky["DSPLATNOSTI"].Set(mergedSum_.Due);
  QSplatky["DUHRAZENO"].Set(mergedSum_.LastPaid);
  // Instalments of 1000 and 500 with 1500 paid get the date of the last payment. With 1200 paid
  // the date is left empty.
  QSplatky["DSPLACENO"].Set(mergedSum_.Amount == mergedSum_.Paid ? mergedSum_.LastPaid : QDate());
}
