// "Hromadné nastavení výsledku žádosti": decides the one open request of a type of every application in the list.
#pragma once

void ShowBulkRequestResults();  // the main window's list has rows
