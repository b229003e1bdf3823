/*
 * Checks how a postcode leads to a district and a country code to a name, where 203 gives none and
 * 703 does.
 */
#include "domain/codelists/places.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "test_house.h"

TEST_CASE("names of places") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  CHECK(GetDistrictByPostcode(" 90010") == "9001");
  for (const char* none : { "9001", "ABC", "" }) CHECK(GetDistrictByPostcode(none).isEmpty());
  CHECK(GetForeignCountryName("203").isEmpty());
  CHECK(GetForeignCountryName("703") == GetCodeName("ZEM", "703"));
}
