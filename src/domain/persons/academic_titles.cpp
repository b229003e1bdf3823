/*
 * Shows the titles of one person or user in a grid and lets the operator add titles, delete them
 * or switch their public mark. Changes go through Run, which calls a database procedure, and
 * ReadTitles then loads the grid and the assembled titles around the name again. The two lists
 * offer the catalogue TITUL, split into titles before and after the name. ShowTitles compares the
 * assembled titles from before and after the window to tell its caller whether they changed.
 */
#include "domain/persons/academic_titles.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

struct TFETituly : TVanteroForm {
  UI(TOraQuery, QTituly)
  UI(TDBGrid, GTituly)
  UI(TLabel, LPred, LZa)
  UI(TListBox, lbPred, lbZa)
  UI(TButton, bVlozit, bSmazat, bVerejny, bZmiz)

  TFETituly(int person, bool ofUser);
  QStringList Texts() const { return { LPred.Text(), LZa.Text() }; }

 private:
  void ReadTitles();
  void Run(const QString& procedure, ParamList params);
  void AddSelected();

  const int person_;
  // Decides which table the assembled titles are read from and which mark the procedures get. The
  // source of the grid depends on UsesPersonRegistry instead.
  const bool ofUser_;
  DataSource source_{ &QTituly };
};

TFETituly::TFETituly(int person, bool ofUser)
    : TVanteroForm("FETituly", "Přehled titulů"), person_(person), ofUser_(ofUser) {
  Body({ Row({ Label("Před jménem:"), LPred, Gap(24), Label("Za jménem:"), LZa, Spring }), Fill(GTituly),
         Fill(Row({ Fill(Col({ Label("Tituly před"), Fill(lbPred) })), Fill(Col({ Label("Tituly za"), Fill(lbZa) })) })),
         Buttons({ bSmazat("&Smazat titul"), bVerejny("Změnit v&eřejný") },
                 { bVlozit("&Vložit vybrané tituly"), bZmiz("&Zmiz") }) },
       560, 460);
  AsksAtEscape = false;
  // The text of a title is data, so an & in it must not be taken for the mark of a shortcut key.
  for (TLabel* text : { &LPred, &LZa }) text->SetAccelerator(false);
  for (TListBox* list : { &lbPred, &lbZa }) list->SetMultiSelect(true);
  for (TControl* before : std::initializer_list<TControl*>{ &LPred, &lbPred }) before->SetGround(clCream);
  for (TControl* after : std::initializer_list<TControl*>{ &LZa, &lbZa }) after->SetGround(clSkyBlue);
  GTituly.SetFieldLabel("Tituly osoby");
  GTituly.AddColumn("HODNOTA", "Titul", 240);
  GTituly.AddColumn("DRUH", "Druh", 60, Align::Center);
  GTituly.AddColumn("VEREJNY", "Veřejný", 60).SetTicks("1", "0");
  GTituly.SetDataSource(&source_);
  // Each row gets the colour of the list it belongs to: sky blue for DRUH "Z", cream for the rest.
  GTituly.OnCellStyle = [this](Field&, CellStyle& style) {
    style.Ground = QTituly["DRUH"].Text() == "Z" ? clSkyBlue : clCream;
  };
  bVlozit.OnClick = [this](TComponent*) { AddSelected(); };
  bSmazat.OnClick = [this](TComponent*) {
    Run("TITUL_SMAZ", { { "F_ID_OSOBA_TITUL", QTituly["ID_OSOBA_TITUL"].Value() } });
    ReadTitles();
  };
  bVerejny.OnClick = [this](TComponent*) {
    // The mark is turned round: 1 sends 0, and another value sends 1.
    Run("TITUL_VIDITELNOST", { { "F_ID_OSOBA_TITUL", QTituly["ID_OSOBA_TITUL"].Value() },
                               { "F_VEREJNY", int(QTituly["VEREJNY"].AsInt() != 1) } });
    ReadTitles();
  };
  // Each line carries KOD as its data, which AddSelected later passes on as F_ID_TITUL.
  for (Dataset& title :
       Rows("select KOD, ZKRATKA, DRUH from TITUL order by ZKRATKA, KOD", {}, "Chyba při načítání titulů do ListBoxu"))
    (title["DRUH"].Text() == "P" ? lbPred : lbZa).Add(title["ZKRATKA"].Text(), title["KOD"].AsInt());
  QTituly.ReadOnly = true;
  QTituly.SetSql(QString("select * from %1 where ID_OSOBA = :ID order by DRUH, PORADI, ID_OSOBA_TITUL")
                     .arg(UsesPersonRegistry ? "STUDIUM.TITULY" : "OSOBAUZIVTITUL"),
                 { { "ID", person } });
  ReadTitles();
}

// The current row is remembered by its key and looked up again after the reload. On the first run
// the query is not open yet, so the key is empty.
void TFETituly::ReadTitles() {
  const QString current = QTituly.Active() ? QTituly["ID_OSOBA_TITUL"].Text() : QString();
  // Both buttons act on the current row, so they come back only once the reload has shown that
  // there is one.
  SetEnabled({ bSmazat, bVerejny }, false);
  RunQuery(QTituly, "Nepodařilo se otevřít tabulku TITULY ");
  QTituly.Locate({ "ID_OSOBA_TITUL" }, { current });
  SetEnabled({ bSmazat, bVerejny }, !QTituly.Empty());
  const QString table = ofUser_ ? "OSOBAUZIV" : "OSOBA";
  QueryRows names =
      Rows(QString("select OTITUL, OTITULZA from %1 where %2 = :ID").arg(table, ofUser_ ? "OIDENT" : "OID_OSOBA"),
           { { "ID", person_ } }, "Chyba při vracení titulů z " + table);
  LPred.SetText(names["OTITUL"].Text());
  LZa.SetText(names["OTITULZA"].Text());
}

// Every call has its own transaction, so that none is open while the window waits. A failure is thrown.
void TFETituly::Run(const QString& procedure, ParamList params) {
  // The two answers are added here, so callers list only the inputs of their procedure.
  params["F_POPIS_CHYBY"].Direction = params["F_RESULT"].Direction = ParamDirection::Out;
  params["F_ROZLIS"].Value = ofUser_ ? "U" : "O";
  DbTransaction together;
  // With the registry, TITUL_SMAZ is called as NOMVAR_PUB_API.NOMVAR_TITUL_SMAZ, with the same
  // parameters.
  MainSession().Call(UsesPersonRegistry ? "NOMVAR_PUB_API.NOMVAR_" + procedure : procedure, params);
  const int result = params["F_RESULT"].Value.toInt();
  // Thrown before Commit, so a refused change is not committed. Zero and above count as success.
  if (result < 0) throw Error(QString::number(result) + ": " + params["F_POPIS_CHYBY"].Value.toString());
  together.Commit();
}

void TFETituly::AddSelected() {
  for (TListBox* list : { &lbPred, &lbZa }) {
    for (int line = 0; line < list->Count(); ++line) {
      if (!list->Selected(line)) continue;
      // Errors are caught for each title, so one refusal does not stop the rest. Stored titles
      // lose their selection, and refused ones stay selected for another try.
      try {
        Run("TITUL_VLOZ", { { "F_ID_OSOBA", person_ }, { "F_ID_TITUL", list->Data(line) } });
        list->SetSelected(line, false);
      } catch (const Error& error) {
        ShowMsg(error.Text);
      }
    }
  }
  ReadTitles();
}

}  // namespace

bool ShowTitles(const QString& id, const QString& table) {
  TFETituly window(id.toInt(), table.toUpper() == "OSOBAUZIV");
  // The constructor has already filled both labels, and the actions refill them through
  // ReadTitles, so no further query is needed to compare.
  const QStringList before = window.Texts();
  window.ShowModal();
  return window.Texts() != before;
}

// The key of the picture is a person's number in the registry.
static const Picture picture("FETituly", [](const QString& key) { return new TFETituly(key.toInt(), false); });
