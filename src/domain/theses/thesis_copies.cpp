// What a new thesis takes over from the one that it is a copy of. All that is not named here stays empty.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/theses/thesis_web_module.h"
#include "domain/theses/thesis_window.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"

// Fills the new row of a copy from its source and, for a rigorous copy, settles after saving
// whether the copy may stay. PrepareCopy takes the columns that the kinds share, then branches on
// the kind; a later Set overwrites an earlier one, so the order of the steps counts. The values go
// into Q1Dipl and annotation_, and the row must already be in insert state. FinishRigorousCopy
// works on the saved row instead and takes it back when its files cannot be copied.
static void Take(Dataset& copy, Dataset& source, const QStringList& columns) {
  for (const QString& column : columns) copy[column].Set(source[column].Value());
}

void TDiplEdit::PrepareCopy(Dataset& source) {
  const ThesisCopy kind = opening_.Copy;
  const auto take = [&](const QStringList& columns) { Take(Q1Dipl, source, columns); };
  const QDate today = Clock().date();
  take({ "DSKR", "DFAK", "DTYP", "DFST", "DJAZYK", "DNAZEV", "DANAZEV", "DCNAZEV", "DTEMA", "DATEMA", "DCTEMA",
         "DKLICSLOVA", "DKLICASLOVA", "DNEVEREJNA" });
  // An offer keeps DZAMEK empty and gets none of these dates from the source. The other kinds
  // start with DZAMEK "Z" and today's confirmation, whatever the state of the source was.
  if (kind != ThesisCopy::Offer) {
    take({ "DDVYPSANO", "DDZADANO", "DDPRIHLASEN" });
    Q1Dipl["DZAMEK"].Set("Z");
    Q1Dipl["DDPOTVRZENO"].Set(today);
  }
  // Rigorous copies and those after an interruption take the annotation without asking; the
  // setting is read just for the other two kinds, because || stops at the first true part.
  if (kind == ThesisCopy::Rigorous || kind == ThesisCopy::AfterInterruption ||
      ThesisSetting({ .Name = "kopie_stejny_student_polozky",
                      .Level = "anotace",
                      .ErrorCaption = "Chyba při zjišťování konf. parametru pro kopii anotace" }) == "1")
    annotation_ = LoadAnnotation(opening_.Thesis, source["DANOTACE"].Text());

  if (kind == ThesisCopy::Rigorous) return PrepareRigorousCopy(source);
  take({ "DFINANCEDOK" });
  if (kind == ThesisCopy::AfterInterruption) {
    take({ "DIDENT", "DPOVINN" });
    // Must come before TakeStudyTeachers, whose query looks for teachers of the faculty that DFAK
    // names by then.
    if (!opening_.Faculty.isEmpty()) Q1Dipl["DFAK"].Set(opening_.Faculty);
    return TakeStudyTeachers();
  }
  take({ "DOBOR", "DNOBOR", "DUSTAV", "DUSTAV2", "DVEDOUCI" });
  if (kind == ThesisCopy::Offer) {
    Q1Dipl["DSKR"].Set(QString::number(GetFacultyParams(Now("DFAK")).pmAktSkr));
    Q1Dipl["DDVYPSANO"].Set(today);  // without the source's deadline, which a thesis without a student must not have
  } else {
    take({ "DIDENT", "DPOVINN", "DVEDOUCI2", "DKONZULT1", "DKONZULT2", "DKONZULT3" });
    if (IsType("Z")) take({ "DCZVGARANT" });
  }
}

void TDiplEdit::TakeStudyTeachers() {
  static const QMap<QString, QString> columns = {
    { "S", "DVEDOUCI" }, { "K", "DKONZULT1" }, { "K2", "DKONZULT2" }, { "K3", "DKONZULT3" }
  };
  // An open start or end counts as today, so a teacher without dates is valid and one whose DDO
  // was yesterday is not. Of two valid rows with the same TYP the one with the higher ID wins,
  // because it is set last. A TYP without a row leaves its column empty.
  for (Dataset& teacher : Rows(R"(
           select S.ZAMKOD, S.TYP, Z.USTAV
             from ZAM2STUDIUM S join ZAM Z on Z.KOD = S.ZAMKOD
            where Z.FAKULTA = :FAK and S.SIDENT = :ID and S.TYP in ('S', 'K', 'K2', 'K3')
              and :TODAY between nvl(trunc(S.DOD), :TODAY) and nvl(S.DDO, :TODAY)
            order by S.ID)",
                               { { "FAK", Now("DFAK") }, { "ID", Study() }, { "TODAY", Clock().date() } },
                               "Nelze zjistit nové vedoucího/konzultanty")) {
    Q1Dipl[columns[teacher["TYP"].Text()]].Set(teacher["ZAMKOD"].Text());
    if (teacher["TYP"].Text() == "S") Q1Dipl["DUSTAV"].Set(teacher["USTAV"].Text());
  }
}

void TDiplEdit::PrepareRigorousCopy(Dataset& source) {
  if (!IsOneOf(source["DTYP"].Text(), "DI")) {
    // LoadThesis has already inserted the row, so it is cancelled before Abort breaks off the
    // loading.
    Q1Dipl.Cancel();
    ShowWarning("Původní práce není požadovaného typu (diplomová, disertační). Kopii nelze vytvořit.");
    throw Abort();
  }
  Take(Q1Dipl, source, { "DUSTAV", "DUSTAV2", "DDODEVZDANI", "DDODEVZDANIELEKTRONICKE" });
  // The source's type lives on as the conclusion: a source of type D gives DTYP G with DZAVER D.
  Q1Dipl["DZAVER"].Set(source["DTYP"].Text());
  Q1Dipl["DTYP"].Set("G");
  Q1Dipl["DOBHAJOBA"].Set("U");
  Q1Dipl["DFAK"].Set(opening_.Faculty);
  Q1Dipl["DIDENT"].Set(opening_.Study);
  Q1Dipl["DKOPIEDID"].Set(opening_.Thesis);
  if (ThesisSetting(
          { .Name = "rigorozni_formou_kopie", .ErrorCaption = "Chyba při zjišťování konf. parametru pro kopii riga" })
          .toLower() == "puvodni")
    Take(Q1Dipl, source,
         { "DVEDOUCI", "DOPONENT", "DOPONENT2", "DOPONENT3", "DOPONENT4", "DKONZULT1", "DKONZULT2", "DKONZULT3" });

  QueryRows study = Rows("select SOBOR, SNOBOR1 from STUDIUM where SIDENT = :ID", { { "ID", opening_.Study } });
  // A field is taken from the rigorous study just when its setting is 1. Another value leaves the
  // column empty, and an empty answer is also reported to the user.
  const auto fieldOfStudy = [&](const QString& setting, const QString& word, const char* column) {
    const QString value =
        ThesisSetting({ .Name = setting,
                        .Faculty = opening_.Faculty,
                        .Default = "0",
                        .ErrorCaption = "Chyba při zjišťování konf. parametru pro " + word + " práce" });
    if (value.isEmpty()) ShowMsg("Nenalezen parametr pro " + word + " práce");
    return value == "1" ? study[column].Text() : QString();
  };
  Q1Dipl["DOBOR"].Set(fieldOfStudy("obor", "obor", "SOBOR"));
  Q1Dipl["DNOBOR"].Set(fieldOfStudy("nobor", "obor SIMS", "SNOBOR1"));
  LPrilohaPozor.SetVisible(
      ThesisSetting({ .Name = "rigorozni_formou_kopie_soubory", .Faculty = opening_.Faculty }) == "1" &&
      Value("select count(*) from DIPL2DOC where DID = :DID", { { "DID", opening_.Thesis } }).toInt() > 0);
}

// The web application sees only a committed thesis, so a copy that does not get its files is deleted again.
bool TDiplEdit::FinishRigorousCopy() {
  const int copy = Q1Dipl["DID"].AsInt();
  if (CopyThesisFiles(opening_.Thesis, copy)) return true;
  const QString failure = QString("Zrušení zkopírované práce se nezdařilo (ID %1)").arg(copy);
  // The annotation and file rows go before the DIPL row that they belong to, and one commit covers
  // them together with the study's diploma field.
  DbTransaction together;
  for (const QString table : { "DIPL_ANOTACE", "DIPL2DOC", "DIPL" })
    Change("delete from " + table + " where DID = :DID", { { "DID", copy } }, failure);
  // StoreThesis has already written the diploma field of the copy to the study, so the value that
  // LoadStudent read goes back.
  StoreDiplomaField(Study(), { student_.DiplomaField, diplomaField_.SetStudy });
  together.Commit();
  return false;
}
