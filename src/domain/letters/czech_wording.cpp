#include "domain/letters/czech_wording.h"

#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/options/signatory.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

using Cases = std::array<const char*, 7>;

// It also stands in the tables for cases that have no form, and DeclinePersonWord compares with
// it, so a changed text has to stay one that no real word equals.
static const char* const unknown = "???";

namespace {
// A code splits into tens and units: 13 is Tens 1 and case 3, "Studentovi"; 102 is Tens 10 and
// case 2, "Rektora". English has one form for all cases.
struct DeclinedWord {  // the units of its codes are the cases
  int Tens;
  Cases Man, Woman;
  const char *EnglishMan, *EnglishWoman;
};
}  // namespace

// clang-format off
static const DeclinedWord declinedWords[] = {
  { 0, { "Uchazeč", "Uchazeče", "Uchazeči", "Uchazeče", unknown, "Uchazeči", "Uchazečem" },
       { "Uchazečka", "Uchazečky", "Uchazečce", "Uchazečku", unknown, "Uchazečce", "Uchazečkou" }, "The Applicant",
       "The Applicant" },
  { 1, { "Student", "Studenta", "Studentovi", "Studenta", unknown, "Studentovi", "Studentem" },
       { "Studentka", "Studentky", "Studentce", "Studentku", unknown, "Studentce", "Studentkou" }, "The student",
       "The student" },
  { 2, { "Zájemce", "Zájemce", "Zájemci", "Zájemce", unknown, "Zájemci", "Zájemcem" },
       { "Zájemkyně", "Zájemkyně", "Zájemkyni", "Zájemkyni", unknown, "Zájemkyni", "Zájemkyní" }, "The Applicant",
       "The Applicant" },
  { 5, { "On", "Ho", "Mu", "Ho", unknown, "Něm", "Jím" },
       { "Ona", "Jí", "Jí", "Ji", unknown, "Ní", "Jí" }, "Him", "Her" },
  { 6, { "Jeho", "Jeho", "Jeho", "Jeho", unknown, "Jeho", "Jeho" },
       { "Její", "Jejího", "Jejímu", "Jejího", unknown, "Jejím", "Jejím" }, "His", "Her" },
  { 7, { "On", "Něj", "Němu", "Něj", unknown, "Něm", "Ním" },
       { "Ona", "Ní", "Ní", "Ni", unknown, "Ní", "Ní" }, "Him", "Her" },
  { 9, { "Děkan", "Děkana", "Děkanovi", "Děkana", unknown, unknown, "Děkanem" },
       { "Děkanka", "Děkanky", "Děkance", "Děkanku", unknown, unknown, "Děkankou" }, "The Dean", "The Dean" },
  { 10, { "Rektor", "Rektora", "Rektorovi", "Rektora", unknown, unknown, "Rektorem" },
        { "Rektorka", "Rektorky", "Rektorce", "Rektorku", unknown, unknown, "Rektorkou" }, "The Rector", "The Rector" },
};

namespace {
// Codes that the split into tens and case cannot express, such as the salutations with the unit 9,
// are found here whole. An empty English text means that the sentence needs no word there.
struct SingleWord {  // before the declined words: 51 and 71 are "He" where the other cases are "Him"
  int Code;
  const char *Man, *Woman, *EnglishMan, *EnglishWoman;
};
}  // namespace
static const SingleWord singleWords[] = {
  { 0, "", "a", "", "" },
  { 8, "i", "y", "", "" },
  { 9, "Vážený uchazeči", "Vážená uchazečko", "Dear applicant", "Dear applicant" },
  { 19, "Vážený studente", "Vážená studentko", "Dear student", "Dear student" },
  { 32, "Žadatele", "Žadatelky", "", "" },
  { 41, "Vážený pan", "Vážená paní", "Dear Mr", "Dear Ms" },
  { 49, "Vážený pane", "Vážená paní", "Dear Mr", "Dear Ms" },
  { 51, "On", "Ona", "He", "She" },
  { 71, "On", "Ona", "He", "She" },
  { 205, "Kterého", "Kterou", "", "" },
  { 220, "Narozeného", "Narozené", "", "" },
  { 230, "Příslušný", "Příslušná", "", "" },
};
// clang-format on

static QString PersonWordText(const PersonWord& word) {
  const bool man = word.Gender == '1', woman = word.Gender == '2';
  if (!word.English && !man && !woman) return word.Code == 0 ? "/a " : unknown;
  for (const SingleWord& single : singleWords) {
    if (single.Code != word.Code) continue;
    if (word.English) return woman ? single.EnglishWoman : single.EnglishMan;
    return woman ? single.Woman : single.Man;
  }
  const int grammaticalCase = word.Code % 10;
  for (const DeclinedWord& declined : declinedWords) {
    // Units 0, 8 and 9 are no cases. Skipping them keeps the index below within the seven forms.
    if (declined.Tens != word.Code / 10 || grammaticalCase < 1 || grammaticalCase > 7) continue;
    if (word.English) return woman ? declined.EnglishWoman : declined.EnglishMan;
    return (woman ? declined.Woman : declined.Man)[size_t(grammaticalCase - 1)];
  }
  // A missing word is made visible in Czech, but is simply left out in English.
  return word.English ? "" : unknown;
}

QString DeclinePersonWord(const PersonWord& word) {
  QString text = PersonWordText(word);
  // The Czech salutation 49, "Vážený pane", stays without the name. In English both 41 and 49 read
  // "Dear Mr" or "Dear Ms", which needs one.
  const bool takesName = word.Code == 41 || (word.English && word.Code == 49);
  if (takesName && !word.Name.isEmpty() && text != unknown) text += " " + word.Name;
  return word.KeepCapital ? text : text.toLower();
}

// Asks the table of signatories or the code list of faculties, depending on the installation's
// switch. With the former, SignatoryData holds this faculty's signatory afterwards, so whoever
// still needs another one there has to load it again.
QChar GetDeanGender(const QString& faculty) {
  QChar gender;
  if (UsesSignatoryTable) {
    LoadSignatory({ .Faculty = faculty, .Kind = '1' });
    const QString sex = SignatoryData.Pohl.left(1);
    // Letters are translated to the digits of PersonWord; a value that is already "1" or "2"
    // passes unchanged, and an empty one becomes a null character.
    gender = sex == "F" ? '2' : sex == "M" ? '1' : sex.isEmpty() ? QChar() : sex[0];
  } else {
    // Only "A" means a woman, and everything else, also an empty column, a man. The message below
    // can therefore come only from the table of signatories.
    gender = GetCodeListColumn("FAK", faculty, "DEKANPOHL") == "A" ? '2' : '1';
  }
  if (gender != '1' && gender != '2') ShowMsg("Nepodařilo se zjistit přechylování (děkan).");
  return gender;
}

// One for 1, TwoToFour for 2 to 4, Many for 0 and from 5 on, so 22 takes Many. The sign does not
// matter for the form but stays in the text: -3 takes TwoToFour and prints "-3".
QString FormatCzechPlural(int number, const PluralForms& forms) {
  const int size = std::abs(number);
  const QString& form = size == 1 ? forms.One : size >= 2 && size <= 4 ? forms.TwoToFour : forms.Many;
  return QString(form).replace("%d", QString::number(number));
}

// Gives the word alone, without the number. The count is compared as text, so just "1" is
// singular, and an empty count gives nothing.
QString GetDaysWord(const QString& count, bool english) {
  if (count.isEmpty()) return {};
  return count == "1" ? english ? "day" : "dne" : english ? "days" : "dnů";
}

// ---- names

QString GetFacultyNameInCase(const QString& faculty, const WordForm& wording) {
  QString name;
  if (wording.English) {
    name = GetCodeNameEn("FAK", faculty);
  } else if (wording.Case == 0) {
    name = GetCodeName("FAK", faculty);
  } else {
    // Cases 2 to 7 have columns of their own, as TEXT6 for case 6; the first case and values out
    // of range read TEXT.
    name = GetCodeListColumn("FAK", faculty,
                             wording.Case >= 2 && wording.Case <= 7 ? "TEXT" + QString::number(wording.Case) : "TEXT");
  }
  return name.isEmpty() ? unknown : name;
}

QString GetStudyFormText(const QString& form, const WordForm& wording) {
  struct Text {
    const char *Letters, *English, *To, *In, *By, *Name;  // cases 3, 6, 7 and any other
  };
  static const Text texts[] = {
    { "DMP", "full-time", "k prezenčnímu", "prezenční", "prezenční", "prezenční" },
    { "EK", "combined", "ke kombinovanému", "kombinované", "kombinovanou", "kombinovaná" },
    { "S", "distant", "k distančnímu", "distanční", "distanční", "distanční" },
    { "X", "other", "k jinému", "jiné", "jinou", "jiná" },
  };
  // For an unknown or empty form only case 3 leaves something, the bare preposition.
  static const Text none = { "", "", "ke ", "", "", "" };
  const Text* text = &none;
  for (const Text& one : texts) {
    // Only the first letter of the code decides. The test for an empty form must come first, as
    // form[0] needs a character; no letter stands in two rows, so the loop may run on.
    if (!form.isEmpty() && QString(one.Letters).contains(form[0])) text = &one;
  }
  if (wording.English) return text->English;
  return wording.Case == 3 ? text->To : wording.Case == 6 ? text->In : wording.Case == 7 ? text->By : text->Name;
}

// An unknown or empty type gives an empty text, in both languages. In English the case is ignored.
QString GetStudyTypeText(const QString& type, const WordForm& wording) {
  struct Text {
    char Letter;
    const char *English, *Of, *In, *Neuter, *Name;  // cases 2, 6, 21 and 24, any other
  };
  static const Text texts[] = {
    { 'B', "Bachelor's", "bakalářského", "bakalářském", "bakalářské", "bakalářský" },
    { 'D', "doctoral", "doktorského", "doktorském", "doktorské", "doktorský" },
    { 'M', "Master's", "magisterského", "magisterském", "magisterské", "magisterský" },
    { 'N', "Master's", "navazujícího magisterského", "magisterském navazujícím", "navazující magisterské",
      "magisterský navazující" },
    { 'R', "rigorosum", "rigorózního", "rigorózním", "rigorózní", "rigorózní" },
  };
  for (const Text& text : texts) {
    if (type.isEmpty() || type[0] != text.Letter) continue;
    if (wording.English) return text.English;
    return wording.Case == 2                          ? text.Of
           : wording.Case == 6                        ? text.In
           : wording.Case == 21 || wording.Case == 24 ? text.Neuter
                                                      : text.Name;
  }
  return {};
}

// The tables hold the words with a capital, and it is taken away here unless the sentence begins
// with them.
static QString Capitalised(const QString& text, const WordForm& wording) {
  return wording.KeepCapital ? text : text.toLower();
}

QString GetStudyProgrammeWord(const WordForm& wording) {
  static const Cases words = { "Studijní program", "Studijního programu", "Studijnímu programu", "Studijní program",
                               "Studijní program", "Studijním programu",  "Studijním programem" };
  // A case outside 1 to 7 falls back to the first form instead of reading beyond the table.
  return Capitalised(wording.English ? "Study programme"
                                     : words[wording.Case >= 1 && wording.Case <= 7 ? size_t(wording.Case - 1) : 0],
                     wording);
}

QString GetFieldOfStudyWord(const QString& field, const WordForm& wording) {
  static const Cases fields = { "Studijní obor", "Studijního oboru", "Studijnímu oboru", "Studijní obor",
                                "Studijní obor", "Studijním oboru",  "Studijním oborem" };
  static const Cases specialisations = { "Specializace", "Specializace", "Specializaci", "Specializaci",
                                         "Specializace", "Specializaci", "Specializací" };
  if (field.isEmpty()) return {};
  // The name itself decides: "spec" anywhere in it, in capitals or not, makes it a specialisation.
  const bool specialisation = field.contains("spec", Qt::CaseInsensitive);
  if (wording.English) return Capitalised(specialisation ? "Specialization" : "Field of study", wording);
  return Capitalised((specialisation ? specialisations
                                     : fields)[wording.Case >= 1 && wording.Case <= 7 ? size_t(wording.Case - 1) : 0],
                     wording);
}

QString GetLanguageAdjective(const QString& language, const WordForm& wording) {
  // No language means Czech.
  const QString code = language.isEmpty() ? "CZE" : language;
  if (wording.English) return GetCodeListColumn("JAZYK", code, "ANAZEV");
  static const QMap<QString, std::pair<const char*, const char*>> words = {
    { "CZE", { "český", "českém" } },         { "ENG", { "anglický", "anglickém" } },
    { "GER", { "německý", "německém" } },     { "FRE", { "francouzský", "francouzském" } },
    { "SLO", { "slovenský", "slovenském" } }, { "RUS", { "ruský", "ruském" } },
    { "SPA", { "španělský", "španělském" } }, { "CSE", { "český znakový", "českém znakovém" } },
    { "FIN", { "finský", "finském" } },
  };
  const auto word = words.find(code);
  // Only cases 1 and 6 have forms. Otherwise the code comes back as it was passed, so an empty
  // language stays empty here and does not become "CZE".
  if (word == words.end() || (wording.Case != 1 && wording.Case != 6)) return language;
  return wording.Case == 1 ? word->first : word->second;
}

QString GetTeachingLanguageText(const QString& language, bool english) {
  static const QMap<QString, std::pair<const char*, const char*>> words = {
    { "ENG", { "English", "v anglickém" } },
    { "FRE", { "French", "ve francouzském" } },
    { "GER", { "German", "v německém" } },
  };
  const auto word = words.find(language);
  // A language without an entry, Czech included, is shown by its code in quotes: " vyučovaného v
  // "ITA" jazyce". The entries carry their preposition because it varies, "v" or "ve".
  const QString quoted = "\"" + language + "\"";
  if (english) return " (in " + (word == words.end() ? quoted : word->first) + " language)";
  return " vyučovaného " + (word == words.end() ? "v " + quoted : word->second) + " jazyce";
}

// ---- dates and times

QString FormatTimeOfDay(const QString& time, const TimeWording& wording) {
  const QChar separator = wording.English ? '.' : ':';
  const int hours = time.section(separator, 0, 0).toInt(), minutes = time.section(separator, 1).toInt();
  // Text that is no number counts as 0, so an empty or unreadable time also gives nothing.
  if (hours == 0 && minutes == 0) return {};
  if (wording.English) {
    // Midnight has the hour 12 in this notation and passes the test for zeros above.
    if (time == "12.00#am") return {};
    QString text = time;
    if (const qsizetype mark = text.indexOf('#'); mark >= 0) text[mark] = ' ';
    return " at " + text + (wording.AddCest ? " CEST" : "");
  }
  // Czech says "ve" before hours whose spoken name begins like two, three or four. So 14 counts as
  // 4 and 20 to 23 as 2, all with "ve", while 11 counts as 1 and 10 as 0, with "v".
  const int spoken = hours > 19 ? 2 : hours >= 10 ? hours % 10 : hours;
  const QString preposition = wording.OmitPreposition ? "" : spoken >= 2 && spoken <= 4 ? " ve " : " v ";
  return preposition + time + " hodin";
}

QString FormatCzechDate(const QString& date) {
  static const char* const months[] = { "ledna ",    "února ", "března ", "dubna ", "května ",    "června ",
                                        "července ", "srpna ", "září ",   "října ", "listopadu ", "prosince " };
  const qsizetype first = date.indexOf('.'), second = date.indexOf('.', first + 1);
  // Without two dots, or with nothing before the first or between them, it is no such date and is
  // returned unchanged, as is one whose month is not 1 to 12.
  if (first < 1 || second < first + 2) return date;
  const int month = date.mid(first + 1, second - first - 1).toInt();
  if (month < 1 || month > 12) return date;
  // In "5.1.2024" the dots are at 1 and 3: "5." is kept with its dot, "ledna " brings the space,
  // and "2024" follows from position 4.
  return date.left(first + 1) + months[month - 1] + date.mid(second + 1);
}
