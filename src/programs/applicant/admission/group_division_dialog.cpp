// "Rozdělování do skupin": the listed applications get numbers of groups, which the main window shows as "Skupina".
// Consecutive ones fill one group after another, or they are dealt to several groups in turn.
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/filters/batch_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"

namespace {

struct TFUchKruh : BatchDialog {
  UI(TEdit, Ekruh, Epocet)
  UI(TCheckBox, chbPrerusovat, chbCyklus, chbDleRC)
  UI(TLabel, LOdCisla, LPocet, Ltext, LTextST)

  TFUchKruh();
  static TFUchKruh& The();
  void Start();

 private:
  bool Dealt() const { return chbCyklus.Checked(); }
  void ShowMode();
  void OfferSkipping();
  void Activated() override;
  bool CheckEntries() override;
  void AskWhoKeepsHis();
  QString GroupOfPerson(Dataset& listed) const;
  void Begin(ListWalk& walk) override;
  bool Enter(Dataset& listed);
  int NumberOfNext() const;
  void Step(Dataset& listed) override;
  void Count(Dataset& listed);
  void CloseGroup();
  void End(const WalkEnd& end) override;

  struct Group {
    int Size = 0;
    QString FirstSurname = {}, LastSurname = {};
    QString Person = {};     // the last one counted
  } group_;                  // the one being filled, or the round being dealt
  bool samePerson_ = false;  // the row belongs to the last one counted
  bool byUser_ = false;      // the run was interrupted

  // The groups that stay, by the application and by its person, and the list that was asked about them.
  QHash<QString, QString> kept_, ofPerson_;
  QSet<QString> former_;  // applicants of earlier admissions that the list still holds
  QString asked_;
};

TFUchKruh::TFUchKruh() : BatchDialog("FUchKruh", "Rozdělování do skupin") {
  Verb = "Rozdě&lit";
  InOrder = true;
  Body({ Row({ Fill(RGzmena), Fill(RGod("Rozdělování začít")) }),
         Lines({ { LOdCisla, Row({ Ekruh, Spring }) }, { LPocet, Row({ Epocet, Spring }) } }),
         chbPrerusovat("Přerušit po &každé skupině"), chbCyklus("Generovat &cyklicky"),
         chbDleRC("Přeskakovat &duplicity při generování"), Label("Naposled přidělená skupina:"), Ltext, LTextST, Spring,
         Progress(), BatchButtons() },
       440);
  Ekruh.SetMaxLength(4);
  Epocet.SetMaxLength(4);
  LTextST.SetAccelerator(false);
  chbPrerusovat.SetChecked(true);
  ShowMode();
  chbCyklus.OnClick = [this](TComponent*) { ShowMode(); };
  RGzmena.OnClick = [this](TComponent*) { OfferSkipping(); };
  BAbort.OnClick = [this](TComponent*) {
    byUser_ = true;
    Interrupt();
  };
}

TFUchKruh& TFUchKruh::The() {
  static TFUchKruh* const window = new TFUchKruh;
  return *window;
}

void TFUchKruh::Start() {
  Prepare();
  asked_.clear();
  chbCyklus.SetEnabled(true);
  Ltext.SetText({});
  LTextST.SetText({});
  Show();
  Ekruh.SetFocus();
}

void TFUchKruh::ShowMode() {
  LOdCisla.SetText(Dealt() ? "&Od sk." : "&Skupina");
  LPocet.SetText(Dealt() ? "Počet &skupin" : "Počet &ve skupině");
  if (Dealt()) chbPrerusovat.SetChecked(false);
  chbPrerusovat.SetEnabled(!Dealt());
}

// The place of the birth number among the items of RGzmena, which offer the sort's fields from the last to the first.
static int ItemOfBirthNumber() {
  const QStringList& sort = CurrentFilters[tbNUCHA].AktualniPolozkyTrideni;
  const qsizetype offered = std::min<qsizetype>(sort.size(), 4);
  for (qsizetype line = 0; line < offered; ++line) {
    if (StripSortKeywords(CopyFrom(sort[line], 55)).toUpper() == "URODC") return int(offered - line);
  }
  return 0;
}

// One person's applications follow each other only in a list that is sorted by the birth number.
void TFUchKruh::OfferSkipping() {
  const int item = ItemOfBirthNumber();
  const bool applies = item > 0 && (RGzmena.ItemIndex() <= 0 || RGzmena.ItemIndex() >= item);
  chbDleRC.SetVisible(item > 0);
  chbDleRC.SetEnabled(applies);
  if (!applies) chbDleRC.SetChecked(false);
}

void TFUchKruh::Activated() {
  BatchDialog::Activated();
  if (!Running()) OfferSkipping();
}

bool TFUchKruh::CheckEntries() {
  OfferSkipping();
  if (!CheckIntRange({ Ekruh, "skupina", true }, 1, 99999) || !CheckIntRange({ Epocet, "počet", true }, 1, 99999))
    return false;
  former_ = OfFormerAdmissions(List());
  AskWhoKeepsHis();
  return true;
}

static QString PersonInYear(Dataset& application) {
  return application["UOIDENT"].Text() + '/' + application["USKR"].Text();
}

// Latecomers are divided in a list that also holds the others, whose invitations may name their groups. A run that goes
// on where the last one stopped does not ask again.
void TFUchKruh::AskWhoKeepsHis() {
  const QString asked = ShownListCondition();  // another list is asked about anew
  if (std::exchange(asked_, asked) == asked && RGod.ItemIndex() > 0) return;
  kept_.clear();
  ofPerson_.clear();
  for (Dataset& one : Rows("select UIDENT, UOIDENT, USKR, UKOM from NUCHA where UKOM is not null and " +
                               OpenFileCondition() + " and " + ShownListCondition() + " order by UIDENT",
                           {}, "Nepodařilo se zjistit, kdo už má skupinu")) {
    if (!former_.contains(one["UIDENT"].Text()))
      kept_[one["UIDENT"].Text()] = ofPerson_[PersonInYear(one)] = one["UKOM"].Text();
  }
  if (kept_.isEmpty() ||
      !AskYesNo(QString("Počet přihlášek v seznamu, které už mají vyplněnou skupinu: %1\r\nChcete jim ji přepsat")
                    .arg(kept_.size()),
                true))
    return;
  kept_.clear();
  ofPerson_.clear();
}

// Where a person's applications belong together, a later one joins the group of the one that keeps its own.
QString TFUchKruh::GroupOfPerson(Dataset& listed) const {
  return chbDleRC.Checked() ? ofPerson_.value(PersonInYear(listed)) : QString();
}

void TFUchKruh::Begin(ListWalk& walk) {
  group_ = {};
  byUser_ = false;
  Ltext.SetText({});
  LTextST.SetText({});
  Ltext.SetVisible(!Dealt());
  walk.Name = NameOfListedApplicant;
  walk.Before = [this](Dataset& listed) { return Enter(listed); };
  walk.Stored = [this](Dataset& listed) { Count(listed); };
}

// A full group still takes further applications of its last applicant; the next person closes it.
bool TFUchKruh::Enter(Dataset& listed) {
  if (IsApplicantFileElsewhere(listed["USPIS"].Text()) || kept_.contains(listed["UIDENT"].Text())) return false;
  if (former_.contains(listed["UIDENT"].Text())) throw LeftOut{ kOfFormerAdmission };
  if (!GroupOfPerson(listed).isEmpty()) return true;
  samePerson_ = chbDleRC.Checked() && listed["UOIDENT"].Text() == group_.Person;
  if (!samePerson_ && group_.Size == Epocet.Text().toInt()) {
    CloseGroup();
    if (chbPrerusovat.Checked()) throw Abort();
  }
  return true;
}

int TFUchKruh::NumberOfNext() const { return Ekruh.Text().toInt() + (Dealt() ? group_.Size - samePerson_ : 0); }

void TFUchKruh::Step(Dataset& listed) {
  const QVariantMap values{ { "ID", listed["UIDENT"].Value() } };
  const QString number = DefaultIfEmpty(GroupOfPerson(listed), QString::number(NumberOfNext()));
  if (Value("select UKOM from PRIHLASKA where UIDENT = :ID", values).toString() == number) return;
  WriteListedApplication(listed, "UKOM = :NUMBER", { { "NUMBER", number } });
}

void TFUchKruh::Count(Dataset& listed) {
  if (!GroupOfPerson(listed).isEmpty()) return;
  group_.LastSurname = listed["UPRIJMENI"].Text();
  if (group_.FirstSurname.isEmpty()) group_.FirstSurname = group_.LastSurname;
  group_.Size += !samePerson_;
  group_.Person = listed["UOIDENT"].Text();
}

// A group that got nobody keeps its number for the next run.
void TFUchKruh::CloseGroup() {
  if (group_.Size == 0) return;
  LTextST.SetText(QString(13, ' ') + group_.FirstSurname + " - " + group_.LastSurname);
  if (Dealt()) {
    group_ = { .FirstSurname = group_.FirstSurname };
    return;
  }
  const int number = Ekruh.Text().toInt();
  Ltext.SetText(QString("Skupina: %1 Počet: %2").arg(number).arg(group_.Size));
  Ekruh.SetText(QString::number(number + 1));
  group_ = {};
}

// A run that paused goes on in the same way.
void TFUchKruh::End(const WalkEnd& end) {
  CloseGroup();
  chbCyklus.SetEnabled(byUser_ || end.Why == WalkEnd::Finished);
  ShowWalkFaults(end);
  Ekruh.SetFocus();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MSkup.OnClick = OpeningBatch(
      TFUchKruh::The, [] { TFUchKruh::The().Start(); }, "Není co rozdělovat");
});

static const ApplicantPicture picture("FUchKruh", [](TFUchazec&) {
  TFUchKruh::The().Start();
  return &TFUchKruh::The();
});
