// Unpacks the deflate method with a window of 64 kB, which zlib does not know; zip archives of large files use it.
#pragma once

QByteArray Inflate64(QByteArrayView packed, qsizetype size);  // exactly `size` bytes, else an Error
