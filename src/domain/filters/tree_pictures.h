// The pictures before the nodes of the trees and lists in which users choose fields of filters and sorts.
#pragma once
#include "platform/ui/controls.h"

enum TreePictureIndex {
  picFolder = 0,
  picNumber = 5,
  picDate = 6,
  picCondition = 7,
  picText = 8,
  picTable = 11,
  picSort = 12,
  picFavourites = 16
};

// For Images of a tree or list; drawn for its zoom.
std::function<QImage(int index)> TreePictures(const TControl& shownIn);
