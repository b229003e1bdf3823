/*
 * Gives consecutive studies of a list the same group number and moves on to the next number when a
 * group is full. CheckEntries tests the two numbers and asks about studies that already have a
 * group; Begin then hangs its filters and counters on the walk, Step writes one study and Count
 * follows what was stored. The number being given out lives in the edit field Ekruh, not in a
 * member, so CloseGroup changes what the next Step writes and a later run continues from there.
 */
#include "programs/student/bulk/study_groups.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

TFKruh::TFKruh() : BatchDialog("FKruh", "Rozdělování do kruhů") {
  Verb = "Rozdě&lit";
  InOrder = true;
  const Item numbers =
      Lines({
      { Label("&Kruh"), Row({ Ekruh, Spring }) },
      { Label("Počet &v kruhu"), Row({ Epocet, Spring }) },
  });
  Body({ Row({ Fill(RGco("Přidělovat")), Fill(RGod("Rozdělování začít ")) }), numbers, RGzmena,
         ChB1("Přerušit po každém k&ruhu"), Label("Naposled přidělený kruh:"), Ltext, LTextST, Spring, Progress(),
         BatchButtons() },
       420);
  RGco.SetItems({ "Kruh", "Nový kruh" });
  Ekruh.SetMaxLength(4);
  Epocet.SetMaxLength(5);
  LTextST.SetAccelerator(false);
}

TFKruh& TFKruh::The() {
  static TFKruh* const window = new TFKruh;
  return *window;
}

// Emptying `asked_` makes the next check put its question again even for the same list and column.
// Ekruh and Epocet are not reset here.
void TFKruh::StartDistribution() {
  Prepare();
  asked_.clear();
  RGco.SetItemIndex(0);
  Ltext.SetText({});
  LTextST.SetText({});
  Show();
  Ekruh.SetFocus();
}

bool TFKruh::CheckEntries() {
  if (!CheckIntRange({ Ekruh, "kruh", true }, 1, 9999) || !CheckIntRange({ Epocet, "počet", true }, 1, 99999))
    return false;
  AskWhoKeepsHis();
  return true;
}

// A group may have been granted to one student. A run that goes on where the last one stopped does not ask again.
void TFKruh::AskWhoKeepsHis() {
  const QString asked = Column() + FStudent->ListSql();  // another list is asked about anew
  // The exchange stores the new key in either case. The old answer in `kept_` holds only if column
  // and list are unchanged and RGod is off its first item; switching from SKRUH to SNKRUH asks
  // again.
  if (std::exchange(asked_, asked) == asked && RGod.ItemIndex() > 0) return;
  kept_.clear();
  // nvl lets a study with an empty SSTAV through, since a null would fail "not in". The last
  // condition drops studies that the walk passes over anyway, so the question does not count them.
  ReadListed("select SIDENT from STUDIUM where SIDENT in (%1) and nvl(SSTAV, '-') not in ('A', 'Z') and " + Column() +
                 " is not null and " + (ForNextYear() ? "SNSTAV" : "SSTAV") + " is not null",
             [this](Dataset& study) { kept_.insert(study["SIDENT"].AsInt()); });
  const QString question = "Počet studií v seznamu, která už mají vyplněný %1: %2\r\nChcete jim ho přepsat";
  if (!kept_.empty() && AskYesNo(question.arg(Quoted(RGco.SelectedItem())).arg(kept_.size()), true)) kept_.clear();
}

void TFKruh::Begin(ListWalk& walk) {
  Ltext.SetText({});
  LTextST.SetText({});
  group_ = {};
  beginners_ = 0;
  started_ = GetServerDateTime();
  before_.emplace(Column());
  // A study ended this year is out even when the next year's state is filled in.
  const auto studies = [this](Dataset& study) {
    const QString state = study[ForNextYear() ? "SNSTAV" : "SSTAV"].Text();
    return !state.isEmpty() && !IsEnded(state) && !IsEnded(study["SSTAV"].Text());
  };
  walk.LookAgain = [this, studies](Dataset& now) {
    if (!studies(now)) throw LeftOut{ "už skončil studium" };
    before_->RequireKept(now);
  };
  walk.Name = [](Dataset& study) { return "Student: " + study["SPRIJMENI"].Text(); };
  walk.Before = [this, studies](Dataset& study) {
    // Counts as a side effect and before the filter, so it must run once for each study. In a run
    // for this year, an empty SSTAV is counted here and then refused by `studies`.
    beginners_ += !ForNextYear() && study["SSTAV"].IsNull();
    return studies(study) && !kept_.contains(study["SIDENT"].AsInt());
  };
  walk.Stored = [this](Dataset& study) { Count(study); };
}

void TFKruh::Step(Dataset& study) {
  const QVariantMap values{ { "KRUH", Ekruh.Text().toInt() },
                            { "STARTED", started_ },
                            { "LOGIN", CurrentLogin },
                            { "STUDY", study["SIDENT"].Value() } };
  const int changed =
      Change("update STUDIUM set " + Column() + " = :KRUH, SDT = :STARTED, SKDO = :LOGIN where SIDENT = :STUDY", values,
             "Nepodařil se zápis do databáze");
  if (changed == 0) throw LeftOut{ "studium mezitím někdo smazal" };
}

// With 2 per group, Ekruh at 11 and five studies, the numbers given are 11, 11, 12, 12, 13. The
// fifth leaves a group of one, which End closes, and Ekruh then offers 14. The interruption comes
// after CloseGroup, so the number has already moved on.
void TFKruh::Count(Dataset& study) {
  group_.LastSurname = study["SPRIJMENI"].Text();
  if (++group_.Size == 1) group_.FirstSurname = group_.LastSurname;
  if (group_.Size < Epocet.Text().toInt()) return;
  CloseGroup();
  if (ChB1.Checked()) Interrupt();
}

// Shows the group and offers the next number. A group that got nobody keeps its number for the next run.
void TFKruh::CloseGroup() {
  if (group_.Size == 0) return;
  const QString word = RGco.SelectedItem();
  const int number = Ekruh.Text().toInt();
  Ltext.SetText(QString("%1: %2 Počet: %3").arg(word).arg(number).arg(group_.Size));
  LTextST.SetText(QString(word.size() + 4, ' ') + group_.FirstSurname + " - " + group_.LastSurname);
  Ekruh.SetText(QString::number(number + 1));
  // Without this reset, End would close a group that was just filled a second time and skip a
  // number.
  group_ = {};
}

void TFKruh::End(const WalkEnd& end) {
  CloseGroup();
  ShowWalkFaults(end);
  // The advance gives them the new group as their first one.
  if (beginners_ > 0)
    ShowMsg(QString("Počet studií, která začnou až v novém akad. roce a kruh nedostala: %1\r\nPřidělte jim nový kruh.")
                .arg(beginners_));
  Ekruh.SetFocus();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromKruhRozdel.OnClick = [&f](TComponent*) {
    TFKruh& window = TFKruh::The();
    if (f.CurrentKey().isEmpty()) {
      ShowMsg("Není co rozdělovat");
    } else if (window.Visible()) {
      // An open window is only raised, because StartDistribution would wipe its texts and the
      // remembered answer.
      window.BringToFront();
    } else {
      window.StartDistribution();
    }
  };
});

static const Picture picture("FKruh", [](const QString&) {
  TFKruh::The().StartDistribution();
  return &TFKruh::The();
});
