# `make run` and `make test` are all a fresh machine needs; they install what is missing.
BUILD := build/dev

.PHONY: run test build bench sanitize windows windows-test packages
run: build
	@tools/run $(BUILD)

test: build
	@ctest --preset dev --parallel 4

bench: build
	@$(BUILD)/tests/bench/bench $(BUILD)

sanitize: packages
	@cmake --preset sanitize && cmake --build --preset sanitize && ctest --preset sanitize --parallel 4

# For learners: make windows TAMIRO_DESKTOP_FLAVOR=prd
windows:
	@tools/windows/build

windows-test: packages
	@test -f $(BUILD)/build.ninja || cmake --preset dev
	@cmake --build --preset dev --target tamiro-devserver
	@tools/windows/check

build: packages
	@test -f $(BUILD)/build.ninja || cmake --preset dev
	@cmake --build --preset dev

packages:
	@tools/install_packages
