#include "app/data/local/key_service.h"

constinit const NotifierProvider<KeyServiceMissing> keyServiceMissingProvider;
constinit const NotifierProvider<LateOpenings> lateOpeningsProvider;
