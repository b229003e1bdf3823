// A study goes on as a new one: in another field, faculty or programme.
#pragma once

// Set while one is written: the former state goes into the history in any case.
inline bool ContinuesExistingStudy = false;
