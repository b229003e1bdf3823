// Pictures from files and table rows: photographs of persons, logos, stamps. Whoever shows or prints one reads it here.
#pragma once

class QImage;

// Upright, in its own proportions and no larger than the given size; a photograph is decoded no larger than it is
// shown. Throws Error for anything that is no JPEG, PNG, BMP or GIF, and for pictures too large to be meant.
QImage ReadPicture(const QByteArray& bytes, const QSize& largest = {});
