// The columns of the two lists of the manual pairing window, sorting by their titles, and saved layouts.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/pairing_window.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// One switch for three things: sorting by titles, saved layouts, and the two text columns of
// payments.
static bool IsArranged() { return IsFeatureOn(Feature::FeeAdministration); }

static std::vector<ListColumn> FeeColumns() {
  // Where this is false, the columns tied to it are off, and the id of the web application, tied
  // to its opposite, is on.
  const bool full = !AtInstallation(Settings().InstallationC);
  return { { "ID", "ID poplatku", 8, full },
           { "CFAKULTA", "Fakulta", 8, full && WorksForWholeInstallation() },
           { "JMENO", "Jméno", 20 },
           { PayerColumn("RODC"), "RČ", 11 },
           { PayerColumn("OBOR"), "Obor", 8, full },
           { "UCET", "Účet", 20, full },
           { "ACASTKA", "Výše poplatku", 7, full },
           { "MENA", "Měna", 3, full },
           { "CCASTKA_KC", "Výše poplatku v Kč", 7 },
           { "VARS", "Var.symb.", 10 },
           { "STAV", "St", 2, full },
           { "SP1CASTKA", "Splátka 1", 7, full },
           { "SP1SPLATNOSTR", "Splatnost 1", 10 },
           { "SP1STAV", "S1", 2, full },
           { PayerColumn("IDENT"), "ID studia", 6 },
           { PayerColumn("STCISLO"), "Č. indexu", 6 },
           { "UHRAZENO2", "Zaplaceno", 6 },
           { "DUHRAZENO", "Datum posl. platby", 10 },
           { "SPECSYMB", "Spec.symb.", 10 },
           { PayerColumn("WEBID"), "ID web. přihlášky", 10, !full } };
}

static std::vector<ListColumn> PaymentColumns() {
  const bool full = !AtInstallation(Settings().InstallationC);
  const bool accounts = AtUniversity();
  // The texts need both the university and the switch, while their codes need only the university.
  const bool texts = accounts && IsArranged();
  return { { "CFAKULTA", "Fakulta", 8, full },
           { "NAZEV_UCTU", "Název účtu", 18 },
           { "CISLO_UCTU", "Účet", 18, full },
           { "CASTKA", "Částka", 10, full },
           { "CASTKA_MENA", "Měna", 3, full },
           { "CCASTKA_KC", "Částka v Kč", 10 },
           { "SPEC_SMB", "Spec. symb.", 6 },
           { "VAR_SMB", "Var. symb.", 10 },
           { "PRIPSANO", "Připsáno", 10 },
           { "ID", "ID/rok", 12 },
           { "TEXT", "Text", 50 },
           { "NAZEV_UCTU_KAM", "Název příjm. účtu", 15, accounts },
           { "CISLO_UCTU_KAM", "Číslo příjm. účtu", 15, accounts },
           { "AKCE", "Akce kód", 8, accounts },
           { "AKCE_TEXT", "Akce text", 15, texts },
           { "KONTACE", "Kontace kód", 8, accounts },
           { "KONTACE_TEXT", "Kontace text", 15, texts },
           { "PAROVANIJAK", "Jak párovat", 8, accounts },
           { "POUZITO", "Použito", 7 },
           { "CZBYVA", "Zbývá", 7 },
           { "STAV_PROPOJENI", "Stav propojení", 20 } };
}

void TFParovaniVQ::SetUpLists() {
  for (TOraQuery* list : { &QPlatby, &QPoplatky }) {
    list->ReadOnly = true;
    list->AddCalculated("CFAKULTA", DataType::Text, 200);
    AddCalculatedAmount(*list, "CCASTKA_KC");
  }
  QPlatby.CalcFields = [this] {
    QPlatby["CFAKULTA"].Set(GetCodeName("FAK", QPlatby["FAKULTA"].Text()));
    // A payment is converted by the day it was credited, a fee by the day its validity begins, so
    // equal amounts in a foreign currency may differ in crowns between the two lists.
    rates_.Fill(QPlatby["CCASTKA_KC"], QPlatby["CASTKA"].AsMoney(), QPlatby["CASTKA_MENA"].Text(), RateFor::Payment,
                QPlatby["PRIPSANO"].AsDay());
  };
  QPoplatky.CalcFields = [this] {
    QPoplatky["CFAKULTA"].Set(GetCodeName("FAK", QPoplatky["FAK"].Text()));
    rates_.Fill(QPoplatky["CCASTKA_KC"], QPoplatky["ACASTKA"].AsMoney(), QPoplatky["MENA"].Text(), RateFor::Fee,
                QPoplatky["PLATNOSTOD"].AsDay());
  };
  // The id alone does not identify a payment; its table is read by id and faculty everywhere in
  // the pairing.
  dbPlatby.KeyColumns = { "ID", "FAKULTA" };
  dbPlatby.SetDataSource(&dsPlatby);
  dbPoplatky.SetDataSource(&dsPoplatky);
  // The handlers outlive this call, but they refer to the arrangements and not to the parameter,
  // so they hold as long as the window does.
  const auto connect = [this](Arrangement& list, TButton& forget) {
    list.Grid.OnTitleClick = [this, &list](GridColumn& column) { SortBy(list, column); };
    forget.OnClick = [this, &list](TComponent*) {
      // With the layout empty, Arrange puts back the standard columns and leaves the sort cleared.
      // The layout stored for the role is not touched here.
      list.Layout.clear();
      list.Sort.clear();
      Arrange(list);
      Reload(list);
    };
  };
  connect(payments_, bZrusUpravyDbgPlatby);
  connect(fees_, bZrusUpravyDbgPoplatky);
}

// Loading and saving share this key, so a change of its form would leave the layouts saved so far
// unfound. Faculty, list and agenda each have their own.
static QString ArrangementKey(const char* name) { return "OIDENT_" + CurrentFaculty + "_" + name + AgendaLetter(); }

void TFParovaniVQ::Arrange(Arrangement& list) {
  // The standard columns come first, because the saved layout is applied to them and its sort is
  // looked up among them.
  SetListColumns(list.Grid, &list == &fees_ ? FeeColumns() : PaymentColumns());
  if (list.Layout.isEmpty()) return;
  // The saved sort becomes SQL, so it is made anew of a column that the list has.
  const QString saved = ApplyGridLayoutXml(list.Grid, list.Layout, list.Name).Text.trimmed();
  // A saved "CASTKA DESC" yields the name CASTKA, and the text for SQL is built from the column
  // found. An unknown name leaves the sort as the caller set it, and any ending but DESC means
  // ascending.
  const GridColumn* sorted = list.Grid.FindColumn(saved.section(' ', 0, 0));
  if (sorted && sorted->FieldName != "CCASTKA_KC")
    list.Sort = sorted->FieldName + (saved.endsWith("DESC") ? " DESC" : " ASC");
}

void TFParovaniVQ::LoadArrangement(Arrangement& list) {
  // Arrange sets a sort only when the layout brings a usable one, so the old one would otherwise
  // survive. The rows are not read again here.
  list.Sort.clear();
  list.Layout = IsArranged() ? LoadRoleData(ArrangementKey(list.Name)) : QString();
  Arrange(list);
}

void TFParovaniVQ::SaveArrangement(Arrangement& list) {
  // Without open data nothing is written, and the layout saved earlier stays.
  if (!IsArranged() || !list.Grid.Data()->Active()) return;
  const GridColumn* sorted = list.Grid.FindColumn(list.Sort.section(' ', 0, 0));
  UlozRoleData(GridLayoutToXml(list.Grid, { list.Sort, sorted ? sorted->Index() : -1 }), ArrangementKey(list.Name));
}

// Told apart by address, so this works with the window's own two members and not with a copy,
// which would count as payments.
void TFParovaniVQ::Reload(const Arrangement& list) { &list == &fees_ ? OpenFees() : OpenPayments(); }

void TFParovaniVQ::SortBy(Arrangement& list, const GridColumn& column) {
  if (!IsArranged() || column.FieldName == "CCASTKA_KC") return;
  const QString up = column.FieldName + " ASC";
  const QString down = column.FieldName + " DESC";
  // Clicks on one title go from "CASTKA ASC" to "CASTKA DESC" to no sort and round again; another
  // title starts ascending.
  list.Sort = list.Sort == up ? down : list.Sort == down ? QString() : up;
  // Holds only while the list is read again, and falls back to its former value even when the
  // reading throws.
  const QScopedValueRollback sorting(sortsByTitle_, !list.Sort.isEmpty());
  Reload(list);
}
