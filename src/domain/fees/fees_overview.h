// "Přehled poplatků": the fees of the studies or applications in the filter, coloured by how far their collection has
// come, with the actions on all of them. The main windows open it from their fees menus.
#pragma once

void OpenFeesOverview();
