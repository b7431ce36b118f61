// For builds that link the client library, which brings the remote calls themselves.
#include "platform/remote_client.h"

bool remoteClientMissing() { return false; }
