/*
 * Asks for a date in one modal window that serves four questions with different limits. Each Ask
 * function builds the window, passes the old date to Offer, sets the limits in its fields and
 * waits in Answer. The OK button runs the checks in BtnOKClick, and the window closes with mrOk
 * after the last of them passes. The limits must therefore be set before Answer. An empty optional
 * means that the user left, while a filled one may still hold a null date where an empty edit is
 * allowed.
 */
#include "domain/persons/change_date_dialog.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/person_window_state.h"
#include "domain/validation/study_record_checks.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

constexpr const char* kDiplomaTakenAway = "SDDIPLODEBRAN";

struct TFPjNDatum : TVanteroForm {
  UI(TLabel, LPopis)
  UI(TRadioGroup, rgDatum)
  UI(TEdit, EDatum)
  UI(TMemo, MemoSocka)
  UI(TCheckBox, cbPohl)
  UI(TButton, BtnOK, BtnCancel)

  // What is asked, and which answers will do
  QDateTime Before = {};
  // Chooses the extra checks at OK: one for the diploma, one for the columns with a tracked
  // history. With another column, or none, just the general checks run.
  QString Column = {};
  int Person = 0;
  Future After = Future::Asked;
  bool Required = false, WithTime = false;
  // Reference is read just by the diploma check. A null Latest sets no upper limit.
  QDate Reference = {}, Latest = {};

  TFPjNDatum(const QString& caption, const QString& about);
  void Offer(const QDateTime& date, bool mayHaveTime);
  void OfferChoices(const QString& caption, const QList<QDate>& dates);
  std::optional<QDateTime> Answer();
  void BtnOKClick(TComponent*);

 private:
  QDateTime Entered() { return EnteredDate(EDatum); }
  bool CheckDiplomaTakenAway();
  bool CheckPersonHistory();
  bool answered_ = false;
};

}  // namespace

TFPjNDatum::TFPjNDatum(const QString& caption, const QString& about) : TVanteroForm("FPjNDatum", caption) {
  Body({ LPopis(about), Row({ Spring, EDatum, Spring }), rgDatum, cbPohl(" změnou RČ došlo ke změně pohlaví"),
         MemoSocka, Buttons({},
                                                                                                                                  { BtnOK("&OK"), BtnCancel("&Návrat") }) }, 340);
  LPopis.SetBold();
  LPopis.SetAlignment(Align::Center);
  LPopis.SetWordWrap(true);
  EDatum.SetLetters(Letters::Upper);
  MemoSocka.SetLines({ "Opravujete-li chybu, nemeňte datum", "Jinak zadejte datum, od kdy platí změna" });
  MemoSocka.SetReadOnly(true);
  MemoSocka.SetTabStop(false);
  MemoSocka.SetGround(clBtnFace);
  MemoSocka.SetHeight(42);
  SetVisible({ rgDatum, MemoSocka, cbPohl }, false);
  SetFixedSize(true);
  BtnCancel.ModalResult = mrCancel;
  ON(BtnOK, Click);
  OnActivate = [this] {  // an import answers by itself, once: what it cannot answer waits for the user
    if (!PersonState.BulkImportActive || std::exchange(answered_, true)) return;
    // An import answers with the server's today instead of the offered date. The click runs the
    // same checks as the user's, so a refused date leaves the window open.
    EDatum.SetText(DateToText(GetServerDateTime().date()));
    BtnOK.SetFocus();
    BtnOK.Click();
  };
}

// Decides here whether the answer needs a time, and BtnOKClick checks by the same flag. A date at
// midnight is shown as "14.09.2026" in 10 characters; one with 08:30 needs 19. A null date leaves
// the edit empty.
void TFPjNDatum::Offer(const QDateTime& date, bool mayHaveTime) {
  Before = date;
  WithTime = mayHaveTime && date.time().msecsSinceStartOfDay() > 0;
  EDatum.SetMaxLength(WithTime ? 19 : 10);
  EDatum.SetText(date.toString(WithTime ? "dd.MM.yyyy HH:mm:ss" : "dd.MM.yyyy"));
  EDatum.SelectAll();
}

// Replaces typing by a choice among dates. The hidden edit still carries the answer, because
// BtnOKClick copies the chosen item into it, and the hidden label still names the date in
// messages. More than five dates are set in two columns.
void TFPjNDatum::OfferChoices(const QString& caption, const QList<QDate>& dates) {
  SetCaption("Vyberte datum:");
  LPopis.SetVisible(false);
  EDatum.SetVisible(false);
  rgDatum.SetVisible(true);
  rgDatum.SetCaption(caption);
  QStringList items;
  for (const QDate& date : dates) items << DateToText(date);
  rgDatum.SetItems(items);
  rgDatum.SetItemIndex(int(items.size()) - 1);
  if (items.size() > 5) rgDatum.SetColumns(2);
}

std::optional<QDateTime> TFPjNDatum::Answer() {
  TakeNoHastyAnswer(*this);
  if (ShowModal() != mrOk) return {};
  return Entered();
}

// A diploma is taken away, or is not: the user is asked once more.
bool TFPjNDatum::CheckDiplomaTakenAway() {
  const QDateTime date = Entered();
  if (!date.isNull() &&
      !CheckDateNotBefore(EDatum, LPopis.Text() + " musí být větší než datum převzetí diplomu", Reference))
    return false;
  // The question comes up when the date appears or disappears. Moving it from one day to another
  // passes without it, as does leaving it empty.
  if (Before.isNull() == date.isNull()) return true;
  if (AskYesNo(date.isNull() ? "Mažete studentovi datum odebrání diplomu.\r\nJe to v pořádku"
                             : "Opravdu má být studentovi odebrán diplom",
               true))
    return true;
  // Answering no gives up the whole change: the window closes as if left. A failed date check, in
  // contrast, returns the user to the edit.
  ModalResult = mrCancel;
  return false;
}

// The day since when a person's value holds follows what the history knows of it; without a history it held always.
bool TFPjNDatum::CheckPersonHistory() {
  struct Tracked {
    const char *Column, *Name, *Subtype;
  };
  static const Tracked columns[] = { { "ODOBC", "občanství", "S" },
                                     { "ODTRVCR", "trvalý pobyt v ČR", "T" },
                                     { "ODOBCQ", "kvalifikátor občanství", "Q" } };
  const auto tracked =
      std::find_if(std::begin(columns), std::end(columns), [&](const Tracked& one) { return Column == one.Column; });
  // An untouched date is not measured against the history, so confirming the old value passes even
  // where a new one would be refused.
  if (tracked == std::end(columns) || !IsFeatureOn(Feature::DatedPersonChanges) || Entered() == Before) return true;
  return CheckChangeDateAfterHistory({ .Control = EDatum, .Label = tracked->Name },
                                     { .Table = 'O', .Id = Person, .Type = "M", .Subtype = tracked->Subtype });
}

// The order matters: the chosen item must be in the edit before anything reads it, and the form of
// the date is checked before Entered is compared with limits. The diploma question comes after the
// plain checks, so the user is not asked about a date that would be refused anyway.
void TFPjNDatum::BtnOKClick(TComponent*) {
  if (rgDatum.Visible()) EDatum.SetText(rgDatum.SelectedItem());
  const CheckedItem date{ .Control = EDatum, .Label = LPopis.Text(), .Required = Required };
  if (!CheckDateEdit(date, { .Parts = WithTime ? DateParts::DateWithTime : DateParts::Date, .After = After })) return;
  // An empty date, possible when none is required, has no limit to exceed.
  if (!Latest.isNull() && !Entered().isNull() &&
      !CheckDateNotAfterDate(EDatum, LPopis.Text() + " nesmí být větší než", Latest))
    return;
  if (Column == kDiplomaTakenAway && !CheckDiplomaTakenAway()) return;
  if (CheckPersonHistory()) ModalResult = mrOk;
}

// ---- the questions

std::optional<QDateTime> AskDate(const DateQuestion& question) {
  TFPjNDatum window("Vyplňte datum:", question.Label);
  window.Offer(question.Date, true);
  if (!question.Choices.isEmpty()) window.OfferChoices(question.Label, question.Choices);
  window.Required = true;
  window.After = question.After;
  window.Latest = question.Latest;
  const std::optional<QDateTime> date = window.Answer();
  // With OnlyChanged the caller cannot tell an unchanged date from a user who left; both mean that
  // there is nothing to save.
  return question.OnlyChanged && date == question.Date ? std::nullopt : date;
}

std::optional<QDateTime> AskDateWithReference(const DateAfterQuestion& question) {
  TFPjNDatum window("Vyplňte datum:", question.Label);
  window.Offer(question.Date, true);
  window.Column = question.Column;
  // Without NeedsChange the date may be emptied, which is how a diploma's removal is taken back.
  window.Required = question.NeedsChange;
  window.After = Future::Refused;
  window.Reference = question.Reference;
  window.Latest = question.Latest;
  const std::optional<QDateTime> date = window.Answer();
  return question.NeedsChange && date == question.Date ? std::nullopt : date;
}

static void Prepare(TFPjNDatum& window, const ChangeDateQuestion& question) {
  // The old date enters as midnight and without a time, so the user edits a plain day and
  // CheckPersonHistory compares it with the same day.
  window.Offer(question.Date.startOfDay(), false);
  window.Column = question.Column;
  window.Person = question.Person;
  window.MemoSocka.SetVisible(question.ShowHint);
}

std::optional<QDate> AskChangeDate(const ChangeDateQuestion& question) {
  TFPjNDatum window(question.Caption, "Od kdy platí změna");
  Prepare(window, question);
  const std::optional<QDateTime> since = window.Answer();
  // No date is required here, so OK on an empty edit returns a null date. Callers must tell it
  // from an empty optional.
  return since ? std::optional(since->date()) : std::nullopt;
}

std::optional<BirthNumberChange> AskBirthNumberChange(const ChangeDateQuestion& question) {
  TFPjNDatum window(question.Caption, "Od kdy platí změna");
  Prepare(window, question);
  window.cbPohl.SetVisible(question.Column == "ODRODC");
  const std::optional<QDateTime> since = window.Answer();
  if (!since) return {};
  // The box is shown for ODRODC alone, so for other columns the sex is never reported as changed.
  return BirthNumberChange{ .Since = since->date(), .SexChanged = window.cbPohl.Visible() && window.cbPohl.Checked() };
}

static const Picture picture("FPjNDatum", [](const QString& key) {
  auto* window = new TFPjNDatum("Změnila se trvalá adresa", "Od kdy platí změna");
  window->Offer(QDateTime(QDate(2026, 9, 14), QTime()), false);
  window->MemoSocka.SetVisible(key == "hint");
  window->cbPohl.SetVisible(key == "sex");
  // Seven dates are enough to show the layout in two columns.
  if (key == "choices")
    window->OfferChoices("Datum splatnosti",
                         { QDate(2026, 1, 31), QDate(2026, 2, 28), QDate(2026, 3, 31), QDate(2026, 4, 30),
                           QDate(2026, 5, 31), QDate(2026, 6, 30), QDate(2026, 7, 31) });
  return window;
});
