/*
 * Prepares a grid of requests for display: it adds readable names for the coded columns, lays out
 * the columns, colours late requests and explains the colour in the legend. The callbacks keep
 * references to the dataset and the shape, so both must live as long as the callbacks can run.
 */
#include "programs/student/requests/request_grid.h"

#include "common/feature_switches.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "domain/agenda/agenda_bar.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/review_request_rules.h"
#include "shell/organisation_settings.h"

// The name goes to a calculated column with "C" in front: STAV is looked up in PRSTAV and shown as
// CSTAV.
static constexpr std::pair<const char*, const char*> kCoded[] = {
  { "TYP", "PRTYP" }, { "STAV", "PRSTAV" }, { "VYSLEDEKF", "PRVYSL" }, { "VYSLEDEKR", "PRVYSL" }
};

void SetUpRequestGrid(DataGrid& grid, Dataset& requests, TShape& late) {
  for (const auto& [column, table] : kCoded) requests.AddCalculated(QString("C") + column, DataType::Text, 200);
  requests.CalcFields = [&requests] {
    for (const auto& [column, table] : kCoded)
      requests[QString("C") + column].Set(GetCodeName(table, requests[column].Text()));
  };
  grid.AddColumn("OBDRZENO", "Obdrženo", 86);
  grid.AddColumn("CJFAK", "Č.j. fakulta", 120);
  grid.AddColumn("CJREK", "Č.j. rektorát", 90);
  grid.AddColumn("CTYP", "Typ", 160);
  grid.AddColumn("CSTAV", "Stav", 120);
  grid.AddColumn("DSTAV", "Datum stavu", 90);
  grid.AddColumn("LHUTA_DATUM", "Krok na řadě", 90);
  grid.AddColumn("CVYSLEDEKF", "Výsl. fakulta", 90);
  grid.AddColumn("CVYSLEDEKR", "Výsl. rektorát", 90);
  grid.AddColumn("DVYRIZENI", "Vyřízeno", 86);
  // The test reads the dataset's current row, not the cell's field, so the cells of a late request
  // are coloured alike.
  grid.OnCellStyle = [&requests, &late](Field& field, CellStyle& style) {
    if (IsRequestOverdue(requests)) DrawColoredCell(field, style, late.Ground());
  };
  // This picks only the wording of the legend; the colouring above does not depend on it.
  const bool steps = IsFeatureOn(Feature::RequestSteps) && !AtInstallation(Settings().InstallationC);
  SetLegend(
      { { late, clAqua,
          steps
              ? "Nevyřízená žádost, u které uplynula lhůta pro aktuální krok přezkumu"
              : "Nevyřízená žádost, u které končí nebo uplynula lhůta pro přezkum\r\n(tj. nebyla vyřízena do 30 dnů od podání nebo se s ní ještě nezačalo pracovat)" } });
}
