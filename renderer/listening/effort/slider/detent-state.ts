/** How far, in steps, a drag must pull before the next step gives way. */
const BREAKOUT_THRESHOLD = 0.82;

export const clampIndex = (index: number, count: number): number => Math.min(Math.max(Math.trunc(index) || 0, 0), count - 1);

/** The steps of a slider, which hold the knob until it is pulled away. */
export class DetentState {
  readonly count: number;
  index: number;
  /** How far the drag has pulled since the last step, in steps. */
  pull = 0;

  constructor(count: number, index: number) {
    this.count = Math.max(2, Math.trunc(count) || 0);
    this.index = clampIndex(index, this.count);
  }

  get isLast(): boolean {
    return this.index === this.count - 1;
  }

  /** Answers the steps that it came to, in order. At the ends the pull goes on growing. */
  move(delta: number): number[] {
    if (!Number.isFinite(delta)) return [];
    this.pull += delta;
    const entered: number[] = [];
    const enter = (direction: 1 | -1) => {
      this.index += direction;
      this.pull -= direction;
      entered.push(this.index);
    };
    while (this.pull >= BREAKOUT_THRESHOLD && !this.isLast) enter(1);
    while (this.pull <= -BREAKOUT_THRESHOLD && this.index > 0) enter(-1);
    return entered;
  }

  select(index: number): void {
    this.index = clampIndex(index, this.count);
    this.pull = 0;
  }
}
