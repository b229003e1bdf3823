/*
 * Creates no item and answers "-1" whatever is requested.
 */
#include "codelists/new_code_list_item.h"

QString NewCodeListItem(const NewItem&) { return "-1"; }
