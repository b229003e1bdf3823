// Shows the fields of the call on which a list of documents or calls stands, on the page of its kind.
#pragma once
#include "platform/data/data_source.h"
#include "platform/ui/forms.h"

struct CallPanel {  // a base of the windows that hold it
  UI(TPageControl, pgc1)
  UI(TTabSheet, tsvyzvaukonceni, tsvyzvazapis, tsvyzvapopreruseni)
  UI(TLabel, lblDuvod, lblADuvod)
  UI(TDBMemo, mmoDuvodVyzvy, mmoADuvodVyzvy)
  UI(TDBEdit, edtAkRok, edtOpatreni, edtDZapisu, edtHodinyOd, edtHodinyDo, edtMisto, edtMistoEn)
  UI(TDBEdit, edtDZapisuOd, edtDZapisuDo, edtHodinyOd2, edtHodinyDo2, edtPoznamka)
  UI(TEdit, edtTypRozhodnuti)

  Item CallPages(DataSource& source);
  void ShowCallOf(Dataset& rows);  // whenever their row changes
};
