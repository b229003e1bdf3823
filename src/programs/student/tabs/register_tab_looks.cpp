// What the rows of the tab "Data SIMS" say by their texts, looks and hints, and its legend.
#include <QRegularExpression>

#include "common/forms/grid_columns_and_drawing.h"
#include "programs/student/window/main_window.h"
#include "shell/icon_message_windows.h"

static QString GetStudyEndReasonText(const Field& reason) {
  static const QMap<int, QString> texts = {
    { 1, "úspěšné vykonání státní zkoušky" },
    { 2, "zanechal(a)" },
    { 3, "student nesplnil požadavky vyplývající ze st.pr. podle studijního a zkušebního řádu (§56, odst.1, písm. b)" },
    { 4, "odnětím akreditace stu.pr. (§56, odst.1, písm. c)" },
    { 5, "zánikem akreditace stu.pr. (§56, odst.1, písm. d)" },
    { 6, "vyloučením ze studia podle §65, odst.1, písm. c)" },
    { 7, "vyloučením ze studia podle §67" },
    { 8, "úmrtím" },
    { 9, "převodem/přestupem" },
    { 10, "převedením na základě zákona" },
    { 11,
      "zánikem akreditace studijního programu v důsledku zániku institucionální akreditace (§56, odst. 1 písm. e)" },
    { 12, "zánikem oprávnění uskutečňovat studijní program (§56 odst. 1 písm. f)" },
    { 13,
      "neplatnost vykonání státní zkoušky nebo její součásti nebo obhajoby disertační práce podle §47e, §47f a §47g" },
    { 20, "úspěšné ukončení krátkodobého stud. pobytu cizince" }
  };
  const int code = reason.Text().toInt();
  return code == 0 ? QString() : texts.contains(code) ? QString::number(code) + "-" + texts[code] : "???";
}

// Compares the row with the study open in the window. The whole VSFAK decides the ground and its
// first two characters the ink: for an own faculty "AB1", a row "AB1" gets the legend's ground,
// "AB2" stays plain and "CD1" gets the legend's grey ink.
static void PaintCell(TFStudent& f, Field& field, CellStyle& style) {
  Dataset &row = f.QSIMS, &study = f.QStud1;
  if (row.Empty() || !study.Active()) return;
  const QString faculty = row["VSFAK"].Text(), own = study["SFAK"].Text();
  DrawColoredCell(field, style, faculty == own ? f.LLegSims02.Ground() : Color(clWhite),
                  faculty.left(2) == own.left(2) ? Color(clWindowText) : f.LLegSims04.Ink());
  // Faculty alone would also mark other studies there, so programme and day of entry must agree as
  // well.
  style.Bold = faculty == own && row["STUPR"].Text() == study["SSTUPR"].Text() &&
               row["DZAPIS"].AsDay() == study["SDSTUPR"].AsDay();
}

// Breaks after a tab, space or hyphen, at most 100 characters into a line, and only while at least
// 101 characters remain; a text of 100 stays whole. The match is greedy, so each line is as long
// as it can be. A longer run without such a character is not cut inside.
static QString InLines(QString text) {
  static const QRegularExpression line("(?=.{101})(.{1,99}[\\t -])");
  return text.replace(line, "\\1\n");
}

static void ExplainFreeTime() {
  const QStringList paragraphs{
    "Nezpoplatněná doba studia (NDS) = (standardní doba studia navýšená o 1 rok, ve dnech) - (počet dní, kdy student studoval dané studium anebo předchozí zanechaná studia, o kterých VŠ zákon říká, že se započítávají do odstudované doby)",
    "KLADNÁ hodnota - ještě nedošlo k překročení navýšené standardní doby studia. Studentovi v den výpočtu zbývá ještě uvedený počet dní, ve kterých může studovat zadarmo.",
    "ZÁPORNÁ hodnota - v den výpočtu už měl student vyčerpány všechny dny, kdy mohl studovat zadarmo. Rozdíl značí, o kolik překročil dobu studia, po kterou mohl studovat zadarmo.",
    "NULA - v den výpočtu měl student již vyčerpané všechny dny, kdy mohl studovat zadarmo.",
    "Výpočet NDS = datum, ke kterému byla spočítána hodnota ve sloupci NDS"
  };
  ShowInformationLeft(paragraphs.join("\n\r\n\r"));
}

static const StudentCommands commands([](TFStudent& f) {
  // The query does not deliver these two columns; they must be added before CalcFields can fill
  // them.
  for (const char* column : { "CUKONSTUD", "CPO_UKONSTUD" }) f.QSIMS.AddCalculated(column, DataType::Text, 150);
  f.QSIMS.CalcFields = [&row = f.QSIMS] {
    // The test is on UKONSTUD_U, while the text comes from UKONSTUD. The line below needs no test,
    // because an empty code already gives an empty text.
    if (!row["UKONSTUD_U"].IsNull()) row["CUKONSTUD"].Set(GetStudyEndReasonText(row["UKONSTUD"]));
    row["CPO_UKONSTUD"].Set(GetStudyEndReasonText(row["PO_UKONSTUD"]));
  };
  // The names here and below must be among the columns that RegisterTab adds at every
  // installation, since the result of FindColumn is used at once.
  for (const char* column : { "RNK_U", "STUPR_U", "STDOBSTUD_U", "PRERUSENI", "OBOR1", "OBOR2" })
    f.gSIMS.FindColumn(column)->SetAlignment(Align::Center);
  for (const char* column : { "DZAPIS_U", "DUKONSTUD_U", "DZAHVETA", "DUKOVETA" })
    f.gSIMS.FindColumn(column)->SetAlignment(Align::Right);
  f.gSIMS.OnCellStyle = [&f](Field& field, CellStyle& style) { PaintCell(f, field, style); };
  f.gSIMS.OnCellHint = [&f](Field& field) {
    // The hint explains the cell by DUVOD, a column of the query that the grid itself does not
    // show.
    return field.Name == "UBYTSTIP" && !field.IsNull() ? InLines(f.QSIMS["DUVOD"].Text()) : QString();
  };
  f.TLegendaNDS.OnClick = [](TComponent*) { ExplainFreeTime(); };
});
