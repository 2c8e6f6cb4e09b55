# Thin wrappers over the CMake presets. `make test PRESET=sanitize` picks another one.
PRESET ?= release
BUILD := $(if $(filter release,$(PRESET)),build,build-$(PRESET))
SOURCES = git ls-files -z -co --exclude-standard '*.cpp' '*.h'

.PHONY: all run test bench format check-format check-layers tidy packages clean

all: $(BUILD)/build.ninja
	cmake --build --preset $(PRESET) --target src/all

run: all
	$(BUILD)/pellora

test: $(BUILD)/build.ninja
	cmake --build --preset $(PRESET)
	ctest --preset $(PRESET) --parallel $(shell nproc)

bench: $(BUILD)/build.ninja
	cmake --build --preset $(PRESET) --target benchmarks
	@status=0; for program in $(BUILD)/bench/*_bench; do $$program || status=1; done; exit $$status

format: packages
	$(SOURCES) | xargs -0 clang-format -i

check-format: packages
	$(SOURCES) | xargs -0 -P $(shell nproc) -n 50 clang-format --dry-run --Werror

check-layers:
	tools/check-layers

# Builds first, for the generated and precompiled headers. `make tidy FILES=src/ui` looks at less.
FILES ?= src
tidy: all
	git ls-files -z -co --exclude-standard $(FILES) | grep -z '\.cpp$$' \
	    | xargs -0 -r -P $(shell nproc) -n 1 clang-tidy-19 -p $(BUILD) --quiet --warnings-as-errors='*'

packages:
	@tools/install-packages

$(BUILD)/build.ninja: | packages
	cmake --preset $(PRESET)

clean:
	rm -rf build build-*
