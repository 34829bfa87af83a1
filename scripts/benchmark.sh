#!/usr/bin/env bash
# Builds and runs the benchmarks, and prints a Markdown table; all else goes to standard error.
# A ratio is our time over that of the other library in the same run: below 1, we are faster.
# usage: scripts/benchmark.sh [folder of framework/benchmarks ...]     BENCHMARK_FILTER=regex picks rows
set -euo pipefail
cd "$(dirname "$0")/.."

# The threads of OpenMP would spin for milliseconds after their work, into the time of what comes next.
export OMP_WAIT_POLICY=passive

names=("$@")
[ $# -gt 0 ] || mapfile -t names < <(printf '%s\n' framework/benchmarks/*/*.cpp | cut -d/ -f3 | uniq)
{
  scripts/install-packages.sh tests
  cmake --preset release
  cmake --build --preset release --target "${names[@]/#/benchmark_}"
} >&2

rows='
  def short: if . > 0 then pow(10; [2 - (log10 | floor), 0] | max) as $f | (. * $f | round) / $f else . end;
  .benchmarks[]
  | (.name | gsub("/(manual_time|real_time|process_time|iterations:[0-9]+|min_time:[0-9.]+)"; "")) as $row
  | if .error_occurred then "| \($area) | \($row) | not measured: \(.error_message) | |"
    else "| \($area) | \($row) | \(.real_time | short) \(.time_unit) | \(if .ratio then .ratio * 100 | round / 100 else "" end) |"
    end'

folder=build/release/framework/benchmarks
status=0
echo '| Area | Benchmark | Our time | Ratio |'
echo '|---|---|--:|--:|'
for name in "${names[@]}"; do
  result=$folder/$name.json
  rm -f "$result"
  if "$folder/benchmark_$name" --benchmark_min_time=0.25 --benchmark_out="$result" >&2; then
    jq -r --arg area "$name" "$rows" "$result"
    ! grep -q '"error_occurred": true' "$result" || status=1
  else
    echo "| $name | the program failed | | |"
    status=1
  fi
done
exit $status
