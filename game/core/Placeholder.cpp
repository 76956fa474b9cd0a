#include "NumberTypes.h"
