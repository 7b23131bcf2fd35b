import { appendFileSync } from 'node:fs';

export interface Row {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  /** The value must not be above `most`, or not be below `least`. */
  readonly most?: number;
  readonly least?: number;
}

/** Notes one measurement for the table that `npm run bench` prints. */
export function report(row: Row): void {
  const file = process.env.ZELU_BENCH_ROWS;
  if (file) appendFileSync(file, `${JSON.stringify(row)}\n`);
  else console.log(row);
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] as number;
}

/** How often per second the operation runs, over about `duration` milliseconds after a short warm-up. */
export async function perSecond(operation: () => unknown, duration = 1000): Promise<number> {
  const run = async (length: number) => {
    const start = performance.now();
    let count = 0;
    while (performance.now() - start < length) {
      for (let each = 0; each < 20; each++) await operation();
      count += 20;
    }
    return (count * 1000) / (performance.now() - start);
  };
  await run(duration / 5);
  return run(duration);
}
