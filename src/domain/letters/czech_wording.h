// The small grammar of letters, decisions and mails: words in the case and gender that a Czech sentence asks for, or
// in English. Cases count as in Czech grammar from 1 to 7.
#pragma once

struct WordForm {
  int Case = 1;
  bool English = false;
  bool KeepCapital = false;  // at the beginning of a sentence; only for the words of persons, programmes and fields
};

// Tens of the code: 0x applicant, 1x student, 2x person interested, 5x he, 6x his, 7x he after a preposition, 9x dean,
// 10x rector; units: the case, 9 = salutation. Single words: 0 the ending "a" of a woman's verb, 8 "i" or "y",
// 32 "žadatele", 41 "Vážený pan" and the name, 49 "Vážený pane", 205 "kterého", 220 "narozeného", 230 "příslušný".
struct PersonWord {
  int Code = 0;
  QChar Gender = '1';  // "1" a man, "2" a woman
  bool English = false, KeepCapital = false;
  QString Name = {};  // for 41, in English also 49
};
QString DeclinePersonWord(const PersonWord& word);  // "???" for a code without a Czech word
QChar GetDeanGender(const QString& faculty);

struct PluralForms {
  QString One = {}, TwoToFour = {}, Many = {};  // "%d" is the number
};
QString FormatCzechPlural(int number, const PluralForms& forms);
QString GetDaysWord(const QString& count, bool english = false);  // "do 1 dne", "do 5 dnů"

// Names. Form, type of study and language by their codes.
// Case 0: as the faculty is called in lists.
QString GetFacultyNameInCase(const QString& faculty, const WordForm& wording);
QString GetStudyFormText(const QString& form, const WordForm& wording);  // "k prezenčnímu" in case 3
QString GetStudyTypeText(const QString& type, const WordForm& wording);  // 21, 24: neuter
QString GetStudyProgrammeWord(const WordForm& wording);
// "obor" or "specializace", as its name says.
QString GetFieldOfStudyWord(const QString& field, const WordForm& wording);
QString GetLanguageAdjective(const QString& language, const WordForm& wording);
QString GetTeachingLanguageText(const QString& language, bool english = false);  // " vyučovaného v anglickém jazyce"

struct TimeWording {
  bool English = false;  // then the time reads "9.00#am"
  bool OmitPreposition = false, AddCest = false;
};
QString FormatTimeOfDay(const QString& time, const TimeWording& wording = {});  // " ve 14:00 hodin"; "" for midnight
QString FormatCzechDate(const QString& date);                                   // "5.1.2024" → "5.ledna 2024"
