/*
 * Takes one study with a certificate through checking, submitting and revoking a micro-credential,
 * with the request carried over from step to step in the database.
 */
#include "domain/rules/microcredentials.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("micro-credentials: a graduation with a certificate is not cancelled without a question") {
  TestHouse house("update STUDIUM set SCZV = 'C1' where SIDENT = 1");
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 1");
  study.Open();
  CHECK(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Submit, study));
  house.Run("update CZV_MC_MUNI set STAV = 'D'");
  // Once the state is 'D', the check asks: the first answer refuses, the second lets the same call
  // pass.
  ShownMessages said({ "Ne", "Ano" });
  CHECK_FALSE(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Revoke, study));
  CHECK(house.Rows("select STAV, STAVTXT from CZV_MC_MUNI").join(" ") == "R|k revokaci");
}
