/*
 * Shows one row of POVINN in a modal, read-only window. The constructor does everything in order:
 * it lays out the controls, assigns their columns, reads the subject, binds the fields, and
 * finally derives from the bound values what has no column of its own. The common controls come
 * from SubjectControls; the names beside the codes are looked up separately.
 */
#include "domain/subjects/subject_detail.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/subjects/subject_controls.h"
#include "domain/subjects/subject_names.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {

// The boxes of type TEdit hold the names belonging to the codes in the bound TDBEdit boxes.
struct TPredmetEdit : TVanteroForm, SubjectControls {
  UI(TOraQuery, QPredm)
  DataSource SPredm{ &QPredm };
  UI(TDBEdit, EditVTYP, EditPGARANT, EditPATRRES5, EditPVYUCOVAN, EditVROZSAHROK, EditVVCEM, EditVMATKA)
  UI(TEdit, EVTyp, EPGarant, EPVyucovan, EVVCem, EVMatka)
  UI(TDBCheckBox, ChBPAtrRes8, ChBPAtrPridBody, ChBPLzeOpakovat, ChBPAtrRes7)
  UI(TButton, BNavrat)

  TPredmetEdit(const QString& code, int year, QChar group);

 private:
  void ShowNames(int year);
};

TPredmetEdit::TPredmetEdit(const QString& code, int year, QChar group) : TVanteroForm("PredmetEdit", "Předmět") {
  const Item teaching = Lines({
      { Label("Examinace předmětu"), Coded(EditVTYP, EVTyp) },
      { Label("Ústav - katedra"), Coded(EditPGARANT, EPGarant) },
      { Label("Vyučovaný"), Coded(EditPVYUCOVAN, EPVyucovan) },
      { Label("Druh předmětu"), Row({ EditPATRRES5, Gap(16), Label("Rozsah za ak.rok"), EditVROZSAHROK, Spring }) },
      { Label("Jednotka"), Coded(EditVVCEM, EVVCem) },
      { Label("&Výuku zajišťuje předmět"), Coded(EditVMATKA, EVMatka) },
      { Label("Poznámka"), EditPTEXT1 },
  });
  Body({ Names(), Semesters(), In(GBSem1("1. semestr"), { Extent(1) }), In(GBSem2("2. semestr"), { Extent(2) }), teaching,
         Grid(2, { ChBPAtrRes8("Ve zkuš. zprávě třídění po kroužcích"), ChBPAtrPridBody("Je to předmět \"Přidělené body\""),
                   ChBPLzeOpakovat("Lze předmět zapisovat opakovaně"), ChBPAtrRes7("Povolen pro zápis po webu") }),
         Attributes(), Spring, Buttons({}, { BNavrat("&Návrat") }) },
       660);
  for (TDBEdit* edit : { &EditPATRRES5, &EditVROZSAHROK }) edit->SetWidth(44);
  // The columns have to be assigned before BindFields connects the controls to the row.
  BindAttribute(ChBPAtrRes8, "PATRRES8");
  BindAttribute(ChBPAtrPridBody, "PATRPRIDBODY");
  BindAttribute(ChBPLzeOpakovat, "PLZEOPAKOVAT");
  BindAttribute(ChBPAtrRes7, "PATRRES7");
  // These boxes only display looked-up names and belong to no column, so nothing typed there could
  // be stored.
  for (TComponent* component : Components) {
    if (auto* edit = dynamic_cast<TEdit*>(component)) edit->SetReadOnly(true);
  }

  const Where subject = MakeSubjectCondition(code, year, group);
  QPredm.ReadOnly = true;
  // With year 0 several validities may match. The newest comes first, and that is the row shown.
  QPredm.SetSql("select * from POVINN where " + subject.Sql() + " order by VPLATIOD desc", subject.Values);
  RunQuery(QPredm);
  // The column can hold A, B or C, but a box is ticked for one value only. The value found
  // therefore becomes the ticked one: a row with B shows a tick, which it would not if the box
  // knew only A. This replaces the "T" set by BindAttribute.
  const QString part = QPredm["PATRPRIDBODY"].Text();
  ChBPAtrPridBody.ValueChecked = IsOneOf(part, "ABC") ? part : "A";
  BindFields(*this, SPredm);
  // Must follow BindFields, because the number of semesters is read from the radio group and not
  // from the query.
  GBSem2.SetVisible(HasTwoSemesters());
  ShowNames(year);
}

// Works from the texts of the bound boxes, so it too has to run after BindFields. The year matters
// only for the name of the subject in EditVMATKA; the others are plain code list entries.
void TPredmetEdit::ShowNames(int year) {
  EVTyp.SetText(GetCodeName("TYPYPOV", EditVTYP.Text()));
  EPGarant.SetText(GetCodeName("USTAV", EditPGARANT.Text()));
  EPVyucovan.SetText(GetCodeName("PVYUC", EditPVYUCOVAN.Text()));
  EVVCem.SetText(GetCodeName("VCEM", EditVVCEM.Text()));
  EVMatka.SetText(GetSubjectName(EditVMATKA.Text(), {}, year));
  EditVMATKA.SetHint(EVMatka.Text());
}

}  // namespace

void ShowSubjectDetail(const QString& code, int year, QChar group) { TPredmetEdit(code, year, group).ShowModal(); }

// The key of the picture is the code of a subject.
static const Picture picture("PredmetEdit", [](const QString& key) {
  return new TPredmetEdit(key.isEmpty() ? "INF111" : key, 0, 'M');
});
