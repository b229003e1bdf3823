// The texts of the widgets' own menus and dialogs in Czech: "Copy" in the menu of an entry field and the like.
#pragma once

void InstallCzechTexts();
