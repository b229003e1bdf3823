/*
 * Binds read-only fields to the columns of a call and lays them out on three pages, of which the
 * user sees the one for the kind of the current row. CallPages has to run first, as it ties the
 * controls to the data source. What no column gives directly, such as the page, the text lengths
 * and the type of decision, is set by ShowCallOf and goes stale if that is not run for a new row.
 */
#include "domain/letters/calls/call_panel.h"

#include "domain/documents/delivery/delivery_record.h"
#include "domain/letters/calls/call_detail_dialog.h"

Item CallPanel::CallPages(DataSource& source) {
  // SVDZAPISU, SVHODINYOD and SVHODINYDO each feed two fields, because the enrolment and the
  // interruption page both show them.
  const std::pair<TDBEdit*, const char*> fields[] = {
    { &edtAkRok, "SVTEXT" },           { &edtOpatreni, "SVOPATRENI" },  { &edtDZapisu, "SVDZAPISU" },
    { &edtHodinyOd, "SVHODINYOD" },    { &edtHodinyDo, "SVHODINYDO" },  { &edtMisto, "SVZAPISMISTO" },
    { &edtMistoEn, "SVZAPISMISTOEN" }, { &edtDZapisuOd, "SVDZAPISU" },  { &edtDZapisuDo, "SVDZAPISUDO" },
    { &edtHodinyOd2, "SVHODINYOD" },   { &edtHodinyDo2, "SVHODINYDO" }, { &edtPoznamka, "SVPOZNAMKA" },
  };
  for (const auto& [edit, column] : fields) {
    edit->DataField = column;
    edit->SetDataSource(&source);
    edit->SetReadOnly(true);
  }
  for (const auto& [memo, column] : { std::pair(&mmoDuvodVyzvy, "SVDUVOD"), std::pair(&mmoADuvodVyzvy, "SVADUVOD") }) {
    memo->DataField = column;
    memo->SetDataSource(&source);
    memo->SetReadOnly(true);
    memo->SetHeight(54);
  }
  mmoDuvodVyzvy.SetFieldLabel("Důvod výzvy");
  mmoADuvodVyzvy.SetFieldLabel("Důvod výzvy pro tisk v angličtině");
  // Bound to no column: SVTEXT holds only an index, which ShowCallOf turns into words.
  edtTypRozhodnuti.SetReadOnly(true);
  pgc1.SetTabsVisible(false);
  const auto span = [](TEdit& from, TEdit& to) { return Row({ Fill(from), Label("Do:"), Fill(to) }); };
  const Item reasons =
      Row({ Fill(Col({ Row({ Label("Důvod výzvy"), Spring, lblDuvod }), mmoDuvodVyzvy })),
            Fill(Col({ Row({ Label("Důvod výzvy pro tisk v angličtině"), Spring, lblADuvod }), mmoADuvodVyzvy })) });
  const Item enrolment = Lines({
      { Label("Ak.rok harm.:"), edtAkRok, Label("Opatření děkana:"), edtOpatreni },
      { Label("Datum náhradního termínu zápisu:"), edtDZapisu, Label("Úřední hodiny studijního oddělení: Od:"), span(edtHodinyOd, edtHodinyDo) },
      { Label("Místo konání náhradního termínu zápisu:"), edtMisto, Label("Místo konání náhradního termínu zápisu (anglicky):"), edtMistoEn },
  });
  const Item interruption =
      Lines({
      { Label("Datum náhradního termínu zápisu na SO Od:"), span(edtDZapisuOd, edtDZapisuDo),
        Label("Úřední hodiny studijního oddělení: Od:"), span(edtHodinyOd2, edtHodinyDo2) },
      { Label("Termín opětovného zápisu do studia:"), edtPoznamka, Label("Typ rozhodnutí:"), edtTypRozhodnuti },
  });
  return In(pgc1, { In(tsvyzvaukonceni, { reasons }), In(tsvyzvazapis, { enrolment }), In(tsvyzvapopreruseni, { interruption }) });
}

void CallPanel::ShowCallOf(Dataset& rows) {
  // A closed or empty list gives empty texts, which lead to the page of reasons and to lengths of
  // 0.
  const auto column = [&](const char* name) { return rows.Active() && !rows.Empty() ? rows[name].Text() : QString(); };
  const QString type = column("TYPSOUBORU");
  pgc1.SetActivePage(type == "VYZVYZ" ? tsvyzvazapis : type == "VYZVYP" ? tsvyzvapopreruseni : tsvyzvaukonceni);
  SetEnabled({ mmoDuvodVyzvy, mmoADuvodVyzvy }, IsCallDocument(type));
  lblDuvod.SetText(QString("[%1/1333]").arg(column("SVDUVOD").size()));
  lblADuvod.SetText(QString("[%1/1333]").arg(column("SVADUVOD").size()));
  // The comparison makes an index of 0 or 1: "1" gives the second decision, while "0", an empty
  // text or one that is no number gives the first. On a call to enrol the same column is shown as
  // the academic year, but then this field is on a hidden page.
  edtTypRozhodnuti.SetText(InterruptionDecisions().value(column("SVTEXT").toInt() > 0));
}
