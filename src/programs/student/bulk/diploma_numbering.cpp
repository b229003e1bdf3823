// "Očíslování diplomů": the listed studies get the numbers of a series as their diploma numbers, or as their numbers in
// the register of diplomas.
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Gives the studies of the current list consecutive or derived numbers, written one at a time as
// the batch walks through them. The menu commands first ask which studies to number and pass the
// answers with the chosen column to a single window that is kept for reuse. That window picks one
// of three number styles, and its checks turn the typed start into the counter. The step writes
// the number built from the counter, and the hook for a stored study moves the counter on. The
// answers belong to one particular list, so a changed list leads to the questions again.
constexpr int kPrefixLength = 2, kPrefixedDigits = 5;

// Column is pasted into the SQL text as a column name, so it must come from these constants and
// not from user input. Word ends with a blank because it stands directly before another word:
// "číslo %2diplomu" becomes "číslo matriky diplomu".
struct Numbers {
  QString Column, Word;
  bool InRegister;
};
struct Numbered {  // whom of the list
  bool OnlyGraduates = false;
  bool OnlyOfFields = false;  // the others take courses, which may have numbers of their own
};
const Numbers kOfDiplomas{ "SDIPL", "", false }, kOfRegister{ "SDIPLM", "matriky ", true };

// Nothing when the diplomas of the list are to keep their numbers.
std::optional<Numbered> AskWhomToNumber(const Numbers& numbers) {
  // Counting the column instead of the rows skips nulls, so this is how many listed studies
  // already have such a number.
  const int numbered = CountListed("select count(" + numbers.Column + ") from STUDIUM where SIDENT in (%1)");
  // Who holds his diploma keeps its number.
  const int sent = numbers.InRegister ? 0 : CountListed(R"(
    select count(SDIPL) from STUDIUM
     where SIDENT in (%1) and SSTAV = 'A' and SDKONTRTISKDIPL is not null
       and nvl(SDDIPLPREDAN, sysdate) >= trunc(sysdate))");
  const QString question =
      (sent > 0 ? QString("Údaje pro diplom s dosavadním číslem už byly odeslány (%1×).\r\n").arg(sent) : QString()) +
      QString("%1 studentů ve filtru má vyplněné číslo %2diplomu. Chcete je přepsat").arg(numbered).arg(numbers.Word);
  if (numbered > 0 && !AskYesNo(question, true)) return {};
  // A study whose state is null is not counted, because "not in" yields unknown for it;
  // WhyNotNumbered leaves such a study out later.
  const int running =
      CountListed("select count(*) from STUDIUM where SIDENT in (%1) and SSTAV not in ('A', 'Z', 'X', 'N')");
  // The question is put the other way round from the flag: with 3 unfinished studies, "no" gives
  // true and "yes" gives false. With none unfinished nothing is asked and the flag stays false.
  const bool onlyGraduates =
      running > 0 &&
      !AskYesNo(QString("%1 studentů ve filtru ještě neabsolvovalo. Chcete očíslovat i jejich diplomy").arg(running),
                true);
  // One study of these kinds in the list is enough to leave out the kinds that HasNoCourse
  // rejects. A list without them is taken as a list of courses and is numbered as it stands.
  const int ofFields =
      CountListed("select count(*) from STUDIUM where SIDENT in (%1) and SDRUH in ('2', '6', 'B', 'D', 'M', 'N', 'R')");
  return Numbered{ .OnlyGraduates = onlyGraduates, .OnlyOfFields = ofFields > 0 };
}

struct TFDiplCis : BatchDialog {
  UI(TPanel, pCislo)
  UI(TLabel, LPocatecni, LPrefix, LCislo, LText, LTextSt)
  UI(TEdit, ePrefix, eCislo)
  UI(TSpeedButton, btCislo)

  TFDiplCis();
  static TFDiplCis& The();
  void StartDiplomaNumbering(const Numbers& numbers, const Numbered& numbered = {});

 private:
  // Plain is the bare counter, Prefixed is the prefix, a blank and five digits, and Derived is
  // built from the study itself and needs no counter.
  enum Style { Plain, Prefixed, Derived };
  void Take(const Numbered& numbered);
  void ProposeNumber();
  QString NextDigits() const;
  QString WhyNotNumbered(Dataset& study) const;
  void ShowField(Dataset& study);
  QString NumberOf(Dataset& study) const;
  bool CheckNumber();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& study) override;
  void TakeNextNumber();
  void End(const WalkEnd& end) override;

  Numbers numbers_ = kOfDiplomas;
  Style style_ = Plain;
  Numbered numbered_ = {};
  // The number for the next study: read from eCislo by CheckNumber and raised by TakeNextNumber
  // after a study is stored.
  int next_ = 0;
  QString listed_;                     // the list that the user was asked about
  std::optional<ListedValues> asked_;  // the numbers that he allowed to be replaced there
};

TFDiplCis::TFDiplCis() : BatchDialog("FDiplCis", "Očíslování diplomů", { .Start = "rgOd", .Stop = "rgZmena" }) {
  Verb = "Očís&lovat";
  InOrder = true;
  Body({ In(pCislo, { Row({ LPocatecni, LPrefix("Prefix"), ePrefix, LCislo("Číslo"), eCislo, btCislo, Spring }) }),
         Row({ Fill(RGod), Fill(RGzmena) }), LText, LTextSt, Spring, Progress(), BatchButtons() },
       460);
  // One character more than the prefix needs may be typed, such as a blank; CheckNumber trims it
  // and then insists on exactly two.
  ePrefix.SetMaxLength(kPrefixLength + 1);
  ePrefix.SetLetters(Letters::Upper);
  // Eight places are just enough for 99900000, the highest start that CheckNumber accepts.
  eCislo.SetMaxLength(8);
  LTextSt.SetAccelerator(false);
  btCislo.SetSymbol(Symbol::Search);
  btCislo.SetHint("Spočte max.číslo diplomu+1 ve druhu studia a oboru akt.studenta");
  btCislo.OnClick = [this](TComponent*) { ProposeNumber(); };
}

// Created at the first call and never deleted, so its fields outlive a run and
// StartDiplomaNumbering has to set them anew.
TFDiplCis& TFDiplCis::The() {
  static TFDiplCis* const window = new TFDiplCis;
  return *window;
}

// numbers_ must be set before Take, which remembers the values of numbers_.Column.
void TFDiplCis::StartDiplomaNumbering(const Numbers& numbers, const Numbered& numbered) {
  numbers_ = numbers;
  Take(numbered);
  // Register numbers are plain whatever the settings say. For diplomas the installation with
  // derived numbers comes before a configured prefix.
  style_ = numbers.InRegister                                            ? Plain
           : AtInstallation(Settings().DerivedDiplomaNumberInstallation) ? Derived
           : Settings().DiplomaNumberPrefix.isEmpty()                    ? Plain
                                                                         : Prefixed;
  Prepare();
  SetCaption("Očíslování " + numbers.Word + "diplomů");
  LPocatecni.SetText(style_ == Derived    ? "Číslo diplomu se skládá z druhu studia, fakulty a ID studia."
                     : numbers.InRegister ? "Počáteční číslo matriky"
                                          : "Počáteční číslo diplomu");
  pCislo.SetGround(numbers.InRegister ? clSkyBlue : clBtnFace);
  for (TControl* text : std::initializer_list<TControl*>{ &LText, &LTextSt, &eCislo }) text->SetText({});
  ePrefix.SetText(Settings().DiplomaNumberPrefix);
  SetVisible({ LPrefix, ePrefix, LCislo }, style_ == Prefixed);
  eCislo.SetVisible(style_ != Derived);
  // Only the plain style has the proposal, since ProposeNumber looks for values made of digits
  // alone.
  btCislo.SetVisible(style_ == Plain);
  Show();
  if (eCislo.Visible()) eCislo.SetFocus();
}

// Ties the answers to the list they were given for: its SQL text serves CheckEntries for the
// comparison, and asked_ is built afresh for the column.
void TFDiplCis::Take(const Numbered& numbered) {
  numbered_ = numbered;
  if (!FStudent) return;  // the window is only pictured
  listed_ = FStudent->ListSql();
  asked_.emplace(numbers_.Column);
}

void TFDiplCis::ShowField(Dataset& study) {
  LText.SetText("Druh: " + GetCodeName("DRUH", study["SDRUH"].Text()) + "  Obor: " + study["SOBOR"].Text());
}

// Proposes one more than the highest number within the kind and field of the current row. With 118
// and 119 stored it offers 120, and a value like "AB 00500" does not count. When there is none,
// the null maximum converts to 0 and the proposal is 1.
void TFDiplCis::ProposeNumber() {
  Dataset& study = List();
  if (!study.Active() || study.Empty()) return;
  ShowField(study);
  LTextSt.SetText({});
  eCislo.SetText({});
  const QString sql =
      "select max(to_number(%1)) from STUDIUM where SDRUH = :DRUH and SOBOR = :OBOR and regexp_like(%1, '^[0-9]+$')";
  const QVariant highest =
      Value(sql.arg(numbers_.Column), { { "DRUH", study["SDRUH"].Value() }, { "OBOR", study["SOBOR"].Value() } },
            "Nepodařilo se zjistit max. číslo");
  eCislo.SetText(QString::number(highest.toLongLong() + 1));
}

// Pads only in the prefixed style: 42 becomes "00042" there and stays "42" otherwise. Padding does
// not shorten, so 100000 would come out with six digits.
QString TFDiplCis::NextDigits() const {
  return QString::number(next_).rightJustified(style_ == Prefixed ? kPrefixedDigits : 0, '0');
}

// Depends on next_ except in the derived style, so it must be called before the counter moves.
// With prefix AB and counter 42 it gives "AB 00042"; kind B, faculty 11 and study 12345 give
// "B11-0012345".
QString TFDiplCis::NumberOf(Dataset& study) const {
  if (style_ == Plain) return NextDigits();
  if (style_ == Prefixed) return ePrefix.Text() + " " + NextDigits();
  return study["SDRUH"].Text() + study["SFAK"].Text() + "-" + study["SIDENT"].Text().rightJustified(7, '0');
}

// Besides checking, this sets next_ from the entry, which Step relies on. The derived style has no
// entry and passes at once.
bool TFDiplCis::CheckNumber() {
  if (style_ == Derived) return true;
  // Measured on the typed text, because the leading zeros are lost in the integer: with a prefix
  // "00042" is accepted and "42" is refused.
  const qsizetype digits = eCislo.Text().trimmed().size();
  if (!CheckIntRange({ eCislo, "počáteční číslo", true }, 1, 99'900'000)) return false;
  next_ = eCislo.Text().toInt();
  if (style_ == Plain) return true;
  ePrefix.SetText(ePrefix.Text().trimmed().toUpper());
  if (ePrefix.Text().size() != kPrefixLength || digits != kPrefixedDigits)
    return Refuse({ eCislo }, "Špatné zadání: prefix musí mít 2 místa,\r\nčíslo 5 míst (zleva doplněné nulami)");
  eCislo.SetText(NextDigits());
  // Covers just the first number of the series; Step checks each later one as it is written.
  return CheckDiplomaNumberUnique(NumberOf(List()), 0, true);
}

// The window stays open while the user turns to the graduates of the next field: they are asked about anew.
bool TFDiplCis::CheckEntries() {
  if (!CheckNumber()) return false;
  // The same SQL text means the questions were already answered for this list.
  if (listed_ == FStudent->ListSql()) return true;
  const std::optional<Numbered> numbered = AskWhomToNumber(numbers_);
  // After a refusal the old list and answers stay, so the next start asks again.
  if (numbered) Take(*numbered);
  return numbered.has_value();
}

void TFDiplCis::Begin(ListWalk& walk) {
  LTextSt.SetText({});
  walk.Name = [](Dataset& study) { return "Student: " + study["CJMENO"].Text(); };
  // Examines the row as passed in now, and a reason found here leaves the study out.
  walk.LookAgain = [this](Dataset& now) {
    if (const QString why = WhyNotNumbered(now); !why.isEmpty()) throw LeftOut{ why };
    if (asked_) asked_->RequireKept(now);
  };
  // The number must be recorded before TakeNextNumber, as NumberOf would otherwise return the one
  // for the following study.
  walk.Stored = [this](Dataset& study) {
    if (asked_) asked_->Take(study, NumberOf(study));
    TakeNextNumber();
  };
}

// A number is given before the graduation or after it, and stays on a diploma that the graduate has.
QString TFDiplCis::WhyNotNumbered(Dataset& study) const {
  const QChar state = study["SSTAV"].AsLetter();
  if (state == 'Z') return "zanechal studia";
  if (state.isNull() || IsOneOf(state, "NX")) return "není studentem";
  if (numbered_.OnlyGraduates && state != 'A') return "ještě neabsolvoval";
  if (numbered_.OnlyOfFields && !HasNoCourse(study["SDRUH"].Text())) return "tento druh studia diplom nemá";
  const QString number = study[numbers_.Column].Text();
  const QDate handedOver = study["SDDIPLPREDAN"].AsDay();
  // Only a study with both a number and a handover date up to today is refused; a handover dated
  // today already counts.
  if (number.isEmpty() || handedOver.isNull() || handedOver > Clock().date()) return {};
  return "diplom s číslem " + number + " už převzal";
}

void TFDiplCis::Step(Dataset& study) {
  const QString number = NumberOf(study);
  ShowField(study);
  LTextSt.SetText("Student: " + study["CJMENO"].Text() + " - " + number);
  // Register numbers may repeat, and so may diploma numbers at one configured installation; there
  // neither the lock nor the count is needed.
  const bool once = !numbers_.InRegister && !AtInstallation(Settings().DiplomaNumbersMayRepeatInstallation);
  if (once) Change("lock table STUDIUM in share row exclusive mode");  // a colleague may be numbering, too
  Change("update STUDIUM set " + numbers_.Column + " = :NUMBER, SDT = SYSDATE, SKDO = :LOGIN where SIDENT = :STUDY",
         { { "NUMBER", number }, { "LOGIN", CurrentLogin }, { "STUDY", study["SIDENT"].Value() } },
         "nepodařil se zápis do databáze");
  if (!once) return;
  // The plain number has an index, and meanwhile nobody else may write.
  const QString written = style_ == Prefixed ? " and Upper(Trim(SDIPL)) = :NUMBER" : "";
  // The update above has already been made, so the count includes this study: 1 means that it is
  // the sole holder, 2 that somebody else has the number too.
  const QVariant holders =
      Value("select count(*) from STUDIUM where Replace(Upper(SDIPL), ' ') = Replace(:NUMBER, ' ')" + written,
            { { "NUMBER", number } }, "Chyba při kontrole jedinečnosti č. diplomu");
  if (holders.toInt() == 1) return;
  LTextSt.SetText(LTextSt.Text() + "  ČÍSLO JIŽ EXISTUJE");
  Interrupt();
  throw LeftOut{ "Číslo diplomu " + number + " již existuje. Nelze použít." };
}

// The counter rises in every style, but only the prefixed one can run out: after 99999 comes
// 100000, which has six digits, and the walk is interrupted.
void TFDiplCis::TakeNextNumber() {
  if (QString::number(++next_).size() <= kPrefixedDigits || style_ != Prefixed) return;
  Interrupt();
  LTextSt.SetText(LTextSt.Text() + "  KONEC ČÍSELNÉ ŘADY");
  ShowMsg("Číselná řada skončila, je třeba použít jiný prefix.");
}

// Each field has its series in the register, and the list may hold several.
void NameRepeatedInRegister() {
  const ListedFew repeated = FindListed(R"(
    STUDIUM where SIDENT in (%1) and (SDRUH, SOBOR, SDIPLM) in
      (select SDRUH, SOBOR, SDIPLM from STUDIUM where SDIPLM is not null group by SDRUH, SOBOR, SDIPLM having count(*) > 1))");
  if (repeated.Count > 0)
    ShowMsg(QString("Počet studentů v seznamu, jejichž číslo matriky má v témž oboru i někdo jiný: %1\r\n")
                .arg(repeated.Count) +
            repeated.Names.join("\r\n"));
}

// The next run goes on with the series.
void TFDiplCis::End(const WalkEnd& end) {
  ShowWalkFaults(end);
  if (numbers_.InRegister && end.Done > 0) NameRepeatedInRegister();
  if (!eCislo.Visible()) return;
  // Written through NextDigits so that a prefixed start keeps its zeros and passes the five-digit
  // check of the next run.
  eCislo.SetText(NextDigits());
  eCislo.SetFocus();
}

// The questions come before the window is shown, and refusing to replace the numbers ends the
// command without opening it.
void NumberListedStudies(const Numbers& numbers) {
  if (!HasListedStudies("Není co ...")) return;
  const std::optional<Numbered> numbered = AskWhomToNumber(numbers);
  if (!numbered) return;
  FStudent->ShowListTab();
  // Also when it is open: it may be for the other numbers.
  TFDiplCis::The().StartDiplomaNumbering(numbers, *numbered);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromDiplCis.OnClick = [](TComponent*) { NumberListedStudies(kOfDiplomas); };
  f.MHromDiplMCis.OnClick = [](TComponent*) { NumberListedStudies(kOfRegister); };
});

// The key "M" pictures the register variant. No questions are asked here, so the default answers
// restrict nobody.
static const Picture picture("FDiplCis", [](const QString& key) {
  TFDiplCis::The().StartDiplomaNumbering(key == "M" ? kOfRegister : kOfDiplomas);
  return &TFDiplCis::The();
});
