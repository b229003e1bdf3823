/*
 * Invents one person at a time and writes the row in OSOBA, with a visa row where the country
 * needs one. The constructor loads the towns once. After that Make draws sex, origin, birth date,
 * names and addresses from the dice, calls BirthNumber and AccountNumber for the numbers that
 * carry a check digit, and returns the part of the person that studies need. One PeopleMaker
 * should serve the whole run, since the next id and the birth numbers already given are kept in
 * it.
 */
#include "database/demo/people.h"

namespace {

// Both forms are written out because no single rule makes one from the other: Marek gives Marková,
// Veselý gives Veselá, and Krejčí stays as it is.
struct Surname {
  const char* Man;
  const char* Woman;
};

constexpr Surname surnames[] = {
  { "Novák", "Nováková" },
  { "Svoboda", "Svobodová" },
  { "Novotný", "Novotná" },
  { "Dvořák", "Dvořáková" },
  { "Černý", "Černá" },
  { "Procházka", "Procházková" },
  { "Kučera", "Kučerová" },
  { "Veselý", "Veselá" },
  { "Horák", "Horáková" },
  { "Němec", "Němcová" },
  { "Pokorný", "Pokorná" },
  { "Marek", "Marková" },
  { "Pospíšil", "Pospíšilová" },
  { "Hájek", "Hájková" },
  { "Jelínek", "Jelínková" },
  { "Král", "Králová" },
  { "Růžička", "Růžičková" },
  { "Beneš", "Benešová" },
  { "Fiala", "Fialová" },
  { "Sedláček", "Sedláčková" },
  { "Doležal", "Doležalová" },
  { "Zeman", "Zemanová" },
  { "Kolář", "Kolářová" },
  { "Krejčí", "Krejčí" },
  { "Navrátil", "Navrátilová" },
  { "Čermák", "Čermáková" },
  { "Urban", "Urbanová" },
  { "Vaněk", "Vaňková" },
  { "Blažek", "Blažková" },
  { "Kříž", "Křížová" },
  { "Kopecký", "Kopecká" },
  { "Kratochvíl", "Kratochvílová" },
  { "Bartoš", "Bartošová" },
  { "Vlček", "Vlčková" },
  { "Polák", "Poláková" },
  { "Musil", "Musilová" },
  { "Šimek", "Šimková" },
  { "Konečný", "Konečná" },
  { "Malý", "Malá" },
  { "Čech", "Čechová" },
  { "Štěpánek", "Štěpánková" },
  { "Kadlec", "Kadlecová" },
  { "Staněk", "Staňková" },
  { "Soukup", "Soukupová" },
  { "Holub", "Holubová" },
  { "Šťastný", "Šťastná" },
  { "Mareš", "Marešová" },
  { "Sýkora", "Sýkorová" },
  { "Moravec", "Moravcová" },
  { "Tichý", "Tichá" },
  { "Vávra", "Vávrová" },
  { "Říha", "Říhová" },
  { "Matoušek", "Matoušková" },
  { "Bláha", "Bláhová" },
  { "Ševčík", "Ševčíková" },
  { "Bureš", "Burešová" },
  { "Hruška", "Hrušková" },
  { "Mašek", "Mašková" },
  { "Dušek", "Dušková" },
  { "Pavlík", "Pavlíková" },
  { "Hrubý", "Hrubá" },
  { "Havlíček", "Havlíčková" },
  { "Janda", "Jandová" },
  { "Mach", "Machová" },
  { "Müller", "Müllerová" },
  { "Liška", "Lišková" },
  { "Chalupa", "Chalupová" },
  { "Chmelař", "Chmelařová" },
  { "Hlaváček", "Hlaváčková" },
  { "Žák", "Žáková" },
  { "Toman", "Tomanová" },
  { "Jirásek", "Jirásková" },
  { "Bednář", "Bednářová" },
  { "Cibulka", "Cibulková" },
  { "Červenka", "Červenková" },
  { "Ptáček", "Ptáčková" },
  { "Vacek", "Vacková" },
  { "Zelenka", "Zelenková" },
  { "Kozák", "Kozáková" },
  { "Nedvěd", "Nedvědová" },
  { "Řezníček", "Řezníčková" },
  { "Šindelář", "Šindelářová" },
  { "Žižka", "Žižková" },
  { "Zavadil", "Zavadilová" },
  { "Ondráček", "Ondráčková" },
  { "Vítek", "Vítková" },
  { "Rybář", "Rybářová" },
  { "Hanák", "Hanáková" },
  { "Drábek", "Drábková" },
  { "Kašpar", "Kašparová" },
};
constexpr const char* men[] = { "Jan",     "Jakub", "Tomáš",  "Adam",   "Ondřej",    "Vojtěch", "Matěj",   "Filip",
                                "Lukáš",   "David", "Daniel", "Martin", "Petr",      "Michal",  "Dominik", "Marek",
                                "Štěpán",  "Jiří",  "Josef",  "Václav", "František", "Antonín", "Patrik",  "Šimon",
                                "Kryštof", "Pavel", "Radek",  "Vít",    "Tadeáš",    "Oldřich", "Hynek",   "Čeněk" };
constexpr const char* women[] = { "Tereza",    "Anna",     "Eliška",   "Natálie",  "Adéla",  "Karolína", "Kristýna",
                                  "Lucie",     "Barbora",  "Kateřina", "Veronika", "Klára",  "Markéta",  "Nikola",
                                  "Michaela",  "Aneta",    "Marie",    "Jana",     "Petra",  "Zuzana",   "Hana",
                                  "Magdaléna", "Viktorie", "Simona",   "Šárka",    "Denisa", "Ludmila",  "Žaneta",
                                  "Radka",     "Johana",   "Emma",     "Růžena" };
constexpr const char* streets[] = { "Husova",     "Komenského", "Palackého",  "Masarykova", "Nádražní",
                                    "Školní",     "Zahradní",   "Krátká",     "Polní",      "Jiráskova",
                                    "Havlíčkova", "Tyršova",    "Lipová",     "Dvořákova",  "Smetanova",
                                    "Na Výsluní", "Pod Lesem",  "U Stadionu", "Nová",       "Dlouhá",
                                    "Mlýnská",    "Žižkova",    "Riegrova",   "Sadová",     "Květná" };

// Keeps everything foreign together, so that a person's name, town, post code and country agree.
// The arrays have fixed sizes and the dice choose among all their places, so a new country must
// fill every one; a place left out would be a null pointer.
struct Land {
  const char* Code;
  const char* Town;
  const char* Street;
  const char* PostCode;
  Surname Surnames[4];
  const char* Men[3];
  const char* Women[3];
  bool Visa;
};
constexpr Land lands[] = {
  { "703",
    "Trenčín",
    "Štúrova",
    "91101",
    { { "Kováč", "Kováčová" }, { "Horváth", "Horváthová" }, { "Varga", "Vargová" }, { "Hudák", "Hudáková" } },
    { "Marián", "Juraj", "Samuel" },
    { "Zuzana", "Ivana", "Dominika" },
    false },
  { "804",
    "Užhorod",
    "Korzo",
    "88000",
    { { "Ševčenko", "Ševčenko" }, { "Bondarenko", "Bondarenko" }, { "Kovalčuk", "Kovalčuk" }, { "Melnyk", "Melnyk" } },
    { "Andrij", "Dmytro", "Oleksandr" },
    { "Olena", "Iryna", "Sofija" },
    true },
  { "276",
    "Dresden",
    "Hauptstraße",
    "01097",
    { { "Schmidt", "Schmidt" }, { "Wagner", "Wagner" }, { "Fischer", "Fischer" }, { "Weber", "Weber" } },
    { "Jonas", "Felix", "Paul" },
    { "Lena", "Sophie", "Klara" },
    false },
  { "616",
    "Wrocław",
    "Świdnicka",
    "50066",
    { { "Kowalski", "Kowalska" }, { "Wiśniewski", "Wiśniewska" }, { "Nowak", "Nowak" }, { "Mazur", "Mazur" } },
    { "Piotr", "Michał", "Kacper" },
    { "Zofia", "Julia", "Maja" },
    false },
};

// Keeps only a to z once the accents are split off: "Dvořáková" becomes "dvorakova". Spaces,
// hyphens and letters that do not decompose are dropped.
QString Plain(const QString& text) {  // for addresses of mail
  QString plain;
  for (const QChar c : text.normalized(QString::NormalizationForm_D).toLower()) {
    if (c >= 'a' && c <= 'z') plain += c;
  }
  return plain;
}

}  // namespace

PeopleMaker::PeopleMaker(TableWriter& writer) : writer_(writer) {
  // Codes are compared as text, and those from 900000 up are left out. The lowest KOD in ICO for
  // the town's name serves as its school. The fixed order matters because the dice pick a town by
  // its place in the list.
  for (const QStringList& row : writer.Rows(
           R"(
            select KOD, NAZEV, PSC, KROK, (select min(KOD) from ICO where MISTO = OBEC.NAZEV)
              from OBEC
             where KOD < '900000'
             order by KOD)"))
    towns_.push_back({ row[0], row[1], row[2], row[3], row[4] });
}

// The first six digits are year, month and day, with 50 added to a woman's month. Three drawn
// digits follow, then one that makes the whole divisible by eleven. A woman born on 15 March 2001
// starts with 015315. Drawing 123 would need a check of 10, which is no single digit, so she draws
// again; 124 needs 0 and gives 0153151240.
QString PeopleMaker::BirthNumber(Dice& dice, const QDate& born, bool woman) {
  while (true) {
    const int six = born.year() % 100 * 10000 + (born.month() + (woman ? 50 : 0)) * 100 + born.day();
    const int three = dice.Below(1000);
    // The nine digits times ten go beyond 32 bits, hence qint64. The outer remainder turns 11 into
    // 0.
    const int check = int((11 - (qint64(six) * 10000 + three * 10) % 11) % 11);
    if (check == 10) continue;
    const QString number = QString("%1%2%3").arg(six, 6, 10, QChar('0')).arg(three, 3, 10, QChar('0')).arg(check);
    // Numbers are unique within this PeopleMaker; a repeated one is drawn again.
    if (birthNumbers_.contains(number)) continue;
    birthNumbers_.insert(number);
    return number;
  }
}

// The order of the draws is part of the result: a draw added, removed or moved changes what the
// dice give to everything after it.
Person PeopleMaker::Make(Dice& dice, const QDate& bornFrom, const QDate& bornTo, bool login) {
  Person person;
  person.Id = next_++;
  person.Woman = dice.Chance(55);
  person.Foreign = dice.Chance(8);
  person.Born = dice.Day(bornFrom, bornTo);
  // Seven apart, so that neighbouring ids do not give neighbouring numbers: person 1000002 gets
  // 10000014.
  person.Number = QString::number(10000000 + (person.Id - 1000000) * 7);
  // Drawn for Czechs too, though only foreigners use it.
  const Land& land = dice.Of(lands);
  const Surname& surname = person.Foreign ? dice.Of(land.Surnames) : dice.Of(surnames);
  person.Surname = person.Woman ? surname.Woman : surname.Man;
  person.Name = person.Foreign ? (person.Woman ? dice.Of(land.Women) : dice.Of(land.Men))
                               : (person.Woman ? dice.Of(women) : dice.Of(men));
  const Town& town = dice.Of(towns_);
  const Town& birthplace = dice.Chance(70) ? town : dice.Of(towns_);
  // Some foreigners were given one.
  if (!person.Foreign || dice.Chance(30)) person.BirthNumber = BirthNumber(dice, person.Born, person.Woman);
  // This is the earlier school, drawn apart from the home town. Foreigners get a fixed code
  // instead, and their own country.
  person.School = person.Foreign ? QString("999999999") : dice.Of(towns_).School;
  person.SchoolCountry = person.Foreign ? land.Code : "203";
  const QString plain = Plain(person.Name) + '.' + Plain(person.Surname);
  person.Mail = plain + QString::number(person.Id % 1000) + "@posta.test";
  const QString number = QString::number(dice.Between(1, 1900)) + '/' + QString::number(dice.Between(1, 60));
  // Only Czech women born more than 3000 days before the end of the range, roughly eight years,
  // can be married. They keep the drawn surname as the present one and get a second as the name at
  // birth.
  const bool married = person.Woman && !person.Foreign && person.Born.daysTo(bornTo) > 3000 && dice.Chance(40);
  const Surname& maiden = dice.Of(surnames);

  // An empty account also leaves OBANKA empty further down, so the two are filled together or not
  // at all.
  const QString account = login && dice.Chance(80) ? AccountNumber(dice) : QString();
  // Several values are drawn inside the braces. C++ evaluates a braced list from left to right, so
  // reordering these columns would change the data even though the row looks the same. Those
  // without a login get neither OLOGIN nor OMAIL; the private address in OUMAIL is there for
  // everyone.
  writer_.AddRow("OSOBA", {
    { "OIDENT", person.Id }, { "OIDOS", person.Number },
    { "OLOGIN", login ? "x" + QString::number(person.Id - 900000) : QString() }, { "OPRIJMENI", person.Surname },
    { "OJMENO", person.Name }, { "OROZEN", married ? maiden.Woman : "" }, { "OPOHL", person.Woman ? "2" : "1" },
    { "ODATNAR", person.Born }, { "ORODC", person.BirthNumber }, { "ORODST", married ? "2" : "1" },
    { "OOBC", person.Foreign ? land.Code : "203" }, { "OOBCQ", "1" }, { "OTRVCR", person.Foreign ? "N" : "A" },
    { "ORSTAT", person.Foreign ? land.Code : "203" },
    { "ORMISTO", person.Foreign ? QString(land.Town) : birthplace.Name },
    { "ORKROK", person.Foreign ? QString("7777") : birthplace.District },
    { "OMAIL", login ? plain + '@' + "skola.test" : QString() }, { "OUMAIL", person.Mail }, { "OPREDMOBIL", "+420" },
    { "OMOBIL", QString("6%1").arg(dice.Below(100'000'000), 8, 10, QChar('0')) },
    { "OULICE", person.Foreign ? land.Street : dice.Of(streets) }, { "OCPORI", number },
    { "OMESTO", person.Foreign ? QString(land.Town) : town.Name },
    { "OPSC", person.Foreign ? QString(land.PostCode) : town.PostCode },
    { "OOBEC", person.Foreign ? QString("999999") : town.Code },
    { "OKROK", person.Foreign ? QString("7777") : town.District }, { "OSTAT", person.Foreign ? land.Code : "203" },
    { "OJAKAADR", "T" }, { "OOP", person.Foreign ? QString() : QString::number(200'000'000 + dice.Below(9'000'000)) },
    { "OCPAS1", person.Foreign ? "P" + QString::number(1'000'000 + dice.Below(9'000'000)) : QString() },
    { "OVIZUMCR", person.Foreign && land.Visa ? "A" : "N" }, { "OZPOJISTOVNA", dice.Chance(70) ? "901" : "902" },
    { "OUCET", account }, { "OBANKA", account.isEmpty() ? "" : dice.Chance(60) ? "9010" : "9020" }, { "OVZDPR", "K" },
    { "OICO", person.School }, { "OSTATSS", person.SchoolCountry },
    { "OOBORSK", dice.Chance(75) ? "7941K41" : "1820M01" }, { "ORMAT", QString::number(person.Born.year() + 19) },
    { "OZTP", dice.Chance(1) ? "ZTP" : "" }
  });
  // The visa starts nineteen years after the end of the birth range, not after the person's own
  // birth, so all who are made with one range share the starting day.
  if (person.Foreign && land.Visa) {
    const QDate from = bornTo.addYears(19);
    writer_.AddRow("OSOBAVIZA", {
      { "OVOIDENT", person.Id }, { "OVTYP", "D" }, { "OVDPLATNOST", from },
      { "OVDOPLATNOST", from.addYears(dice.Between(1, 4)) }
    });
  }
  return person;
}

// The weighted sum of all ten digits must be divisible by eleven. The last digit has weight 1, so
// it can be worked out from the other nine. For 1234567 the sum is 153, which leaves 10, so the
// last digit is 1 and the account 12345671. Where 10 would be needed, another number is drawn.
QString AccountNumber(Dice& dice) {
  constexpr int weights[] = { 6, 3, 7, 9, 10, 5, 8, 4, 2, 1 };
  while (true) {
    const QString number = QString("%1").arg(dice.Between(1'000'000, 99'999'999) * 10, 10, 10, QChar('0'));
    int sum = 0;
    for (int i = 0; i < 9; ++i) sum += number[i].digitValue() * weights[i];
    const int last = (11 - sum % 11) % 11;
    // Going through a number drops the leading zeros that were needed only to line the digits up
    // with the weights.
    if (last < 10) return QString::number(number.left(9).toLongLong() * 10 + last);
  }
}
