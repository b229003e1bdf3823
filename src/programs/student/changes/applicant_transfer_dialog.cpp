/*
 * Offers the sets of admitted applicants who have no study yet, and starts the transfer of the
 * chosen ones. Every choice in the dialog feeds one SQL condition, which Admitted and Selection
 * build anew from the controls; the count, the checks, the warnings and the list itself all rest
 * on it. A run goes from the checks through the list and a question to a walk that hands the
 * applications over one at a time, selecting each again just before. Its choices and notes travel
 * in a TransferRun. The student window is refreshed only if somebody was transferred.
 */
#include "programs/student/changes/applicant_transfer_dialog.h"

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/counted_words.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/applicants/stored_result.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/study_history.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/changes/applicant_transfer.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/list_walk.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

// The last index in kKindGroups that means a degree. Groups 0 to 4 are tied to the academic year
// and its semesters, the groups after them are not. A group put in among the first five has to
// move this number.
constexpr int kLastDegreeGroup = 4;
// The position counts: the texts become the items of rgJakyDruh in this order, and its ItemIndex
// picks the condition. The first group is the union of the three after it. Each condition is
// joined with others by "and", so one with an "or" would need its own brackets.
constexpr std::pair<const char*, const char*> kKindGroups[] = {
  { "Pregraduální (B, M, N)", "UDRUH in ('B', 'M', 'N')" },
  { "- pregraduální (jen B)", "UDRUH = 'B'" },
  { "- pregraduální (jen M)", "UDRUH = 'M'" },
  { "- pregraduální (jen N)", "UDRUH = 'N'" },
  { "Postgraduální", "UDRUH = 'D'" },
  { "CŽV (bez microcredentials)", "UDRUH not in ('B', 'M', 'N', 'D', 'C', 'R')" },
  { "Microcredentials", "UDRUH = 'C'" },
  { "Rigorózní řízení", "UDRUH = 'R'" },
};

// The field of the study is the one enrolled in, else the parent of the one applied for, else that one.
const QString kPeople = "PRIHLASKA P, OSOBA O, OBOR B", kTables = kPeople + ", FDOPARAM F";
const QString kPerson = "P.UOIDENT = O.OIDENT and P.UOBOR = B.KOD";
// Serves in two ways: Selection uses it to join FDOPARAM to the application, LeftOut puts it into
// a "not exists". It therefore needs P and B from around it. Example: with UOBORZAPIS empty, KOD
// 'A1' and MATKA 'A', the row of FDOPARAM with OBOR 'A' is sought; with MATKA empty, too, the one
// with 'A1'.
const QString kField = R"(
  P.UFAK = F.FAKULTA and P.UDRUH = F.DRUH and P.UFST = F.FST and nvl(P.UOBORZAPIS, nvl(B.MATKA, B.KOD)) = F.OBOR
  and F.SPLATI is not null)";

// Outlives the dialog, so that the next one of the same faculty opens with the same choices. After
// a change of faculty they are not restored, as the codes in them may not fit.
QStringList rememberedValues;  // of the last dialog, with its faculty

// The dialog and its single run. BAbort doubles as the mark of a run in progress: while it is
// enabled, Escape interrupts and the window refuses to close. Transferred holds the result for the
// caller after the window is closed.
struct TFUchStud : TVanteroForm {
  UI(TRadioGroup, rgCoVsechno, rgJakyDruh, rgJakyJazyk, rgSStav, rgSStavH)
  UI(TEdit, eRok, editObor, eObor, ESDStav, editKurzCZV, eKurzCZV)
  UI(TBitBtn, btObor, btKurzCzv)
  UI(TCheckBox, chbBezVzdelani, chbNeMail, chbRef, chbSign, chbSignR, chbKruh, chbText1, chbText3)
  Numbered<TCheckBox, 3> chbRezerva{ "chbRezerva" };
  UI(TGroupBox, gbHodnoty)
  UI(TPanel, pVolby)
  UI(TLabel, LKurzCZV, LPocet, LJmeno, Ltext, LPrubeh)
  UI(TProgressBar, Prubeh)
  UI(TButton, BPracuj, BAbort, BZmiz)
  int Transferred = 0;

  explicit TFUchStud(int year);

 private:
  void OfferChoices(int year);
  void FollowChoices();
  void CountChosen();
  // A plain cast of the index, so the items in OfferChoices, the conditions in Admitted and the
  // values of AdmittedSet must keep one order.
  AdmittedSet Who() const { return AdmittedSet(rgCoVsechno.ItemIndex()); }
  // All, or only this one if it still belongs there; those without a study, or with one that meets the condition.
  Where Admitted(const QVariant& application = {}, const QString& study = "is null") const;
  Where Selection(const QVariant& application = {}) const;  // of these, who has a field to study in
  QString LeftOut() const;
  QueryRows Chosen(const QVariant& application = {}) const;  // in the order in which they are transferred
  TransferChoices Choices();
  bool CheckReserveCodes(int number);
  bool CheckEntries();
  QString TransferredBefore() const;
  QString NotInterested() const;
  bool ConfirmTransfer(int applications) const;
  void TransferSelected(Dataset& selected, TransferRun& run);
  void Finish(TransferRun& run);
  void BPracujClick(TComponent*);

  // Read by the walk through Interrupted. Nothing clears it at the start of a run: Escape sets it
  // only while BAbort is enabled, and a dialog makes just one run.
  bool stop_ = false;
};

TFUchStud::TFUchStud(int year) : TVanteroForm("FUchStud", "Převod uchazečů") {
  const Item entries =
      Lines({
      { Label("&Rok přijímacího řízení"), Row({ eRok(QString::number(year)), LPocet, Spring }) },
      { Label("&Obor"), Coded(editObor, eObor, btObor) },
      { LKurzCZV("Kurz CŽV"), Coded(editKurzCZV, eKurzCZV, btKurzCzv) },
      { Label("&Datum stud. stavu"), Row({ ESDStav, Spring }) },
  });
  const Item values = Flow({ chbRef("Referent"), chbSign("Označení spol."), chbSignR("Označení ref."), chbKruh("Kruh"),
                             chbText1("Text 1"), chbText3("Text 3"), chbRezerva[1]("Rezerva 1"),
                             chbRezerva[2]("Rezerva 2"), chbRezerva[3]("Rezerva 3") });
  Body({ In(pVolby, { Row({ Fill(Col({ Fill(rgCoVsechno("Uchazeči pro převod")), rgSStav("Vytvořit stud. stav") })),
                            Fill(rgJakyDruh("Druh studia pro převod")),
                            Fill(Col({ Fill(rgJakyJazyk("Jazyk výuky pro převod")), rgSStavH("Výchozí stud. stav") })) }),
                      entries,
                      Row({ chbBezVzdelani("I &bez požadovaných podkladů"), chbNeMail("SSP - Potlačit zaslání e-mailu"),
                            Spring }),
                      In(gbHodnoty("Jaké hodnoty přenést"), { values }) }),
         Row({ Label("Převáděný uchazeč:"), Fill(LJmeno) }), Ltext, Row({ Fill(Prubeh), LPrubeh }),
         Buttons({}, { BPracuj, BAbort("Přer&uš"), BZmiz("&Zmiz") }) },
       720);
  AsksAtEscape = false;
  eRok.SetMaxLength(4);
  eRok.SetWidth(60);
  ESDStav.SetMaxLength(10);
  editObor.SetMaxLength(12);
  eObor.SetReadOnly(true);
  for (TLabel* data : { &LJmeno, &Ltext }) data->SetAccelerator(false);
  LPrubeh.SetVisible(false);  // until it counts
  chbNeMail.SetHint(
      "Potlačit zaslání e-mailu o založení souhlasu SSP. Volba se uplatní pouze\r\nu záznamů se specifickou potřebou; u ostatních záznamů se notifikace neodesílá.");
  BAbort.SetEnabled(false);
  BAbort.SetTabStop(false);  // with the focus it would end the run at an impatient Enter
  // Comes before the handlers of the two groups and the check box below are attached, so filling
  // the controls cannot set them off half-way. It calls FollowChoices itself at its end, when all
  // values are in place.
  OfferChoices(year);

  ON(BPracuj, Click);
  // Only raises the flag. It does not break off an application that is being transferred, which
  // ends whole or not at all in its own transaction.
  BAbort.OnClick = [this](TComponent*) { stop_ = true; };
  rgJakyDruh.OnClick = [this](TComponent*) { FollowChoices(); };
  rgCoVsechno.OnClick = [this](TComponent*) {
    if (Who() == AdmittedSet::NotRefused) rgSStavH.SetItemIndex(0);
    FollowChoices();
  };
  // Puts the initial state back to the first item, as CheckEntries refuses the second one together
  // with this box. The user can still choose the second one afterwards, so that check remains
  // necessary.
  chbBezVzdelani.OnClick = [this](TComponent*) {
    if (chbBezVzdelani.Checked()) rgSStavH.SetItemIndex(0);
    CountChosen();
  };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { stop_ = stop_ || (key.Code == keyEscape && BAbort.Enabled()); };
  // Keeps the values before it decides, so they are stored also when closing is refused during a
  // run.
  OnCloseQuery = [this] {
    rememberedValues = CollectFormValues(*this);
    return !BAbort.Enabled();
  };
}

void TFUchStud::OfferChoices(int year) {
  QStringList sets{ "Přijatí bez nezapsaných", "Přijatí a zapsaní", "Přijatí mimo PŘ (VPR=50)", "Zapsaní podle §60" };
  const bool course = SameCode(Settings().PreparatoryCourseFaculty, CurrentFaculty);
  // The fifth set exists only at the faculty of the preparatory course. Elsewhere the group has
  // four items, and the controls for the course stay hidden.
  if (course) {
    sets << DefaultIfEmpty(Settings().PreparatoryCourseCaption, "Přípravný kurz");
    BindCodeList(
        { .Table = "CZV", .CodeEdit = &editKurzCZV, .NameEdit = &eKurzCZV, .Picker = &btKurzCzv, .Required = true });
  }
  SetVisible({ LKurzCZV, editKurzCZV, eKurzCZV, btKurzCzv }, course);
  QStringList kinds;
  for (const auto& group : kKindGroups) kinds << group.first;
  rgCoVsechno.SetItems(sets);
  rgJakyDruh.SetItems(kinds);
  rgJakyJazyk.SetItems({ "Čeština", "Cizí jazyk", "Vše" });
  rgSStav.SetItems({ "Aktuální", "Nový" });
  // The order X, S is relied on elsewhere: Choices turns index 1 into "S", and CheckEntries names
  // item 0 as the one to set.
  rgSStavH.SetItems({ GetCodeName("STAV", "X"), GetCodeName("STAV", "S") });
  for (TEdit* edit : { &eRok, &editObor }) edit->OnExit = [this](TComponent*) { CountChosen(); };
  rgJakyJazyk.OnClick = [this](TComponent*) { CountChosen(); };
  for (TRadioGroup* group : { &rgCoVsechno, &rgJakyDruh, &rgSStavH }) group->SetItemIndex(0);
  rgJakyJazyk.SetItemIndex(2);

  editObor.OnChange = [this](TComponent*) { eObor.SetText(GetCodeName("OBOR", editObor.Text().trimmed())); };
  btObor.OnClick = [this](TComponent*) {
    PickCodeIntoControls({ .Table = "OBOR", .Condition = "SPLATI is not null" }, { .CodeEdit = &editObor });
  };
  // Comes after the defaults, which it overrides, and before the year is compared. Example: the
  // last dialog had 2023 and a day in September 2023, this one opens for 2024. The restored eRok
  // says 2023, so the date is cleared, and the start of the winter semester of 2024 is looked up.
  // Were eRok overwritten first, the old date would stay.
  if (rememberedValues.contains("__FAKULTA__:" + CurrentFaculty)) RestoreFormValues(rememberedValues, *this);
  if (eRok.Text().trimmed() != QString::number(year)) ESDStav.SetText({});  // it was the day of that year
  eRok.SetText(QString::number(year));
  // Set after the restore, so a remembered "Nový" is not taken over. That item can be chosen only
  // for a year after the current one: with pmAktSkr 2023 the group is enabled for 2024, and for
  // 2023 it stays locked on "Aktuální".
  rgSStav.SetItemIndex(0);
  rgSStav.SetEnabled(GetFacultyParams().pmAktSkr < year);
  if (ESDStav.Text().isEmpty()) {
    const std::optional<QDate> winter = GetCalendarDate(
        { .Column = "OD", .Event = "AKADSEM", .Year = year, .Faculty = CurrentFaculty, .Condition = "SEM = '1'" });
    ESDStav.SetText(DateToText(winter.value_or(QDate())));
  }
  // Visibility carries meaning here: Choices asks for the mail only if the box is visible and not
  // ticked.
  chbNeMail.SetVisible(Value("select LZEMENIT from SOUHLAS where KOD = 'SSP'") == "A");
  FollowChoices();
}

void TFUchStud::FollowChoices() {
  const bool degree = rgJakyDruh.ItemIndex() <= kLastDegreeGroup;
  // The first two sets are open to every kind of study. For item 2 the test is degree != true, so
  // it is offered only outside the degree groups; for items 3 and 4 it is degree != false, so only
  // within them. A choice that has just been disabled falls back to item 0, and this must happen
  // before Who() is asked below.
  for (int item = 2; item < rgCoVsechno.Count(); ++item) rgCoVsechno.SetItemEnabled(item, degree != (item == 2));
  if (!rgCoVsechno.ItemEnabled(rgCoVsechno.ItemIndex())) rgCoVsechno.SetItemIndex(0);
  SetEnabled({ editObor, btObor }, Who() != AdmittedSet::PreparatoryCourse);
  CountChosen();
}

// Counts persons, whereas the question before the run counts applications. Somebody with two
// suitable applications is 1 on the button and 2 in the question. The query runs at each change of
// a choice, and when the year or the field is left.
void TFUchStud::CountChosen() {
  const Where where = Selection();
  const int people = Value("select count(distinct UOIDENT) from " + kTables + " where " + where.Sql(), where.Values,
                           "Nepodařilo se zjistit počet uchazečů pro převod")
                         .toInt();
  LPocet.SetText("uchazečů pro převod: " + QString::number(people));
  BPracuj.SetCaption("&Převést " + Counted(people, { "uchazeče", "uchazeče", "uchazečů" }));
}

// Adds the join to FDOPARAM, so its SQL needs the tables of kTables. What Admitted returns alone
// refers only to those of kPeople.
Where TFUchStud::Selection(const QVariant& application) const {
  Where selection = Admitted(application);
  AddCondition(selection, kField);
  return selection;
}

// No list shows them: they would never become students, and nobody would know.
QString NameLeftOut(const QString& reason, const Where& applications) {
  // The message gives the full number but at most ten names. With 12 left out it says 12, lists
  // the first ten by surname and ends in ", ...".
  constexpr qsizetype kNamed = 10;
  QStringList names;
  for (Dataset& row : Rows("select P.UIDENT, OPRIJMENI || ' ' || OJMENO JMENO from " + kPeople + " where " +
                               applications.Sql() + " order by OPRIJMENI, OJMENO, P.UIDENT",
                           applications.Values, "Nepodařilo se vyhledat uchazeče, kteří se nepřevedou"))
    names << row["JMENO"].Text() + " (" + row["UIDENT"].Text() + ")";
  if (names.isEmpty()) return {};
  return QString("\r\n\r\nNepřevedou se uchazeči, %1: %2\r\n").arg(reason).arg(names.size()) +
         names.mid(0, kNamed).join(", ") + (names.size() > kNamed ? ", ..." : "");
}

QString TFUchStud::LeftOut() const {
  // Taken without the join to FDOPARAM, since Selection would already have dropped the very people
  // sought here.
  Where withoutField = Admitted();
  AddCondition(withoutField, "not exists (select 1 from FDOPARAM F where " + kField + ")");
  const QString named = NameLeftOut("jejichž obor pro zápis neplatí pro studenty", withoutField);
  // The other sets do not ask about studies under §60. For these two the ordinary condition
  // "USIDENT is null" hides such people, so the second query replaces it by a search for their
  // existing study.
  if (Who() != AdmittedSet::NotRefused && Who() != AdmittedSet::Enrolled) return named;
  // They began by law while their appeal was decided.
  const Where byLaw = Admitted({}, "in (select SIDENT from STUDIUM where SDRUH = '7') and P.UDRUH <> '7'");
  return named + NameLeftOut("kteří byli přijati, ale už studují podle §60", byLaw);
}

Where TFUchStud::Admitted(const QVariant& application, const QString& study) const {
  // The nvl matters in the set that negates this: with UPRIJAT empty, '-' = 'A' is false and its
  // negation true, so the row stays. A bare comparison would give null, and so would its negation,
  // and the row would vanish. In the lenient form "and" binds tighter than "or", so RefusalMade
  // limits only the branch with the UVPR codes.
  const bool lenient = chbBezVzdelani.Checked();
  // An empty decision is no admission, also when the condition is negated. Documents are not awaited of those who were
  // refused for them.
  const QString admitted = lenient ? "(nvl(UPRIJAT, '-') = 'A' or nvl(UVPRDOPLNOVACI, '-') = 'A'"
                                     " or nvl(UVPRPREZKUM, '-') in ('R', 'D', 'P')"
                                     " or nvl(UVPR, '-') in ('10', '40', '50', '71', '79', '89') and not " +
                                         RefusalMade("P.UIDENT") + ")"
                                   : "(nvl(UPRIJAT, '-') = 'A')";
  const QString documents = lenient ? "" : " and UVZDELANI = 'A' and UPODKLADY = 'A'";
  // Indexed by AdmittedSet. An empty UZAPIS passes the test nvl(UZAPIS, '-') <> 'N', so the
  // undecided belong to the set; a plain UZAPIS <> 'N' would leave them out without a word.
  const QStringList sets{ admitted + " and nvl(UZAPIS, '-') <> 'N'", admitted + " and UZAPIS in ('B', 'P', 'V')",
                          "UVPR = '50' and nvl(UZAPIS, '-') <> 'N'" + documents,
                          "UZAPIS = 'F' and not " + admitted + documents,
                          admitted + " and UOBOR = 'AVSEOB' and UDRUH = 'M'" };
  Where where(kPerson);
  // An application that has its study is out, which keeps a second run from making another. The
  // preparatory course has a column of its own, so a degree study does not stand in its way. The
  // text in study is appended as it is and may bring further conditions, as in LeftOut.
  AddCondition(where, (Who() == AdmittedSet::PreparatoryCourse ? "USIDENTCZV " : "USIDENT ") + study);
  AddCondition(where, sets[int(Who())]);
  AddCondition(where, "nvl(OZEMREL, 'N') <> 'A' and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'");
  AddCondition(where, { "USKR = :YEAR", { { "YEAR", eRok.Text().trimmed() } } });
  AddCondition(where, kKindGroups[rgJakyDruh.ItemIndex()].second);
  // The ninth character of USTUPR decides. If USTUPR is empty or shorter, substr gives null, nvl
  // makes it 'X', and the applicant stays in.
  if (Settings().ProgrammeExclusionInstallations.Contains(InstallationCode) &&
      rgJakyDruh.ItemIndex() <= kLastDegreeGroup)
    AddCondition(where, "nvl(substr(USTUPR, 9, 1), 'X') <> 'A'");
  if (IsMultiFaculty) AddCondition(where, { "UFAK = :FACULTY", { { "FACULTY", CurrentFaculty } } });
  // An empty language counts as Czech, both in "Čeština" and in its opposite. The third item,
  // "Vše", adds no condition.
  if (rgJakyJazyk.ItemIndex() < 2)
    AddCondition(where, QString("nvl(UVYJAZYK, 'CZE') %1 'CZE'").arg(rgJakyJazyk.ItemIndex() == 0 ? "=" : "<>"));
  if (const QString field = editObor.Text().trimmed(); !field.isEmpty() && Who() != AdmittedSet::PreparatoryCourse)
    AddCondition(where, { "UOBOR = :FIELD", { { "FIELD", field } } });
  // The key stands in the inner selection, too: else that one lists all applications anew for each of them.
  const QString one = application.isNull() ? "" : "UIDENT = :APPLICATION and ";
  // Binds the value of :APPLICATION for both places where it stands, here and in the selection
  // from NUCHA below. The two must appear or be absent together.
  if (!application.isNull()) AddCondition(where, { "P.UIDENT = :APPLICATION", { { "APPLICATION", application } } });
  // The rights are a piece of SQL of their own and get brackets: an "or" in them would otherwise
  // reach past the key and let other applications in.
  if (const QString rights = CurrentRights.UFiltr[tbNUCHA]; !rights.trimmed().isEmpty())
    AddCondition(where, QString("P.UIDENT in (select UIDENT from NUCHA where " + one + "(" + rights + "))"));
  return where;
}

// A copy for the run, made before the controls are locked. The boxes for the reserves add columns
// whose codes CheckEntries has compared with the code lists.
TransferChoices TFUchStud::Choices() {
  TransferChoices choices{ .Who = Who(),
                           .AsNextState = rgSStav.ItemIndex() == 1,
                           .InitialState = rgSStavH.ItemIndex() == 1 ? "S" : "X",
                           .StateDate = EnteredDate(ESDStav).date(),
                           .Course = editKurzCZV.Text().trimmed(),
                           .MailNeedsConsent = chbNeMail.Visible() && !chbNeMail.Checked() };
  const std::pair<TCheckBox*, const char*> optional[] = {
    { &chbRef, "UREF" },          { &chbSign, "USIGN" },        { &chbSignR, "USIGNR" },
    { &chbKruh, "UKOM" },         { &chbText1, "UREZTXT1" },    { &chbText3, "UREZTXT3" },
    { &chbRezerva[1], "UUREZ1" }, { &chbRezerva[2], "UUREZ2" }, { &chbRezerva[3], "UUREZ3" },
  };
  for (const auto& [box, column] : optional) {
    if (box->Checked()) choices.Copied << column;
  }
  return choices;
}

// Looks for codes that the selected applications use and the list SREZ1, SREZ2 or SREZ3 lacks, but
// only if that reserve is to be copied. Empty values are no fault.
bool TFUchStud::CheckReserveCodes(int number) {
  if (!chbRezerva[number].Checked()) return true;
  const Where selection = Selection();
  const QString column = "UUREZ" + QString::number(number), table = "SREZ" + QString::number(number);
  QStringList missing;
  for (Dataset& code :
       Rows("select distinct " + column + " KOD from " + kTables + " where " + selection.Sql() + " and " + column +
                " is not null and " + column + " not in (select KOD from " + table + ") order by 1",
            selection.Values, "Nepodařilo se porovnat " + column + " a " + table))
    missing << code["KOD"].Text();
  if (missing.isEmpty()) return true;
  // Split off for the sentence: A, B and C are written "A, B a C", a single code stands alone.
  const QString last = missing.takeLast();
  return Refuse({ chbRezerva[number] },
                QString("Nelze přenést Rezervu %1. Doplňte nejprve chybějící hodnoty %2 do číselníku %3")
                    .arg(QString::number(number), missing.isEmpty() ? last : missing.join(", ") + " a " + last, table));
}

bool TFUchStud::CheckEntries() {
  if (chbBezVzdelani.Checked() && rgSStavH.ItemIndex() == 1) {
    return Refuse({ rgSStavH }, "Pokud převádíte " + Quoted(chbBezVzdelani.Text().remove('&')) + ", " +
                                    Quoted(rgSStavH.Text()) + " musíte nastavit na " + Quoted(rgSStavH.Items()[0]) +
                                    ".");
  }
  // Goes before the comparison with the current year, which relies on the text being a number.
  if (!CheckIntRange({ eRok, "rok přijímacího řízení", true }, 1990, 2100)) return false;
  // Rigorous procedures and courses of the next admission begin at once.
  const int current = GetFacultyParams().pmAktSkr;
  // Example: in 2023 a transfer of degree applications for 2024 needs the semester events of 2024.
  // For 2023 this check is skipped, as the menu command has made it for the current year.
  if (rgJakyDruh.ItemIndex() <= kLastDegreeGroup && current < eRok.Text().toInt() &&
      !CheckSemesterEvents(current + 1, CurrentFaculty))
    return false;
  if (!CheckDateEdit({ ESDStav, "Datum studijního stavu", true }, { .After = Future::Allowed })) return false;
  if (!CheckReserveCodes(1) || !CheckReserveCodes(2) || !CheckReserveCodes(3)) return false;
  // Returns without a look at the field: its control is disabled for this set, and Admitted
  // ignores what is in it.
  if (Who() == AdmittedSet::PreparatoryCourse)
    return CheckFilled(editKurzCZV, "kurz CŽV") && CheckCodeListBinding(btKurzCzv, "kurz CŽV");
  return CheckCode({ editObor, "Obor" }, { .Table = "OBOR", .Faculty = CurrentFaculty });
}

// Without an argument it gives the list for the run; with a key it tells whether that application
// still meets every condition, and an empty result means no. Both must come from the same
// Selection, or the second look would judge by other rules than the first.
QueryRows TFUchStud::Chosen(const QVariant& application) const {
  const Where selection = Selection(application);
  return Rows(
      "select UIDENT, UFAK, UDRUH, UFST, F.FID, F.KREDITNI, F.OBOR SOBOR, OIDOS, OPRIJMENI, OJMENO, OMAIL,"
      " OVZDPR from " +
          kTables + " where " + selection.Sql() + " order by UDRUH, UFST, SOBOR, OPRIJMENI, OJMENO, UIDENT",
      selection.Values, "Nepodařilo se vyhledat uchazeče pro převod");
}

// A run takes minutes, or waits at a question, and meanwhile a colleague may withdraw an admission, or correct the
// field.
void TFUchStud::TransferSelected(Dataset& selected, TransferRun& run) {
  // No transaction around the walk: TransferApplicant opens one for each application, so an error
  // or an interruption leaves the earlier ones transferred.
  const ListWalk walk{
    .Key = "UIDENT", .InTransaction = false, .Interrupted = [this] { return stop_; }, .Bar = &Prubeh, .Count = &LPrubeh
  };
  WalkList(selected, walk, [&](Dataset& row) {
    LJmeno.SetText(row["OJMENO"].Text() + " " + row["OPRIJMENI"].Text());
    Ltext.SetText(GetCodeName("FAK", row["UFAK"].Text()) + " - " + GetCodeName("DRUH", row["UDRUH"].Text()) + " " +
                  GetCodeName("FST", row["UFST"].Text()) + "   obor: " + row["SOBOR"].Text());
    try {
      // The fresh row is passed on, not the one from the list, so a corrected field takes effect.
      // An application that no longer fits is passed over without a note. The returned bool adds 1
      // or 0, so one held by a colleague is not counted.
      if (QueryRows now = Chosen(row["UIDENT"].Value()); !now.Empty()) Transferred += TransferApplicant(now, run);
    } catch (const Error& error) {
      run.Notes << ApplicantHeading(row) << "   - NEPŘEVEDEN: " + JoinLines(error.Text);
      ShowMsg("Uchazeč " + LJmeno.Text() + " nebyl převeden.\r\n" + error.Text);
      // After an error in the last row there is nothing to continue with, so it does not ask: of 5
      // rows that is Row() 4. Otherwise the answer decides.
      stop_ = row.Row() == row.Count() - 1 || !AskYesNo("Chcete pokračovat v převodu dalších uchazečů", true);
    }
  });
}

void TFUchStud::Finish(TransferRun& run) {
  if (IsDebugSession) {
    ShowMsg(QString("LADENI\r\npreveden %1\r\nprerusit %2").arg(Transferred ? "ano" : "ne", stop_ ? "ano" : "ne"));
  }
  LJmeno.SetText({});
  Ltext.SetText("Převedeno uchazečů: " + QString::number(Transferred));
  // With nobody transferred it ends here, without new identifiers and without the file of notes;
  // each error has been shown when it occurred.
  if (Transferred == 0) return;
  if (run.Financing6) {
    ShowMsg(
        "Financování=6 bylo nastaveno převáděným studentům, \r\nkteří mají v číselníku oborů u svého oboru vyplněn\r\njazyk výuky <> CZE.\r\nJe doporučena kontrola financování");
  }
  Attempt([] {
    ShowWaitAndRun("Příprava přístupu na web. Čekejte, prosím", [] { GenerateMissingIdentifiers(CurrentFaculty); });
  });
  if (run.Notes.isEmpty()) return;
  run.Notes << ""
            << "Vytvořeno: " + Clock().toString("dd.MM.yyyy hh:mm:ss");
  SaveListToTextFile(run.Notes, { .FileName = DocumentsDir + "CHYBY_prevod.z.uchazece.txt", .Kind = 1 });
}

// Who did not come is deleted in autumn, and a later run for a few latecomers would make all of them students again.
QString TFUchStud::TransferredBefore() const {
  const Where selection = Selection();
  const QString study = Who() == AdmittedSet::PreparatoryCourse ? "USIDENTCZV" : "USIDENT";
  // Uses "exists" and not a join, so an application with several rows in ZZZL_PRIHLASKA counts
  // once. As Selection demands that the study be empty now, a filled one in those rows means that
  // it had a study before.
  const QString had =
      " and exists (select 1 from ZZZL_PRIHLASKA J where J.UIDENT = P.UIDENT and J." + study + " is not null)";
  const int again = Value("select count(*) from " + kTables + " where " + selection.Sql() + had, selection.Values,
                          "Nepodařilo se zjistit, kdo už byl převeden")
                        .toInt();
  return again == 0 ? QString()
                    : QString(
                          "\r\nz toho už jednou převedených, jejichž studium bylo smazáno: %1\r\n"
                          "(kdo nenastoupí, toho v Uchazeči označte jako nezapsaného)")
                          .arg(again);
}

// They would study with all others as soon as the enrolment is confirmed for the list.
QString TFUchStud::NotInterested() const {
  // Can find somebody only in sets that let an empty UZAPIS through. For those enrolled, and for
  // those under §60, Admitted asks for a particular value, so the number is 0.
  const Where selection = Selection();
  const int declined =
      Value("select count(*) from " + kTables + " where " + selection.Sql() + " and UZAPIS is null and UZAPISU = 'N'",
            selection.Values, "Nepodařilo se zjistit, kdo nemá zájem o zápis")
          .toInt();
  return declined == 0 ? QString() : QString("\r\nz toho podle Uchazeče nemají zájem o zápis: %1").arg(declined);
}

// No command takes the new studies back. Of some applicants it is not known any more whether they are admitted.
bool TFUchStud::ConfirmTransfer(int applications) const {
  const Where selection = Selection();
  int outdated = 0;
  // The SQL only narrows the rows down. A row with either flag counts at once; one that came in
  // because its decision was not dispatched counts only if FollowsFormerLimits says so. That
  // function gets the whole row of the application, hence P.*.
  for (Dataset& application : Rows("select P.* from " + kTables + " where " + selection.Sql() +
                                       " and (UVPRPREPOCITAT = 'A' or UPODKLADYPREPOCITAT = 'A' or not " +
                                       DecisionDispatched("P.UIDENT") + ")",
                                   selection.Values, "Nepodařilo se zjistit, zda jsou výsledky přepočítány")) {
    outdated += application["UVPRPREPOCITAT"].AsFlag() || application["UPODKLADYPREPOCITAT"].AsFlag() ||
                FollowsFormerLimits(application);
  }
  const QString waiting =
      outdated == 0 ? QString()
                    : QString("\r\nz toho je nutno v Uchazeči přepočítat výsledek nebo podklady: %1").arg(outdated);
  // The texts that may hold names of people go in with the last call of arg, so a percent sign in
  // them cannot be taken for a place still to be filled.
  return AskYesNo(
      QString(
          "%1, %2, rok %3, datum stud. stavu %4\r\n\r\nPočet přihlášek, ze kterých se založí studium: %5%6%7\r\n\r\nOpravdu převést")
          .arg(rgCoVsechno.SelectedItem(), rgJakyDruh.SelectedItem(), eRok.Text().trimmed(), ESDStav.Text().trimmed())
          .arg(applications)
          .arg(waiting + NotInterested() + TransferredBefore(), LeftOut()),
      true);
}

void TFUchStud::BPracujClick(TComponent*) {
  if (!CheckEntries()) return;
  QueryRows selected = Chosen();
  if (IsDebugAccount()) SaveDebugSql(selected, "vyber_prihlasek_" + QString::number(rgJakyDruh.ItemIndex()), "txt");
  // Adds those left out, as they may be the reason why nothing was found: all may lack a valid
  // field, for instance.
  if (selected.Empty()) throw Error("Uchazeči pro převod nenalezeni" + LeftOut());
  if (!ConfirmTransfer(selected.Count())) return;

  TransferRun run{ .Choices = Choices(), .Started = GetServerDateTime() };
  BAbort.SetEnabled(true);
  // The choices must stay locked during the run, because Chosen reads them again for each
  // application. They are not unlocked afterwards; only BZmiz is.
  SetEnabled({ pVolby, BPracuj, BZmiz }, false);  // one dialog makes one run
  // The lines below have to be reached even after an error. If BAbort stayed enabled, OnCloseQuery
  // would never let the window close.
  Attempt([&] { TransferSelected(selected, run); });
  // The order matters: BZmiz must be enabled before it can take the focus, and it takes it before
  // BAbort is disabled, so the focus is not left on a disabled button.
  BZmiz.SetEnabled(true);
  BZmiz.SetFocus();
  BAbort.SetEnabled(false);
  Finish(run);
}

}  // namespace

// Tells whether there is anything new to show. An interrupted run counts, too, if at least one
// application got through.
bool TransferAdmittedApplicants(int year) {
  TFUchStud window(year);
  window.ShowModal();
  return window.Transferred > 0;
}

// Finds the year to offer, opens the dialog and renews the student list. Example: with uchSkR
// 2024, applications for 2024 but admissions only for 2023, it offers 2023; once somebody is
// admitted for 2024, it offers 2024. If nobody is admitted up to that year, the newest year of all
// applications is taken.
static void MUchaClick(TFStudent& f) {
  // Applications for the next admission come months before its year stands in the calendar. Until it admits somebody,
  // those become students who are admitted late, as on appeal or in the second round.
  const QVariant newest = Value(R"(
    select nvl(max(case when USKR <= :YEAR and UVPR in ('10', '40', '50', '71', '79', '89') then USKR end), max(USKR))
      from PRIHLASKA where :FACULTY is null or UFAK = :FACULTY)",
                                { { "FACULTY", IsMultiFaculty ? CurrentFaculty : QString() },
                                  { "YEAR", QString::number(GetFacultyParams().uchSkR) } });
  // The maximum is null only when there are no applications with a year to choose from, for this
  // faculty where there are several.
  if (newest.isNull()) throw Error("Není co převádět");
  if (!CheckSemesterEvents(GetFacultyParams().pmAktSkr, CurrentFaculty)) return;
  if (!TransferAdmittedApplicants(newest.toInt())) return;
  f.ShowListTab();
  // What is open here was read before the run, so it is closed before the list is loaded again.
  f.QStud1.Close();
  CloseShownPerson();
  f.RefreshList();
}

// The object exists for its constructor, which registers the function that ties the menu item to
// the command for a given window.
static const StudentCommands commands([](TFStudent& f) { f.MUcha.OnClick = [&f](TComponent*) { MUchaClick(f); }; });

// Makes the form by its name, without the menu command. It takes the year from the parameters and
// does not look at the applications for it.
static const Picture picture("FUchStud", [](const QString&) { return new TFUchStud(GetFacultyParams().uchSkR); });
