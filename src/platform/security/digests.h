// Digests and the cipher that partners of the system expect, and random bytes. Digests are hexadecimal in small
// letters.
#pragma once

QString Md5Hex(const QByteArray& bytes);
QByteArray Sha256(const QByteArray& bytes);
QString Ripemd160Hex(const QByteArray& bytes);
QString Crc32Hex(const QByteArray& bytes);
// Encrypts; adds no padding.
QByteArray Aes256Cbc(const QByteArray& wholeBlocks, const QByteArray& key, const QByteArray& initialisationVector);
QByteArray RandomBytes(int count);  // fit for keys
