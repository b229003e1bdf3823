/*
 * Checks the permanent and delivery addresses of the person window and whether the chosen contact
 * address can be used. Both addresses are seen through one set of references to their controls, so
 * the same rules for codes, characters and countries serve either. Checks are chained and stop at
 * the first refusal, which names the problem and points to a field. Two of them may also change
 * the row, by moving the contact address to or from the data box. What is demanded differs between
 * applications and studies, and in places between a university and other schools.
 */
#include "common/program_kind.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_checks.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_window.h"
#include "domain/persons/person_window_state.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/validation/address_checks.h"
#include "domain/validation/personal_data_checks.h"
#include "domain/validation/value_checks.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

static const QString kHome = "203", kAbroad = "7777";  // a country and a district

namespace {

// Holds references and no text, so a check reads what is entered at that moment. Permanent and
// Delivery fill it by position: a new or moved member must be changed in both, as all are of one
// type and the compiler would not notice a swap.
struct Address {
  TDBEdit &Street, &Number, &Town, &Postcode, &TownCode, &Part, &District, &Country;
};

}  // namespace

static Address Permanent(TFStudos& f) {
  return { f.EditOUlice, f.EditOCPori, f.EditOMesto, f.EditOPsc, f.EditOObec, f.EditOCobec, f.EditOKrok, f.EditOStat };
}

static Address Delivery(TFStudos& f) {
  return { f.EditOUliceP, f.EditOCPoriP, f.EditOMestoP, f.EditOPscP,
           f.EditOObecP,  f.EditOCobecP, f.EditOKrokP,  f.EditOStatP };
}

static bool CheckCodesAgree(const Address& a, bool permanent) {
  return CheckAddressCodes({ .OfApplicant = permanent,
                             .Country = EnteredText(a.Country),
                             .Postcode = &a.Postcode,
                             .District = &a.District,
                             .Town = &a.TownCode,
                             .TownPart = &a.Part,
                             .PostcodeLabel = LabelOf(a.Postcode).Text(),
                             .DistrictLabel = LabelOf(a.District).Text(),
                             .TownLabel = LabelOf(a.TownCode).Text(),
                             .TownPartLabel = LabelOf(a.Part).Text() });
}

// The codes of a former address still agree with each other when the person has moved within the district. An
// application brings its own.
static bool CheckTownOfCode(const Address& a) {
  const bool moved = a.Town.BoundField()->Changed() && !a.TownCode.BoundField()->Changed();
  const QString code = EnteredText(a.TownCode);
  // The name of the code need only begin the entered town, in any case of letters: \"Praha 4\"
  // agrees with \"Praha\". An empty name from the code list passes too, since every text starts
  // with an empty one. A real mismatch is a question the user may confirm, which is why bulk
  // import skips it.
  if (!moved || code.isEmpty() || EnteredText(a.Country) != kHome || PersonState.BulkImportActive ||
      EnteredText(a.Town).startsWith(GetCodeName("OBEC", code), Qt::CaseInsensitive))
    return true;
  return Ask({ a.TownCode }, "Položky " + Quoted(LabelOf(a.Town).Text()) + " a " + Quoted(LabelOf(a.TownCode).Text()) +
                                 " se dle číselníku neshodují.\r\nJe to v pořádku");
}

bool CheckPermanentAddress(TFStudos& f) {
  // The postcode is compulsory for a home address alone, and the town code where the person is
  // relevant to the register. Each code is checked by itself first, so the comparison between
  // codes at the end works with entries that have passed.
  const QString country = f.Now("OSTAT");
  return CheckFilled(f.EditOMesto, "trvalá adresa") &&
         CheckPostcode({ f.EditOPsc, "PSČ trvalé adresy", country == kHome }, country) &&
         CheckCodeListBinding(f.BTOStat, "stát trvalé adresy") &&
         CheckCode({ f.EditOKrok, "okres trvalé adresy", true }, { "KROK" }) &&
         CheckCode({ f.EditOObec, "kód obce trvalé adresy", PersonState.Facts.RegisterRelevant }, { "OBEC" }) &&
         CheckCode({ f.EditOCobec, "kód části obce trvalé adresy" }, { "COBEC" }) &&
         CheckCodesAgree(Permanent(f), true) && CheckTownOfCode(Permanent(f));
}

static bool CheckCharacters(const Address& a, const QString& of) {
  constexpr int foreign =
      Chars::Ascii | Chars::Czech | Chars::Latin | Chars::Digits | Chars::NameMarks | Chars::AddressMarks;
  constexpr int czech = Chars::Ascii | Chars::Czech | Chars::Digits | Chars::Separators;
  // An empty country counts as abroad here and gets the wider set of characters. At home the slash
  // is passed along for the street and the number, as in 123/4, but not for the town.
  const bool abroad = EnteredText(a.Country) != kHome;
  const QString slash = abroad ? "" : "/";
  return CheckEditChars({ a.Street, "Ulice " + of }, abroad ? foreign : czech, slash) &&
         CheckEditChars({ a.Number, "Číslo popisné/orientační " + of }, abroad ? foreign : Chars::Ascii | Chars::Digits,
                        slash) &&
         CheckEditChars({ a.Town, "Obec " + of }, abroad ? foreign : czech);
}

bool CheckAddressCharacters(TFStudos& f) {
  const auto czech = [](const Address& a, const QString& of) {
    return CheckCzechAddress(
        { .Street = &a.Street, .Number = &a.Number, .Country = &a.Country, .Town = &a.Town, .Label = of });
  };
  // The delivery address gets its Czech check for studies alone. Its characters are checked in
  // CheckStudentContact, at a university.
  return CheckCharacters(Permanent(f), "trvalé adresy") && czech(Permanent(f), "trvalé adresy") &&
         (WorksOnApplications() || czech(Delivery(f), "doručovací adresy 1"));
}

// District, country, town and its part must all lie at home, or all abroad.
static bool CheckOneCountry(const Address& a, const QString& of) {
  const bool abroad = EnteredText(a.District) == kAbroad;
  const QString town = EnteredText(a.TownCode), alike = " musí být oba v ČR nebo oba mimo ČR";
  // One side says abroad and the other at home, so equal values are the conflict: district 7777
  // with country 203 gives true twice and is refused. An empty district counts as one at home.
  if (abroad == (EnteredText(a.Country) == kHome)) return Refuse({ a.Country }, "Okres a stát " + of + alike);
  if (abroad && !EnteredText(a.Part).isEmpty())
    return Refuse({ a.Part }, "U adresy mimo ČR nesmí být vyplněna část obce");
  // Town codes beginning with 999 stand for places abroad and must go with district 7777. An empty
  // town code is accepted.
  return town.isEmpty() || abroad == town.startsWith("999") || Refuse({ a.District }, "Okres a obec " + of + alike);
}

static bool CheckResidence(TFStudos& f) {
  const bool resident = f.chbOTrvCR.Checked();
  // The tick and district 7777 exclude each other, so differing values are the good case. If the
  // tick takes no entry, the user could not resolve the conflict and it is let through.
  if (resident != (f.Now("OKROK") == kAbroad) || !TakesEntry(f.chbOTrvCR)) return true;
  return Refuse({ f.EditOKrok },
                resident ? "Při trvalém pobytu v ČR vyplňte trvalou adresu a okres trvalé adresy v ČR (ne 7777)"
                         : "Při trvalém pobytu mimo ČR vyplňte trvalou adresu a okres trvalé adresy mimo ČR (=7777)");
}

// The user cannot set an applicant's contact address, so he is offered both ways out.
static bool CheckApplicantDataBox(TFStudos& f) {
  const bool hasBox = !f.Now("ODS").isEmpty();
  // Consistent means a box together with contact S, or neither of them.
  if (hasBox == (f.Now("OJAKAADR") == "S")) return true;
  const QString contact = QString("Nastavit kontaktní adresu na \"%1\"").arg(hasBox ? "datová schránka" : "trvalá");
  const int chosen =
      ChooseOption({ .Options = { contact, hasBox ? "Vymazat datovou schránku" : "Vyplnit datovou schránku" },
                     .Caption = "Nesoulad položek\r\n\"" + f.rgOJakaAdr.Text().trimmed() + "\" a \"" +
                                LabelOf(f.editODS).Text() + "\".\r\nJak vyřešit?",
                     .Mode = 2 });
  // The first option adapts the contact address and the second deletes the box, and both let the
  // check pass. Filling in a box cannot be done from here, so that choice, like closing the
  // question, leads to the field and stops the save.
  if (chosen == 0) {
    f.QOsoba["OJAKAADR"].Set(hasBox ? "S" : "T");
  } else if (chosen == 1 && hasBox) {
    f.QOsoba["ODS"].Clear();
  } else {
    LeadTo(f.editODS);
    return false;
  }
  return true;
}

static bool CheckStudentContact(TFStudos& f) {
  const QString contact = f.Now("OJAKAADR");
  // A filled town is the sign that there is a delivery address at all; CheckDeliveryTown keeps to
  // the same rule.
  const bool delivery = !f.Now("OMESTOP").isEmpty();
  if (AtUniversity() && !CheckCharacters(Delivery(f), "doručovací adresy 1")) return false;
  if (delivery && (f.Now("OSTATP").isEmpty() || f.Now("OKROKP").isEmpty())) {
    return Refuse({ f.EditOPscP }, "Vyplňte stát a okres doručovací adresy 1");
  }
  if (contact == "P" && !delivery) {
    return Refuse({ f.EditOMestoP }, "Chcete-li použít jako kontaktní doručovací adresu 1, musíte ji vyplnit");
  }
  // An empty field is no obstacle if the service is active and a verified box of the person is
  // known.
  if (contact == "S" && f.Now("ODS").isEmpty() && (!IsSpslActive() || VerifiedBoxOf(PersonState.PersonId).isEmpty())) {
    return Refuse({ f.editODS }, "Chcete-li použít jako kontaktní adresu datovou schránku, musíte ji vyplnit");
  }
  if (contact == "K" && f.Now("OKOLEJ").isEmpty()) {
    return Refuse({ f.EditOKolej }, "Chcete-li použít jako kontaktní adresu kolej, musíte ji vyplnit");
  }
  // Without a district the comparison is skipped, because it would take the empty value for a
  // district at home.
  return f.Now("OKROKP").isEmpty() || CheckOneCountry(Delivery(f), "doručovací adresy");
}

bool CheckAddresses(TFStudos& f) {
  if (!CheckCodesAgree(Delivery(f), false) || !CheckTownOfCode(Delivery(f)) || !CheckResidence(f)) return false;
  if (!CheckOneCountry(Permanent(f), "trvalé adresy")) return false;
  // Applications at a university end here without a look at the contact address; at other schools
  // the applicant's data box is compared with it. Studies go through the checks for students.
  return WorksOnApplications() ? AtUniversity() || CheckApplicantDataBox(f) : CheckStudentContact(f);
}

// The contact address follows a data box that came or went. A search may have found it since the list was read.
static bool FollowDataBox(TFStudos& f) {
  const QString box = f.Now("ODS").isEmpty() ? VerifiedBoxOf(PersonState.PersonId) : f.Now("ODS");
  Field& contact = f.QOsoba["OJAKAADR"];
  // Nothing to do if the box is the stored one, or if there is none and the contact address does
  // not depend on it. Past this line the box is new, changed or lost.
  if (box == f.Before("ODS") || (box.isEmpty() && contact.Text() != "S")) return true;
  const bool delivery = !f.Now("OMESTOP").isEmpty();
  if (!box.isEmpty()) {
    contact.Set("S");
  } else if (!delivery && f.Now("OKOLEJ").isEmpty()) {
    // With neither a delivery address nor a dormitory, the permanent address is the one choice
    // left, so it is set without asking.
    contact.Set("T");
  } else if (f.rgOJakaAdr.Visible() && f.rgOJakaAdr.Enabled()) {
    return Refuse({ f.rgOJakaAdr }, "Nastavte jinou kontaktní adresu než \"datová schránka\"");
  } else {
    // Reached when the user cannot choose the contact address himself. Without a delivery address
    // the question is skipped and the permanent one set; otherwise a refusal of the question
    // selects the delivery address.
    contact.Set(!delivery || AskYesNo("DS je neplatná. Nastavit kontaktní adresu na trvalou", true) ? "T" : "P");
  }
  return true;
}

static bool CheckDeliveryCodes(TFStudos& f) {
  const QString country = f.Now("OSTATP");
  // A home country with no town does not yet make an address, so its postcode may stay empty.
  const bool needsPostcode = country == kHome && !f.Now("OMESTOP").isEmpty();
  return CheckCode({ f.EditOStatP, "stát doručovací adresy 1" }, { "ZEM" }) &&
         CheckCodeListBinding(f.BTOKrokP, "okres doručovací adresy 1") &&
         CheckCode({ f.EditOObecP, "kód obce doručovací adresy 1" }, { "OBEC" }) &&
         CheckCode({ f.EditOCobecP, "část obce doručovací adresy 1" }, { "COBEC" }) &&
         CheckPostcode({ f.EditOPscP, "PSČ doručovací adresy 1", needsPostcode }, country);
}

bool CheckDeliveryCodesAndDataBox(TFStudos& f) {
  if (!WorksOnApplications() && !CheckDeliveryCodes(f)) return false;
  // Comes last because it may change the contact address, which should not happen while the codes
  // are still being refused. It needs both the person registry and the active service.
  return !UsesPersonRegistry || !IsSpslActive(CurrentFaculty, true) || FollowDataBox(f);
}

bool CheckDeliveryTown(TFStudos& f) {
  if (WorksOnApplications() || !f.Now("OMESTOP").isEmpty()) return true;
  QString filled = UsesPersonRegistry ? f.Now("OSTATP") : QString();  // elsewhere it holds its default
  // The values are strung together just to learn whether one of them is filled; the resulting text
  // is not used.
  for (const char* column : { "OBYTP", "OULICEP", "OCPORIP", "OPSCP", "OKROKP", "OOBECP", "OCOBECP" })
    filled += f.Now(column);
  return filled.isEmpty() ||
         Refuse({ f.EditOMestoP },
                "U doručovací adresy musí být vyplněna obec, pokud jste v ní vyplnili nějaký jiný údaj");
}
