/*
 * Shows a person's employment contracts in a read-only modal grid, with those of the given faculty
 * highlighted. OpenContracts runs the query at the start and again at each click of the check box
 * that adds contracts not valid today.
 */
#include "domain/persons/employment.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/persons/person_host.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

namespace {

struct TFStudZam : TVanteroForm {
  UI(TOraQuery, QStudZam)
  UI(TDBGrid, GStudZam)
  UI(TCheckBox, chNeplatne)
  UI(TButton, bZmiz)

  TFStudZam(const QString& personNumber, const QString& faculty);

 private:
  void OpenContracts();

  const QString personNumber_;
  DataSource source_{ &QStudZam };
};

TFStudZam::TFStudZam(const QString& personNumber, const QString& faculty)
    : TVanteroForm("FStudZam",
                   WorksOnApplications() ? "Zaměstnanecké úvazky uchazeče" : "Zaměstnanecké úvazky studenta"),
      personNumber_(personNumber) {
  Body({ Fill(GStudZam), chNeplatne("Zobrazení &včetně aktuálně neplatných úvazků"), Buttons({}, { bZmiz("&Zmiz") }) },
       820, 280);
  AsksAtEscape = false;
  GStudZam.AddColumn("FAKNAZEV", "Fakulta", 160);
  GStudZam.AddColumn("IDORG", "Kód útvaru", 80);
  GStudZam.AddColumn("NAZEVORG", "Útvar", 180);
  GStudZam.AddColumn("DUVAZEKOD", "Úvazek od", 86, Align::Center);
  GStudZam.AddColumn("DUVAZEKDO", "Úvazek do", 86, Align::Center);
  GStudZam.AddColumn("TYPNAZEV", "Typ úvazku", 140);
  GStudZam.SetDataSource(&source_);
  // The faculty is captured by value, because the handler is still called after the constructor's
  // parameter may be gone.
  GStudZam.OnCellStyle = [this, faculty](Field&, CellStyle& style) {
    if (QStudZam["FAKULTA"].Text() == faculty) style.Ground = clMoneyGreen;
  };
  chNeplatne.OnClick = [this](TComponent*) { OpenContracts(); };
  QStudZam.ReadOnly = true;
  OpenContracts();
}

void TFStudZam::OpenContracts() {
  const char sql[] = R"(
    select z.*, nvl(f.NAZEV, '??? ' || z.FAKULTA) FAKNAZEV,
           case when z.ZAMESTNANI_TYP is not null then nvl(t.NAZEV, '??? ' || z.ZAMESTNANI_TYP) end TYPNAZEV
      from STUDZAM z
      left join FAK f on f.KOD = z.FAKULTA
      left join TUVAZEK t on t.KOD = z.ZAMESTNANI_TYP
     where z.OIDOS = :PERSON
       and (:EVERY = 1 or sysdate between nvl(z.DUVAZEKOD, sysdate - 1) and nvl(z.DUVAZEKDO, sysdate) + 1)
     order by z.FAKULTA, z.DUVAZEKOD, z.DUVAZEKDO, z.IDORG)";
  QStudZam.Close();
  QStudZam.SetSql(sql, { { "PERSON", personNumber_ }, { "EVERY", int(chNeplatne.Checked()) } });
  ExecQuery(QStudZam);
}

}  // namespace

void ShowEmployment(const QString& personNumber, const QString& faculty) {
  TFStudZam(personNumber, faculty).ShowModal();
}

// The key of the picture is a personal number.
static const Picture picture("FStudZam", [](const QString& key) {
  // An empty key opens the lowest OIDOS in STUDZAM, which is a person with at least one contract
  // on record.
  return new TFStudZam(key.isEmpty() ? Value("select min(OIDOS) from STUDZAM").toString() : key, CurrentFaculty);
});
