/*
 * Shows links between persons and data boxes in a grid and lets a clerk settle those that wait.
 * The persons come from the main window's list; the links are read from the database into a memory
 * table, filtered by person and shown beside the owner's data. A decision rereads the waiting
 * boxes under a lock, passes the letters on to the register's code and then loads the grid again.
 * The same window serves as a list of rejected and invalid boxes, without the buttons for
 * deciding.
 */
#include "domain/services/data_boxes/data_box_results_window.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/separated_text.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "platform/data/memory_table.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"
#include "shell/main_window.h"
#include "shell/message_window.h"

namespace {

enum class Shown { Waiting, Blacklist };
using Persons = std::function<bool(const QString& person)>;

// The grid shows Links, which Load fills, and Decide works on the row of Links that is current.
struct TFormMessGrid : TVanteroForm {
  MemoryTable Links;
  DataSource SLinks{ &Links };
  UI(TLabel, LInfo)
  UI(TDBGrid, GSchranky)
  UI(TButton, bPotvrdit, bZamitnout, bZmiz)

  TFormMessGrid(Shown shown, Persons listed);

 private:
  void Load();
  QStringList WaitingBoxes(const QString& person) const;
  void Decide(bool confirm);

  const Shown shown_;
  // Asked for each link at every Load, also after a decision, so whatever it refers to must live
  // as long as the window.
  const Persons listed_;
};

struct LinkColumn {
  const char* Name;
  const char* Title;
  int Width;
};
// Load appends its values by position, so this order must match the order there, after OIDENT.
constexpr LinkColumn kColumns[] = {
  { "OSOBA", "Osoba", 120 },
  { "NAROZENI", "Narození", 130 },
  { "ADRESA", "Adresa", 130 },
  { "KOD", "Schránka", 70 },
  { "VLASTNIK", "Majitel schránky", 120 },
  { "VNAROZENI", "Narození majitele", 130 },
  { "VADRESA", "Adresa majitele", 130 },
  { "STAV", "Stav", 70 },
};

TFormMessGrid::TFormMessGrid(Shown shown, Persons listed)
    : TVanteroForm("FormMessGrid",
                   shown == Shown::Waiting ? "Verifikace datových schránek" : "Black list datových schránek"),
      shown_(shown),
      listed_(std::move(listed)) {
  Body({ LInfo, Fill(GSchranky), Buttons({ bZamitnout("Z&amítnout") }, { bPotvrdit("&Potvrdit"), bZmiz("&Zmiz") }) }, 1260, 380);
  SetVisible({ bPotvrdit, bZamitnout }, shown == Shown::Waiting);
  bZmiz.ModalResult = mrCancel;
  bPotvrdit.OnClick = [this](TComponent*) { Decide(true); };
  bZamitnout.OnClick = [this](TComponent*) { Decide(false); };
  // OIDENT is the first field because Load appends it first. It gets no column in the grid; Decide
  // needs it to know the person.
  Links.AddField("OIDENT", DataType::Text);
  GSchranky.SetDataSource(&SLinks);
  GSchranky.SetRowSelect(true);
  for (const LinkColumn& column : kColumns) {
    Links.AddField(column.Name, DataType::Text);
    GSchranky.AddColumn(column.Name, column.Title, column.Width);
  }
  // What differs between the person and the owner is what the clerk has to judge.
  GSchranky.OnCellStyle = [this](Field& field, CellStyle& style) {
    static const QMap<QString, QString> twins = { { "VLASTNIK", "OSOBA" },
                                                  { "VNAROZENI", "NAROZENI" },
                                                  { "VADRESA", "ADRESA" } };
    // The texts are compared exactly, so a difference in capitals alone is bold too.
    if (twins.contains(field.Name)) style.Bold = field.Text() != Links[twins[field.Name]].Text();
  };
  // Loading comes last, since it needs the fields of Links and the condition in listed_.
  Load();
}

void TFormMessGrid::Load() {
  // The left join keeps a link whose box is missing from DATSCHR; its owner's columns are then
  // empty.
  QueryRows links =
      Rows(QString(R"(
    select l.OIDENT, l.KOD, l.VERIFIKACE, o.OPRIJMENI, o.OJMENO, o.OSTREDJMENO, o.ODATNAR, o.ORMISTO, o.OULICE, o.OCPORI,
           o.OMESTO, d.PLATNA, d.LASTNAME, d.FIRSTNAME, d.MIDDLENAME, d.FIRMNAME, d.BIDATE, d.BICITY, d.ADSTREET,
           d.ADNUMBERINMUNICIPALITY, d.ADNUMBERINSTREET, d.ADCITY
      from DATSCHR2OSOBA l
      join OSOBA o on o.OIDENT = l.OIDENT
      left join DATSCHR d on d.KOD = l.KOD
     where %1
     order by o.OPRIJMENI, o.OJMENO, l.OIDENT, l.KOD)")
               .arg(shown_ == Shown::Waiting ? "l.VERIFIKACE = 'X'" : "l.VERIFIKACE = 'Z' or d.PLATNA = 'N'"));
  // The position is taken before the table is emptied, so that the clerk stays near the same place
  // after a decision.
  const int row = Links.Row();
  const Dataset::Hold hold(Links);
  Links.Clear();
  for (Dataset& link : links) {
    const auto of = [&](const char* column) { return link[column].Text(); };
    if (!listed_(of("OIDENT"))) continue;
    const QString number = JoinFilled({ of("ADNUMBERINMUNICIPALITY"), of("ADNUMBERINSTREET") }, "/");
    // A box may be both rejected and invalid, and then both words appear. With neither, the state
    // is shown as valid.
    const QString state =
        JoinFilled({ of("VERIFIKACE") == "Z" ? "zamítnutá" : "", of("PLATNA") == "N" ? "neplatná" : "" });
    Links.Append({ of("OIDENT"), JoinFilled({ of("OPRIJMENI"), of("OJMENO"), of("OSTREDJMENO") }, " "),
                   JoinFilled({ of("ODATNAR"), of("ORMISTO") }),
                   JoinFilled({ JoinFilled({ of("OULICE"), of("OCPORI") }, " "), of("OMESTO") }), of("KOD"),
                   JoinFilled({ of("LASTNAME"), of("FIRSTNAME"), of("MIDDLENAME"), of("FIRMNAME") }, " "),
                   JoinFilled({ of("BIDATE"), of("BICITY") }),
                   JoinFilled({ JoinFilled({ of("ADSTREET"), number }, " "), of("ADCITY") }),
                   state.isEmpty() ? "platná" : state });
  }
  Links.Open();
  // If the last of five rows was current (row 4) and one has gone, four remain and the cursor goes
  // to row 3.
  if (!Links.Empty()) Links.GoTo(std::clamp(row, 0, Links.Count() - 1));
  // Decide reads the current row, so the buttons are off when there is none.
  SetEnabled({ bPotvrdit, bZamitnout }, !Links.Empty());
  LInfo.SetText(
      (shown_ == Shown::Waiting ? "Schránek čekajících na verifikaci: " : "Zamítnutých a neplatných schránek: ") +
      QString::number(Links.Count()) + ". Tučně je to, čím se majitel schránky liší od osoby.");
}

// The fixed order lets Decide compare two readings as whole lists.
QStringList TFormMessGrid::WaitingBoxes(const QString& person) const {
  QStringList boxes;
  for (Dataset& link : Rows("select KOD from DATSCHR2OSOBA where OIDENT = :PERSON and VERIFIKACE = 'X' order by KOD",
                            { { "PERSON", person } })) {
    boxes << link["KOD"].Text();
  }
  return boxes;
}

void TFormMessGrid::Decide(bool confirm) {
  const QString person = Links["OIDENT"].Text();
  const QString box = Links["KOD"].Text();
  // This reading is what the question rests on. It is compared with a second one under the lock,
  // so a change made while the question was open is noticed.
  const QStringList boxes = WaitingBoxes(person);
  QString question =
      QString(confirm ? "Potvrdit, že datová schránka %1 patří osobě %2?" : "Zamítnout datovou schránku %1 u osoby %2?")
          .arg(box, Links["OSOBA"].Text());
  if (confirm && boxes.size() > 1) question += "\r\nOstatní nalezené schránky této osoby budou zamítnuty.";
  // A box that no longer waits skips the question and ends in the error below.
  if (boxes.contains(box) && !AskYesNo(question)) return;
  // The guard is declared before the transaction and so runs after it has ended: the grid shows
  // the final state, whether the decision was stored or an error was thrown. An exception must not
  // leave a guard, hence Attempt.
  const auto reload = qScopeGuard([this] { Attempt([this] { Load(); }); });
  DbTransaction together;
  Change("lock table DATSCHR2OSOBA in share row exclusive mode");
  if (!boxes.contains(box) || WaitingBoxes(person) != boxes)
    throw Error("Datové schránky této osoby mezitím změnil jiný uživatel.");
  // With boxes A1, B2 and C3 and B2 chosen, confirming passes all three with index 2, so B2 gets
  // "P" and the others "Z". Rejecting passes B2 alone, and the other two go on waiting.
  SetDataBoxVerification(confirm ? DataBoxDecision{ person, boxes, int(boxes.indexOf(box)) + 1, "P" }
                                 : DataBoxDecision{ person, { box }, 1, "Z" });
  together.Commit();
}

void ShowForList(Shown shown, bool allRows) {
  Dataset* list = HostMainWindow ? HostMainWindow->List() : nullptr;
  // A set, because one person may have several rows in the list. Without a main window or a list
  // it stays empty and only the message appears.
  QSet<QString> persons;
  for (int row = 0; list && row < list->Count(); ++row) {
    if (!allRows && row != list->Row()) continue;
    const Dataset::RowScope scope(*list, row);
    persons << (*list)[AgendaLetter() + QString("OIDENT")].Text();
  }
  // The condition refers to the local set, which outlives the window because it was declared
  // earlier. The constructor has already loaded the links, so it is known before showing whether
  // there are any.
  TFormMessGrid window(shown, [&](const QString& person) { return persons.contains(person); });
  if (!window.Links.Empty()) {
    window.ShowModal();
  } else {
    ShowMsg(shown == Shown::Waiting ? "Žádná datová schránka vybraných osob nečeká na verifikaci."
                                    : "Žádná datová schránka vybraných osob není na black listu.");
  }
}

}  // namespace

void VerifyDataBoxesBulk(bool allRows) { ShowForList(Shown::Waiting, allRows); }
void ShowDataBoxBlacklist() { ShowForList(Shown::Blacklist, true); }

// The key "blacklist" shows the other use of the window.
static const Picture picture("FormMessGrid", [](const QString& key) {
  return new TFormMessGrid(key == "blacklist" ? Shown::Blacklist : Shown::Waiting, [](const QString&) { return true; });
});
