// Every control kind once, to look at after a change of the layer: ./dev shot Gallery gallery.png [--zoom 150].
#include "platform/data/memory_table.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "platform/ui/rich_edit.h"
#include "platform/ui/string_grid.h"
#include "platform/ui/tree_view.h"

namespace {
// Builds one form that shows the control kinds filled with sample content, and registers it as a
// picture under the name "Gallery". The constructor lays out menus and pages first, then gives the
// controls their texts and states, then opens the one-row table Study and binds the fields to it.
// FillTables comes last and fills the second table, the grids, the tree, the list and the rich
// text. Both tables live in memory, so the form needs no database. Its only callbacks paint and
// colour; no button or menu item is given an action here.
struct Gallery : TForm {
  UI(MainMenu, MainMenu1)
  UI(TMenuItem, MStudent, MNew, MPrint, MLine, MMarked, MLists, MHelp)
  UI(TToolBar, ToolBar1)
  UI(TToolButton, TNew, TSave, TPrint, TFind, TFilter, TFirst, TPrior, TNext, TLast)
  UI(TPageControl, Pages)
  UI(TTabSheet, TSPerson, TSStudy, TSTables, TSPictures, TSHidden)
  UI(DataGrid, GStudents)
  UI(StringGrid, SGPlan)
  UI(TTreeView, Tree1)
  UI(TListView, ListView1)
  UI(TRichEdit, Rich1)
  UI(TScrollBox, sbPerson)
  UI(TPanel, PanelName, PanelAddress)
  UI(TLabel, LName, LFirstName, LBirth, LNumber, LAddress, LCity, LNote, LState, LCountry)
  UI(TEdit, EName, EFirstName, ENumber, EStreet, EZip, ECity, EState, EStateName, ELocked)
  UI(TSpeedButton, BTState, BTCity)
  UI(TDateTimePicker, dtpBirth)
  UI(TComboBox, CCountry)
  UI(TMemo, MemoNote)
  UI(TGroupBox, GBContact)
  UI(TLabel, LMail, LPhone)
  UI(TEdit, EMail, EPhone)
  UI(TCheckBox, ChBMail, ChBPost, ChBOff)
  UI(TRadioGroup, RGForm)
  UI(TListBox, LBFields)
  UI(TCheckListBox, CLBRights)
  UI(TLabel, LProgramme, LYear, LAverage)
  UI(TDBEdit, EditSOBOR, EditSROC, EditSPRUMER)
  UI(TDBCheckBox, DBChBCredit)
  UI(TDBText, DBLName)
  UI(TRadioButton, RBAll, RBChosen)
  UI(TSplitter, Splitter1)
  UI(TPanel, PanelList, PanelLegend)
  UI(TShape, ShGreen, ShYellow, ShRed)
  UI(TImage, Image1)
  UI(TPaintBox, Paint1)
  UI(TProgressBar, Progress1)
  UI(TButton, BOk, BPrintAll, BCancel, BOffered)
  UI(TStatusBar, StatusBar1)
  MemoryTable Study, Students;
  // Each source keeps the address of its table. Members are built in the order of their
  // declaration and destroyed in reverse, so the tables must stay declared above the sources.
  DataSource DSStudy{ &Study }, DSStudents{ &Students };
  Gallery();
  void FillTables();
};
}  // namespace

Gallery::Gallery() : TForm("Gallery", "Galerie prvků") {
  MainMenu1.Add(MStudent("&Student", { MNew("&Nový student", "Ctrl+N"), MPrint("&Tisk potvrzení…", "F7"), MLine("-"),
                                       MMarked("&Jen označené") }));
  MainMenu1.Add(MLists("Čís&elníky"));
  MainMenu1.Add(MHelp("Nápo&věda"));
  // The nesting here is the whole layout: a container and its children are given in one
  // expression. A plain Label("…") has no member, so nothing can address it later; texts that code
  // must reach need a member of their own.
  Body({
    In(ToolBar1, { TNew, TSave, TPrint, Gap(8), TFind, TFilter, Gap(8), TFirst, TPrior, TNext, TLast }),
    Fill(In(Pages, {
      In(TSPerson("&Osoba"), { Fill(In(sbPerson, {
        In(PanelName, { Lines({
          { LName("&Příjmení"), EName, LFirstName("&Jméno"), EFirstName },
          { LBirth("Datum narození"), dtpBirth, LNumber("Osobní číslo"), ENumber },
          { LState("Státní občanství"), EState, EStateName, BTState, LCountry("Země původu"), CCountry } }) }),
        In(PanelAddress, { Lines({
          { LAddress("Ulice a číslo"), EStreet },
          { LCity("PSČ a obec"), EZip, ECity, BTCity },
          { Label("Zamčené pole"), ELocked } }) }),
        Row({ Fill(In(GBContact("Spojení"), {
                Lines({ { LMail("E-mail"), EMail }, { LPhone("Telefon"), EPhone } }),
                Row({ ChBMail("Posílat zprávy e-mailem"), ChBPost("I poštou"), ChBOff("Nelze změnit") }) })),
              RGForm("Forma studia") }),
        LNote("Poznámka"), Fill(MemoNote) })) }),
      In(TSStudy("&Studium"), {
        DBLName,
        Lines({
          { LProgramme("Program"), EditSOBOR, LYear("Ročník"), EditSROC },
          { LAverage("Průměr"), EditSPRUMER },
          { DBChBCredit("Kreditní studium") } }),
        Row({ RBAll("Všechny předměty"), RBChosen("Jen vybrané") }),
        Fill(Row({ In(PanelList, { Label("Obory"), Fill(LBFields) }), Splitter1, Fill(CLBRights) })) }),
      In(TSTables("&Tabulky"), {
        Fill(GStudents),
        Row({ Fill(SGPlan), Fill(Tree1) }),
        Row({ Fill(ListView1), Fill(Rich1) }) }),
      In(TSPictures("Obrázky a &legenda"), {
        In(PanelLegend, { Row({ ShGreen, Label("studuje"), ShYellow, Label("přerušil"), ShRed, Label("ukončil") }) }),
        Fill(Row({ Fill(Image1), Fill(Paint1) })),
        Progress1 }),
      In(TSHidden("Skrytá"), {}) })),
    Buttons({ BOffered("Nabídka"), BPrintAll("&Vytisknout vše") }, { BOk("&Uložit"), BCancel("&Zavřít") }),
    StatusBar1 }, 760, 660);
  // From here on the states are spread out so that one picture shows them beside each other: a
  // ticked and a disabled menu item, a pressed and a disabled tool button, a coloured tab.
  MMarked.SetChecked(true);
  MHelp.SetEnabled(false);
  TNew.SetSymbol(Symbol::Add);
  TSave.SetSymbol(Symbol::Save);
  TPrint.SetSymbol(Symbol::Print);
  TPrint.SetCaption("Tisk");
  TFind.SetSymbol(Symbol::Search);
  TFilter.SetSymbol(Symbol::Filter);
  TFilter.SetDown(true);
  TFirst.SetSymbol(Symbol::First);
  TPrior.SetSymbol(Symbol::Prior);
  TNext.SetSymbol(Symbol::Next);
  TLast.SetSymbol(Symbol::Last);
  TLast.SetEnabled(false);
  // The fifth page is declared and laid out like the others but its tab is hidden, so four tabs
  // should be seen.
  TSHidden.SetTabVisible(false);
  TSStudy.SetTabColor(Color::Rgb(120, 170, 90));
  EName.SetText("Nováková-Dvořáčková");
  EFirstName.SetText("Žofie");
  // The text fills the limit exactly, eight characters of eight, which shows whether the width of
  // the edit suits its length. The same holds for "203" with three and "11000" with five.
  ENumber.SetMaxLength(8);
  ENumber.SetText("12345678");
  dtpBirth.SetDate(QDate(2003, 4, 17));
  EState.SetMaxLength(3);
  EState.SetText("203");
  EStateName.SetText("Česká republika");
  // The Tab key passes over this edit, as it stands beside the one with the code.
  EStateName.SetTabStop(false);
  CCountry.SetItems({ "Česko", "Slovensko", "Ukrajina" });
  // Indexes count from 0, so 1 chooses "Slovensko".
  CCountry.SetItemIndex(1);
  EStreet.SetText("Na Příkopě 14");
  EStreet.SetGround(Color::Rgb(255, 255, 204));
  EZip.SetMaxLength(5);
  EZip.SetText("11000");
  ECity.SetText("Praha");
  ELocked.SetText("jen ke čtení");
  ELocked.SetReadOnly(true);
  ELocked.SetGround(clBtnFace);
  EPhone.SetPrompt("+420 …");
  ChBMail.SetChecked(true);
  ChBOff.SetEnabled(false);
  RGForm.SetItems({ "prezenční", "kombinovaná", "distanční" });
  RGForm.SetItemIndex(0);
  MemoNote.SetText("Žádá o uznání předmětů z předchozího studia.\nDoložit do konce října.");
  LBFields.SetItems({ "Čeština", "Dějepis", "Fyzika", "Chemie" });
  LBFields.SetItemIndex(1);
  CLBRights.SetItems({ "Prohlížení", "Oprava známek", "Tisk diplomů" });
  CLBRights.SetChecked(0, true);
  RBAll.SetChecked(true);
  ShGreen.SetGround(Color::Rgb(157, 205, 157));
  ShYellow.SetGround(Color::Rgb(250, 220, 130));
  ShRed.SetGround(Color::Rgb(235, 150, 140));
  // The frame lies 10 inside each edge: an area of 200 by 100 gets one of 180 by 80. The text
  // starts 20 from the left, so 10 inside the frame.
  Paint1.OnPaint = [](Canvas& canvas, const QRect& area) {
    canvas.Fill(area, clCream);
    canvas.DrawFrame(area.adjusted(10, 10, -10, -10));
    canvas.DrawText(area.adjusted(20, 0, 0, 0), "Kresleno kódem");
  };
  Progress1.SetPosition(40);
  // Enter presses the default button and Escape the cancelling one.
  BOk.SetDefault(true);
  BCancel.SetCancel(true);
  StatusBar1.SetPanels({ "1 284 studentů", "REFERENT", "Fakulta 11" }, { 0, 120, 90 });

  // The fields must exist before the table is opened, and their order is the order of the values
  // in Append.
  Study.AddField("SOBOR", DataType::Text, 20);
  Study.AddField("SROC", DataType::Number);
  Study.AddField("SPRUMER", DataType::Number);
  Study.AddField("SKREDITNI", DataType::Text, 1);
  Study.Open();
  // By position: SOBOR gets the programme, SROC 2, SPRUMER 1.45 and SKREDITNI "A".
  Study.Append({ "Učitelství češtiny", 2, 1.45, "A" });
  Study.First();
  EditSROC.SetMaxLength(2);
  EditSPRUMER.SetMaxLength(5);
  // These two controls are told their field by hand, and before BindFields runs. The edits get no
  // such line; their names end in that of the field, as EditSROC does in SROC.
  DBChBCredit.DataField = "SKREDITNI";
  DBLName.DataField = "SOBOR";
  DBLName.SetFont({ .Size = 10, .Bold = true });
  BindFields(*this, DSStudy);
  FillTables();
}

// Needs the controls already laid out. The table is filled before the grid gets its source.
void Gallery::FillTables() {
  for (const char* name : { "Osobní číslo", "Příjmení", "Jméno", "Program", "Stav" })
    Students.AddField(name, DataType::Text, 30);
  // Added last, so the year is also the last value of each row below, although the grid shows it
  // before "Stav": columns go by name, not by position.
  Students.AddField("Ročník", DataType::Number);
  Students.Open();
  const QStringList names = { "Nováková", "Dvořák", "Svobodová", "Černý", "Procházková", "Kučera", "Veselá", "Horák" };
  // The remainders mix the rows without chance, so every picture is the same. Row 3 gets number
  // 71230111, "Černý", "Jan", "Speciální pedagogika", state "P" and year 4.
  for (int i = 0; i < 40; ++i)
    Students.Append({ QString::number(71230000 + i * 37), names[i % 8], i % 2 ? "Jan" : "Eva",
                      i % 3 ? "Učitelství češtiny" : "Speciální pedagogika", i % 7 == 3 ? "P" : "S", 1 + i % 5 });
  Students.First();
  // Only the first pair spells out its type; the loop takes it from there and the braces after it
  // follow.
  for (const auto& [name, width] : { std::pair("Osobní číslo", 100),
                                     { "Příjmení", 130 },
                                     { "Jméno", 90 },
                                     { "Program", 190 },
                                     { "Ročník", 60 },
                                     { "Stav", 50 } })
    GStudents.AddColumn(name, name, width);
  GStudents.SetDataSource(&DSStudents);
  // The field handed in is ignored: the colour goes by "Stav" of the row on which Students stands
  // at that moment, so a whole row is tinted and not one cell.
  GStudents.OnCellStyle = [this](Field&, CellStyle& style) {
    if (Students["Stav"].Text() == "P") style.Ground = Color::Rgb(250, 236, 190);
  };
  // The list type is written out because the four pointers are of different types and none could
  // be deduced.
  for (TControl* control : std::initializer_list<TControl*>{ &SGPlan, &Tree1, &ListView1, &Rich1 })
    control->SetHeight(115);
  SGPlan.SetColumnCount(4);
  // One row more than there are texts, so the last one stays empty.
  SGPlan.SetRowCount(5);
  const QStringList cells[] = { { "", "Po", "Út", "St" },
                                { "8:00", "Čeština", "", "Fyzika" },
                                { "9:40", "", "Dějepis", "" },
                                { "11:20", "Didaktika", "", "Seminář" } };
  for (int row = 0; row < 4; ++row) SGPlan.SetRowTexts(row, cells[row]);
  // A node without a parent stands at the top. The two departments hang under it before it is
  // expanded.
  TreeNode& faculty = Tree1.Add(nullptr, "Pedagogická fakulta");
  for (const char* text : { "Katedra češtiny", "Katedra dějin" }) Tree1.Add(&faculty, text).SetState(2);
  faculty.Expand();
  ListView1.AddColumn("Příloha", 180);
  ListView1.AddColumn("Velikost", 80, Align::Right);
  ListView1.SetTicks(true);
  ListView1.Add({ "vysvědčení.pdf", "214 kB" }).SetChecked(true);
  ListView1.Add({ "žádost.pdf", "38 kB" });
  Rich1.SetLines({ "Rozhodnutí", "Děkan fakulty žádosti vyhovuje, neboť byly splněny podmínky studijního řádu." });
  // The first line, "Rozhodnutí", has ten characters, so just the heading turns bold. The empty
  // selection afterwards keeps the highlight out of the picture.
  Rich1.Select(0, 10);
  Rich1.SetSelBold(true);
  Rich1.Select(0, 0);
}

// Registered while the program starts, before main; the form itself is made only when the function
// is called, a new one each time.
static const Picture picture("Gallery", [](const QString&) { return new Gallery; });
