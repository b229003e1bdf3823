// "Přepočet etapy studia": one faculty divides each field of a study into two cycles, and a student is in the second
// one when he has passed the final examination of the first.
#include "common/sql/statements.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

constexpr int kFieldCodeLength = 6;  // the code of a study with two fields joins two of them

// A stage that somebody gave the study by hand stays.
static QString StageOfField(Dataset& study, const QString& field, const QString& present) {
  if (!present.isEmpty() && present != "1C" && present != "2C") return present;
  const QString subject = GetFacultyParams().pmCharFak + field.leftJustified(kFieldCodeLength) + "900";
  const QVariant passed =
      Value("select count(*) from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZSPLSEM in ('S', 'U')",
            { { "STUDY", study["SIDENT"].Value() }, { "SUBJECT", subject } });
  return passed.toInt() > 0 ? "2C" : "1C";
}

static void UpdateStudyStage(Dataset& study) {
  const QString code = study["SOBOR"].Text(), secondField = code.mid(kFieldCodeLength, kFieldCodeLength);
  const QString first = StageOfField(study, code.left(kFieldCodeLength), study["SETAPA"].Text());
  const QString second = secondField.isEmpty() ? QString() : StageOfField(study, secondField, study["SETAPA2"].Text());
  if (first == study["SETAPA"].Text() && second == study["SETAPA2"].Text()) return;
  Change("update STUDIUM set SETAPA = :FIRST, SETAPA2 = :SECOND where SIDENT = :STUDY",
         { { "FIRST", first }, { "SECOND", second }, { "STUDY", study["SIDENT"].Value() } });
}

static bool RecomputeStudyStages() {
  if (!SameCode(Settings().FacultyCodeK, CurrentFaculty)) {
    ShowMsg("Není žádný výpočet etapy studia");
    return false;
  }
  // Where stages are semesters, who has none yet gets his at the next promotion. It would pass over a cycle.
  QueryRows studies = Rows(R"(
    select SIDENT, SPRIJMENI, SJMENO, SOBOR, SETAPA, SETAPA2 from STUD
     where SFAK = :FACULTY and SDRUH in ('M', 'B', 'N', '2')
       and (SETAPA is not null or not exists (select 1 from PARAMS where PATAG = SFAK and PAPOVYSETAPA is not null))
     order by SIDENT)",
                           { { "FACULTY", CurrentFaculty } });
  TFPokrok& progress = TFPokrok::The();
  const MainWindowLock lock;
  if (!progress.WaitForStart("Výpočet etapy studia (bez ohledu na nastavený filtr)", {},
                             OnListed("&Přepočítat", studies.Count())))
    return false;
  int done = 0;
  const ListWalk walk{ .Name = NameOfListedStudent,
                       .Stored = [&](Dataset&) { progress.LCoDelam.SetText(QString("Spočteno: %1").arg(++done)); } };
  const WalkEnd end = WalkInProgressWindow(studies, walk, UpdateStudyStage);
  if (end.Why != WalkEnd::Finished) ShowBatchEnd("Výpočet etapy studia přerušen", end);
  return true;
}

static const StudentCommands commands([](TFStudent& f) {
  f.MZkAfterPost.OnClick = [](TComponent*) {
    if (RecomputeStudyStages()) RefreshIfListed({ "SETAPA", "SETAPA2" });
  };
});
