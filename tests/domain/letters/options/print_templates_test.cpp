/*
 * Checks how a letter template is picked for a study and how its values turn into the JSON used
 * for printing. The first case fills the template table with rows that differ in type, faculty and
 * filter, then asks LoadPrintTemplate for several codes, once silently and once with messages. The
 * second passes field lists straight to BuildTemplatePrintJson and compares the whole string.
 */
#include "domain/letters/options/print_templates.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "domain/documents/output/template_values_json.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("print templates: the one for the faculty, the language and the person is found, or the reason told") {
  // to_number(null) in the first branch makes FILTR a number column for the whole union, so the
  // later plain nulls and the 90 fit. Filter 90 lets through SIDENT 2 alone, which is why ROZOPR
  // gives template 5 to study 2 and a refusal to study 1.
  TestHouse house(R"(
      delete from TISKSABLONA;
      update TISKTYP set GLOBALNI = 'A' where KOD = '15';
      insert into FILTRSEZNAM (ID, TABULKA, PODMINKA) values (90, 'STUD', 'SIDENT = 2');
      insert into TISKSABLONA (ID, TYP, FAKULTA, JAZYK, FILTR, POPISEK)
      select 1, '2', '90000', 'CZE', to_number(null), '' from DUAL union all
      select 2, '2', '90010', 'CZE', null, 'text_a:A
jiné
area_b:B
inum_FAK__c:C
arr_d:[1|a|b] D
arrm_e:[1|a|b] E' from DUAL union all
      select 3, '2', '90020', 'CZE', null, '' from DUAL union all
      select 4, '15', '90010', 'CZE', null, '' from DUAL union all
      select 5, '12', '90000', 'CZE', 90, '' from DUAL)");
  ShownMessages said;
  const struct {
    int Study;
    QString Code;
    int Id;
    std::string Said = {};
  } cases[] = {
    { 1, "2_SLPO", 2 },
    { 1, "2", 2 },
    { 1, "ROZUKS", 0, "Nelze tisknout." },
    { 1, "ROZOPR", 0, "Osoba nevyhovuje filtru textové šablony (č. 12)" },
    { 2, "ROZOPR", 5 },
    { 1, "NENI", -1, "Chyba při přípravě tisku (šablony): Nenalezena šablona pro písemnost NENI" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Code);
    QueryRows study = Rows("select * from STUD where SIDENT = :ID", { { "ID", one.Study } });
    CHECK(LoadPrintTemplate({ .Record = study, .Code = one.Code, .ShowMessages = false }).Id == one.Id);
    CHECK(said.Take() == "");
    const PrintTemplate found = LoadPrintTemplate({ .Record = study, .Code = one.Code });
    CHECK(said.Take().starts_with(one.Said));
    const TemplateFields& fields = found.Fields;
    // The prefix decides which list a field goes to: inum_FAK__c becomes FAK__c and arr_d becomes
    // d, while text_ and area_ stay in the name. The line "jiné" has no such prefix and drops out.
    if (found.Id == 2)
      CHECK((fields.Texts + fields.Areas + fields.Codes + fields.Choices + fields.MultiChoices).join(',') ==
            "text_a:A,area_b:B,FAK__c:C,d:[1|a|b] D,e:[1|a|b] E");
  }
}

TEST_CASE("template values: one JSON object whatever the texts hold") {
  TestHouse house;
  CHECK(BuildTemplatePrintJson({ .Signatory = TemplateSignatory(), .Values = { .Texts = { "a", " ", "b" } } }) ==
        R"({"hodnoty":["a","b"]})");
  // Name and value part at the first colon and are trimmed, so 9:00 stays whole. The blank entry
  // in "1; ;2" is dropped, and quotes and backslashes in a name are escaped so that they cannot
  // end the string.
  CHECK(BuildTemplatePrintJson(
            { .Faculty = "90010",
              .Language = "CZE",
              .Ident = "1",
              .Type = "24",
              .Original = "1",
              .RecordId = "8",
              .RequestId = "9",
              .NoSeal = true,
              .Signatory = TemplateSignatory{ .HandledBy = R"(A","x":"\)", .Name = "B" },
              .Values = { .Texts = { " a : 9:00 " }, .Choices = { "c:1" }, .MultiChoices = { "d:1; ;2" } } }) ==
        R"({"fakulta":"90010","jazyk":"CZE","sident":"1","typ":"24","orig":"1","suda":"","inp_podpisTyp":"",)"
        R"("pecetit":false,"id_zaznamu":"8","inp_vyrizuje":"A\",\"x\":\"\\","inp_podpisJmeno":"B","inp_cj":"",)"
        R"("inp_autor":"","hodnoty":{"a":"9:00"},"arr":{"c":"1","d":["1","2"]}})");
}
