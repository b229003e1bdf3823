/*
 * Ranks applicants within half-fields and finds who has a second application to form a pair with,
 * in three rounds that build on the columns written before. The dialog puts a work list into a
 * table in memory, and the batch walk calls Step for its rows, which clears the pair marks, ranks
 * one field or searches for partners. Rankings precede the searches because these test the UZK8
 * just written. Two functions at the end write nothing: before decisions they look for pairs whose
 * results do not fit together and ask about them.
 */
#include "programs/applicant/admission/half_field_ranking.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/application_result.h"
#include "domain/validation/value_checks.h"
#include "platform/data/memory_table.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// The numbers take part in arithmetic: round_ - 1 picks the condition in OfThisRound and is the
// value, 0 to 2, that FindPartners writes where there is no partner.
enum Round { FirstRound = 1, SecondRound, Admission };
// Kept as a number in the column PRACE of the work list and read back by Step.
enum Work { ResetPairs, Rank, FindPairs };  // what is done with a field of study

// The columns that it writes: UZK6 99 = the person has another application to go with this one, else the round that was
// reached; UZK7 the place in the half-field; UZK8 1 = within its capacity.
struct TFUMCSkor : BatchDialog {
  UI(TEdit, eObor, eOborNaz, eDruh, eDruhNaz)
  UI(TButton, btObor, btDruh)
  UI(TLabel, LObor, LDruh, LZpracObor)
  UI(TRadioGroup, rgJazyk, rgPR)

  explicit TFUMCSkor(int round);

 private:
  // The text begins with " and ", so it is appended to another condition. That of OfThisRound does
  // too, but is empty in the first round.
  QString Chosen(const QString& alias = {}) const;
  QString OfThisRound(const QString& alias) const;
  void ListFields();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void RankField(Dataset& field);
  void FindPartners(int fid);
  void Step(Dataset& field) override;
  void End(const WalkEnd& end) override;

  const int round_;
  // The work list, which ListFields empties and fills anew at every start.
  MemoryTable fields_;
};

TFUMCSkor::TFUMCSkor(int round)
    : BatchDialog("FUMCSkor", round == FirstRound ? "Kontrola půloborů" : "Výpočet pořadí v půloboru",
                  { .Interrupt = "BPrerus" }),
      round_(round) {
  Body({ Lines({ { LObor("&Půlobor pro výpočet"), Coded(eObor, eOborNaz, btObor) },
                 { LDruh("&Druh studia"), Coded(eDruh, eDruhNaz, btDruh) } }),
         Label("(nevyplněný půlobor = všechny)"), Row({ Fill(rgJazyk(" Jazyk výuky ")), Fill(rgPR(" Přijímací řízení ")) }),
         LZpracObor, Spring, Progress(), BatchButtons() },
       460);
  SetVisible({ RGod, RGzmena }, false);
  for (TEdit* code : { &eObor, &eDruh }) {
    code->SetMaxLength(60);
    code->SetLetters(Letters::Upper);
  }
  rgJazyk.SetItems({ "všechny", "česky", "cizí" });
  rgPR.SetItems({ "vše", "řádné", "dodatečné" });
  rgPR.SetItemHint(0, "Pracuje se se všemi přihláškami");
  rgPR.SetItemHint(1, "Pracuje se pouze s přihláškami řádného přij. řízení");
  rgPR.SetItemHint(2, "Pracuje se pouze s přihláškami na obory pro dodatečné přij. řízení");
  BindCodeList({ .Table = "KATEDRA", .CodeEdit = &eObor, .NameEdit = &eOborNaz, .Picker = &btObor });
  BindCodeList({ .Table = "DRUH",
                 .CodeEdit = &eDruh,
                 .NameEdit = &eDruhNaz,
                 .Picker = &btDruh,
                 .Condition = "KOD in ('B', 'N', 'D')" });
  // The first round ranks nothing, so there is no half-field to choose.
  SetEnabled({ LObor, eObor, eOborNaz, btObor }, round != FirstRound);
  // ListFields heeds the kind of study only while its field is visible.
  SetVisible({ LDruh, eDruh, eDruhNaz, btDruh },
             round == Admission && SameCode(Settings().HalfFieldFaculty, CurrentFaculty));

  // ListFields appends its values by position, so the order of the columns here and of the values
  // there must change together.
  for (const char* column : { "ID", "PRACE", "FID", "HRANICE", "KAPACITA" }) fields_.AddField(column, DataType::Number);
  for (const char* column : { "OBOR", "DRUH", "FST" }) fields_.AddField(column, DataType::Text, 20);
  Prepare(&fields_);
}

// ---- which applications

// Of the chosen language and procedure in this admission, at the user's faculty.
QString TFUMCSkor::Chosen(const QString& alias) const {
  // The item's index picks the text, and an empty language counts as Czech. Item 1 with the alias
  // "p." gives " and nvl(p.UVYJAZYK, 'CZE') = 'CZE'", while item 0 adds nothing.
  static const char* const languages[] = { "", " and nvl(%1UVYJAZYK, 'CZE') = 'CZE'",
                                           " and nvl(%1UVYJAZYK, 'CZE') <> 'CZE'" };
  static const char* const procedures[] = { "", " and %1UOBOR in (select KOD from OBOR where MATKA is null)",
                                            " and %1UOBOR in (select KOD from OBOR where MATKA is not null)" };
  QString condition = QString(languages[rgJazyk.ItemIndex()]) + procedures[rgPR.ItemIndex()];
  if (WorksForOneFaculty()) condition += " and %1UFAK = " + SqlLiteral(CurrentFaculty);
  return condition.replace("%1", alias) + " and " + OfPresentAdmission(alias);
}

QString TFUMCSkor::OfThisRound(const QString& alias) const {
  // An empty UZK6 is read as -1 and passes both later rounds. A 1, written in the second round for
  // want of a partner, passes that round again but not admission.
  static const char* const rounds[] = { "", " and nvl(%1UZK6, -1) <> 0 and (%1UZK8 = 1 or %1UCHAZKOUS like '*%')",
                                        " and nvl(%1UZK6, -1) not in (0, 1) and %1UZK8 = 1" };
  return QString(rounds[round_ - 1]).replace("%1", alias);
}

// First every half-field is ranked, then the partners are looked for among those who are in.
void TFUMCSkor::ListFields() {
  fields_.Clear();
  QString condition;
  QVariantMap values;
  if (const QString kind = eDruh.Text(); eDruh.Visible() && !kind.isEmpty()) {
    condition += " and DRUH = :DRUH";
    values["DRUH"] = kind;
  }
  if (WorksForOneFaculty()) {
    condition += " and FAKULTA = :FACULTY";
    values["FACULTY"] = CurrentFaculty;
  }
  // The ID is the number of rows so far, so it counts from 0 in the order of the work.
  const auto add = [this](Work work, Dataset& field, const QVariant& capacity = {}) {
    fields_.Append({ fields_.Count(), int(work), field["FID"].Value(), field["HRANICE"].Value(), capacity,
                     field["OBOR"].Text(), field["DRUH"].Text(), field["FST"].Text() });
  };
  // The limit is MINTALENT at admission; in the other rounds it is MINB1, or MINB2 where that is
  // empty.
  const QString columns = QString("select FID, OBOR, DRUH, FST, MAXUCH, %1 HRANICE from FDOPARAM where ")
                              .arg(round_ == Admission ? "MINTALENT" : "nvl(MINB1, MINB2)");
  if (round_ != FirstRound) {
    QVariantMap ranked = values;
    // The chosen half-field narrows the ranking alone. The search for partners below uses the
    // shared condition, which must stay free of it.
    QString chosen = condition;
    if (!eObor.Text().isEmpty()) {
      chosen += " and OBOR = :OBOR";
      ranked["OBOR"] = eObor.Text();
    }
    for (Dataset& field : Rows(columns + "UPLATI = 'T'" + chosen + " order by OBOR, DRUH, FST", ranked)) {
      // In the second round these kinds take everybody who reached the limit. Other kinds get 0
      // there, which no place fits, since places begin with 1.
      const bool unlimited = round_ == SecondRound && IsOneOf(field["DRUH"].AsLetter(), "BDMN");
      // MAXUCH is read as text: " 25 " gives 25, while an empty or non-numeric one gives 0 and
      // leaves nobody within.
      const int capacity = round_ == Admission ? field["MAXUCH"].Text().trimmed().toInt() : 0;
      add(Rank, field, unlimited ? std::numeric_limits<int>::max() : capacity);
    }
  }
  if (!SameCode(Settings().HalfFieldFaculty, CurrentFaculty)) return;
  QueryRows halves = Rows(columns + "DVOUOBOR = '2'" + condition + " order by OBOR, DRUH, FST", values);
  // One reset precedes all the searches, so that it cannot wipe out their marks. Its step uses no
  // value of the field, whose name merely serves the display.
  if (round_ == FirstRound && !halves.Empty()) add(ResetPairs, halves);
  for (Dataset& field : halves) add(FindPairs, field);
}

bool TFUMCSkor::CheckEntries() {
  if (!CheckCode({ eDruh, "druh studia" }, { "DRUH" }) || !CheckCode({ eObor, "půlobor pro výpočet" }, { "KATEDRA" }))
    return false;
  // Without a choice the index is -1, and Chosen would read outside its array.
  if (rgJazyk.ItemIndex() < 0) return Refuse({ rgJazyk }, "Nastavte volbu pro \"Jazyk výuky\"");
  if (rgPR.ItemIndex() < 0) return Refuse({ rgPR }, "Nastavte volbu pro \"Přijímací řízení\"");
  if (round_ != FirstRound && !ConfirmOutdatedResultsOfYear()) return false;  // the places follow the totals
  RGod.SetItemIndex(0);                                                       // every run computes all
  // Comes last, because the list is built from the entries checked above.
  ListFields();
  return true;
}

// ---- the run

void TFUMCSkor::Begin(ListWalk& walk) {
  // A field that fails does not keep the others from being computed, and End shows the faults.
  walk.StopAtFault = false;
  walk.Name = [](Dataset& field) { return "Obor " + field["OBOR"].Text(); };
  walk.Before = [this](Dataset& field) {
    LZpracObor.SetText(field["OBOR"].Text());
    return true;
  };
}

// Who has withdrawn, or cannot be admitted, takes no place and is nobody's partner.
QString MayBeAdmitted(const QString& alias = {}) {
  // An empty flag counts as N. Without nvl a comparison with null would be unknown and the row
  // would drop out.
  return QString("nvl(%1UZASTAVENEPRIJRIZ, 'N') <> 'A' and nvl(%1UNELZEPR, 'N') <> 'A'").replace("%1", alias);
}

// All others who reached the limit take places, also closed files and other languages; only the chosen ones are
// written. Those with equal points at the end of the capacity are all in.
void TFUMCSkor::RankField(Dataset& field) {
  const QVariantMap where{ { "OBOR", field["OBOR"].Text() },
                           { "DRUH", field["DRUH"].Text() },
                           { "FST", field["FST"].Text() },
                           { "HRANICE", field["HRANICE"].AsNumber() } };
  const QString ofField = "UOBOR = :OBOR and UDRUH = :DRUH and UFST = :FST", ofChosen = OpenFileCondition() + Chosen();
  // Takes the old place from those who do not qualify now. The test for null is needed: for an
  // empty UZK the comparison alone is unknown, its negation too, and the row could keep its place.
  Change("update PRIHLASKA set UZK7 = null, UZK8 = null, UVPRPREPOCITAT = 'A' where " + ofField +
             " and not (UZK is not null and UZK >= :HRANICE and " + MayBeAdmitted() + ") and " + ofChosen,
         where);
  QVariantList keys, places, within;
  std::optional<QString> year;
  double before = 0;
  int place = 0, reached = 0;
  // The counting below relies on this order, with years together and points falling within each.
  for (Dataset& row : Rows("select UIDENT, UZK, USKR from PRIHLASKA where " + ofField + " and UZK >= :HRANICE and " +
                               MayBeAdmitted() + " order by USKR, UZK desc",
                           where)) {
    const double points = row["UZK"].AsNumber();
    // The year starts unset, so the first row resets the count as well.
    if (year != row["USKR"].Text()) reached = 0;  // the places of every year begin anew
    // Equal points share a place, and the next one takes the full count: 80, 80, 75 give 1, 1, 3.
    // With a capacity of 1 both 80s are within, and with 2 the 75 is still out. The test for 1
    // keeps the best of a year from inheriting the last place of the year before.
    if (++reached == 1 || points != before) place = reached;
    year = row["USKR"].Text();
    before = points;
    keys << row["UIDENT"].Value();
    places << place;
    // Beyond the capacity null is written, not 0.
    within << (place <= field["KAPACITA"].AsInt() ? QVariant(1) : QVariant());
  }
  if (keys.isEmpty()) return;
  // The lists are bound together as the rows of one batch, so they must keep the same length and
  // order. They also hold ids outside the choice, which ofChosen filters out here.
  Change("update PRIHLASKA set UZK7 = :PLACE, UZK8 = :WITHIN, UVPRPREPOCITAT = 'A' where UIDENT = :ID and " + ofChosen,
         { { "PLACE", places }, { "WITHIN", within }, { "ID", keys } });
}

// What a round writes still passes its own test: the second asks for anything but 0 and writes 1
// or 99, admission refuses 0 and 1 and writes 2 or 99. So a partner whose field was handled
// earlier in the run is still found, whatever the order of the fields.
void TFUMCSkor::FindPartners(int fid) {
  // A partner is the same person's application in the same year, kind and UFST but another UOBOR.
  // KATEDRA_NESLUC is searched in both orders, so one entry rules out the pair from either side.
  const QString sql = R"(
    update PRIHLASKA a
       set UVPRPREPOCITAT = 'A',
           UZK6 = case when exists (
             select 1
               from PRIHLASKA p, FDOPARAM f
              where p.UOIDENT = a.UOIDENT and p.USKR = a.USKR and p.UDRUH = a.UDRUH and p.UFST = a.UFST and p.UOBOR <> a.UOBOR
                and f.FID = p.UFID and f.DVOUOBOR <> '1'%1
                and not exists (select 1 from KATEDRA_NESLUC
                                 where OBOR1 = p.UOBOR and OBOR2 = a.UOBOR or OBOR1 = a.UOBOR and OBOR2 = p.UOBOR))
             then 99 else :REACHED end
     where a.UFID = :FID and substr(a.UDRUH, 1, 1) in ('B', 'M', 'N') and )";
  // An open file is asked of the application that is written, not of its partner. The test of "a."
  // stands inside the subquery, so one that cannot be admitted is still updated and gets the
  // round's number instead of 99.
  Change(sql.arg(" and " + MayBeAdmitted("a.") + " and " + MayBeAdmitted("p.") + OfThisRound("p.") + Chosen("p.")) +
             OpenFileCondition() + OfThisRound("a.") + Chosen("a."),
         { { "REACHED", round_ - 1 }, { "FID", fid } });
}

void TFUMCSkor::Step(Dataset& field) {
  switch (field["PRACE"].AsInt()) {
    case ResetPairs:
      // Clears every chosen application with an open file, not those of one field.
      Change("update PRIHLASKA set UZK6 = null, UVPRPREPOCITAT = 'A' where " + OpenFileCondition() + Chosen());
      return;
    case Rank:
      return RankField(field);
    case FindPairs:
      return FindPartners(field["FID"].AsInt());
  }
}

void TFUMCSkor::End(const WalkEnd& end) {
  LZpracObor.SetText("*");
  if (end.Why == WalkEnd::Stopped) ShowMsg("Výpočet byl přerušen, zopakujte jej ...");
  ShowWalkFaults(end);
}

}  // namespace

// The round must be 1 to 3, since OfThisRound uses it as an index.
void OpenHalfFieldRanking(int round) { TFUMCSkor(round).ShowModal(); }

// ---- before decisions

// A pair of applications p and o, of the half-fields f and h.
static const QString kPairs = R"(
  PRIHLASKA p
  join FDOPARAM f on f.FID = p.UFID and f.DVOUOBOR = '2'
  join PRIHLASKA o on o.UOIDENT = p.UOIDENT and o.USKR = p.USKR and o.UDRUH = p.UDRUH and o.UFST = p.UFST
                  and o.UOBOR <> p.UOBOR
                  and not exists (select 1 from KATEDRA_NESLUC
                                   where OBOR1 = p.UOBOR and OBOR2 = o.UOBOR or OBOR1 = o.UOBOR and OBOR2 = p.UOBOR)
  join FDOPARAM h on h.FID = o.UFID and h.DVOUOBOR <> '1')";

// Those listed whose decision is still to be made.
static QSet<QString> OfPairs(Dataset& list, const QString& columns, const QString& condition,
                             const std::function<bool(Dataset& pair)>& concerned) {
  QSet<QString> applications;
  const QSet<QString> listed = KeysOfListed(list);
  // With nothing listed, or at another faculty, the query is not run and the result is empty.
  if (listed.isEmpty() || !SameCode(Settings().HalfFieldFaculty, CurrentFaculty)) return applications;
  // The join gives a row for each partner, so one application can come several times. The set
  // holds it once, provided that at least one of its pairs is concerned.
  for (Dataset& pair :
       Rows("select p.UIDENT" + columns + " from " + kPairs + " where " + condition + " and " + MayBeAdmitted("p.") +
                " and " + OfPresentAdmission("p.") + " and " + OpenFileCondition("p.") + " and not " +
                DecisionDispatched("p.UIDENT") + " and " + BetweenListed("p.UIDENT", listed),
            {}, "Nepodařilo se zjistit, zda jsou přijaty dvojice půloborů")) {
    if (concerned(pair)) applications << pair["UIDENT"].Text();
  }
  return applications;
}

bool ConfirmLoneHalves(Dataset& list) {
  const QString admitted = "o.UVPR in ('10', '40', '50', '71', '79', '89') and " + MayBeAdmitted("o.");
  // Takes all the admitted who have a possible partner, then removes those with an admitted one.
  // With two partners, one of them admitted, he is in both sets and drops out; without any partner
  // he is in neither.
  QSet<QString> alone = OfPairs(list, {}, "p.UVPR = '10'", [](Dataset&) { return true; });
  alone -= OfPairs(list, {}, "p.UVPR = '10' and " + admitted, [](Dataset&) { return true; });
  return AskAboutApplicants(
      list, alone,
      "Počet uchazečů přijatých do půloboru, kteří do druhého z dvojice přijati nejsou: %1\r\n%2\r\n\r\nDruhá přihláška byla od výběru zastavena, nebo má jiný výsledek. Chcete přesto pokračovat");
}

bool ConfirmPassedPairs(Dataset& list) {
  // One more than the number of those with strictly more points in the same field and year, so
  // ties share a place as in RankField: after 80 and 80, a 75 gets 3.
  const auto place = [](const QString& application) {  // by the present points
    return QString(
               "(select count(*) + 1 from PRIHLASKA q where q.UFID = %1.UFID and q.USKR = %1.USKR and q.UZK > %1.UZK"
               " and %2)")
        .arg(application, MayBeAdmitted("q."));
  };
  // A field without a limit counts as having 0, so any points reach it. Empty points fail the
  // comparison and leave the pair out.
  const QSet<QString> passed =
      OfPairs(list, ", f.MAXUCH KAPACITA1, h.MAXUCH KAPACITA2, " + place("p") + " MISTO1, " + place("o") + " MISTO2",
              "p.UVPR in ('21', '30') and o.UVPR not in ('20', '90', '91') and p.UZK >= nvl(f.MINTALENT, 0)"
              " and o.UZK >= nvl(h.MINTALENT, 0) and " +
                  MayBeAdmitted("o."),
              [](Dataset& pair) {
                // Both places must fit their capacities. MAXUCH is converted as in ListFields, so
                // an empty one becomes 0 and the pair is not reported.
                return pair["MISTO1"].AsInt() <= pair["KAPACITA1"].Text().trimmed().toInt() &&
                       pair["MISTO2"].AsInt() <= pair["KAPACITA2"].Text().trimmed().toInt();
              });
  return AskAboutApplicants(
      list, passed,
      "Počet nepřijatých uchazečů, kteří se podle bodů vejdou do obou půloborů své dvojice: %1\r\n%2\r\n\r\nBody se změnily od výběru pro přijetí, nebo po něm nebyli přijati. Chcete přesto pokračovat");
}

static const ApplicantPicture picture("FUMCSkor", [](TFUchazec&) { return new TFUMCSkor(Admission); });
