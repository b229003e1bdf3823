// "Rozdělování ke zkouškám": the next applicants of the list get the time and place of an examination, its committee, a
// note for an examination at a distance, and the mark of a substitute term. For an oral one each of them comes some
// minutes after the one before, and nobody sits into the break.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/forms/grid_hints.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/admission_parameters.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/tests/exam_sittings.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Walks the list and writes room, committee, time, distance note and substitute mark into the
// columns of the chosen term in PRIHLASKA. CheckEntries() tests the input, reads the sittings and
// asks about terms that exist already; Begin() relies on what it has read. For a row, Takes()
// decides whether it is served, Step() writes it and Count() stops the walk at the wanted number,
// after which End() reports and puts back what was not finished. The window is a single instance,
// so the schedule, the examinees served and the answer about overwriting carry over between runs.
struct TFUchZkouNew : BatchDialog {
  UI(TRadioGroup, rgPro)
  UI(TEdit, Epocet, EMist, EMistZkr, eUKomise, eUKomiseZkr, eDH, EOdstup, EPauzaOd, EPauzaDo, eUPoznDist, eCastZk,
     eCastZkNaz)
  UI(TCheckBox, chbMist, chbUKomise, chbDH, chbUPoznDist, chbNT, chbDleRC)
  UI(TButton, BTMist, BTUKomise, btCastZk)
  UI(TLabel, LTextOd, LTextDo)

  TFUchZkouNew();
  static TFUchZkouNew& The();
  void Start();

 private:
  // The item after the numbered terms stands for a coded part of the examination; Start() adds it
  // only when ExamPartsAreCoded is set.
  bool ByPart() const { return rgPro.ItemIndex() == kExamTerms; }
  bool OncePerPerson() const { return chbDleRC.Checked(); }
  void BindCodes();
  void PickCommittee();
  bool IsWritten();
  void FollowExamination();
  void ShowChoices();
  bool CheckCodes();
  QStringList EmptiedItems();
  bool ConfirmEmptied();
  bool ConfirmNoHour();
  bool ConfirmOccupied();
  bool AskAboutAssigned();
  QStringList Entries() const;
  bool CheckEntries() override;
  void TakeEntries();
  QString EnteredBefore(int term);
  void LoadSittings();
  void Begin(ListWalk& walk) override;
  bool IsEnrolment(int field) const;
  QString Examinee(Dataset& listed) const {
    // An application missing from the map counts as an examinee of its own.
    const QString application = listed["UIDENT"].Text();
    return examinees_.value(application, application);
  }
  std::vector<Sitting> SittingsOf(Dataset& listed) const;
  // Whom the dean has granted a substitute term does not lose it when all others get another time.
  bool IsExcused(const Sitting& sitting) const {
    // A run that only empties values, leaves the time alone or gives substitute terms itself does
    // not spare him.
    return gives_ && chbDH.Checked() && !chbNT.Checked() && sitting.Substitute && sitting.Entered;
  }
  // Nor does whoever has his decision get another day, when those of the same list who still wait are moved.
  bool IsPast(const Sitting& sitting) const {
    // The enrolment is exempt, because it is attended after the decision; there a decided
    // applicant can still be moved.
    return sitting.SitsNoMore && isAhead_ && !chbNT.Checked() && !IsEnrolment(sitting.FieldKey);
  }
  // As long as nobody has answered the question, it counts as No and settled sittings are left
  // alone.
  bool IsLeft(const Sitting& sitting) const { return sitting.Settled() && !overwrites_.value_or(false); }
  // A kept sitting is not written, but it may still lend its term: Begin() notes it in common_ and
  // Step() can copy from it.
  bool Keeps(const Sitting& sitting) const {
    return !sitting.Listed || IsExcused(sitting) || IsPast(sitting) || IsLeft(sitting);
  }
  bool Takes(Dataset& listed);
  int Assign(const Sitting& sitting, const Sitting& as);
  void NoteOtherTime(Dataset& listed, const Sitting& other);
  void Step(Dataset& listed) override;
  void Count(Dataset& listed);
  void End(const WalkEnd& end) override;

  // Next is the time that the coming applicant gets; Step() moves it on only when that time was
  // really used.
  Schedule schedule_;
  bool nightAccepted_ = false;  // the terms may run on into it
  QSet<QString> called_;        // the applications that got a time
  QString building_;
  bool gives_ = false;                             // else it only empties what was entered
  bool isAhead_ = false;                           // the examination that it is about
  QSet<QString> assigned_;                         // examinees, since the run from the first row
  QHash<QString, QString> examinees_;              // by the key of the listed application
  QHash<QString, std::vector<Sitting>> sittings_;  // of each examinee
  std::optional<bool> overwrites_;                 // terms that were assigned before; asked once since the first row
  QSet<QString> withoutTerm_;                      // fields
  QSet<int> examined_;                             // fields with an examination in the term of the enrolment
  CommonSittings common_;
  // Taken counts the applicants stored; Count() and End() compare it with the wanted number.
  ListShare share_;
  QSet<QString> former_;    // applicants of earlier admissions that the list still holds
  QStringList otherTimes_;  // that stay with applications outside the list
  Schedule before_;         // the applicant who is written
  QString examinee_;
  int skipped_ = 0;
};

TFUchZkouNew::TFUchZkouNew() : BatchDialog("FUchZkouNew", "Rozdělování ke zkouškám") {
  Verb = "Rozdě&lit";
  InOrder = true;
  const Item entries =
      Grid(2, { Label("Část &zkoušky"), Coded(eCastZk, eCastZkNaz, btCastZk), Label("Poč&et uchaz. ke zkoušce"),
                Row({ Epocet, Spring }), chbMist("&Místnost"), Coded(EMist, EMistZkr, BTMist), chbUKomise("&Komise"),
                Coded(eUKomise, eUKomiseZkr, BTUKomise), chbDH("&Datum a čas"), Row({ eDH, Spring }),
                Label("Minutový &odstup (ústní zk.)"),
                Row({ EOdstup, Label("Přestávka"), EPauzaOd, Label("-"), EPauzaDo, Spring }),
                chbUPoznDist("D&istanční zkouška"), eUPoznDist });
  Body({ Row({ Fill(rgPro(" Rozdělovat pro ")), Fill(Col({ RGod("Rozdělování začít"), RGzmena })) }),
         entries, Flow({ chbNT("&Náhradní termín"), chbDleRC("Přeskakovat d&uplicity") }),
         Row({ Label("Naposled přidělená skupina:"), LTextOd, LTextDo, Spring }), Spring, Progress(), BatchButtons() },
       620);
  Epocet.SetMaxLength(5);
  eDH.SetMaxLength(20);
  EOdstup.SetMaxLength(5);
  for (TEdit* time : { &EPauzaOd, &EPauzaDo }) time->SetMaxLength(8);
  EPauzaOd.SetFieldLabel("Přestávka od");
  EPauzaDo.SetFieldLabel("Přestávka do");
  for (TEdit* code : { &EMist, &EMistZkr, &eUKomise, &eUKomiseZkr, &eCastZk }) code->SetLetters(Letters::Upper);
  for (TEdit* abbreviation : { &EMistZkr, &eUKomiseZkr }) abbreviation->SetPrompt("zkratka");
  eUPoznDist.SetMaxLength(250);
  for (TLabel* surname : { &LTextOd, &LTextDo }) surname->SetAccelerator(false);
  chbNT.SetHint(
      "\"Zaškrtnuto\": u příslušného termínu se zaškrtne \"NT\".\r\n\"Odškrtnuto\": u příslušného termínu se odškrtne \"NT\"");
  for (TCheckBox* item : { &chbMist, &chbUKomise, &chbDH, &chbUPoznDist })
    item->OnClick = [this](TComponent*) { ShowChoices(); };
  // Another examination has other sittings, so the earlier answer about overwriting no longer
  // holds. The box for duplicates is cleared because a coded part may have left it checked.
  rgPro.OnClick = [this](TComponent*) {
    chbDleRC.SetChecked(false);
    overwrites_.reset();
    ShowChoices();
    FollowExamination();
  };
  eCastZkNaz.OnChange = [this](TComponent*) { FollowExamination(); };
  eUPoznDist.OnExit = [this](TComponent*) { SetWrappedHint(eUPoznDist, eUPoznDist.Text()); };
}

// Created at the first use and never deleted, so room, committee, time and count stay filled in
// from one opening to the next.
TFUchZkouNew& TFUchZkouNew::The() {
  static TFUchZkouNew* const window = new TFUchZkouNew;
  return *window;
}

void TFUchZkouNew::BindCodes() {
  BindCodeList({ .Table = "MISTN", .CodeEdit = &EMist, .Picker = &BTMist, .Abbreviation = &EMistZkr });
  BindCodeList({ .Table = "KOMUCHA", .CodeEdit = &eUKomise, .Picker = &BTUKomise, .Abbreviation = &eUKomiseZkr });
  BindCodeList(
      { .Table = "UZKCASTI", .CodeEdit = &eCastZk, .NameEdit = &eCastZkNaz, .Picker = &btCastZk, .Required = true });
  // Assigned after the binding that was given the same button, so that a click runs
  // PickCommittee() with its condition on the field.
  BTUKomise.OnClick = [this](TComponent*) { PickCommittee(); };
}

// Some faculties have committees for each field of study.
void TFUchZkouNew::PickCommittee() {
  const QString faculty = FUchazec->Listed("UFAK");
  CodeChoice choice{ .Table = "KOMUCHA", .Faculty = faculty };
  if (GetFacultyParams(faculty).pmKomUchObor)
    choice.Condition = { "OBOR = :OBOR", { { "OBOR", FUchazec->Listed("UOBOR") } } };
  PickCodeIntoControls(choice, { .CodeEdit = &eUKomise });
}

bool TFUchZkouNew::IsWritten() {
  if (ByPart()) return GetCodeListColumn("UZKCASTI", eCastZk.Text(), "TYP") == "P";
  // Without a row there is no application whose parameters could tell, so the entries for oral
  // examinations stay as they are.
  if (!List().Active() || List().Empty()) return false;
  // AdmissionParams is shared by the program and the next line fills it for one application; the
  // former content comes back on every way out of the method.
  const QScopedValueRollback field(AdmissionParams);
  LoadParamsOfApplication(List());
  for (int part = 1; part <= kExamParts; ++part) {
    // Items count from 0 and terms from 1: "Zkoušku 2" is item 1 and matches the parts with term
    // 2. A single written part among them is enough.
    if (AdmissionParams.Terms[part] == rgPro.ItemIndex() + 1 && AdmissionParams.Types[part] == 'P') return true;
  }
  return false;
}

// All come to the written part at once, whatever minutes there were between the oral examinations before it.
void TFUchZkouNew::FollowExamination() {
  if (!IsWritten()) return;
  // An empty interval becomes Gap = 0 in TakeEntries(), and with it ConfirmOccupied() has nothing
  // to ask.
  for (TEdit* edit : { &EOdstup, &EPauzaOd, &EPauzaDo }) edit->SetText({});
}

void TFUchZkouNew::Start() {
  Prepare();
  BindCodes();
  const QStringList terms{ "Zkoušku 1", "Zkoušku 2", "Zkoušku 3", "Zkoušku 4", "Zápis" };
  // Remembered because the items are replaced below. If nothing was chosen, or the last item has
  // gone since, the first one is taken.
  const int chosen = rgPro.ItemIndex();
  rgPro.SetItems(ExamPartsAreCoded ? terms + QStringList{ "Část zkoušky" } : terms);
  rgPro.SetItemIndex(chosen < 0 || chosen >= rgPro.Count() ? 0 : chosen);
  for (TCheckBox* box : { &chbNT, &chbDleRC, &chbUPoznDist }) box->SetChecked(false);
  for (TLabel* surname : { &LTextOd, &LTextDo }) surname->SetText({});
  // From here on nothing is known of earlier runs: everybody may be served again, the question
  // about overwriting is asked anew and the share starts from zero.
  assigned_.clear();
  common_.Forget();
  overwrites_.reset();
  share_ = {};
  // Has to follow the changes above, as it reads the chosen item and the boxes to enable the
  // fields.
  ShowChoices();
  Show();
  Epocet.SetFocus();
}

void TFUchZkouNew::ShowChoices() {
  const auto show = [](TCheckBox& item, const ComponentList& fields) {
    item.SetBold(item.Checked());
    ::SetEnabled(fields, item.Checked());
  };
  show(chbMist, { EMist, EMistZkr, BTMist });
  show(chbUKomise, { eUKomise, eUKomiseZkr, BTUKomise });
  show(chbDH, { eDH, EOdstup, EPauzaOd, EPauzaDo });
  show(chbUPoznDist, { eUPoznDist });
  ::SetEnabled({ eCastZk, eCastZkNaz, btCastZk }, ByPart());
  // Hidden for a coded part, where the code list decides and LoadSittings() sets the box itself.
  chbDleRC.SetVisible(!ByPart() && (IsRestrictedMode || Settings().ExamDuplicateFaculties.Contains(CurrentFaculty)));
}

// ---- the entries

bool TFUchZkouNew::CheckCodes() {
  if (ByPart() && !CheckCodeListBinding(btCastZk, "část zkoušky")) return false;
  // A code left in a field whose box is off is not tested; Assign() does not write it either.
  return (!chbMist.Checked() || CheckCode({ EMist, "místnost" }, { "MISTN", CurrentFaculty })) &&
         (!chbUKomise.Checked() || CheckCode({ eUKomise, "komise" }, { "KOMUCHA", CurrentFaculty }));
}

// A checked box with an empty field means that the value is to be erased, whereas an unchecked box
// leaves the column as it is. TakeEntries() uses the number of these items, too.
QStringList TFUchZkouNew::EmptiedItems() {
  QStringList emptied;
  const std::tuple<TCheckBox&, TEdit&, const char*> items[] = { { chbMist, EMist, "Místnost" },
                                                                { chbUPoznDist, eUPoznDist, "Distanční zkouška" },
                                                                { chbUKomise, eUKomise, "Komise" },
                                                                { chbDH, eDH, "Datum a čas" } };
  for (const auto& [box, edit, name] : items) {
    if (box.Checked() && EnteredText(edit).isEmpty()) emptied << name;
  }
  return emptied;
}

bool TFUchZkouNew::ConfirmEmptied() {
  const QStringList emptied = EmptiedItems();
  return emptied.isEmpty() ||
         AskYesNo("Chcete opravdu vymazat údaje o konání zkoušky (" + emptied.join(", ") + ")", true);
}

// Whoever has his term keeps it unless the user wants otherwise: his invitation names it, or he has been examined.
bool TFUchZkouNew::AskAboutAssigned() {
  const bool fromFirst = RGod.ItemIndex() == 0;
  // A run from the first row asks again; one that goes on from the current row keeps the answer
  // given before.
  if (fromFirst) overwrites_.reset();
  QSet<int> coming;
  // Collects the applications that the walk can still reach. The sittings also cover other
  // applications of the same people, and those must not raise the count.
  for (int row = fromFirst ? 0 : List().Row(); row < List().Count(); ++row) {
    const Dataset::RowScope scope(List(), row);
    if (!former_.contains(List()["UIDENT"].Text())) coming << List()["UIDENT"].AsInt();
  }
  int assigned = 0, invited = 0, examined = 0;
  for (const auto& [examinee, own] : sittings_.asKeyValueRange()) {
    if (!fromFirst && assigned_.contains(examinee)) continue;  // by the runs before this one
    for (const Sitting& sitting : own) {
      if (!sitting.Settled() || IsPast(sitting) || !coming.contains(sitting.Application)) continue;
      ++assigned;
      // Whoever is both invited and examined counts in both, so the two numbers in brackets may
      // add up to more than the first one.
      invited += sitting.Invited;
      examined += sitting.Examined;
    }
  }
  if (assigned == 0 || overwrites_) return true;
  const int answer = ShowMessageDlgCz(
      { .Caption = Caption(),
        .Text =
            QString(
                "Počet přihlášek, které už tyto údaje o zkoušce mají nebo mají její výsledek: %1\r\n(odeslaná pozvánka nebo rozhodnutí: %2, výsledek zkoušky: %3)\r\n\r\nChcete jim údaje přepsat ? Po odpovědi Ne se vynechají.")
                .arg(assigned)
                .arg(invited)
                .arg(examined),
        .Buttons = { mrYes, mrNo, mrCancel },
        .Default = mrNo });
  // Cancel leaves overwrites_ unset, so the next attempt asks again.
  if (answer == mrCancel) return false;
  overwrites_ = answer == mrYes;
  return true;
}

bool TFUchZkouNew::ConfirmNoHour() {
  // A time of 00:00 is taken for a missing hour, so somebody who typed midnight on purpose is
  // asked as well.
  const QDateTime typed = EnteredDate(eDH);
  return typed.isNull() || typed.time() != QTime(0, 0) ||
         Ask({ eDH }, "Zadali jste datum bez hodiny, v pozvánkách bude chybět. Je to v pořádku");
}

// The window still holds the hour at which the list before has begun.
bool TFUchZkouNew::ConfirmOccupied() {
  // A committee, if one is given, decides whether the time is occupied; the room is looked at only
  // without it.
  const bool byCommittee = chbUKomise.Checked() && !eUKomise.Text().isEmpty();
  const QString place = byCommittee ? eUKomise.Text() : chbMist.Checked() ? EMist.Text() : QString();
  // Rows count from 0 and the current one is included: with 40 rows and the cursor on row 10, 30
  // are left.
  const int gap = EOdstup.Text().toInt() * 60, rows = List().Count() - (RGod.ItemIndex() == 0 ? 0 : List().Row());
  const QDateTime first = chbDH.Checked() ? EnteredDate(eDH) : QDateTime();
  // Without a place, an interval or a beginning there is no sequence of times to compare, so the
  // check passes.
  if (place.isEmpty() || gap == 0 || first.isNull()) return true;
  QStringList terms;
  // The place may be taken at that hour in another term than the chosen one, so the date and place
  // columns of every term are searched.
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    terms << columns.Date + " between :FIRST and :LAST and " + (byCommittee ? columns.Committee : columns.Room) +
                 " = :PLACE";
  }
  // The range ends with the last applicant the run can reach. With 15 minutes, 20 wanted and 12
  // rows left, that is 900 * (12 - 1) = 9900 seconds, or 2 hours 45 minutes, after the first.
  // Applications of the shown list are not counted, since they are the ones being distributed.
  const int others = Value("select count(*) from PRIHLASKA where (" + terms.join(" or ") +
                               ") and UIDENT not in (select UIDENT from NUCHA where " + ShownListCondition() + ")",
                           { { "FIRST", first },
                             { "LAST", first.addSecs(gap * (std::min(Epocet.Text().toInt(), rows) - 1)) },
                             { "PLACE", place } },
                           "Nepodařilo se zjistit, kdo už má v tu dobu termín")
                         .toInt();
  return others == 0 ||
         Ask({ eDH }, QString("%1 má v tu dobu už jiné uchazeče: %2.\r\nChcete je tam pozvat současně")
                          .arg(byCommittee ? "Komise " + eUKomiseZkr.Text() : "Místnost " + EMistZkr.Text())
                          .arg(others));
}

bool TFUchZkouNew::CheckEntries() {
  if (!chbMist.Checked() && !chbUKomise.Checked() && !chbDH.Checked() && !chbUPoznDist.Checked())
    return !ShowMsg(
        "Není co rozdělovat. Místnost, distanční zk., komisi\r\ni datum a čas máte z rozdělování vyřazené.");
  // Those who come one after another need an hour to begin with.
  const DateRule anyTime{ .Parts = EnteredText(EOdstup).isEmpty() ? DateParts::DateTime : DateParts::DateWithTime,
                          .After = Future::Allowed };
  if (!CheckCodes() || (chbDH.Checked() && !CheckDateEdit({ eDH, "datum a čas zkoušky" }, anyTime))) return false;
  if (!CheckDigits({ EOdstup, "minutový odstup" }) || !CheckTimeEdit({ EPauzaOd, "přestávka od" }) ||
      !CheckTimeEdit({ EPauzaDo, "přestávka do" }) || !ConfirmEmptied() ||
      !CheckIntRange({ Epocet, "počet", true }, 1, 99999)) {
    return false;
  }
  if (chbDH.Checked() &&
      !(AcceptsDeadline({ eDH, "Zkouška" }, EnteredDate(eDH).date()) && ConfirmNoHour() && ConfirmOccupied()))
    return false;
  // Must come after the checks, because EnteredBefore() builds its conditions from the entries,
  // and before the question, which counts in the sittings read here.
  LoadSittings();
  return AskAboutAssigned();
}

void TFUchZkouNew::TakeEntries() {
  constexpr int kTolerance = 30;  // an examination may end when the break begins
  const auto secondsOf = [](const TEdit& time) {
    return QTime::fromString(time.Text(), "HH:mm:ss").msecsSinceStartOfDay() / 1000;
  };
  schedule_ = { .Gap = EOdstup.Text().toInt() * 60 };
  if (chbDH.Checked()) schedule_.First = schedule_.Next = EnteredDate(eDH);
  nightAccepted_ = false;
  // Both ends are needed, otherwise there is no break. From 12:00:00 to 13:00:00 it becomes 43230
  // to 46800 seconds of the day, so an examination that ends at 43200 does not touch it.
  if (!EPauzaOd.Text().isEmpty() && !EPauzaDo.Text().isEmpty())
    schedule_.Break = { secondsOf(EPauzaOd) + kTolerance, secondsOf(EPauzaDo) };
  // The building is not typed but follows from the room; Assign() writes the two together, so
  // emptying the room empties the building as well.
  building_ = chbMist.Checked() ? GetCodeListColumn("MISTN", EMist.Text(), "BUDOVA") : QString();
  // False when every checked item is empty. Room and committee checked and both empty make 2 < 2,
  // so the run only erases; with a date typed besides them it is 2 < 3 and the run gives
  // something.
  gives_ = EmptiedItems().size() < chbMist.Checked() + chbUKomise.Checked() + chbDH.Checked() + chbUPoznDist.Checked();
}

// True for an application to which one of the values that are to be written was given before.
QString TFUchZkouNew::EnteredBefore(int term) {
  const TermColumns columns = GetTermColumns(term);
  const std::tuple<TCheckBox&, TEdit&, QString> items[] = { { chbMist, EMist, columns.Room },
                                                            { chbUKomise, eUKomise, columns.Committee },
                                                            { chbDH, eDH, columns.Date },
                                                            { chbUPoznDist, eUPoznDist, columns.DistanceNote } };
  QStringList entered;
  for (const auto& [box, edit, column] : items) {
    // An item that is being erased is no value to give, so what stands in its column does not
    // count as entered before.
    if (box.Checked() && !EnteredText(edit).isEmpty()) entered << column + " is not null";
  }
  // With nothing to give the condition holds for nobody, and its negation in Assign() lets every
  // row through.
  return entered.isEmpty() ? "1 = 0" : entered.join(" or ");
}

// Only the room of an examination may change, or it is called off.
static bool AnybodyWaits(const QHash<QString, std::vector<Sitting>>& sittings) {
  // Decides in place of a typed time whether the examination is still ahead: one listed applicant
  // who still sits and whose time is not over is enough.
  return std::ranges::any_of(sittings, [](const std::vector<Sitting>& own) {
    return std::ranges::any_of(
        own, [](const Sitting& one) { return one.Listed && !one.SitsNoMore && !one.Time.isNull() && !one.IsOver(); });
  });
}

void TFUchZkouNew::LoadSittings() {
  former_ = OfFormerAdmissions(List());
  // Has to be set before OncePerPerson() is read on the next line: a part marked as common is
  // taken once for all applications of a person.
  if (ByPart()) chbDleRC.SetChecked(GetCodeListColumn("UZKCASTI", eCastZk.Text(), "SPOLECNA") == "A");
  SittingsToRead which{ .Part = eCastZk.Text(), .OncePerPerson = OncePerPerson() };
  if (!ByPart()) which.Term = rgPro.ItemIndex() + 1;
  // Prepared for every term, because a coded part can fall into different terms in different
  // fields.
  for (int term = 1; term <= kExamTerms; ++term) which.Entered.Set(term, EnteredBefore(term));
  examinees_ = ReadExaminees();
  sittings_ = ReadSittings(which);
  const QDateTime typed = chbDH.Checked() ? EnteredDate(eDH) : QDateTime();
  isAhead_ = typed.isNull() ? AnybodyWaits(sittings_) : typed > Clock();
  examined_.clear();
  // Fields that hold some part in term 5, the last one; for them IsEnrolment() answers no.
  for (Dataset& field :
       Rows("select FID from FDOPARAM where 5 in (TERM1, TERM2, TERM3, TERM4, TERM5, TERM6, TERM7, TERM8)"))
    examined_ << field["FID"].AsInt();
}

// ---- the run

QStringList TFUchZkouNew::Entries() const {
  QStringList entries{ QString::number(rgPro.ItemIndex()) };
  for (const TEdit* edit : { &Epocet, &EMist, &eUKomise, &eDH, &EOdstup, &EPauzaOd, &EPauzaDo, &eUPoznDist, &eCastZk })
    entries << edit->Text();
  for (const TCheckBox* box : { &chbMist, &chbUKomise, &chbDH, &chbUPoznDist, &chbNT })
    entries << (box->Checked() ? "A" : "N");
  return entries;
}

void TFUchZkouNew::Begin(ListWalk& walk) {
  // When share_ goes on with what was begun, the schedule, building_ and gives_ of the run before
  // stay in force; otherwise the entries are taken anew and the surnames cleared.
  if (!share_.Begin(walk, List(), Entries())) {
    TakeEntries();
    LTextOd.SetText({});
    LTextDo.SetText({});
  }
  common_.ReadParts(ByPart() ? 0 : rgPro.ItemIndex() + 1);
  // Has to precede the loop below, which would otherwise lose the terms it has just noted.
  if (walk.FromFirst) {
    assigned_.clear();
    common_.Forget();
  }
  // Terms that stay are noted beforehand, so that another application of the same person can take
  // them over wherever it stands in the list.
  for (const auto& [examinee, own] : sittings_.asKeyValueRange()) {
    for (const Sitting& sitting : own) {
      if (sitting.Entered && Keeps(sitting) && !sitting.IsOver()) common_.Note(examinee, sitting);
    }
  }
  withoutTerm_.clear();
  otherTimes_.clear();
  called_.clear();
  skipped_ = 0;
  walk.Name = NameOfListedApplicant;
  walk.Before = [this](Dataset& listed) { return Takes(listed); };
  walk.Stored = [this](Dataset& listed) { Count(listed); };
}

std::vector<Sitting> TFUchZkouNew::SittingsOf(Dataset& listed) const {
  // This is a copy, so erasing from it leaves sittings_ whole for the other applications of the
  // examinee.
  std::vector<Sitting> own = sittings_.value(Examinee(listed));
  const int application = listed["UIDENT"].AsInt();
  if (!OncePerPerson()) std::erase_if(own, [&](const Sitting& one) { return one.Application != application; });
  return own;
}

// The last term is that of the enrolment, unless an examination takes it.
bool TFUchZkouNew::IsEnrolment(int field) const {
  return rgPro.ItemIndex() == kExamTerms - 1 && !examined_.contains(field);
}

// Whoever has no result yet may still be admitted. Who did not come is refused once he has his decision: 91 and not 90.
static bool IsRefused(Dataset& application) {
  return !IsAdmitted(application, true) && !QStringList{ "", "90" }.contains(application["UVPR"].Text());
}

bool TFUchZkouNew::Takes(Dataset& listed) {
  // A row is passed over in silence by returning false, left out with a reason by throwing
  // LeftOut, and the whole walk is stopped by Abort.
  examinee_ = Examinee(listed);
  share_.Reach(listed);
  // Kept so that End() can set the clock back if the walk ends before this applicant is finished.
  before_ = schedule_;
  if (IsApplicantFileElsewhere(listed["USPIS"].Text()) || (OncePerPerson() && assigned_.contains(examinee_)))
    return false;
  if (former_.contains(listed["UIDENT"].Text())) throw LeftOut{ kOfFormerAdmission };
  if (gives_) {  // a colleague may have decided since the list was read
    QueryRows now = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", listed["UIDENT"].Value() } });
    if (now["UZASTAVENEPRIJRIZ"].AsFlag()) throw LeftOut{ "přijímací řízení je zastavené" };
    if (IsEnrolment(now["UFID"].AsInt()) && IsRefused(now)) throw LeftOut{ "uchazeč není přijat" };
  }
  const std::vector<Sitting> own = SittingsOf(listed);
  bool any = own.empty() && !ByPart();  // the step says why nothing can be written
  for (const Sitting& sitting : own) {
    any = any || (sitting.Term > 0 && !Keeps(sitting));
    // Term 0 means that the field has no term set for this part. Such a sitting cannot be written
    // and is collected for the message in End().
    if (sitting.Term > 0) continue;
    withoutTerm_ << sitting.Field;
    ++skipped_;
  }
  // Marked even if he is left out below, as the sittings looked at already cover his other
  // applications; they are then skipped. End() may take the mark back.
  if (OncePerPerson()) assigned_ << examinee_;
  // Gives a reason only when nothing of his is to be written. Settled sittings that the user chose
  // to leave are passed over without one.
  for (const Sitting& one : own) {
    if (any || !one.Listed || IsLeft(one)) continue;
    if (IsExcused(one)) throw LeftOut{ "má náhradní termín, zůstává mu" };
    if (IsPast(one)) throw LeftOut{ "přijímací zkoušku už neskládá" };
  }
  // Asked before anything is written for this applicant. One consent lasts until TakeEntries()
  // starts another schedule.
  if (any && !nightAccepted_ && schedule_.RunsIntoNight()) {
    nightAccepted_ = AskYesNo(
        QString(
            "%1: termín by vyšel až na %2.\r\nPo odpovědi Ne se rozdělování zastaví a dalším uchazečům můžete dát jiný den. Chcete pokračovat")
            .arg(NameOfListedApplicant(listed), schedule_.Next.toString("dd.MM.yyyy HH:mm")),
        true);
    if (!nightAccepted_) throw Abort();
  }
  return any;
}

// `as`: the sitting of another application from which this one takes over its term. Returns how many were written.
int TFUchZkouNew::Assign(const Sitting& sitting, const Sitting& as) {
  const TermColumns columns = GetTermColumns(sitting.Term), other = GetTermColumns(as.Term);
  if (chbDH.Checked()) called_ << QString::number(sitting.Application);
  QStringList set{ "UDT = sysdate", "UKDO = :LOGIN" };
  QVariantMap values{ { "ID", sitting.Application }, { "LOGIN", CurrentLogin } };
  if (as.Application > 0) values["SITTING"] = as.Application;
  // Sets one column, either from the entry or by copying. If a sitting in term 2 takes over one in
  // term 1, the room column of term 2 is filled from the room column of term 1 of the other
  // application, so the values come from what is stored there and not from the window.
  const auto put = [&](QString TermColumns::*column, const QVariant& value) {
    const QString name = columns.*column;
    if (as.Application > 0)
      return void(set << name + " = (select " + other.*column + " from PRIHLASKA where UIDENT = :SITTING)");
    set << name + " = :" + name;
    values[name] = value;
  };
  if (chbMist.Checked()) {
    put(&TermColumns::Room, EMist.Text());
    put(&TermColumns::Building, building_);
  }
  if (chbUPoznDist.Checked()) put(&TermColumns::DistanceNote, eUPoznDist.Text().trimmed());
  if (chbUKomise.Checked()) put(&TermColumns::Committee, eUKomise.Text());
  if (chbDH.Checked()) put(&TermColumns::Date, schedule_.Next);
  // A new time without the box checked clears an earlier mark, while a change of the room alone
  // leaves it. When a term is taken over, the mark comes with it from the other application.
  if (chbNT.Checked() || chbDH.Checked()) put(&TermColumns::Substitute, chbNT.Checked() ? "A" : "N");
  // A colleague may have given him a term meanwhile.
  const QString open = OpenFileCondition() + (gives_ ? " and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'" : "") +
                       (overwrites_.value_or(false) ? QString() : " and not (" + EnteredBefore(sitting.Term) + ")");
  // The conditions are tested by the statement that writes, so a change made after Takes() is
  // still noticed. The result is then 0, and Step() leaves the applicant out if nothing else was
  // written for him.
  return Change("update PRIHLASKA set " + set.join(", ") + " where UIDENT = :ID and " + open, values,
                "Nepodařil se zápis do databáze.");
}

// Whoever is moved to another time would be invited to the former one, too.
void TFUchZkouNew::NoteOtherTime(Dataset& listed, const Sitting& other) {
  // Nothing to report if there is no other sitting, if it is in the list and so handled by the run
  // itself, if times are not being written, or if both times agree.
  if (other.Application == 0 || other.Listed || !chbDH.Checked() || other.Time == schedule_.Next) return;
  otherTimes_ << QString("%1 %2 (%3): %4")
                     .arg(listed["UPRIJMENI"].Text(), listed["UJMENO"].Text())
                     .arg(other.Application)
                     .arg(other.Time.toString("dd.MM.yyyy HH:mm"));
}

// The clock goes on from one person to the next, not from one application to the next.
void TFUchZkouNew::Step(Dataset& listed) {
  const QString examinee = Examinee(listed);
  const std::vector<Sitting> own = SittingsOf(listed);
  // These had a term and get another one now, unlike sittings that are given their first term.
  const auto moves = [this](const Sitting& one) { return one.Entered && !Keeps(one); };
  const bool moved = std::ranges::any_of(own, moves);
  // Looks for a term that stays and can be shared. Say B lies outside the list with 9:00: if the
  // listed A has no term yet, A copies that of B. If A is being moved, B does not count; A gets
  // the time of the schedule and B is noted for the message in End().
  const auto kept = std::ranges::find_if(
      own, [&](const Sitting& one) { return one.Entered && Keeps(one) && !one.IsOver() && (one.Listed || !moved); });
  Sitting as = kept == own.end() ? Sitting() : *kept;
  if (moved) {
    for (const Sitting& other : own) NoteOtherTime(listed, other);
  }
  int written = 0;
  for (const Sitting& sitting : own) {
    if (sitting.Term == 0 || Keeps(sitting)) continue;
    // Here `own` holds just this application, so a term shared with another one of the same person
    // has to be looked up in common_.
    if (!OncePerPerson() && !ByPart()) as = common_.Elsewhere(examinee, sitting);
    // A sitting that is moved must not be drawn back to the time of an application outside the
    // list, so it gets the time of the schedule.
    if (!as.Listed && moves(sitting)) {
      NoteOtherTime(listed, as);
      as = {};
    }
    written += Assign(sitting, as);
    // A later application of the same person can find the term there.
    common_.Note(examinee, sitting);
  }
  // Thrown before the clock moves, so the time that nobody got goes to the next applicant.
  if (written == 0) throw LeftOut{ "přihlášku mezitím někdo uzavřel, smazal nebo jí přidělil termín" };
  // Whoever took over another sitting has used no time of the schedule.
  if (as.Application == 0) schedule_.Advance();
}

void TFUchZkouNew::Count(Dataset& listed) {
  const QString surname = listed["UPRIJMENI"].Text();
  // The first surname is set once for the share, the second one after each applicant, so the pair
  // shows the group served last.
  if (++share_.Taken == 1) LTextOd.SetText(surname);
  LTextDo.SetText("- " + surname);
  if (share_.Taken == Epocet.Text().toInt()) Interrupt();
}

void TFUchZkouNew::End(const WalkEnd& end) {
  // On true the state from before the last applicant tried is put back: his time is free again and
  // his examinee can be taken by the next run.
  if (share_.End(end, List(), share_.Taken == Epocet.Text().toInt())) {
    schedule_ = before_;
    assigned_.remove(examinee_);
  }
  if (skipped_ > 0) {
    QStringList fields = withoutTerm_.values();
    // A set has no order of its own, so the fields are sorted for the message.
    fields.sort();
    ShowMsg(
        QString(
            "Přihlášky s oborem: %1\r\nnebyly zařazeny do rozdělování (celkem %2 x).\r\nV Parametrech oborů není nastaven termín pro část zkoušky %3.")
            .arg(fields.join(", "))
            .arg(skipped_)
            .arg(eCastZk.Text()));
  }
  if (!otherTimes_.isEmpty()) {
    ShowMsg(
        "Společnou část zkoušky mají uchazeči i v další přihlášce, která není v seznamu a kde zůstal jiný termín:\r\n\r\n" +
            otherTimes_.join("\r\n"),
        { .Alignment = Align::Left, .AsMemo = true });
  }
  ShowCalledTwiceAtOnce(called_, schedule_.Gap);
  ShowWalkFaults(end);
  // The cursor goes to the first checked item, which the next group is likely to need changed, or
  // to the count if none of these three is checked.
  TEdit& next = chbMist.Checked() ? EMist : chbUKomise.Checked() ? eUKomise : chbDH.Checked() ? eDH : Epocet;
  next.SetFocus();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MZkous.OnClick = OpeningBatch(
      TFUchZkouNew::The, [] { TFUchZkouNew::The().Start(); }, "Není co rozdělovat");
});

static const ApplicantPicture picture("FUchZkouNew", [](TFUchazec&) {
  // Start() has to come first, because it fills the choice of examinations, which the constructor
  // leaves empty.
  TFUchZkouNew::The().Start();
  return &TFUchZkouNew::The();
});
