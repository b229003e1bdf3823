/*
 * Holds what the fee windows have in common: it loads a fee with its payer, reviews and study
 * periods, wires the buttons, fills fields by rule and closes after a save. OpenFee has to run
 * before OpenPayer, which looks the payer up by the PIDENT of the open fee. Begin ends with a
 * snapshot of the fields, by which typing is later told from what was loaded. What the window
 * itself fills in is remembered in filledIn_, so that another type of fee can withdraw it. Work in
 * other windows needs a stored fee, so it saves first and rereads the fee afterwards.
 */
#include "domain/fees/fee_detail_window.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/obligation_rule.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/review_request.h"
#include "domain/fees/today_button.h"
#include "domain/persons/field_history.h"
#include "domain/persons/typed_characters.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

constexpr int kReviewDays = 60, kAnswerDays = 30;  // before the due date

// In the program 'O' a fee is only shown, even when the request asks for editing.
FeeDetailWindow::FeeDetailWindow(const QString& name, const QString& caption, const FeeDetailRequest& request)
    : TVanteroForm(name, caption),
      request_(request),
      editable_(request.Editable && RunningProgram != 'O'),
      isNew_(request.Fee == 0) {}

// ---- laying out

TLabel& FeeDetailWindow::Named(const QString& caption) {
  // labels_ keeps the label alive. The names run Label1, Label2 and so on, because the size is
  // read before the new label is added.
  TLabel& label = *labels_.emplace_back(std::make_unique<TLabel>(QString("Label%1").arg(labels_.size() + 1), this));
  label.SetText(caption);
  return label;
}

Item FeeDetailWindow::DateOf(TDBEdit& edit, const char* column, Items more) {
  edit.SetWidth(84);
  more.insert(more.begin(), Of(edit, column));
  more.push_back(Spring);
  return Row(more);
}

Item FeeDetailWindow::ComboOf(TDBEdit& code, const char* column, TComboBox& combo) {
  // The hidden edit carries the code for the column, while the clerk sees and uses only the combo.
  // Both have to be in the row, since BindCodes ties them together.
  code.SetVisible(false);
  combo.SetCharacters(&combo == &CBtyp ? 40 : 15);
  return Row({ combo, Of(code, column), Spring });
}

Item FeeDetailWindow::ReviewsPage() {
  return In(tsPrezkumy("Žádosti o přezkum"), {
    Fill(DBprezk),
    Row({ BprZalozit("Založit"), BprUpravit("Opravit/Prohlížet"), BprVymazat("Vymazat"), Spring, Of(dbPrezkKdo, "KDO"),
          Of(dbPrezkDt, "DT") }) });
}

Item FeeDetailWindow::PeriodsPage() { return In(tsVypocet("Data použitá pro výpočet"), { Fill(gPopsimsa) }); }

Item FeeDetailWindow::BottomRow(Items left) {
  left.insert(left.end(), { PdnesniDatum("&Dnešní datum"), BstudPop("Do&počti"), cbSpecEdit("spec. režim editace") });
  return Buttons(left, { bOKbasic("&OK"), bCancelBasic("&Návrat"), bZmiz("&Zmiz") });
}

// ---- opening

static QString SavedAs(int fee) { return "POPLATKY " + QString::number(fee); }

void FeeDetailWindow::OpenFee() {
  // Editing starts only by the Insert or Edit below, not by the first key pressed in a field.
  dsPop.AutoEdit = false;
  QPop.ReadOnly = !editable_;
  // The states and the consolidation are worked out from these.
  QPop.GuardedColumns = { "STAV", "UHRAZENO", "ACASTKA", "KONSOLIDACE_ID" };
  QPop.SetSql("select * from POPLATKY where ID = :ID", { { "ID", request_.Fee } });
  RunQuery(QPop, "Nepodařilo se nalézt poplatek...");
  // A new fee is asked for as ID 0, so only for a stored one is an empty result a failure.
  if (!isNew_ && QPop.Empty()) throw Error("Nepodařilo se nalézt poplatek...");
  // Kept as it was stored, because the field itself changes under the clerk's hands. TakeBackPaid
  // returns to it, and saving compares the new state with it.
  loadedState_ = isNew_ ? "S" : Fee("STAV").Text();
  loadedFamily_ = Fee("TYP").AsLetter();
  if (isNew_) {
    // The highest number of any fee at this moment. If it is 500 and a colleague then charges the
    // same payer the same type as 503, saving finds 503 > 500 and knows that the fee came in
    // between.
    seenFee_ = Value("select max(ID) from POPLATKY").toInt();
    QPop.Insert();
    const QVariantMap defaults = { { "PIDENT", request_.Payer },
                                   { "TYP306", "N" },
                                   { "SEMESTR", "0" },
                                   { "PREDANOPRAVNIKUM", "N" },
                                   { "NASPLATKY", "N" },
                                   { "ZALOZENA", Clock() },
                                   { "ROZHODNUTI", Clock().date() },
                                   { "STAV", "S" },
                                   { "SP1STAV", "S" },
                                   { "SP1TYP", "M" },
                                   { "DKDO", CurrentLogin },
                                   { "DDT", Clock() } };
    for (const auto& [column, value] : defaults.asKeyValueRange()) Fee(column).Set(value);
  } else if (editable_) {
    HearSaved(SavedAs(FeeId()));
    QPop.Edit();
  }
}

// Reads the payer into StudyInfo and payer_, from which the rules for dates and prices work. A
// payer that can't be found stops the opening with an error.
void FeeDetailWindow::OpenPayer() {
  const QVariantMap key = { { "PAYER", Fee("PIDENT").Value() } };
  // Only the program 'O' looks for an application in AUCHA. When it is there, the same query is
  // turned to that table by replacing the name in its source.
  const bool archived = RunningProgram == 'O' && WorksOnApplications() &&
                        !Rows("select UIDENT from AUCHA where UIDENT = :PAYER", key).Empty();
  const QString failed = QString("Chyba při dotazu na informace o ") + (WorksOnApplications() ? "přihlášce" : "studiu");
  // The two kinds of payer keep these values in different columns. The aliases BEGUN and WEBID
  // give them the same names in either case.
  const QString own =
      WorksOnApplications() ? "UFAK, USKR, UAGENTURA, UDPRIHL BEGUN, UWEBID WEBID" : "SDSTUPR BEGUN, SIDENT WEBID";
  const QString source = FeePayerSource().replace("NUCHA", archived ? "AUCHA" : "NUCHA");
  StudyInfo.SetSql(
      QString(
          "select %1JMENO, %1PRIJMENI, %1TITUL, %1TITULZA, %1STCISLO STCISLO, %1CJ CJ, %2, %3 where %1IDENT = :PAYER")
          .arg(PayerColumn(""), own, source),
      key);
  RunQuery(StudyInfo, failed);
  if (StudyInfo.Empty()) throw Error(failed);
  payer_ = LoadFeeStudyData(StudyInfo);
  if (isNew_) Fee("FAKULTA").Set(payer_.fak);
  const auto name = [](const char* table, const QString& code) { return GetCodeName(table, code).trimmed(); };
  // An ampersand in a name or a code list is plain text here, not the mark of a shortcut key.
  for (TLabel* label : { &LJmeno, &LRodC, &LStudium }) label->SetAccelerator(false);
  LJmeno.SetBold();
  LJmeno.SetText(StudyInfo[PayerColumn("JMENO")].Text() + " " + StudyInfo[PayerColumn("PRIJMENI")].Text());
  LRodC.SetText("r.č. " + payer_.rc);
  LStudium.SetWordWrap(true);
  LStudium.SetText(name("FAK", payer_.fak) + ", " + name("DRUH", StudyInfo["SDRUH"].Text()) + " " +
                   name("FST", StudyInfo["SFST"].Text()) + ", " + name("STUPR", payer_.stupr) + ": " +
                   name("OBOR", payer_.obor));
}

void FeeDetailWindow::BindCodes(std::initializer_list<std::tuple<QString, TDBEdit*, TComboBox*>> lists, bool required) {
  for (const auto& [table, code, combo] : lists) {
    CodeListBinding binding{ .Table = table, .CodeEdit = code, .Picker = combo, .Required = required };
    // Only a new fee has its types narrowed by MayBegin. A stored one gets no such filter, so its
    // list isn't cut down by what may be begun now.
    if (isNew_ && combo == &CBtyp) binding.Offers = [this](const QString& type) { return MayBegin(type); };
    BindCodeListEdit(binding);
    // The handler is copied as it stands at this point. An OnExit assigned to CBtyp later would
    // not run when a type is chosen.
    if (isNew_ && combo == &CBtyp) CBtyp.OnChange = CBtyp.OnExit;  // the other fields follow the choice at once
  }
}

// The calculated columns, their handlers and the grids are set up first, and the two lists are
// opened last, so that the first rows already come with their texts.
void FeeDetailWindow::OpenReviews() {
  QPrezk.ReadOnly = QPopsimsa.ReadOnly = true;
  for (const char* name : { "CFAKSTAV", "CROZHODNUTI" }) QPrezk.AddCalculated(name, DataType::Text, 200);
  for (const char* name : { "CFAK", "CSTUPR" }) QPopsimsa.AddCalculated(name, DataType::Text, 200);
  QPrezk.CalcFields = [this] {
    const QString state = QPrezk["FAKSTAV"].Text();
    QPrezk["CFAKSTAV"].Set(state == "A" ? "aktivní" : state == "N" ? "neaktivní" : state == "V" ? "vyřízeno" : "???");
    QPrezk["CROZHODNUTI"].Set(GetCodeName("ROZHOD", QPrezk["ROZREKTORA"].Text()));
  };
  QPopsimsa.CalcFields = [this] {
    QPopsimsa["CFAK"].Set(GetCodeName("VYSKOLA", QPopsimsa["PO_VSFAK"].Text()));
    QPopsimsa["CSTUPR"].Set(GetCodeName("STUPR", QPopsimsa["PO_STUPR"].Text()));
  };
  DBprezk.SetDataSource(&dsPrezk);
  gPopsimsa.SetDataSource(&dsPopsimsa);
  BindFields(tsPrezkumy, dsPrezk);
  SetListColumns(DBprezk, { { "CISJEDNACI", "Č.j.", 20 },
                            { "DPODATELNA", "Datum podání", 10 },
                            { "TVYRIZENI", "Termín vyřízení", 10 },
                            { "KOMISEID", "Komise", 6 },
                            { "CFAKSTAV", "Dotaz na fak.", 10 },
                            { "CROZHODNUTI", "Rozhodnutí", 18 },
                            { "DROZHODNUTI", "D.rozhodnutí", 10 } });
  SetListColumns(gPopsimsa, { { "CFAK", "VŠ/Fak", 24 },
                              { "CSTUPR", "Studijní program", 24 },
                              { "PO_TYPSTUPR", "Typ SP", 2 },
                              { "CSTDOBSTUD", "Std. délka", 4 },
                              { "PO_DZAPIS", "Datum zápisu", 10 },
                              { "PO_UKONSTUD", "Zp. ukonč.", 2 },
                              { "PO_DUKONSTUD", "Dat. ukonč.", 10 },
                              { "DZAHVETA", "Od", 10 },
                              { "DUKOVETA", "Do", 10 },
                              { "PRERUSENI", "Přeruš.", 2 },
                              { "FINANC", "Samopl.", 2 } });
  const QVariantMap fee = { { "FEE", request_.Fee } };
  OpenList(QPrezk, "select * from POPREZKUM", { "POPID = :FEE", fee }, "ID", "Nepovedlo se otevřít přezkumy");
  // The length is stored tenfold: 45 is listed as 4.5.
  OpenList(QPopsimsa, "select POPSIMSA.*, PO_STDOBSTUD / 10 CSTDOBSTUD from POPSIMSA", { "POP_ID = :FEE", fee },
           "DZAHVETA desc", {});
}

// A review belongs to a stored fee, so typed changes are saved first, and a refused save ends the
// action. The fee is reread afterwards, because a decision can change its amount or due date.
void FeeDetailWindow::ShowReview(bool add) {
  if ((!add && !HasRow(QPrezk)) || !SaveTyped()) return;
  const int before = QPrezk.Count();
  // Request 0 stands for a new review. The review may be edited just when the button for adding
  // one is enabled.
  OtevriPoprezkum({ .Fee = FeeId(),
                    .Payer = payer_.sid,
                    .Request = add ? 0 : QPrezk["ID"].AsInt(),
                    .Editable = BprZalozit.Enabled() });
  RefreshP(QPrezk);
  if (QPrezk.Count() > before) QPrezk.Last();  // the new one, and not one that "Vymazat" would take in its place
  RereadFee();
}

void FeeDetailWindow::Begin() {
  // Wraps a rule for a button or label. It does nothing unless the fee is being edited, and it
  // stores half-typed text first, so that the rule reads what the clerk sees on the screen.
  const auto whileEditing = [this](const std::function<void()>& rule) -> Event {
    return [this, rule](TComponent*) {
      if (!QPop.Editing()) return;
      QPop.StoreTypedText();
      rule();
    };
  };
  // Replaces whatever number is there. A payer with oident 123 gets P/AJ/123/2025 in the calendar
  // year 2025.
  btnVlozCJ.OnClick =
      whileEditing([this] { Fee("CISJED").Set(QString("P/AJ/%1/%2").arg(payer_.oident).arg(Clock().date().year())); });
  // The period starts ParDPredLim days after VZNIK, as adjusted by ValidityDate. A start that is
  // already filled stays.
  bDopoctiOd.OnClick = whileEditing([this] {
    if (!IsOtherKind() && !Fee("VZNIK").IsNull())
      SetIfEmpty("PLATNOSTOD", ValidityDate(true, Fee("VZNIK").AsDay().addDays(ParDPredLim)));
  });
  // The length of the period depends on the type, so a missing type is an error here, while a
  // missing start or an end already filled just leaves things as they are.
  bDopoctiDo.OnClick = whileEditing([this] {
    if (IsOtherKind() || Fee("PLATNOSTOD").IsNull() || !Fee("PLATNOSTDO").IsNull()) return;
    if (Type().isEmpty()) throw Error("Vyberte typ poplatku...");
    Fee("PLATNOSTDO").Set(EndOfPeriod());
  });
  LSp1Splatnostr.OnClick = whileEditing([this] {
    if (!IsOtherKind() && Type() != "XSAMO") SetIfEmpty("SP1SPLATNOSTR", DueDate());
  });
  // Each of the two labels fills its own deadline only. For a fee of the other kind both flags are
  // false and nothing is filled.
  Lzadostdo1.OnClick = whileEditing([this] { FillDeadlines(!IsOtherKind(), false); });
  Lodpoveddo1.OnClick = whileEditing([this] { FillDeadlines(false, !IsOtherKind()); });
  // Pairing works with the number of a stored fee and can change its states, hence the save before
  // it and the rereading after it.
  bParovani.OnClick = [this](TComponent*) {
    if (!SaveTyped()) return;
    OpenPaymentPairing(QString::number(FeeId()));
    RereadFee();
  };
  BprZalozit.OnClick = [this](TComponent*) { ShowReview(true); };
  BprUpravit.OnClick = DBprezk.OnDblClick = [this](TComponent*) { ShowReview(false); };
  BprVymazat.OnClick = [this](TComponent*) {
    if (!HasRow(QPrezk)) return;
    // The row is remembered as shown, read again and compared, so that the clerk deletes only what
    // he has seen. HasRow is asked again before the comparison, because the review may be gone by
    // then.
    const QStringList shown = SaveFieldValues(QPrezk).Values;
    RefreshP(QPrezk);
    if (!HasRow(QPrezk) || SaveFieldValues(QPrezk).Values != shown)  // a colleague has decided it
      return void(ShowMsg("Záznam se mezitím změnil. Zkontrolujte ho a příkaz zopakujte."));
    // The warning is for a decision that reduced or deferred the fee. A dated decision that did
    // neither has changed no amount or due date, so it gets the plain question.
    const bool decided =
        !QPrezk["DROZHODNUTI"].IsNull() && !(QPrezk["RRSNIZENO"].IsNull() && QPrezk["RRODLOZENO"].IsNull());
    const QString stays = "Podle této žádosti bylo rozhodnuto. Výše ani splatnost poplatku se vymazáním nevrátí.\r\n";
    if (!AskYesNo((decided ? stays : QString()) + "Opravdu vymazat", true)) return;
    DeleteReviewRequest(QPrezk["ID"].AsInt());
    RefreshP(QPrezk);
    RereadFee();
  };
  OfferToday(*this, PdnesniDatum, [this] { SetToday(); });
  // The history is looked up by the number of the fee, which a new one doesn't have yet.
  const Event history = [this](TComponent* label) {
    if (!isNew_) ShowFieldHistory({ label, "ZZZL_POPLATKY", { "ID = :FEE", { { "FEE", FeeId() } } }, {}, this });
  };
  HookLabelHelp(*this, history, "ZZZL_POPLATKY");
  btnVlozCJ.SetHint("Vloží jednací číslo");
  bDejCenu.SetHint("vloží částku");
  bDopoctiOd.SetHint("dopočte začátek období");
  bDopoctiDo.SetHint("dopočte konec období");
  const std::pair<TButton*, const char*> fillings[] = {
    { &btnVlozCJ, "Vložit" }, { &bDejCenu, "Ceník" }, { &bDopoctiOd, "Spočti" }, { &bDopoctiDo, "Spočti" }
  };
  for (const auto& [button, caption] : fillings) {
    button->SetCaption(caption);
    button->SetWidth(54);
  }
  for (TDBEdit* year : { &dbRok, &dbRokPopceny }) year->OnKeyPress = AcceptsDigitsAnd("");
  dbPopID.SetVisible(IsRestrictedMode);
  PdnesniDatum.SetVisible(editable_);
  BstudPop.SetVisible(isNew_ && editable_ && IsRestrictedMode);
  bOKbasic.OnClick = [this](TComponent*) { Accept(); };
  AsksAtEscape = false;  // closing asks, however it comes
  // The handler that was set before is captured and asked first, and its refusal is enough to keep
  // the window open. After a successful save nothing is asked.
  OnCloseQuery = [this, ownQuery = OnCloseQuery] {
    return saved_ || ((!ownQuery || ownQuery()) && (!HasTyped() || MayDiscardTyping()));
  };
  NameFieldsByLabels(*this, QPop);
  // Taken at the end, so that the defaults and the payer's values set before it don't count as
  // typing.
  untouched_ = SaveFieldValues(QPop).Values;
}

void FeeDetailWindow::SetTags(const ComponentList& controls, int tag) {
  for (TComponent& control : controls) control.Tag = tag;
}

// Edits and memos become read-only instead of disabled, so their text can still be selected and
// copied. Other controls have no such state here and are disabled.
void FeeDetailWindow::SetWritable(TComponent& control, bool writable) {
  if (auto* edit = dynamic_cast<TEdit*>(&control)) return edit->SetReadOnly(!writable);
  if (auto* memo = dynamic_cast<TMemo*>(&control)) return memo->SetReadOnly(!writable);
  ::SetEnabled({ control }, writable);
}

// The two narrower tags exclude each other: whoever works for the whole installation may change
// kUniversityOnly but not kFacultyOnly, and the others the reverse.
bool FeeDetailWindow::MayChange(int tag) const {
  return tag == kAnybody || tag == (WorksForWholeInstallation() ? kUniversityOnly : kFacultyOnly);
}

// ---- rules

void FeeDetailWindow::SetIfEmpty(QAnyStringView column, const QVariant& value) {
  // Unlike FillIn, it leaves no note in filledIn_, so by itself it doesn't mark the value for
  // removal when the type changes.
  if (Fee(column).IsNull()) Fee(column).Set(value);
}

// Replaces an OnExit that the edit already had. The list may hold only controls, since the cast is
// not checked.
void FeeDetailWindow::OnLeaving(const ComponentList& edits, const std::function<void()>& rule) {
  for (TComponent& edit : edits) {
    static_cast<TControl&>(edit).OnExit = [this, rule](TComponent*) {
      if (QPop.Editing()) rule();
    };
  }
}

// Runs the rule only when the text differs from that on entering: 500 left as 600 runs it, 500
// left as 500 does not. The remembered text is shared by both handlers and outlives this call. The
// exchange stores the new text, so the same change can't run the rule twice.
void FeeDetailWindow::OnRetyping(TDBEdit& edit, const std::function<void()>& rule) {
  const auto before = std::make_shared<QString>();
  edit.OnEnter = [&edit, before](TComponent*) { *before = edit.BoundField()->Text(); };
  OnLeaving({ edit }, [&edit, before, rule] {
    if (std::exchange(*before, edit.BoundField()->Text()) != edit.BoundField()->Text()) rule();
  });
}

// Overwrites only an empty field or the window's own earlier value. If it filled in 300 and the
// clerk made it 350, the 350 stays. In a stored fee nothing is remembered, so there only empty
// fields are filled.
void FeeDetailWindow::FillIn(const char* column, const QVariant& value) {
  if (!Fee(column).IsNull() && Fee(column).Value() != filledIn_.value(column)) return;
  Fee(column).Set(value);
  RememberFilledIn({ column });
}

void FeeDetailWindow::RememberFilledIn(std::initializer_list<const char*> columns) {
  if (!isNew_) return;
  for (const char* column : columns) filledIn_[column] = Fee(column).Value();
}

// Does nothing until the type differs from the one seen last. Then it clears the fields that still
// hold what the window put there for the former type, and keeps those that were retyped. filledIn_
// is emptied at the same time, ready for the values of the new type.
void FeeDetailWindow::ForgetFormerType() {
  if (std::exchange(formerType_, Type()) == Type()) return;
  for (const auto& [column, value] : std::exchange(filledIn_, {}).asKeyValueRange()) {
    if (Fee(column).Value() == value) Fee(column).Clear();
  }
}

// Depends on the type and the start of the period, so both have to be in the fields before it is
// called. Without a start there is no due date.
QDate FeeDetailWindow::DueDate() {
  const QDate from = Fee("PLATNOSTOD").AsDay();
  return from.isNull() ? QDate() : GetFeeDueDate({ Type(), payer_.fid, from, payer_.udvznik });
}

QDate FeeDetailWindow::EndOfPeriod() {
  const auto days = qint64(GetFeePeriodLength(Type()));
  // The first day counts too, hence the minus one: 365 days from 1 September 2024 end on 31 August
  // 2025, before ValidityDate adjusts it.
  return ValidityDate(false, Fee("PLATNOSTOD").AsDay().addDays(days - 1));
}

// Completes a fee from what is already in it. The end of the period and the due date are filled
// only where they are empty, and not before the start of the period is known.
void FeeDetailWindow::FillDependentFields(bool withDueDate) {
  // Without a second instalment the first one is the whole amount and follows it at each call.
  // With a second one the split is left as the clerk made it.
  if (!Fee("SP2CASTKA").IsNull()) {
    SetIfEmpty("SP2STAV", "S");
  } else if (!Fee("CASTKA").IsNull()) {
    Fee("SP1CASTKA").Set(Fee("CASTKA").Value());
  }
  // A day of refund turns the fee to 'V', but one that is 'N' keeps its state.
  if (!Fee("VRVRACENO").IsNull() && Fee("STAV").Text() != "N") Fee("STAV").Set("V");
  if (Fee("PLATNOSTOD").IsNull()) return;
  if (Fee("PLATNOSTDO").IsNull() && IsOneOf(Type(), "SX")) {
    Fee("PLATNOSTDO").Set(Type().startsWith('S') ? EndOfPeriod() : ValidityDate(false, Fee("PLATNOSTOD").AsDay()));
  }
  if (withDueDate && Fee("SP1SPLATNOSTR").IsNull()) {
    // For a type beginning with X the computed day can precede the day of origin. One computed as
    // 1 March for a fee that originated on 10 March is moved to kDaysToPay days after 10 March.
    const QDate due = DueDate(), origin = Fee("VZNIK").AsDay();
    const bool late = Type().startsWith('X') && due < origin;  // nobody can be late before he is charged
    Fee("SP1SPLATNOSTR").Set(late ? origin.addDays(kDaysToPay) : due);
    Fee("SP1SPLATNOST").Set(Fee("SP1SPLATNOSTR").Value());
  }
}

// Counts back from the due date of the first instalment: for 30 June the request is due by 1 May
// and the answer by 31 May. Deadlines already filled are kept.
void FeeDetailWindow::FillDeadlines(bool request, bool answer) {
  const QDate due = Fee("SP1SPLATNOSTR").AsDay();
  if (request) SetIfEmpty("SP1ZADOSTDO", due.addDays(-kReviewDays));
  if (answer) SetIfEmpty("SP1ODPOVEDDO", due.addDays(-kAnswerDays));
}

// Sets the payment of each instalment to 'Z' and the fee to 'F'. Days of payment that are already
// there stay, and only missing ones become today.
void FeeDetailWindow::MarkPaid() {
  for (const QString instalment : { "SP1", "SP2" }) {
    // An instalment without an amount doesn't exist, and must not get a state or a day of payment.
    if (instalment == "SP2" && Fee("SP2CASTKA").IsNull()) break;
    Fee(instalment + "STAV").Set("Z");
    Fee(instalment + "STAVPOV").Clear();
    SetIfEmpty(instalment + "SPLACENO", Clock().date());
  }
  Fee("STAV").Set("F");
  SetIfEmpty("DUHRAZENO", Clock().date());
}

// Closes the fee with 'F' as a paid one, but the 'X' of the first instalment and the day in
// NEPLATNA tell the two apart. No day of payment is filled.
void FeeDetailWindow::MarkNotCollected() {
  Fee("STAV").Set("F");
  Fee("SP1STAV").Set("X");
  Fee("SP1STAVPOV").Clear();
  Fee("NEPLATNA").Set(Clock().date());
}

// Undoes an 'F' set in this window by going back to the stored state, such as 'N'. Where 'F'
// itself was stored, that would change nothing, so the fee opens as 'S'.
void FeeDetailWindow::TakeBackPaid() {
  if (Fee("STAV").Text() == "F") Fee("STAV").Set(loadedState_ == "F" ? "S" : loadedState_);
}

// Keeps the state of the fee and that of its first instalment in step, whichever of them was
// changed. A new fee has no stored values to compare with and is left alone.
void FeeDetailWindow::FollowCollection() {
  if (isNew_) return;
  const Field& payment = Fee("SP1STAV");
  // Giving up the payment closes the fee only for types that don't begin with S, and only while
  // its state is an unchanged 'S', so a state chosen by the clerk is not overridden.
  const bool givenUp = payment.Changed() && payment.Text() == "X" && !Type().startsWith('S');
  if (givenUp && Fee("STAV").Text() == "S" && !Fee("STAV").Changed()) return MarkNotCollected();
  // The reverse: a payment taken from 'X' back to 'S' opens a closed fee. This comes before the
  // next test, so that a fee opened here also loses its day in NEPLATNA.
  if (payment.Changed() && payment.OldText() == "X" && payment.Text() == "S" && Fee("STAV").Text() == "F")
    Fee("STAV").Set("S");
  if (!Fee("STAV").Changed() || Fee("STAV").Text() != "S") return;
  Fee("NEPLATNA").Clear();
  if (IsOneOf(payment.Text(), "XN")) Fee("SP1STAV").Set("S");
}

// The first instalment is needed in every case. The second matters only if it has an amount, and
// not at all for types beginning with X or fees of the other kind.
bool FeeDetailWindow::AllInstalmentsPaid() {
  if (Fee("SP1SPLACENO").IsNull()) return false;
  return Type().startsWith('X') || IsOtherKind() || Fee("SP2CASTKA").IsNull() || !Fee("SP2SPLACENO").IsNull();
}

int FeeDetailWindow::FeeYear() {
  const int ofApplication = WorksOnApplications() ? StudyInfo["USKR"].AsInt() : 0;
  // Takes the first year that isn't zero, and empty text counts as zero. With ROKPOPCENY empty and
  // ROK 2024 the result is 2024, whatever the application says.
  return Fee("ROKPOPCENY").Text().toInt() ?: Fee("ROK").Text().toInt() ?: ofApplication ?: FeesAcademicYear;
}

std::optional<FeePrice> FeeDetailWindow::ListedPrice(int year) {
  PriceQuery query = PriceQueryOf(payer_, QString::number(year), PriceKey());
  // For these types of an application the price is looked up under the agency in UAGENTURA instead
  // of the payer's own institute.
  const bool byAgency = WorksOnApplications() && (Type().startsWith("UPRIZ") || Type() == "XNOSTRI");
  if (byAgency) query.Institute = StudyInfo["UAGENTURA"].Text();
  return ZjistiPoplatek(query, true);
}

QString FeeDetailWindow::PriceKey() {
  if (Type() == "SDE2") return Type();  // the longest studies have a price of their own
  // Types beginning with S are priced by their first three letters, so SDE1 would be looked up as
  // SDE. A type that fits neither case gives an empty key.
  return Type().startsWith('S') ? Type().left(3) : IsOneOf(Type(), "UX") ? Type() : QString();
}

// Without a price both are emptied, so that nothing is left from an earlier one.
void FeeDetailWindow::SetLetterAndPoint(const std::optional<FeePrice>& price) {
  Fee("PISMENO").Set(price ? price->Letter : QString());
  Fee("BOD").Set(price ? price->Point : QString());
}

// ComputeObligation has to come first, since the type, the dates and the counts are then read from
// payer_. An unknown origin throws before any field of the fee is touched.
void FeeDetailWindow::ComputeStudyFee(const QString& year) {
  int lastErrorStudy = 0;
  ComputeObligation(payer_, lastErrorStudy);
  if (payer_.vznik.isNull()) throw Error(kOriginUnknown);
  const std::optional<FeePrice> price = ZjistiPoplatek(PriceQueryOf(payer_, year, payer_.typ), true,
                                                       { .KeepTypeSymbol = false, .Month = Clock().date() });
  Fee("TYP").Set(payer_.typ);
  if (!AtInstallation(Settings().InstallationB)) Fee("TYP306").Set(payer_.typ306);
  Fee("VZNIK").Set(payer_.vznik);
  Fee("PLATNOSTOD").Set(ValidityDate(true, payer_.platnostod));
  // Without a listed price the amounts are emptied, not left at their former values.
  const QVariant amount = price ? SqlMoney(price->Amount) : QVariant();
  // DueDate reads the type and the start from the fields, so both are set above before this list
  // is built. The two deadlines are emptied here because FillDeadlines, called after it, fills
  // only empty ones.
  const QVariantMap values = { { "ABSOLVOVANE", payer_.coAbs }, { "SUMADNI", payer_.dni },
                               { "DELKASTUD", payer_.delka },   { "CASTKA", amount },
                               { "SP1CASTKA", amount },         { "VARS", price ? price->VariableSymbol : QString() },
                               { "SPECSYMB", payer_.idos },     { "VYROZUMENI", QString(payer_.vyrozumen) },
                               { "SP1SPLATNOSTR", DueDate() },  { "SP1SPLATNOST", DueDate() },
                               { "SP1ZADOSTDO", {} },           { "SP1ODPOVEDDO", {} } };
  for (const auto& [column, value] : values.asKeyValueRange()) Fee(column).Set(value);
  FillDeadlines(true, true);
  SetLetterAndPoint(price);
  CheckEnabled();
}

void FeeDetailWindow::SetToday() { SetTodayInField(ActiveControl); }

// ---- ending

void FeeDetailWindow::Accept() {
  // The active field is left first, so that its text and the rules that run on leaving it are in
  // the fee before it is saved. A refusal at either step keeps the window open.
  if (!LeaveFieldFor(bOKbasic) || !Save()) return;
  // Has to be set before Close, whose query would otherwise ask about discarding the changes.
  saved_ = true;
  SavedRecord = SavedAs(FeeId());
  Close();
}

bool FeeDetailWindow::HasTyped() { return HasTypedChanges(QPop, untouched_) || HasTypedElsewhere(); }

// True means that the caller may go on: nothing was typed, or it has been saved and reread. False
// means that the save was refused.
bool FeeDetailWindow::SaveTyped() {
  if (!HasTyped()) return true;
  if (!Save()) return false;
  RereadFee();
  return true;
}

void FeeDetailWindow::RereadFee() {
  const bool typed = HasTypedChanges(QPop, untouched_);
  // With nothing typed the edit is dropped, so that the reread shows the stored values alone.
  // Typed values are carried over instead, and the old snapshot stays, so that they still count as
  // typed.
  if (!typed && QPop.Editing()) QPop.Cancel();
  ReopenKeepingTyped(QPop, editable_);
  // The old text is the stored one, while the field may already show a state that the clerk has
  // typed and not saved.
  loadedState_ = Fee("STAV").OldText();
  loadedFamily_ = GetCharAt(Fee("TYP").OldText(), 1);
  FeeReread();
  if (!typed) untouched_ = SaveFieldValues(QPop).Values;
}
