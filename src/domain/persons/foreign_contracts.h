// Contracts with foreign universities, which a study and its application may share.
#pragma once

// Of a study or application, as the program has it; a contract that the other one has, too, is only taken off this one.
// contract: only this one.
bool DeleteForeignContracts(int record, int contract = 0, bool byItself = false);
