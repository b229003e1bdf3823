// "Rozdělování ke zkouškám": the next applicants of the list get the time and place of an examination, its committee, a
// note for an examination at a distance, and the mark of a substitute term. For an oral one each of them comes some
// minutes after the one before, and nobody sits into the break.
#include "common/feature_switches.h"
#include "common/forms/grid_hints.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/batch_dialog.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// The times of the applicants, one after another.
struct Schedule {
  QDateTime Next = {};                            // null = no time is given
  int Gap = 0;                                    // seconds
  std::optional<std::pair<int, int>> Break = {};  // seconds of the day

  void Advance();
};

void Schedule::Advance() {
  if (Next.isNull() || Gap == 0) return;
  Next = Next.addSecs(Gap);
  if (!Break) return;
  const int starts = Next.time().msecsSinceStartOfDay() / 1000;
  if (starts < Break->second && starts + Gap > Break->first) Next.setTime(QTime(0, 0).addSecs(Break->second));
}

struct PartOfApplication {
  int Application = 0, Term = 0;  // 0 = the field has none for this part
  QString Field = {};
};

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
  bool ByPart() const { return rgPro.ItemIndex() == kExamTerms; }
  bool OncePerPerson() const { return chbDleRC.Checked(); }
  void BindCodes();
  void PickCommittee();
  void ShowChoices();
  bool CheckCodes();
  bool ConfirmEmptied();
  bool ConfirmNewDay();
  QStringList Entries() const;
  bool CheckEntries() override;
  void TakeEntries();
  void LoadParts();
  void Begin(ListWalk& walk) override;
  bool Takes(Dataset& listed);
  void LoadCommonParts();
  void Assign(int term, const Where& whose, int as = 0);
  int SittingElsewhere(Dataset& listed) const;
  void Step(Dataset& listed) override;
  void Count(Dataset& listed);
  void End(const WalkEnd& end) override;

  Schedule schedule_;
  QString building_;
  QSet<int> assigned_;                                // persons, since the run from the first row
  QHash<int, std::vector<PartOfApplication>> parts_;  // of each person
  QSet<QString> withoutTerm_;                         // fields
  QHash<int, QStringList> common_;                    // parts of each field that are sat once, in the chosen term
  QHash<int, QHash<QString, int>> sitting_;  // of each person: such parts, and the application that has the time
  ListShare share_;
  Schedule before_;  // the applicant who is written
  int person_ = 0;
  int skipped_ = 0;
};

TFUchZkouNew::TFUchZkouNew() : BatchDialog("FUchZkouNew", "Rozdělování ke zkouškám") {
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
  rgPro.OnClick = [this](TComponent*) {
    chbDleRC.SetChecked(false);
    ShowChoices();
  };
  eUPoznDist.OnExit = [this](TComponent*) { SetWrappedHint(eUPoznDist, eUPoznDist.Text()); };
}

TFUchZkouNew& TFUchZkouNew::The() {
  static TFUchZkouNew* const window = new TFUchZkouNew;
  return *window;
}

void TFUchZkouNew::BindCodes() {
  BindCodeList({ .Table = "MISTN", .CodeEdit = &EMist, .Picker = &BTMist, .Abbreviation = &EMistZkr });
  BindCodeList({ .Table = "KOMUCHA", .CodeEdit = &eUKomise, .Picker = &BTUKomise, .Abbreviation = &eUKomiseZkr });
  BindCodeList(
      { .Table = "UZKCASTI", .CodeEdit = &eCastZk, .NameEdit = &eCastZkNaz, .Picker = &btCastZk, .Required = true });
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

void TFUchZkouNew::Start() {
  Prepare();
  BindCodes();
  const QStringList terms{ "Zkoušku 1", "Zkoušku 2", "Zkoušku 3", "Zkoušku 4", "Zápis" };
  const int chosen = rgPro.ItemIndex();
  rgPro.SetItems(Feature22429 ? terms + QStringList{ "Část zkoušky" } : terms);
  rgPro.SetItemIndex(chosen < 0 || chosen >= rgPro.Count() ? 0 : chosen);
  for (TCheckBox* box : { &chbNT, &chbDleRC }) box->SetChecked(false);
  for (TLabel* surname : { &LTextOd, &LTextDo }) surname->SetText({});
  assigned_.clear();
  sitting_.clear();
  share_ = {};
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
  chbDleRC.SetVisible(!ByPart() && (IsRestrictedMode || Settings().ExamDuplicateFaculties.Contains(CurrentFaculty)));
}

// ---- the entries

bool TFUchZkouNew::CheckCodes() {
  if (ByPart() && !CheckCodeListBinding(btCastZk, "část zkoušky")) return false;
  return (!chbMist.Checked() || CheckCode({ EMist, "místnost" }, { "MISTN", CurrentFaculty })) &&
         (!chbUKomise.Checked() || CheckCode({ eUKomise, "komise" }, { "KOMUCHA", CurrentFaculty }));
}

bool TFUchZkouNew::ConfirmEmptied() {
  QStringList emptied;
  const std::tuple<TCheckBox&, TEdit&, const char*> items[] = { { chbMist, EMist, "Místnost" },
                                                                { chbUPoznDist, eUPoznDist, "Distanční zkouška" },
                                                                { chbUKomise, eUKomise, "Komise" },
                                                                { chbDH, eDH, "Datum a čas" } };
  for (const auto& [box, edit, name] : items) {
    if (box.Checked() && EnteredText(edit).isEmpty()) emptied << name;
  }
  return emptied.isEmpty() ||
         AskYesNo("Chcete opravdu vymazat údaje o konání zkoušky (" + emptied.join(", ") + ")", true);
}

// Their invitations name the former day.
bool TFUchZkouNew::ConfirmNewDay() {
  if (!chbDH.Checked() || RGod.ItemIndex() != 0) return true;
  const int invited = Value("select count(*) from NUCHA where " + OpenFileCondition() + " and " + ShownListCondition() +
                                R"(
       and exists (select 1 from DORUCOVANI d
                    where d.UIDENT = NUCHA.UIDENT and d.TYPSOUBORU in ('POZV', 'ROZH') and d.DATUMODESLANI is not null
                      and nvl(d.STORNO, 'N') <> 'A' and nvl(d.STAV, '-') <> 'S'))",
                            {}, "Nepodařilo se zjistit, kdo už byl pozván")
                          .toInt();
  return invited == 0 ||
         AskYesNo("V seznamu jsou uchazeči, kteří už dostali pozvánku nebo rozhodnutí (celkem " +
                      QString::number(invited) + ").\r\nNový termín mohou dostat i oni. Chcete pokračovat",
                  true);
}

bool TFUchZkouNew::CheckEntries() {
  if (!chbMist.Checked() && !chbUKomise.Checked() && !chbDH.Checked() && !chbUPoznDist.Checked())
    return !ShowMsg(
        "Není co rozdělovat. Místnost, distanční zk., komisi\r\ni datum a čas máte z rozdělování vyřazené.");
  const DateRule anyTime{ .Parts = DateParts::DateTime, .After = Future::Allowed };
  if (!CheckCodes() || (chbDH.Checked() && !CheckDateEdit({ eDH, "datum a čas zkoušky" }, anyTime))) return false;
  return CheckDigits({ EOdstup, "minutový odstup" }) && CheckTimeEdit({ EPauzaOd, "přestávka od" }) &&
         CheckTimeEdit({ EPauzaDo, "přestávka do" }) && ConfirmEmptied() &&
         CheckIntRange({ Epocet, "počet", true }, 1, 99999) && ConfirmNewDay();
}

void TFUchZkouNew::TakeEntries() {
  constexpr int kTolerance = 30;  // an examination may end when the break begins
  const auto secondsOf = [](const TEdit& time) {
    return QTime::fromString(time.Text(), "HH:mm:ss").msecsSinceStartOfDay() / 1000;
  };
  schedule_ = { .Gap = EOdstup.Text().toInt() * 60 };
  if (chbDH.Checked()) schedule_.Next = EnteredDate(eDH);
  if (!EPauzaOd.Text().isEmpty() && !EPauzaDo.Text().isEmpty())
    schedule_.Break = { secondsOf(EPauzaOd) + kTolerance, secondsOf(EPauzaDo) };
  building_ = chbMist.Checked() ? GetCodeListColumn("MISTN", EMist.Text(), "BUDOVA") : QString();
}

// In which of its terms each listed application takes the chosen part. Who has been admitted takes it no more.
void TFUchZkouNew::LoadParts() {
  parts_.clear();
  if (!ByPart()) return;
  QString terms;
  for (int part = 1; part <= kExamParts; ++part) terms += QString(", UZKCAST%1, nvl(TERM%1, 0)").arg(part);
  QVariantMap values{ { "PART", eCastZk.Text() } };
  QString further;
  if (SameCode(Settings().ChosenSubjectFaculty, CurrentFaculty)) further = " and nvl(UREZTXT1, :PART) = :PART";
  if (IsMultiFaculty && CurrentFaculty != InstallationCode) {
    further += " and UFAK = :FACULTY";
    values["FACULTY"] = CurrentFaculty;
  }
  const QString sql = R"(
    select UIDENT, UOIDENT, UOBOR, TERMIN
      from (select UIDENT, UOIDENT, UOBOR, decode(:PART%1) TERMIN
              from PRIHLASKA, FDOPARAM
             where UFAK = FAKULTA and UDRUH = DRUH and UFST = FST and UOBOR = OBOR
               and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89') and nvl(UVPRDOPLNOVACI, '-') <> 'A'
               and nvl(UVPRPREZKUM, '-') not in ('R', 'D') and %2%3
               and UIDENT in (select UIDENT from NUCHA where %4))
     where TERMIN is not null
     order by UIDENT)";
  for (Dataset& row : Rows(sql.arg(terms, OpenFileCondition(), further, ShownListCondition()), values,
                           "Nepodařilo se načíst data z databáze")) {
    const int term = row["TERMIN"].AsInt();
    parts_[row["UOIDENT"].AsInt()].push_back(
        { row["UIDENT"].AsInt(), term <= kExamTerms ? term : 0, row["UOBOR"].Text() });
  }
  // A common part is taken once for all applications of a person.
  chbDleRC.SetChecked(GetCodeListColumn("UZKCASTI", eCastZk.Text(), "SPOLECNA") == "A");
}

// By its term an examination is given to each application. Those that share a common part are examined together.
void TFUchZkouNew::LoadCommonParts() {
  common_.clear();
  if (ByPart() || !Feature22429) return;
  QSet<QString> codes;
  for (Dataset& part : Rows("select KOD from UZKCASTI where SPOLECNA = 'A'")) codes << part["KOD"].Text();
  for (Dataset& field : codes.isEmpty() ? Rows("select * from FDOPARAM where 1 = 0") : Rows("select * from FDOPARAM")) {
    for (int part = 1; part <= kExamParts; ++part) {
      const QString code = field[QString("UZKCAST%1").arg(part)].Text();
      if (field[QString("TERM%1").arg(part)].AsInt() == rgPro.ItemIndex() + 1 && codes.contains(code))
        common_[field["FID"].AsInt()] << code;
    }
  }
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
  if (!share_.Begin(walk, List(), Entries())) {
    TakeEntries();
    LTextOd.SetText({});
    LTextDo.SetText({});
  }
  LoadParts();
  LoadCommonParts();
  if (walk.FromFirst) {
    assigned_.clear();
    sitting_.clear();
  }
  withoutTerm_.clear();
  skipped_ = 0;
  walk.Name = NameOfListedApplicant;
  walk.Before = [this](Dataset& listed) { return Takes(listed); };
  walk.Stored = [this](Dataset& listed) { Count(listed); };
}

bool TFUchZkouNew::Takes(Dataset& listed) {
  const int person = listed["UOIDENT"].AsInt(), application = listed["UIDENT"].AsInt();
  share_.Reach(listed);
  before_ = schedule_;
  person_ = person;
  if (IsApplicantFileElsewhere(listed["USPIS"].Text()) || (OncePerPerson() && assigned_.contains(person))) return false;
  if (!ByPart()) return true;
  bool any = false;
  for (const PartOfApplication& part : parts_.value(person)) {
    if (!OncePerPerson() && part.Application != application) continue;
    any = any || part.Term > 0;
    if (part.Term > 0) continue;
    withoutTerm_ << part.Field;
    ++skipped_;
  }
  if (OncePerPerson()) assigned_ << person;
  return any;
}

// `as`: the application from which the others take over their term.
void TFUchZkouNew::Assign(int term, const Where& whose, int as) {
  const TermColumns columns = GetTermColumns(term);
  QStringList set{ "UDT = sysdate", "UKDO = :LOGIN" };
  QVariantMap values = whose.Values;
  values["LOGIN"] = CurrentLogin;
  if (as > 0) values["SITTING"] = as;
  const auto put = [&](const QString& column, const QVariant& value) {
    if (as > 0) return void(set << column + " = (select " + column + " from PRIHLASKA where UIDENT = :SITTING)");
    set << column + " = :" + column;
    values[column] = value;
  };
  if (chbMist.Checked()) {
    put(columns.Room, EMist.Text());
    put(columns.Building, building_);
  }
  if (chbUPoznDist.Checked()) put(columns.DistanceNote, eUPoznDist.Text().trimmed());
  if (chbUKomise.Checked()) put(columns.Committee, eUKomise.Text());
  if (chbDH.Checked()) put(columns.Date, schedule_.Next);
  put(columns.Substitute, chbNT.Checked() ? "A" : "N");
  const int written =
      Change("update PRIHLASKA set " + set.join(", ") + " where " + whose.Text + " and " + OpenFileCondition(), values,
             "Nepodařil se zápis do databáze.");
  if (written == 0) throw LeftOut{ "přihlášku mezitím někdo uzavřel nebo smazal" };
}

// Another application of the person in which a part is examined that this one shares.
int TFUchZkouNew::SittingElsewhere(Dataset& listed) const {
  const QHash<QString, int> sitting = sitting_.value(listed["UOIDENT"].AsInt());
  const int application = listed["UIDENT"].AsInt();
  for (const QString& part : common_.value(listed["UFID"].AsInt())) {
    if (const int other = sitting.value(part, application); other != application) return other;
  }
  return 0;
}

// The clock goes on from one person to the next, not from one application to the next.
void TFUchZkouNew::Step(Dataset& listed) {
  const int person = listed["UOIDENT"].AsInt(), application = listed["UIDENT"].AsInt();
  const auto one = [](int key) { return Where("UIDENT = :ID", { { "ID", key } }); };
  if (ByPart()) {
    for (const PartOfApplication& part : parts_.value(person)) {
      if (part.Term > 0 && (OncePerPerson() || part.Application == application))
        Assign(part.Term, one(part.Application));
    }
  } else if (OncePerPerson()) {
    Assign(rgPro.ItemIndex() + 1,
           { "UIDENT in (select UIDENT from NUCHA where UOIDENT = :PERSON and " + ShownListCondition() + ")",
             { { "PERSON", person } } });
    assigned_ << person;
  } else {
    const int other = SittingElsewhere(listed);
    Assign(rgPro.ItemIndex() + 1, one(application), other);
    for (const QString& part : common_.value(listed["UFID"].AsInt())) {
      if (!sitting_[person].contains(part)) sitting_[person][part] = application;
    }
    if (other > 0) return;
  }
  schedule_.Advance();
}

void TFUchZkouNew::Count(Dataset& listed) {
  const QString surname = listed["UPRIJMENI"].Text();
  if (++share_.Taken == 1) LTextOd.SetText(surname);
  LTextDo.SetText("- " + surname);
  if (share_.Taken == Epocet.Text().toInt()) Interrupt();
}

void TFUchZkouNew::End(const WalkEnd& end) {
  if (share_.End(end, List(), share_.Taken == Epocet.Text().toInt())) {
    schedule_ = before_;
    assigned_.remove(person_);
  }
  if (skipped_ > 0) {
    QStringList fields = withoutTerm_.values();
    fields.sort();
    ShowMsg(
        QString(
            "Přihlášky s oborem: %1\r\nnebyly zařazeny do rozdělování (celkem %2 x).\r\nV Parametrech oborů není nastaven termín pro část zkoušky %3.")
            .arg(fields.join(", "))
            .arg(skipped_)
            .arg(eCastZk.Text()));
  }
  ShowWalkFaults(end);
  TEdit& next = chbMist.Checked() ? EMist : chbUKomise.Checked() ? eUKomise : chbDH.Checked() ? eDH : Epocet;
  next.SetFocus();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MZkous.OnClick = OpeningBatch(
      TFUchZkouNew::The, [] { TFUchZkouNew::The().Start(); }, "Není co rozdělovat");
});

static const ApplicantPicture picture("FUchZkouNew", [](TFUchazec&) {
  TFUchZkouNew::The().Start();
  return &TFUchZkouNew::The();
});
