// What logs and the registration of a session say about the workstation.
#pragma once
#include "platform/data/session.h"

enum class ClientText { Log, Session };                   // the session's registration also holds the build number
QString GetClientInfo(ClientText use = ClientText::Log);  // " @W64:6.1SP0.0x64M0:1920x1080": system and screens
QString GetHostNameAndIp();
