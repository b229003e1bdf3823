/*
 * Asks two questions in the same small window of three choices, the last of which is completed in
 * an edit. Each function supplies its own Check, which OK calls and which keeps the window open by
 * returning false. EditEnrolmentDate takes its result from what Check worked out, while
 * AskPreliminaryEnrolments reads the controls again after closing. Neither writes anything: the
 * caller acts on the answer.
 */
#include "programs/student/dialogs/enrolment_date_choice.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

// Three choices, of which the last is completed in the edit.
struct TFZapis : TVanteroForm {
  // LZapis stays empty unless a present date is to be shown. EDatum takes a date or the number of
  // a study, depending on the question.
  UI(TLabel, LZapis)
  UI(TRadioGroup, RGDatum)
  UI(TEdit, EDatum)
  UI(TButton, BOK, BCancel)
  std::function<bool()> Check = [] { return true; };

  TFZapis(const QString& caption, const QStringList& choices, const QString& typed) : TVanteroForm("FZapis", caption) {
    Body({ LZapis, RGDatum, Row({ Label(typed), EDatum, Spring }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) },
         380);
    EDatum.SetMaxLength(10);
    RGDatum.SetItems(choices);
    // The third choice is preset, so the edit can be used at once and gets the focus when the
    // window is shown.
    RGDatum.SetItemIndex(2);
    RGDatum.OnClick = [this](TComponent*) {
      EDatum.SetEnabled(Typed());
      if (Typed()) EDatum.SetFocus();
    };
    OnShow = [this] { EDatum.SetFocus(); };
    // Check is called through the member, so a caller may still replace it after the window has
    // been made.
    BOK.OnClick = [this](TComponent*) {
      if (Check()) ModalResult = mrOk;
    };
  }
  bool Typed() const { return RGDatum.ItemIndex() == 2; }
};

}  // namespace

static std::unique_ptr<TFZapis> MakeDateWindow(const EnrolmentDateQuestion& question) {
  const QString ofState = question.ForNextState ? "Datum NOVÉHO stud. stavu " : "Datum studijního stavu ";
  auto window = std::make_unique<TFZapis>(
      "Datum zápisu " + question.CaptionSuffix,
      QStringList{ "Dnešní datum", ofState + DateToText(question.StateDate), "Jiné datum" }, "Datum");
  if (!question.Present.isNull()) window->LZapis.SetText("Současné datum zápisu: " + DateToText(question.Present));
  window->EDatum.SetText(DateToText(question.Present));
  return window;
}

std::optional<QDate> EditEnrolmentDate(const EnrolmentDateQuestion& question) {
  const std::unique_ptr<TFZapis> window = MakeDateWindow(question);
  // Set by Check, which has to pass before the window can close with mrOk.
  QDate chosen;
  window->Check = [&] {
    // The edit matters for the third choice alone; what is left in it does not hinder the other
    // two.
    if (window->Typed() && !CheckDateEdit({ window->EDatum, "Datum zápisu" })) return false;
    chosen = window->Typed()                    ? EnteredDate(window->EDatum).date()
             : window->RGDatum.ItemIndex() == 0 ? Clock().date()
                                                : question.StateDate;
    // In the states A, P and Z the enrolment must lie before the state's first day: with a state
    // from 1 March, 28 February passes and 1 March is refused. An empty date passes, as it clears
    // the enrolment.
    if (!IsOneOf(question.State, "APZ") || chosen.isNull() || chosen < question.StateDate) return true;
    ShowMsg(
        question.State == "P"
            ? "Student v přerušení se nemůže zapsat. Změňte studijní stav nebo zadejte datum menší než datum stud. stavu"
            : "Student, který skončil se nemůže zapsat. Zadejte datum menší než datum stud. stavu");
    return false;
  };
  // A cancelled window and an unchanged date give the same answer, none. A null date is returned
  // if there was a date before.
  if (window->ShowModal() != mrOk || chosen == question.Present) return {};
  return chosen;
}

std::optional<int> AskPreliminaryEnrolments(int person, int deletedStudy) {
  TFZapis window("Student má předběžné zápisy",
                 { "Nic nemazat, ještě si to rozmyslím", "Smazat studium i předběžné zápisy",
                   "Smazat, zápisy přesunout k ID studia" },
                 "ID studia");
  window.Check = [&] {
    // The first two choices need no number.
    if (!window.Typed()) return true;
    if (!CheckDigits({ window.EDatum, "ID studia", true })) return false;
    const int target = window.EDatum.Text().toInt();
    QueryRows study = Rows("select SOIDENT, SSTAV from STUDIUM where SIDENT = :ID", { { "ID", target } });
    // The first fault that applies is reported. The test for an empty result must stay first,
    // because the others read the row.
    const QString fault = study.Empty()                        ? "Neexistuje studium se zadaným ID studia"
                          : study["SOIDENT"].AsInt() != person ? "Zadané ID studia nepatří stejné osobě"
                          : target == deletedStudy             ? "Zadané ID studia patří právě mazanému studiu"
                          : IsEnded(study["SSTAV"].Text())     ? "Studium se zadaným ID studia už skončilo"
                                                               : "";
    return fault.isEmpty() || Refuse({ window.EDatum }, fault);
  };
  // "Nic nemazat" is treated like a cancelled window, so the caller gets no answer and the study
  // stays.
  if (window.ShowModal() != mrOk || window.RGDatum.ItemIndex() == 0) return {};
  return window.Typed() ? window.EDatum.Text().toInt() : 0;
}

static const Picture picture("FZapis", [](const QString&) {
  // release() hands the window over to whoever asked for the picture. The dates are counted from
  // the clock, with the state a month old.
  return MakeDateWindow({ .Present = Clock().date(), .StateDate = Clock().date().addMonths(-1) }).release();
});
