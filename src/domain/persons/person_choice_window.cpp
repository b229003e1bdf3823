/*
 * Lets the user pick, from a list of scored candidates, the person to whom an application belongs,
 * or say that he is new. LoadCandidates copies the candidates into the memory table vtOsoba behind
 * two fixed rows, and Passes filters it by score and name. Each move in the grid runs Compare,
 * which colours the chosen person's values against those of the application. BOKClick closes the
 * window only after the doubts about the row have been confirmed, and ChoosePerson then reads the
 * id from the row that is still current.
 */
#include "domain/persons/person_choice_window.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/application_items.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_studies_window.h"
#include "platform/data/memory_table.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"
#include "shell/message_window.h"

namespace {

// Both are negative, so they can't be mistaken for a real score, and the grid leaves negative
// scores blank.
constexpr int kNobody = -999, kUnscored = -1;  // in place of a score
// The lowest score shown while the box for less alike persons is unticked. ConfirmScore still asks
// about a score of exactly 8.
constexpr int kAlike = 8;

// Item has no prefix: "O" in front gives the column of the candidates, and "edU" or "edO" the name
// of the field in the left or right panel.
struct ComparedItem {
  QString Item, Label, CodeList = {};
};
// The fields of the table, the values of each row and the edits are all made by walking this list,
// so an item added here appears in each of them.
const ComparedItem kItems[] = {
  { "PRIJMENI", "Příjmení" },
  { "JMENO", "Jméno" },
  { "POHL", "Pohlaví", "POHL" },
  { "RODC", "Rodné číslo" },
  { "DATNAR", "Datum narození" },
  { "OBCIDOS", "ID osoby v zemi obč." },
  { "OBC", "Občanství", "ZEM" },
  { "RMISTO", "Obec narození" },
  { "RSTAT", "Stát narození", "ZEM" },
  { "ULICE", "Ulice" },
  { "CPORI", "Č.p." },
  { "MESTO", "Obec" },
  { "PSC", "PSČ" },
  { "STAT", "Stát", "ZEM" },
};

struct TFRC_Shoda : TVanteroForm {
  MemoryTable vtOsoba;
  DataSource dsOsoba{ &vtOsoba };
  UI(TDBGrid, GOsoba)
  UI(TGroupBox, PanelInfo, PanelCompare)
  UI(TCheckBox, chkFiltr)
  UI(TEdit, edFiltrJmeno, edFiltrPrijmeni)
  UI(TButton, bHledat, bStudia, BOK, BCancel)

  TFRC_Shoda(Dataset& candidates, Dataset* application, bool forCode);

 private:
  Item Values(TGroupBox& box, const QString& prefix);
  // Works only after Values has created the edits. The reference cast throws if the component is
  // of another type.
  TEdit& EditOf(const QString& name) { return dynamic_cast<TEdit&>(*FindComponent("ed" + name)); }
  QString Applied(const QString& item) const {
    return application_ ? ApplicationValue(*application_, item) : QString();
  }
  void LoadCandidates(Dataset& candidates);
  void SetUpGrid();
  bool Passes();
  void Compare();
  bool ConfirmForeignId();
  void BOKClick(TComponent*);

  Dataset* const application_;
  const bool forCode_;
};

}  // namespace

// The birth date is taken from the birth number whenever there is one, and the stored date is
// shown only without it.
static QString Shown(const ComparedItem& item, const QString& value, const QString& birthNumber) {
  if (item.Item == "DATNAR" && !birthNumber.isEmpty()) return BirthNumberToDateText(birthNumber);
  return item.CodeList.isEmpty() ? value : GetCodeName(item.CodeList, value);
}

Item TFRC_Shoda::Values(TGroupBox& box, const QString& prefix) {
  // Items are dealt out in turn over seven lines, which makes two columns: the first item and the
  // eighth share the top line.
  std::vector<Items> lines(7);
  int at = 0;
  for (const ComparedItem& item : kItems) {
    // The window is given as the owner and the name follows a fixed pattern, so that EditOf can
    // find the edit again.
    auto* edit = new TEdit("ed" + prefix + item.Item, this);
    edit->SetReadOnly(true);
    edit->SetTabStop(false);
    Items& line = lines[at++ % lines.size()];
    line.insert(line.end(), { Label(item.Label), *edit });
  }
  return Fill(In(box, { Lines(lines) }));
}

TFRC_Shoda::TFRC_Shoda(Dataset& candidates, Dataset* application, bool forCode)
    : TVanteroForm("FRC_Shoda", "Vyberte osobu"),
      application_(application && application->Active() && !application->Empty() ? application : nullptr),
      forCode_(forCode) {
  PanelInfo.SetText("Zpracovávaná osoba:");
  PanelCompare.SetText("Vybraná osoba:");
  Body({ Fill(GOsoba),
         Row({ Label("Příjmení obsahuje"), edFiltrPrijmeni, Label("Jméno obsahuje"), edFiltrJmeno, bHledat("Hledat"),
               chkFiltr("Zobrazit osoby s menší shodou") }),
         Row({ Values(PanelInfo, "U"), Values(PanelCompare, "O") }),
         Buttons({ bStudia(WorksOnApplications() ? "Hlásí se letos?" : "Studia?") }, { BOK("&OK"), BCancel("&Návrat") }) },
       1040, 600);
  AsksAtEscape = false;
  PanelInfo.SetVisible(application_);
  chkFiltr.SetVisible(application_ || forCode);
  // The edits exist only since Body was built above. The application doesn't change while the
  // window is open, so its panel is filled once.
  for (const ComparedItem& item : kItems)
    EditOf("U" + item.Item).SetText(Shown(item, Applied(item.Item), Applied("RODC")));
  // SetUpGrid reads whether the filter box is visible, so that has to be decided before. The
  // handlers follow the loading, so that they don't run on a table still being filled.
  LoadCandidates(candidates);
  SetUpGrid();
  dsOsoba.OnDataChange = [this](Field*) { Compare(); };
  vtOsoba.Shows = [this] { return Passes(); };
  chkFiltr.OnClick = bHledat.OnClick = [this](TComponent*) {
    vtOsoba.Refresh();
    vtOsoba.First();
  };
  // Applies the filter for the first time and goes to the first row.
  bHledat.Click();
  for (TEdit* part : { &edFiltrPrijmeni, &edFiltrJmeno }) {
    part->OnKeyDown = [this](TComponent*, KeyStroke& key) {
      // The exchange returns the old code, which is not zero, and clears the key, so Enter starts
      // the search and is not handled any further.
      if (key.Code == keyEnter && std::exchange(key.Code, 0)) bHledat.Click();
    };
  }
  bStudia.OnClick = [this](TComponent*) {
    // The two fixed rows have no id, so there are no studies to show for them.
    const QString person = vtOsoba["OIDENT"].Text();
    if (!person.isEmpty()) ShowDuplicateStudies({ .PersonId = person, .Mode = WorksOnApplications() ? 'U' : 'S' });
  };
  GOsoba.OnDblClick = BOK.OnClick = DO(BOKClick);
}

void TFRC_Shoda::LoadCandidates(Dataset& candidates) {
  vtOsoba.AddField("NAZEV", DataType::Text, 250);
  vtOsoba.AddField("HODNOCENI", DataType::Number);
  vtOsoba.AddField("OIDENT", DataType::Text, 20);
  for (const ComparedItem& item : kItems) vtOsoba.AddField("O" + item.Item, DataType::Text, 100);
  const auto fixedRow = [&](const QString& text, int score) {
    QVariantList row{ text, score };
    // Pads the row with nulls up to the number of fields. The id thus stays null, by which Passes
    // recognises the fixed rows.
    row.resize(qsizetype(vtOsoba.Fields().size()));
    vtOsoba.Append(row);
  };
  fixedRow("(nikdo)", kNobody);
  fixedRow(QString(forCode_ ? "Vygenerovat nový rodný kód" : "Založit novou osobu") + " = osoba není na seznamu níže",
           kUnscored);
  for (int at = 0; at < candidates.Count(); ++at) {
    const Dataset::RowScope scope(candidates, at);
    const QString id = candidates["OIDENT"].Text();
    // The values must follow the order of AddField above. A candidate without OIDENT gets his
    // OID_OSOBA behind an asterisk, so that his id is filled and he isn't taken for a fixed row.
    QVariantList row{ candidates["OPRIJMENI"].Text() + " " + candidates["OJMENO"].Text(),
                      candidates["HODNOCENI"].AsInt(), id.isEmpty() ? "*" + candidates["OID_OSOBA"].Text() : id };
    for (const ComparedItem& item : kItems) row << candidates["O" + item.Item].Text();
    vtOsoba.Append(row);
  }
  // The most alike comes first. Whoever has married, or spells his surname otherwise, is less so, and an empty list
  // would say that he is new.
  chkFiltr.SetChecked(candidates["HODNOCENI"].AsInt() < kAlike);
}

void TFRC_Shoda::SetUpGrid() {
  GOsoba.AddColumn("NAZEV", "Osoba", 360);
  if (chkFiltr.Visible()) GOsoba.AddColumn("HODNOCENI", "Shoda", 50, Align::Right);
  GOsoba.AddColumn("ORODC", "Rodné číslo", 90);
  GOsoba.AddColumn("ODATNAR", "Datum narození", 104);
  GOsoba.AddColumn("OPOHL", "Pohlaví", 60);
  GOsoba.AddColumn("OOBC", "Občanství", 130);
  GOsoba.AddColumn("ORMISTO", "Obec narození", 130);
  GOsoba.SetRowSelect(true);
  GOsoba.SetFieldLabel("Osoby");
  GOsoba.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (field.Name == "HODNOCENI" && field.AsInt() < 0) style.Text = QString();
    for (const ComparedItem& item : kItems) {
      // Codes are turned into names for display only; the table keeps the codes, which Compare
      // needs.
      if (field.Name == "O" + item.Item) style.Text = Shown(item, field.Text(), vtOsoba["ORODC"].Text());
    }
  };
  GOsoba.SetDataSource(&dsOsoba);
}

// The two rows that stand for nobody are always there.
bool TFRC_Shoda::Passes() {
  if (vtOsoba["OIDENT"].IsNull()) return true;
  const int score = vtOsoba["HODNOCENI"].AsInt();
  const auto holds = [&](const char* column, const TEdit& part) {
    // Case and diacritics don't matter, so "novak" finds "Novák". An empty filter is contained in
    // every name and lets all through.
    return RemoveDiacritics(vtOsoba[column].Text())
        .contains(RemoveDiacritics(part.Text().trimmed()), Qt::CaseInsensitive);
  };
  return (chkFiltr.Checked() || score >= kAlike || score < 0) && holds("OJMENO", edFiltrJmeno) &&
         holds("OPRIJMENI", edFiltrPrijmeni);
}

void TFRC_Shoda::Compare() {
  for (const ComparedItem& item : kItems) {
    const QString value = vtOsoba["O" + item.Item].Text();
    TEdit& edit = EditOf("O" + item.Item);
    edit.SetText(Shown(item, value, vtOsoba["ORODC"].Text()));
    // The foreign id is left uncoloured, for ConfirmForeignId deals with it separately. The other
    // items compare the stored codes, not the names shown, and an empty field stays plain.
    const bool born = item.Item == "DATNAR", compared = born || (application_ && item.Item != "OBCIDOS");
    edit.SetGround(!compared || edit.Text().isEmpty()    ? clWindow
                   : born || value == Applied(item.Item) ? clLime
                                                         : clRed);
  }
}

// Called only for a person who has a foreign id. Equal ids pass without a look at the score. If
// the application has none the user decides, but two different ids rule the person out.
bool TFRC_Shoda::ConfirmForeignId() {
  const QString id = vtOsoba["OOBCIDOS"].Text(), applied = Applied("OBCIDOS");
  if (id == applied) return true;
  // The name of the country only serves the wording of the messages and comes from the
  // application's citizenship; without it a general phrase is used.
  const QString country = Applied("OBC").isEmpty() ? QString() : GetCodeListColumn("ZEM", Applied("OBC"), "ALFAKOD");
  const QString name = vtOsoba["OOBC"].Text() == "703" ? "slovenské r.č."
                       : country.isEmpty()             ? "id osoby v zemi občanství"
                                                       : "id osoby v " + country;
  if (applied.isEmpty()) {
    return AskYesNo("Vybraná osoba má vyplněné " + name + " = " + id + "\r\nJe to opravdu ta správná osoba", true);
  }
  return !ShowMsg("Vybraná osoba má vyplněné jiné " + name + " (" + id + ")\r\n\r\nOsobu nelze přiřadit !!!");
}

static bool ConfirmScore(int score) {
  // The row for a new person and scores of 9 and more pass without a question. From 6 to 8 the
  // warning is mild, below 6 it is emphatic.
  if (score == kUnscored || score > kAlike) return true;
  return AskYesNo(
      score < 6
          ? "Pozor, vybrali jste osobu, která se \n\r\n\r !!!  V Ý R A Z N Ě  !!! \n\r\n\r liší v základních údajích. Pokračovat"
          : "Pozor, vybrali jste osobu, která se liší v základních údajích. Pokračovat",
      true);
}

void TFRC_Shoda::BOKClick(TComponent*) {
  const int score = vtOsoba["HODNOCENI"].AsInt();
  // The first row is no choice, so the user is told what to select and the window stays open. The
  // row for a new person goes on below: it has no foreign id, and ConfirmScore lets its score of
  // -1 pass.
  if (score == kNobody) {
    ShowMsg(forCode_ ? "Vyberte ze seznamu existující osobu nebo vygenerování nového rodného kódu"
                     : "Vyberte ze seznamu existující osobu nebo založení nové osoby");
  } else if (vtOsoba["OOBCIDOS"].IsNull() ? ConfirmScore(score) : ConfirmForeignId()) {
    ModalResult = mrOk;
  }
}

// Nothing is returned if the window was left without a choice. An empty text means a new person or
// a new code, and an id with an asterisk is the OID_OSOBA of someone without OIDENT.
std::optional<QString> ChoosePerson(Dataset& candidates, Dataset* application, bool forCode) {
  TFRC_Shoda window(candidates, application, forCode);
  return window.ShowModal() == mrOk ? std::optional(window.vtOsoba["OIDENT"].Text()) : std::nullopt;
}

static const Picture picture("FRC_Shoda", [](const QString&) {
  static Query& application = *new Query;  // the window reads it as long as it lives
  // The query is shared by all calls, so it is closed before it gets its text and is opened again.
  application.Close();
  application.SetSql("select * from NUCHA where UIDENT = 1");
  application.Open();
  // The remainder is 0, 1 or 2, which gives scores of 10, 9 or 8. All reach kAlike, so the rows
  // are shown with the filter box unticked.
  QueryRows candidates =
      Rows("select o.*, 10 - mod(OIDENT, 3) HODNOCENI from OSOBA o where OIDENT < 1000009 order by OIDENT desc");
  auto* window = new TFRC_Shoda(candidates, &application, false);
  window->vtOsoba.GoTo(2);
  return window;
});
