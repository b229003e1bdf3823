/*
 * Fills the terms of one ceremony with people, row by row: Wants decides before a row is taken,
 * Step assigns it under a lock on the term, and Count afterwards keeps the tally and moves on when
 * the term is full. These steps share term_ and the tally beside it, which TakeTerm replaces
 * together. Derived windows supply how a row's present term is read and a new one written. A
 * reason left in whyStopped_ interrupts the walk, and End shows it.
 */
#include "domain/ceremonies/term_assignment.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/ceremonies/ceremony_picker.h"
#include "domain/rules/dead_people.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "shell/message_window.h"

static const char kNoFurtherTerm[] = "Nepodařilo se najít další vhodný termín.";

TermAssignment::TermAssignment(const QString& name, Ceremony ceremony)
    : BatchDialog(
          name, ceremony == Ceremony::Graduation ? "Přidělování termínu promoce" : "Přidělování termínu imatrikulace"),
      ceremony_(ceremony) {
  InOrder = true;
  const Item term = Lines({
      { Label("Datum a čas"), Row({ EDatum, Spring, BVyber("&Výběr z termínů...") }) },
      { Label("Místnost"), Row({ Fill(EMistnost), Label("Kapacita"), ELimit }) },
  });
  Body({ term, Row({ Fill(RGod("Začít přidělovat")), Fill(RGzmena) }),
         Flow({ chbPrepsat("Přepsat již přidělené termíny"), ChB1("Přerušit po každém termínu"), CheckOnTop("Zůstat navrchu") }),
         Label("Naposled přidělený termín:"), LText, LTextSt, Spring, Progress(), BatchButtons() },
       540);
  for (TEdit* shown : { &EDatum, &EMistnost, &ELimit }) {
    shown->SetReadOnly(true);
    shown->SetTabStop(false);
  }
  EDatum.SetWidth(130);
  ELimit.SetMaxLength(5);
  LTextSt.SetAccelerator(false);
  CheckOnTop.OnClick = [this](TComponent*) { SetStayOnTop(CheckOnTop.Checked()); };
  ON(BVyber, Click);
}

void TermAssignment::ShowForm() {
  Prepare();
  TakeTerm({});
  chbPrepsat.SetChecked(false);
  LText.SetText({});
  LTextSt.SetText({});
  Show();
}

void TermAssignment::TakeTerm(const ChosenTerm& term) {
  term_ = term;
  // The tally belongs to the term. Back at 0, it makes Count open a new line in filled_ for the
  // next person.
  assigned_ = 0;
  EDatum.SetText(term.Time.toString("dd.MM.yyyy hh:mm"));
  EMistnost.SetText(term.Room);
  ELimit.SetText(term.Id.isEmpty() ? QString() : QString::number(term.Limit));
}

void TermAssignment::BVyberClick(TComponent*) {
  if (ceremony_ == Ceremony::Matriculation) {
    if (const std::optional<ChosenTerm> term = PickMatriculationTerm(term_.Id, false, false)) TakeTerm(*term);
  } else if (const std::optional<CeremonyChoice> choice = PickCeremonyTerm(term_.Id, {}, {})) {
    TakeTerm(choice->Term);
  }
}

bool TermAssignment::IsFull() const {
  // Asks whether one more person fits, so reaching the limit is already full: with 50 places, 49
  // people leave room and 50 do not.
  return !term_.BeyondLimit && CountCeremonyOccupancy(ceremony_, term_.Id) >= term_.Limit;
}

bool TermAssignment::TakeNextTerm() {
  const std::optional<ChosenTerm> next = FindNextCeremonyTerm(ceremony_, term_.Time);
  if (next) TakeTerm(*next);
  return next.has_value();
}

bool TermAssignment::CheckEntries() {
  if (term_.Id.isEmpty()) return Refuse({ BVyber }, "Vyberte termín, který se má přidělovat.");
  // A full term is replaced by the next one before the run starts, so the run may begin with
  // another term than the one picked.
  return !IsFull() || TakeNextTerm() || Refuse({ BVyber }, kNoFurtherTerm);
}

QString TermAssignment::TermOrDay(const QString& term, const QDate& day) const {
  if (!term.isEmpty() || day.isNull()) return term;
  if (chbPrepsat.Checked() && day <= Clock().date())
    throw LeftOut{ (ceremony_ == Ceremony::Graduation ? "diplom už převzal/a " : "už byl/a imatrikulován/a ") +
                   DateToText(day) };
  // The answer is not empty, so Wants sees a present term: it passes over the row, or replaces the
  // day when overwriting is on and the day is still to come.
  return "0";
}

bool TermAssignment::Wants(Dataset& row) {
  if (IsDead(row[AgendaLetter() + QString("OIDENT")].AsInt())) throw LeftOut{ kPersonDied };
  if (WorksForAllFaculties() &&
      Value("select count(*) from PROMOCE_FAKULTA where FIDTERMIN = :TERM and FFAK = :FACULTY",
            { { "TERM", term_.Id }, { "FACULTY", row[AgendaLetter() + QString("FAK")].Text() } })
              .toInt() == 0)
    throw LeftOut{ "termín je pro jinou fakultu" };
  const QString present = PresentTerm(row, term_);
  if (present.isEmpty()) return true;
  // False passes over the row without a reason, whereas LeftOut carries one. A row that already
  // has the offered term is passed over even when overwriting.
  if (!chbPrepsat.Checked() || present == term_.Id) return false;
  if (Value("select TSTAV from PROMOCE_TERMIN where TIDTERMIN = :TERM", { { "TERM", present } }).toString() == "U")
    throw LeftOut{ "jeho dosavadní termín je již uzavřen" };
  return true;
}

void TermAssignment::Begin(ListWalk& walk) {
  assigned_ = 0;
  whyStopped_.clear();
  filled_.clear();
  walk.Before = [this](Dataset& row) { return Wants(row); };
  walk.Stored = [this](Dataset& row) { Count(row); };
}

void TermAssignment::Step(Dataset& row) {
  LockedRow term("PROMOCE_TERMIN", term_.Id);  // two lists that fill it wait for each other
  if (term["TSTAV"].Text() == "U") throw Error("termín mezitím někdo uzavřel");
  Assign(row, term_);
  // Counted after Assign, so this person is included and the test is > where IsFull has >=: with
  // 50 places the 50th passes and the 51st fails.
  if (!term_.BeyondLimit && CountCeremonyOccupancy(ceremony_, term_.Id) > term_.Limit)
    throw Error("termín mezitím zaplnil někdo jiný");
}

void TermAssignment::Count(Dataset& row) {
  if (++assigned_ == 1) {
    firstSurname_ = Surname(row);
    filled_ << QString();
  }
  // Written before TakeNextTerm, which puts the new term's time into EDatum and sets assigned_ to
  // 0.
  filled_.last() = QString("Termín: %1  Počet: %2").arg(EDatum.Text()).arg(assigned_);
  LText.SetText(filled_.last());
  LTextSt.SetText(QString(8, ' ') + firstSurname_ + " - " + Surname(row));
  if (!IsFull()) return;
  // Done right after the row that filled the term, so Wants compares the next row with the new
  // term already.
  if (!TakeNextTerm()) {
    whyStopped_ = kNoFurtherTerm;
  } else if (ChB1.Checked()) {
    whyStopped_ =
        QString(
            "Došlo k naplnění kapacity daného %1ho termínu.\r\nPro pokračování přidělování prosím vyberte další %1 termín.")
            .arg(ceremony_ == Ceremony::Graduation ? "promoční" : "imatrikulační");
  }
  if (!whyStopped_.isEmpty()) Interrupt();
}

void TermAssignment::End(const WalkEnd& end) {
  NactiPromoce();  // a term may be newer than the list of their names
  if (end.Why == WalkEnd::Finished) {
    // The last ones of the list may have got the ceremony of another field, or of another season. So may all, when the
    // list before has filled the one that was chosen.
    const QString terms = filled_.isEmpty() ? QString() : "\r\n\r\n" + filled_.join("\r\n");
    ShowMsg(QString("Přidělování termínů %1 bylo dokončeno.")
                .arg(ceremony_ == Ceremony::Graduation ? "promocí" : "imatrikulací") +
            terms);
  } else if (!whyStopped_.isEmpty()) {
    ShowMsg(whyStopped_);
  }
  ShowWalkFaults(end);
}
