/*
 * Prints admission invitations in the layouts of the different faculties and looks for the
 * passages that depend on the exam terms, the kind of study and the applicant. InvitationHouse
 * holds one application with known dates and rooms, and its Print reads an Invitation from it,
 * lets the case change it and prints it on the proof. The first case checks wording. The second
 * stretches the contents to test the layout, then removes dates to see that the invitation is
 * reported as incomplete.
 */
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/letters/letter_house.h"
#include "shell/organisation_settings.h"

namespace {

using Of = OrganisationSettings;
using Faculty = QString Of::*;
// Pointers to members of the settings, so that one loop can give the same applicant to one layout
// after another. The null entry leaves the settings as they are and prints the general layout.
const Faculty kLayouts[] = { nullptr,           &Of::FacultyCodeA, &Of::FacultyCodeC, &Of::FacultyCodeD,
                             &Of::FacultyCodeE, &Of::FacultyCodeF, &Of::FacultyCodeG, &Of::FacultyCodeJ,
                             &Of::FacultyCodeK, &Of::FacultyCodeP, &Of::FacultyCodeR, &Of::FacultyCodeT };

struct InvitationHouse : LetterHouse {
  // The values are easy to tell apart in the printed text: 4711 is the applicant's number, 3 the
  // group, 22 the points. The second term, 12 June at 9:00, lies before the first, 14 June at
  // 14:00, so a mix-up of the two shows at once.
  InvitationHouse()
      : LetterHouse(R"(
          insert into BUDOVA (KOD, NAZEV, MHD) values ('HB', 'Hlavní', 'Tramvají 14');
          insert into MISTN (KOD, NAZEV, ZKRATKA) values ('X1', '12', 'm12'), ('X2', 'Velká posluchárna', 'VP');
          update PRIHLASKA
             set UDRUH = 'B', USTCISLO = '4711', UKOM = 3, UZK1KOLO = 22, UPMIS1 = 'X1', UPBUD1 = 'HB', UPMIS2 = 'X2', UPBUD2 = 'HB',
                 UMIS5 = 'X2', UBUD5 = 'HB', UUBUD1 = null, UUDAT2 = null,
                 UPDAT1 = to_date('14.06.2027 14:00', 'dd.mm.yyyy hh24:mi'), UPDAT2 = to_date('12.06.2027 09:00', 'dd.mm.yyyy hh24:mi'),
                 UDAT5 = to_date('14.06.2027 13:15', 'dd.mm.yyyy hh24:mi')
           where UIDENT = 1)",
                    { 4961, 7016 }) {
    // For() reads the application from NUCHA, not a study from STUD, only while the program isn't
    // 'S'. The value is set here because the base class must be built first.
    RunningProgram = 'U';
  }

  bool Print(Faculty faculty, bool english, const std::function<void(Invitation&)>& change) {
    // Copies the settings before the faculty code is overwritten and puts them back on leaving,
    // also after an exception. Otherwise a layout would leak into the next case.
    const auto restore = qScopeGuard([before = Settings()] { SettingsForTests() = before; });
    const LetterInputs letter = For(1, "POZV");
    // The layout follows from which setting equals the applicant's faculty, so the setting is made
    // to match him and his data stay untouched.
    if (faculty) SettingsForTests().*faculty = letter.Person["FAK"];
    Invitation invitation = ReadInvitation(letter.Person, "POZV", english);
    // Replaces the exams that were read by two known ones. Slot counts from 1 and names the term
    // of the exam, so slot 1 belongs to Terms[0].
    invitation.Exams = { { .Name = "Chemie", .Code = "MCH", .Type = "U", .Slot = 1 },
                         { .Name = "Fyzika", .Code = "F", .Type = "U", .Slot = 2 } };
    invitation.SignatoryName = "Podepsaná";
    invitation.SignatoryFunction = "proděkanka";
    // Comes last, so a case can override anything set above, the exams and the signatory included.
    // An empty function leaves the defaults.
    if (change) change(invitation);
    return PrintInvitation(invitation);
  }
};

}  // namespace

TEST_CASE("each faculty's invitation words its terms and conditions") {
  InvitationHouse house;
  using In = Invitation&;
  // Comma expressions keep such changes on one line, here and in the cases below.
  const auto doctoral = [](In in) { in.Kind = "D", in.Supervisor = "Jan Školitel, CSc."; };
  // The passages are looked for in the order given, so the order of the printed sections is tested
  // as well. Passages with "!" guard against parts that belong to another kind of study, another
  // round or another layout.
  const struct {
    Faculty At;
    QStringList Passages;
    std::function<void(In)> Change = {};
    bool English = false;
  } cases[] = {
    { nullptr,
      { "Chemie Fyzika", "z části chemie se dostavte dne 14.6.2027 ve 14:00 hodin do místnosti: 12, Hlavní.",
        "na oba předměty", "3. modré", "v příloze" } },
    { nullptr, { "held on 14.06.2027 at 2.00 pm in room No.: 12", "!Další důležité" }, {}, true },
    { nullptr,
      { "z části chemie se dostavte dne 14.6.2027 ve 14:00 hodin distančně: Odkaz.",
        "do místnosti: Velká posluchárna" },
      [](In in) {
        // Without room and building the first exam turns into a remote one and shows the note. The
        // second term gets the note too but keeps its room, and the room must win.
        in.Terms[0].Room = in.Terms[0].Building = "", in.Terms[0].RemoteNote = in.Terms[1].RemoteNote = "Odkaz";
      } },
    { &Of::FacultyCodeM, { "2. občanský", "!3. " }, doctoral },
    { &Of::FacultyCodeT,
      { "se koná 12.06.2027 a 13.06.2027", "do skupiny 3.", "1. občanský", "3. případně", "!z části" },
      [](In in) { in.Talent = true; } },
    { &Of::FacultyCodeG,
      { "4711", "PÍSEMNÁ ZKOUŠKA SE KONÁ: dne 14.6.2027 ve 14:00 hodin v místnosti č. m12 v budově Hlavní.", "ÚSTNÍ",
        "Výtisk č. 1", "!TALENT" } },
    { &Of::FacultyCodeG,
      { "THE WRITTEN", "pm CEST. Odkaz", "Copy 1", "THE TALENT", "in room no. X2 in the building of Hlavní.",
        "určených pozvánkou." },
      [](In in) { in.Terms[0].RemoteNote = "Odkaz", in.Terms[2] = in.Terms[1]; },
      true },
    { &Of::FacultyCodeG,
      { "TALENTOVÁ ZKOUŠKA SE KONÁ: dne 12.6.2027", "!14.6.2027" },
      [](In in) { in.Talent = true, in.Terms[2] = in.Terms[1]; } },
    { &Of::FacultyCodeC, { "v místnosti č. 12.", "indisponována a", "!12.6.2027" }, [](In in) { in.Woman = true; } },
    { &Of::FacultyCodeC, { "v budově Hlavní.", "!Prohlášení" }, [](In in) { in.ProgrammeCode = "VL"; } },
    { &Of::FacultyCodeC, { "V Ě C", "disertační", "školitele je doporučena", "Na vědomí", "Jan Školitel" }, doctoral },
    { &Of::FacultyCodeJ,
      { "Čas: 14:00 Místnost č.: 12 Budova: Hlavní K přijímací", "6. Aktuální" },
      [](In in) { in.Terms[1] = in.Terms[0]; } },
    { &Of::FacultyCodeJ,
      { "2. kolo", "15 minut", "- seznam", "- CV", "!Ostatní" },
      [](In in) { in.SecondRound = true, in.ProgrammeCode = "BP_KS"; } },
    { &Of::FacultyCodeP,
      { "z předmětu: Chemie (ústní část)", "zkoušce si povinně", "3. tuto", "test z předmětu chemie", "!Fyzika" },
      [](In in) { in.ChosenExam = "MCH"; } },
    { &Of::FacultyCodeR, { "od 13:15 do 13:45 hodin", "maturitního", "v 14:00 a končí v 15:15 hodin" } },
    { &Of::FacultyCodeR, { "končí v 16:00" }, [](In in) { in.Kind = "N", in.ProgrammeCode = "FX"; } },
    { &Of::FacultyCodeR,
      { "končí v 14:40" },
      [](In in) { in.Kind = "N", in.ProgrammeCode = "F_U", in.SecondFaculty = true; } },
    { &Of::FacultyCodeR,
      { "12.6.2027 od 9:00", "22 body.", "bylo upuštěno", "!100 bodů" },
      [](In in) { in.Kind = "D", in.LanguageWaived = true; } },
    { &Of::FacultyCodeA,
      { "jednokolová, ústní část z předmětů: Chemie, Fyzika", "!12.6.2027" },
      [](In in) { in.Exams[1].Slot = 1; } },
    { &Of::FacultyCodeA,
      { "dvoukolová z předmětů: Chemie (ústní část), ???FY (jazyk. test" },
      [](In in) { in.Exams[1] = { "", "FY", "", "J", 1, false }; } },
    { &Of::FacultyCodeA,
      { "do 28.2.2028.", "!rok nar.", "!Na vědomí" },
      [](In in) { in.Kind = "D", in.SecondRun = true, in.Year = "2027/2028"; } },
    { &Of::FacultyCodeD,
      { "radiologické", "14.6.2027", "následovně", "12.6.2027", "120 minut" },
      [](In in) { in.Kind = "N"; } },
    { &Of::FacultyCodeF,
      { "na den 14.6.2027.", "zařazena, má číslo 3.", "absolventkou", "Přílohy:", "!12.6.2027" },
      [](In in) { in.Woman = true; } },
    { &Of::FacultyCodeF,
      { "bakalářského diplomu", "!laborant", "!olympiády" },
      [](In in) { in.Kind = "N", in.ProgrammeCode = "FYTO"; } },
    { &Of::FacultyCodeE,
      { "Vaše ID přihlášky: 4711", "oba programy", "nikoliv na", "úrovni C1", "Tramvají 14" },
      [](In in) { in.Kind = "M", in.NeedsCzechCertificate = true; } },
    { &Of::FacultyCodeK,
      { "ID:4711", "14.6.2027 v místnosti: 12, Hlavní, od 14:00 hodin.", "!Výsledky" },
      [](In in) { in.AlternativeDate = true; } },
  };
  // Some passages hold reckoned times. With FacultyCodeR the test starts at 14:00 and ends at
  // 15:15 for the bachelor's default, at 16:00 for kind N with code FX, and at 14:40 for code F_U
  // with SecondFaculty set. FacultyCodeT prints the second term's 12 June together with the
  // following day.
  for (const auto& [faculty, passages, change, english] : cases) {
    CHECK(house.Print(faculty, english, change));
    house.Expect(passages);
  }
}

TEST_CASE("no invitation overlaps, leaves its page or the signature alone, and none is complete without its dates") {
  InvitationHouse house;
  // Twelve layouts, two kinds and two languages make 48 combinations, and each is printed once in
  // full and twice with dates missing.
  for (const Faculty& faculty : kLayouts) {
    for (const QString kind : { "B", "D" }) {
      for (const bool english : { false, true }) {
        // The loop variable refers to the array's own element, so the difference of the addresses
        // gives the index of the layout.
        INFO((&faculty - kLayouts), kind, english);
        CHECK(house.Print(faculty, english, [&](Invitation& in) {
          in.Kind = kind;
          in.Name = "Mgr. Maximiliána Alexandra Hohenberg-Schwarzwaldová Müllerová";
          in.Address = { "c/o Familie Oberhuber", "Bürgermeister-Wohlfarth-Straße 128b", "86343", "Königsbrunn",
                         "276" };
          // Fills two further terms, so that layouts with sections for them print these as well
          // and the page gets as full as it can here.
          in.Terms[2] = in.Terms[3] = in.Terms[0];
          // Fills up from two exams to eight. The size before each addition gives the slots 3, 4,
          // 5, 1, 2 and 3, so the terms are shared by several exams and no slot passes 5.
          while (in.Exams.size() < 8)
            in.Exams.push_back({ .Name = "Zeměpis", .Type = "U", .Slot = int(in.Exams.size() % 5) + 1 });
        }));
        // If the closing moves to another sheet, some text must go with it, so the last sheet may
        // not begin with the signatory's name.
        CHECK(!house.Proof.Words(LetterState.Sheets).startsWith("Podepsaná"));
        // Print reads the invitation afresh, so nothing of the long texts above remains. The rooms
        // are still there, but without a date for the first two terms the result must be false.
        CHECK(!house.Print(faculty, english, [&](Invitation& in) {
          in.Kind = kind;
          in.Terms[0].When = in.Terms[1].When = {};
        }));
        // Terms that are wholly empty must give false as well, without an exception.
        CHECK(!house.Print(faculty, english, [&](Invitation& in) {
          in.Kind = kind;
          in.Terms = {};
        }));
      }
    }
  }
  // Slots run from 1 to 5. A sixth has no term to refer to and must raise an error, not read past
  // the terms.
  CHECK_THROWS_AS(house.Print(nullptr, false, [](Invitation& in) { in.Exams[0].Slot = 6; }), Error);
}
