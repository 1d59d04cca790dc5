interface Figure {
  readonly name: string;
  readonly value: number;
  readonly unit?: string;
  readonly atMost?: number;
  readonly atLeast?: number;
}

/** Prints the last line of a benchmark: each figure with its limit. Fails the run when a limit is missed. */
export function report(...figures: readonly Figure[]): void {
  const missed = ({ value, atMost = Infinity, atLeast = -Infinity }: Figure) =>
    !(value <= atMost && value >= atLeast);
  const lines = figures.map((figure) => {
    const { name, value, unit = '', atMost, atLeast } = figure;
    const limit = atMost === undefined ? `at least ${atLeast}` : `at most ${atMost}`;
    return `${name} ${Number(value.toPrecision(3))}${unit} (${limit}${unit}${missed(figure) ? ': MISSED' : ''})`;
  });
  console.log(lines.join(', '));
  if (figures.some(missed)) process.exitCode = 1;
}

export function median(values: readonly number[]): number {
  return [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)]!;
}

/** The mean of the middle half: like a median, but finer where the values come in coarse steps. */
export function middleMean(values: readonly number[]): number {
  const quarter = Math.floor(values.length / 4);
  const middle = [...values].sort((one, other) => one - other).slice(quarter, values.length - quarter);
  return middle.reduce((sum, value) => sum + value, 0) / middle.length;
}
