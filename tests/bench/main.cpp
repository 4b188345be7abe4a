#include "tests/bench/bench.h"

int main() { benchDecoding(); }
