// The container of older office documents, with one stream in it.
#pragma once

QByteArray CompoundFile(const QString& streamName, const QByteArray& stream);
