/*
 * Asks which document supports a change of personal data and, when changes are dated, since when
 * it holds. The constructor loads the documents, preselects one and lets rgDokladClick set the
 * date to match; BtnOKClick checks it and Chosen returns the result. Code "E", a correction, runs
 * through all of this: it keeps the previous date, skips the date check and is the one choice left
 * for a second change on the same day. The same class serves both the dated and the undated
 * window, chosen by the feature switch.
 */
#include "domain/persons/change_document_dialog.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/person_window_state.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {

struct TFStudZmena : TVanteroForm {
  UI(TMemo, MemoZmeny)
  UI(TRadioGroup, rgDoklad)
  UI(TLabel, LDZmena)
  UI(TEdit, eDZmena)
  UI(TButton, BtnOK, BtnCancel)

  TFStudZmena(const ChangeDocumentQuestion& question, bool withDate);
  ChangeDocument Chosen();

 private:
  void OfferDocuments();
  // With nothing selected the code is empty, which does not count as a correction.
  bool Corrects() const { return codes_.value(rgDoklad.ItemIndex()) == "E"; }
  void rgDokladClick(TComponent*);
  void BtnOKClick(TComponent*);

  const ChangeDocumentQuestion question_;
  const bool withDate_;
  // Read once from the server, so the offered date and the test for a change made today use the
  // same day even if the window stays open past midnight.
  const QDate today_ = GetServerDateTime().date();
  // Runs parallel to the items of rgDoklad: the position of a name is the position of its code, so
  // both must be filled and skipped together.
  QStringList codes_;
  bool confirmed_ = false;
};

}  // namespace

TFStudZmena::TFStudZmena(const ChangeDocumentQuestion& question, bool withDate)
    : TVanteroForm(withDate ? "FStudZmena" : "FStudZmena_old",
                   withDate || !question.Items.isEmpty() ? "Vyberte doklad:" : "Vyberte doklad"),
      question_(question),
      withDate_(withDate) {
  LDZmena.SetText(question.Items.size() > 1 ? "Datum od kdy změny platí" : "Datum od kdy změna platí");
  Body({ Fill(MemoZmeny), rgDoklad(" Doklad "), Row({ LDZmena, eDZmena, Spring }),
         Buttons({}, { BtnOK("&OK"), BtnCancel("&Návrat") }) }, 440);
  MemoZmeny.SetLines(QStringList{ "Vyberte doklad, na jehož základě jste změnili:" } +
                     (question.Items.isEmpty() ? QStringList{ "- RODNÉ ČÍSLO" } : question.Items));
  MemoZmeny.SetFieldLabel("Změněné údaje");
  MemoZmeny.SetReadOnly(true);
  MemoZmeny.SetTabStop(false);
  MemoZmeny.SetHeight(96);
  eDZmena.SetMaxLength(10);
  SetVisible({ LDZmena, eDZmena }, withDate);
  AsksAtEscape = false;
  OfferDocuments();
  // The preselection was made before the handler was connected, so the date edit is set by hand
  // here.
  rgDokladClick(nullptr);
  ON(rgDoklad, Click);
  ON(BtnOK, Click);
  OnActivate = [this] {  // an import answers by itself, once: what it cannot answer waits for the user
    if (!PersonState.BulkImportActive || std::exchange(confirmed_, true)) return;
    // When "P" is not offered, nothing is selected and the click just moves the focus to the list,
    // where the window waits for the user.
    rgDoklad.SetItemIndex(int(codes_.indexOf("P")));
    BtnOK.Click();
  };
}

void TFStudZmena::OfferDocuments() {
  // These names and codes serve when DOKLAD cannot be read or has no valid row; otherwise the
  // table replaces both lists.
  QStringList names{ "občanský průkaz",     "cestovní pas",     "jiný doklad",    "osobní návštěva studenta",
                     "přihláška ke studiu", "studentem z webu", "na žádost SIMS", "oprava chyby" };
  codes_ = { "O", "C", "J", "N", "P", "W", "S", "E" };
  Query documents;
  // The position in FIRST gives the order: "O" is 1, "C" is 2. A code not in it has position 0,
  // which nullif and nvl turn into 99, so "E" comes after all the listed ones.
  documents.SetSql(R"(
    select NAZEV, KOD from DOKLAD
     where NEPLATNOST is null
     order by nvl(nullif(instr(:FIRST, KOD), 0), 99), KOD)",
                   { { "FIRST", withDate_ ? "OCJNPWSD" : "OCJNPWS" } });
  if (ExecQuery(documents, { .ShowError = false }) && !documents.Empty()) {
    names.clear();
    codes_.clear();
    for (; !documents.Eof(); documents.Next()) {
      const QString code = documents["KOD"].Text();
      if (withDate_ && code == "D" && question_.Preset != code) continue;  // only an identity check gives it
      names << documents["NAZEV"].Text();
      codes_ << code;
    }
  }
  rgDoklad.SetItems(names);
  rgDoklad.SetColumns(2);
  const int correction = int(codes_.indexOf("E"));
  // A second change on the same day can only be a correction.
  const bool changedToday = withDate_ && question_.Previous == today_;
  // Locks the items before "E", so it counts on the correction standing last. Without "E" the
  // index is -1 and nothing is locked.
  for (int item = 0; item < correction; ++item) rgDoklad.SetItemEnabled(item, !changedToday);
  const int preset = withDate_ && !changedToday ? int(codes_.indexOf(question_.Preset)) : -1;
  // The correction is preselected when changes are undated, when one was already made today, or
  // when the preset is not offered. If "E" is missing too, nothing is selected and OK waits for a
  // choice.
  rgDoklad.SetItemIndex(preset < 0 ? correction : preset);
}

void TFStudZmena::rgDokladClick(TComponent*) {
  eDZmena.SetText(DateToText(Corrects() ? question_.Previous : today_));
  eDZmena.SetEnabled(!Corrects());
}

void TFStudZmena::BtnOKClick(TComponent*) {
  if (rgDoklad.ItemIndex() < 0) return rgDoklad.SetFocus();
  if (withDate_ && !Corrects()) {
    const CheckedItem date{ .Control = eDZmena, .Label = "Datum změny", .Required = true };
    if (!CheckDateEdit(date)) return;
    // The new date must be later, not equal: after a change on 10 September, 11 September is the
    // earliest. A null Previous sorts before every valid date, so a first change passes.
    if (EnteredDate(eDZmena).date() <= question_.Previous) {
      Refuse(date, "Datum změny musí být větší než původní datum změny (" + DateToText(question_.Previous) + ")");
      return;
    }
  }
  ModalResult = mrOk;
}

ChangeDocument TFStudZmena::Chosen() {
  // For a correction the edit still holds the previous date, so Since repeats it, or is null when
  // there was none.
  return { .Code = codes_.value(rgDoklad.ItemIndex()), .Since = withDate_ ? EnteredDate(eDZmena).date() : today_ };
}

std::optional<ChangeDocument> AskChangeDocument(const ChangeDocumentQuestion& question) {
  TFStudZmena window(question, IsFeatureOn(Feature::DatedPersonChanges));
  TakeNoHastyAnswer(window);
  return window.ShowModal() == mrOk ? std::optional(window.Chosen()) : std::nullopt;
}

static const Picture picture("FStudZmena", [](const QString&) {
  return new TFStudZmena({ .Items = { "- PŘÍJMENÍ", "- TRVALÁ ADRESA" }, .Preset = "O" }, true);
});
// An empty question shows the text for a birth number.
static const Picture withoutDate("FStudZmena_old", [](const QString&) { return new TFStudZmena({}, false); });
