/** A damped spring that swings past its target: its ratio is below 1. */
export interface SpringSpec {
  /** Natural angular frequency, per second. */
  readonly frequency: number;
  readonly damping: number;
}

export const springOfMass = (mass: number, stiffness: number, damping: number): SpringSpec => ({
  frequency: Math.sqrt(stiffness / mass),
  damping: damping / (2 * Math.sqrt(stiffness * mass)),
});

export const springOfResponse = (seconds: number, damping: number): SpringSpec => ({ frequency: (2 * Math.PI) / seconds, damping });

const SETTLING_EPSILON = 0.001;

/** One animated number. It goes on from its present speed when it gets a new target. */
export class SpringValue {
  current: number;
  target: number;
  velocity = 0;
  #spec: SpringSpec | undefined;

  constructor(value: number) {
    this.current = this.target = value;
  }

  get isActive(): boolean {
    return this.#spec !== undefined;
  }

  animateTo(target: number, spec: SpringSpec): void {
    this.target = target;
    this.#spec = this.current === target && this.velocity === 0 ? undefined : spec;
  }

  jumpTo(value: number): void {
    this.current = this.target = value;
    this.velocity = 0;
    this.#spec = undefined;
  }

  /** Moves along the exact solution, so that long steps end at the same place as short ones. */
  advance(seconds: number): void {
    if (!this.#spec || !(seconds > 0)) return;
    const { frequency, damping } = this.#spec;
    const offset = this.current - this.target;
    const pull = damping * frequency;
    const swing = frequency * Math.sqrt(1 - damping ** 2);
    const decay = Math.exp(-pull * seconds);
    const [cos, sin] = [Math.cos(swing * seconds), Math.sin(swing * seconds)];
    const b = (this.velocity + pull * offset) / swing;
    this.current = this.target + decay * (offset * cos + b * sin);
    this.velocity = decay * ((b * swing - offset * pull) * cos - (offset * swing + b * pull) * sin);
    if (Math.max(Math.abs(this.current - this.target), Math.abs(this.velocity)) <= SETTLING_EPSILON) this.jumpTo(this.target);
  }
}
