// For the one path of statements.
#pragma once

// Whether a DbTransaction is open, also when its connection is lost: what follows must not be stored without what came
// before.
bool InDbTransaction();
