// Columns that mean something only together, such as the street and the town of an address. Whoever posts one of them
// has seen the others: when a colleague has changed one meanwhile, Query refuses the post, or nobody's address would be
// stored. For all tables; the house names them.
#pragma once

inline std::vector<QStringList> WholeValues = {};
