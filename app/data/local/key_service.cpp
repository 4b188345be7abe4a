#include "app/data/local/key_service.h"

constinit const NotifierProvider<LateOpenings> lateOpeningsProvider;
constinit const NotifierProvider<SecretsNotKept> secretsNotKeptProvider;
