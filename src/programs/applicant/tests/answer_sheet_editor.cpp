// "Výsledky testu": the answers of the current application's sheet, which an authorised user may enter or correct.
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "platform/one_of.h"
#include "programs/applicant/tests/written_test.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

// Opens a modal window over the NUCHTEST row whose CTESTU is the sheet number stored with the
// current application. SectionsOf turns that number into groups of questions, Section and
// AddAnswer build a bound field for each question, and only then is the query opened and editor_
// started, which drives reading, editing and storing. ShowSheet gathers the number, the taker and
// the right to edit beforehand.
struct SheetSection {
  QString Subject = {};
  QuestionRange Questions = {};
};

// Copied into the window when it is built, so the window does not depend on the applicant list
// afterwards. Number serves twice, as the key of the NUCHTEST row and as the source of the layout.
struct ShownSheet {
  QString Number = {}, ApplicationNumber = {};
  TestTaker Taker = {};
  int Application = 0;
  bool MayEdit = false;
};

struct TFUTest : TVanteroForm {
  UI(TOraQuery, QT)
  UI(TEdit, ECTestu, ECPRIHL)
  UI(TPanel, pOdpovedi)
  UI(TDBRadioGroup, RGMatFyz)
  UI(TButton, bOprava, Bok, BCancel, BZmiz)

  explicit TFUTest(const ShownSheet& sheet);

 private:
  Item Section(const SheetSection& section);
  TDBEdit& AddAnswer(int question);
  void ShowMode(bool editing);
  void NotePoints(QStringList& notes) const;

  std::vector<std::unique_ptr<TGroupBox>> boxes_;
  // Owns the fields to which the layout refers; each is a separate heap object, so references from
  // AddAnswer stay valid when the vector grows.
  std::vector<std::unique_ptr<TDBEdit>> answers_;
  const ShownSheet sheet_;
  RecordEditor editor_{ { .Rows = QT,
                          .Ok = Bok,
                          .Cancel = BCancel,
                          .New = &bOprava,
                          .Fields = &pOdpovedi,
                          .Added =
                              [this] {
                                // ECTestu is a read-only field not bound to QT, so a new row gets
                                // its key here; without it the query by CTESTU would not find the
                                // row again.
                                QT["CTESTU"].Set(sheet_.Number);
                                QT["UZJE"].Set(QString(SheetKindOf(sheet_.Taker)));
                              },
                          .Save = { .Store =
                                        [this](QStringList& notes) {
                                          // Runs before Post, so an exception here leaves the
                                          // answers unposted.
                                          RequireOpenFile(sheet_.Application);
                                          QT.Post();
                                          NotePoints(notes);
                                        } },
                          .ModeChanged = [this](bool editing) { ShowMode(editing); } } };
};

}  // namespace

// The serial number, which is the last part of the sheet's, tells for whom the sheet was printed.
static std::vector<SheetSection> SectionsOf(const QString& number) {
  // Takes characters 5 to 8: 27100001 gives 0001, thus 1, which fits no range below and gets the
  // last layout, while 27107500 gives 7500 and the first one. Text that is not a number there
  // yields 0 and also ends in the last layout.
  const int serial = number.mid(4, 4).toInt();
  const auto within = [serial](int first, int last) { return serial >= first && serial <= last; };
  if (within(7000, 8999))
    return {
      { "&Biologie", { 1, 25 } }, { "&Chemie", { 26, 50 } }, { "&Fyzika", kPhysics }, { "&Matematika", kMathematics }
    };
  if (within(3000, 4999))
    return {
      { "&Biologie", { 1, 15 } }, { "&Chemie", { 16, 30 } }, { "&Somatologie", { 31, 50 } }, { "Další", { 51, 80 } }
    };
  if (within(5000, 6999)) return { { "Ošetřovatelství a somatologie", { 1, 50 } } };
  if (within(2000, 2999)) return { { "&Biologie člověka", { 1, 40 } }, { "&Všeobecná vzdělanost", { 41, 60 } } };
  return {
    { "&Biologie", { 1, 20 } }, { "&Somatologie", { 21, 40 } }, { "&Chemie", { 41, 60 } }, { "&Fyzika", { 61, 80 } }
  };
}

TFUTest::TFUTest(const ShownSheet& sheet) : TVanteroForm("FUTest", "Test"), sheet_(sheet) {
  Items content;
  for (const SheetSection& section : SectionsOf(sheet.Number)) content.push_back(Section(section));
  RGMatFyz.SetItems({ "Fyzika", "Matematika" });
  RGMatFyz.SetColumns(2);
  RGMatFyz.Values = { "F", "M" };
  RGMatFyz.DataField = "MATFYZ";
  content.push_back(RGMatFyz("Matematika/Fyzika"));
  Body({ Lines({ { Label("Číslo testu"), ECTestu, Label("Číslo přihlášky"), ECPRIHL } }),
         Fill(In(pOdpovedi, content)),
         Buttons({ bOprava("Opr&ava") }, { Bok("&OK"), BCancel("&Návrat"), BZmiz("&Zmiz") }) },
       560);
  AsksAtEscape = false;  // the editor asks
  for (TEdit* shown : { &ECTestu, &ECPRIHL }) shown->SetReadOnly(true);
  ECTestu.SetText(sheet.Number);
  ECPRIHL.SetText(sheet.ApplicationNumber);
  const std::vector<SheetSection> sections = SectionsOf(sheet.Number);
  // The size is tested first, since two of the layouts have only one or two sections and no third
  // one to look at.
  RGMatFyz.SetVisible(sections.size() > 2 && sections[2].Questions.First == kPhysics.First);
  QT.SetSql("select * from NUCHTEST where CTESTU = :NUMBER", { { "NUMBER", sheet.Number } });
  QT.Open();
  editor_.Start(sheet.MayEdit);
  // A sheet without a stored row is begun as a new one, for which Added fills in number and kind;
  // an existing row is edited.
  bOprava.OnClick = [this](TComponent*) { QT.Empty() ? editor_.Add() : editor_.Edit(); };
}

TDBEdit& TFUTest::AddAnswer(int question) {
  const QString column = AnswerColumn(question);
  TDBEdit& answer = *answers_.emplace_back(std::make_unique<TDBEdit>(column, this));
  answer.DataField = column;
  answer.SetMaxLength(1);
  answer.SetFieldLabel("Otázka " + QString::number(question));
  answer.SetHint("Povolené hodnoty jsou 0 - 5");
  // Characters below the space, such as Backspace and Enter, must pass or the field could not be
  // edited. Of the rest only 0 to 5 and S are let through; a typed 7 becomes the null character.
  answer.OnKeyPress = [](TComponent*, QChar& typed) {
    if (typed >= ' ' && !IsOneOf(typed, "012345S")) typed = QChar(0);
  };
  return answer;
}

Item TFUTest::Section(const SheetSection& section) {
  constexpr int kInRow = 10;
  Items cells;
  for (int question = section.Questions.First; question <= section.Questions.Last; ++question) {
    cells.push_back(Label(QString::number(question)));
    cells.push_back(AddAnswer(question));
  }
  TGroupBox& box =
      *boxes_.emplace_back(std::make_unique<TGroupBox>("gbOtazky" + QString::number(section.Questions.First), this));
  // Each question takes two cells, label and field, hence twenty columns for ten questions;
  // questions 1 to 25 make 50 cells, two full rows and a half one.
  return In(box(section.Subject), { Row({ Grid(2 * kInRow, cells), Spring }) });
}

void TFUTest::ShowMode(bool editing) {
  BZmiz.SetVisible(!editing);
  bOprava.SetVisible(!editing && sheet_.MayEdit);
  RGMatFyz.SetEnabled(editing);
  // Each layout of SectionsOf starts with a section that has questions, so there is a first field
  // to go to.
  if (editing) answers_.front()->SetFocus();
}

// They are stored by a command for the whole list, which has been there before.
void TFUTest::NotePoints(QStringList& notes) const {
  // max returns null when no row fits, so the note appears only if an application with this number
  // has at least one of the four results; UREZC3 alone is enough.
  const QVariant scored = Value(
      "select max(UIDENT) from PRIHLASKA where UREZTXT2 = :NUMBER and coalesce(UREZC1, UREZC2, UREZC3, UREZC4) is not null",
      { { "NUMBER", sheet_.Number } });
  if (!scored.isNull())
    notes << "Body uchazeče se podle opravených odpovědí změní až příkazem \"Uložení do Zkoušek a Čísel 1 až 4\".";
}

static void ShowSheet(TFUchazec& f) {
  Dataset& application = f.QUcha1;
  const QString number = application["UREZTXT2"].Text().trimmed();
  if (number.isEmpty()) return void(ShowMsg("Uchazeč nemá vyplněné číslo testu"));
  TFUTest({ .Number = number,
            .ApplicationNumber = application["USTCISLO"].Text().trimmed(),
            .Taker = TestTakerOf(application),
            .Application = application["UIDENT"].AsInt(),
            .MayEdit = CurrentRights.akUchSpec && CurrentRights.MayWrite(tbNUCHA) && ApplicationIsOpen() })
      .ShowModal();
}

static const ApplicantCommands commands([](TFUchazec& f) { f.TTestyZobraz.OnClick = WithApplication(ShowSheet); });

static const ApplicantPicture picture("FUTest", [](TFUchazec& main) {
  // An empty number is replaced by one whose serial is 1, so the window has the last layout to
  // draw.
  const QString number = main.QUcha1["UREZTXT2"].Text();
  return new TFUTest({ .Number = number.isEmpty() ? "27100001" : number, .MayEdit = true });
});
