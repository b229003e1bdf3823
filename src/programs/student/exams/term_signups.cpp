/*
 * Lists the terms of one examination for which a student has signed up, and prints a confirmation
 * of the current one. The given row must carry ZIDENT, ZPOVINN, ZSKR, ZSKR2 and PREDMET: the first
 * four are the key of the query, the last one names the subject in the letter. The other details
 * of the letter are taken from the listed row at the moment of the click.
 */
#include "programs/student/exams/term_signups.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "platform/ui/pictures.h"

namespace {

struct TFTerminZk : RowsWindow {
  UI(TShape, shOmluven)
  UI(TButton, btnPDF)

  explicit TFTerminZk(Dataset& exam);
};

TFTerminZk::TFTerminZk(Dataset& exam)
    : RowsWindow("FTerminZk", "Seznam přihlášených termínů ke zkoušce: " + exam["ZPOVINN"].Text(), "GTerm") {
  Body({ Fill(Grid), Legend({ shOmluven }), Buttons({ btnPDF("&PDF Potvrzení") }, { BZmiz("&Zmiz") }) }, 500, 300);
  shOmluven.SetGround(Color::Rgb(250, 216, 184));
  shOmluven.SetHint("Termín je omluven");
  Grid.AddColumn("ZTSTSKR", "Akad. rok", 80, Align::Center);
  Grid.AddColumn("ZTSTSEM", "Semestr", 70, Align::Center);
  Grid.AddColumn("ZTSTTYP", "Typ", 50, Align::Center);
  Grid.AddColumn("DATUMD", "Den", 100, Align::Center);
  Grid.AddColumn("DATUMC", "Hodina", 70, Align::Center);
  // The field is not looked at, so an excused term is coloured across its whole row.
  Grid.OnCellStyle = [this](Field&, CellStyle& style) {
    if (Shown["ZTSTVYSL"].Text() == "O") style.Ground = shOmluven.Ground();
  };
  // The name is copied into the handler because the row of the examination may be gone by the time
  // of the click, as it is for the picture below.
  btnPDF.OnClick = [this, name = exam["PREDMET"].Text()](TComponent*) {
    const auto text = [this](const char* column) { return Shown[column].Text(); };
    HromadnePIS({ .Code = "ZKPOTV",
                  .Examination = { .Name = name,
                                   .Date = text("DATUMD"),
                                   .Time = text("DATUMC"),
                                   .OtherRoom = text("JINAMISTNOST"),
                                   .Room = text("ZTMISTNOST"),
                                   .Building = text("ZTBUDOVA") } });
  };
  // The range of years brings in the sign-ups of an examination that runs on: ZSKR 2020 with ZSKR2
  // 2021 lists the terms of both. Type K is shown as empty and any other, even a missing one, as
  // "z". Day and hour are separate texts because the letter takes them apart.
  OpenRows(R"(
    select ZTSTSKR, ZTSTSEM, case when ZTSTTYP = 'K' then null else 'z' end ZTSTTYP, ZTSTVYSL, STUDENT,
           to_char(ZTDATUM, 'DD.MM.YYYY') DATUMD, to_char(ZTDATUM, 'HH24:MI') DATUMC, JINAMISTNOST, ZTMISTNOST, ZTBUDOVA
      from ZKTRMST join ZKTERMIN on TERMIN = ZTID
     where STUDENT = :STUDY and ZTSTZPOV = :SUBJECT and ZTSTVERSE = '1' and ZTSTSKR between :SKR and :SKR2
     order by ZTDATUM, ZTID)",
           { { "STUDY", exam["ZIDENT"].Value() },
             { "SUBJECT", exam["ZPOVINN"].Value() },
             { "SKR", exam["ZSKR"].Value() },
             { "SKR2", exam["ZSKR2"].Value() } });
}

}  // namespace

void ShowExamTermSignups(Dataset& exam) {
  TFTerminZk(exam).ShowRowsOrSay("Tato zkouška nemá žádné přihlášené termíny.");
}

// The join finds an examination that has a sign-up in its first year, and the alias supplies
// PREDMET, which the constructor reads.
static const Picture picture("FTerminZk", [](const QString&) {
  QueryRows exam = Rows(R"(
    select z.*, ZPOVINN PREDMET from ZKOUS z join ZKTRMST on STUDENT = ZIDENT and ZTSTZPOV = ZPOVINN and ZTSTSKR = ZSKR
     order by ZIDENT, ZMARX)");
  return new TFTerminZk(exam);
});
