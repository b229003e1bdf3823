// Proves a save: its n-th statement is made to fail, for n = 1, 2, 3 … until the save needs fewer.
//
//   CheckAllOrNothing(house, { .Row = window.QPlans,
//                              .Type = [&] { window.bNovy.Click(); window.QPlans["OD"].Set("1.1.2027"); },
//                              .Save = [&] { window.bOK.Click(); } });
//
// After a refused save the whole database must equal what it was, and the row must hold what was typed. A save that
// went through in spite of the failure, or at the second attempt, must equal the one that nothing disturbed.
#pragma once
#include "test_house.h"

struct SaveUnderTest {
  Dataset& Row;                // a save is refused when it is still edited
  std::function<void()> Type;  // reads the row anew, begins its edit and fills it; writes nothing
  std::function<void()> Save;
};

// Answers how many saves were refused. The database is put back before every round, and stays saved after the last.
int CheckAllOrNothing(TestHouse& house, const SaveUnderTest& save);
