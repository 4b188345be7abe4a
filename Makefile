# `make run` and `make test` are all a fresh machine needs; they install what is missing.
BUILD := build/dev
CORES := $(shell nproc)

.PHONY: run test build configured bench sanitize windows windows-test packages
run: configured
	@cmake --build --preset dev --target tamiro tamiro-devserver
	@tools/run $(BUILD)

test: build
	@ctest --preset dev --parallel $(CORES)

bench: build
	@$(BUILD)/tests/bench/bench $(BUILD)

sanitize: packages
	@cmake --preset sanitize && cmake --build --preset sanitize && ctest --preset sanitize --parallel $(CORES)

# For learners: make windows TAMIRO_DESKTOP_FLAVOR=prd
windows:
	@tools/windows/build

windows-test: configured
	@cmake --build --preset dev --target tamiro-devserver
	@tools/windows/check

build: configured
	@cmake --build --preset dev

configured: packages
	@test -f $(BUILD)/build.ninja || cmake --preset dev

packages:
	@tools/install_packages
