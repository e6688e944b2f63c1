#include "Core/Serialization/SerializationRegistry.h"
#include "Support.h"
#include <gmock/gmock.h>
