/*
 * Shows the requests stored for one thesis in a read-only modal grid, and words the notice about
 * requests that a copied thesis did not take over. The grid is loaded once, in the form's
 * constructor, so it shows the state at opening. Codes are turned into names row by row, through
 * calculated columns.
 */
#include "domain/theses/thesis_requests.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/thesis_request_count.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"

namespace {
struct TFDiplZadost : TVanteroForm {
  // Declared before dsDZ, which takes its address, so it is built earlier and destroyed later.
  UI(TOraQuery, qDZ)
  DataSource dsDZ{ &qDZ };
  UI(TDBGrid, gDZ)
  UI(TButton, BZmiz)

  explicit TFDiplZadost(int thesis) : TVanteroForm("FDiplZadost", "Žádosti u stud. práce") {
    Body({ Fill(gDZ), Buttons({}, { BZmiz("&Zmiz") }) }, 980, 300);
    gDZ.SetDataSource(&dsDZ);
    gDZ.AddColumn("CTYP", "Typ", 140);
    gDZ.AddColumn("CSTAV", "Stav");
    gDZ.AddColumn("DDPODANI", "Datum, čas podání");
    gDZ.AddColumn("DKDOPODAL2", "Podal");
    gDZ.AddColumn("DDPOSOUZENI", "Datum, čas posouzení");
    gDZ.AddColumn("DKDOPOSOUDIL2", "Posoudil");
    gDZ.AddColumn("DNAVRHLHUTY", "Lhůta - návrh");
    gDZ.AddColumn("DPEVNALHUTA", "Lhůta schvál.");
    gDZ.AddColumn("DCISLOSMLOUVY", "Č. smlouvy");
    LoadRequests(thesis);
  }

  void LoadRequests(int thesis) {
    qDZ.ReadOnly = true;
    qDZ.AddCalculated("CTYP", DataType::Text, 120);
    qDZ.AddCalculated("CSTAV", DataType::Text, 120);
    // DTYP and DSTAV hold codes; the two calculated columns exist only in the dataset and take the
    // names from the code lists.
    qDZ.CalcFields = [this] {
      qDZ["CTYP"].Set(GetCodeName("TYPZADNEVER", qDZ["DTYP"].Text()));
      qDZ["CSTAV"].Set(GetCodeName("STAVZADNEVER", qDZ["DSTAV"].Text()));
    };
    // Max makes the first subquery return a single row even if OSOBAWEB holds several for one
    // OIDENT; Oracle would otherwise refuse the whole select.
    qDZ.SetSql(R"(
        select DTYP, DSTAV, DDPODANI, DDPOSOUZENI, DNAVRHLHUTY, DPEVNALHUTA, DCISLOSMLOUVY,
               (select Max(Nvl(ONAZEV, OPRIJMENI || ',' || Substr(OJMENO, 1, 1) || '.'))
                  from OSOBAWEB where OIDENT = DKDOPODAL) DKDOPODAL2,
               (select Nvl(ONAZEV, OPRIJMENI || ',' || Substr(OJMENO, 1, 1) || '.')
                  from OSOBAUZIV where OIDENT = DKDOPOSOUDIL) DKDOPOSOUDIL2
          from DIPLZADOSTI
         where DID = :DID
         order by DDPODANI, DTYP, DSTAV)",
               { { "DID", thesis } });
    ExecQuery(qDZ, { .Caption = "Stud. práce - žádosti o neveřejnost: chyba při přípravě dat" });
  }
};
}  // namespace

void ShowThesisRequests(int thesis) { TFDiplZadost(thesis).ShowModal(); }

QString RequestsLeftBehind(int thesis) {
  const int requests = Value("select " + GetDiplomaRequestCountSql() + " from DIPL D where D.DID = :DID",
                             { { "DID", thesis } }, "Nepodařilo se zjistit žádosti u práce")
                           .toInt();
  return requests == 0
             ? QString()
             : QString("Žádosti u původní práce (např. o neveřejnost) ke kopii nepřešly (%1×).").arg(requests);
}

// Without a key the lowest DID that has a request is taken, so the grid has something to show.
static const Picture picture("FDiplZadost", [](const QString& key) {
  return new TFDiplZadost(key.isEmpty() ? Value("select Min(DID) from DIPLZADOSTI").toInt() : key.toInt());
});
