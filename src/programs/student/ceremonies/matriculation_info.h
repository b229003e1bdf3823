// The matriculation of the current study on the tab "Informace": its term and place, and the button that changes them.
#pragma once

void ShowMatriculationInfo();  // it follows the list by itself
