#!/bin/bash
# fuzz.sh PRESET SECONDS JOBS ROOM...
# Runs the rooms' ...Fuzz suites with one seed after another, until the time is over or one fails.
set -euo pipefail
preset=$1 seconds=$2 jobs=$3
shift 3
filter='*Fuzz.*'
first=${DAMAGE_SEED:-$((RANDOM * 32768 + RANDOM))}
export ASAN_OPTIONS=${ASAN_OPTIONS:-max_allocation_size_mb=2048:handle_abort=1}  # a find must not exhaust the machine
logs=$(mktemp -d)
trap 'rm -rf "$logs"' EXIT

work() {
    local seed=$1 room log failed
    shift
    while :; do
        for room; do
            if ((SECONDS >= seconds)) || compgen -G "$logs/*.find" >/dev/null; then return; fi
            log=$logs/$room.$seed
            # A run takes seconds. One that hangs is a find too, and aborting it prints where it was.
            if ! DAMAGE_SEED=$seed timeout --signal=ABRT 600 \
                "build/$preset/test_$room" --gtest_filter="$filter" >"$log" 2>&1; then
                failed=$(awk '/^\[ RUN/ { name = $4 } /^\[  FAILED/ { exit } END { print name }' "$log")
                {
                    grep -a -m 3 -A 25 -E ': Failure$|Sanitizer: |runtime error: ' "$log" || tail -n 50 "$log"
                    echo "Found with seed $seed. Repeat it with:"
                    echo "    DAMAGE_SEED=$seed PRESET=$preset ./dev test $room '${failed:-$filter}'"
                } >"$log.find"
                return
            fi
        done
        seed=$((seed + jobs))
    done
}

echo "Fuzzing $* for $seconds s, from seed $first"
for ((job = 0; job < jobs; ++job)); do work $((first + job)) "$@" & done
wait
if compgen -G "$logs/*.find" >/dev/null; then
    cat "$logs"/*.find
    exit 1
fi
echo "Nothing found in $(ls "$logs" | wc -l) runs"
