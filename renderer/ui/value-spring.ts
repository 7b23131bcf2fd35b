/** A number that moves like a weight on a spring. Each step jumps to the exact solution, so the frame rate changes nothing. */

const TAU = 2 * Math.PI;
/** Nearer to its target, and slower, than anybody can see. */
const REST_DISTANCE = 1e-6;
const REST_SPEED = 1e-5;

interface Coefficients {
  /** Above 0 it swings past its target, below 0 it creeps, and at 0 it arrives soonest without swinging. */
  readonly angularFrequency: number;
  readonly decayConstant: number;
}

export function springCoefficients(response: number, dampingRatio: number): Coefficients {
  const frequency = (TAU * Math.sqrt(Math.abs(1 - dampingRatio ** 2))) / response;
  return { angularFrequency: dampingRatio > 1 ? -frequency : frequency, decayConstant: (TAU * dampingRatio) / response };
}

export class ValueSpring {
  value = 0;
  /** Per second. */
  velocity = 0;
  target = 0;
  #response = 0;
  #dampingRatio = 0;
  #angularFrequency = 0;
  #decayConstant = 0;

  /** `response` is the time in seconds of one swing without damping. */
  constructor(response = 0.3, dampingRatio = 1) {
    this.setParameters(response, dampingRatio);
  }

  get settled(): boolean {
    return this.value === this.target && this.velocity === 0;
  }

  /** How far it could still swing from its target. */
  get oscillationAmplitude(): number {
    return Math.hypot(this.value - this.target, (this.velocity * this.#response) / TAU);
  }

  setParameters(response: number, dampingRatio: number): void {
    if (response === this.#response && dampingRatio === this.#dampingRatio) return;
    const { angularFrequency, decayConstant } = springCoefficients(response, dampingRatio);
    this.#response = response;
    this.#dampingRatio = dampingRatio;
    this.#angularFrequency = angularFrequency;
    this.#decayConstant = decayConstant;
  }

  /** How far it gets in that time on its way from 0 to a target. */
  valueAt(target: number, initialVelocity: number, time: number): number {
    const [w, c] = [this.#angularFrequency, this.#decayConstant];
    const pull = target * c - initialVelocity;
    if (w > 0) return target - Math.exp(-c * time) * ((pull * Math.sin(w * time)) / w + target * Math.cos(w * time));
    if (w === 0) return target - (target + pull * time) * Math.exp(-c * time);
    const [slow, fast] = [-w - c, w - c];
    const [slowly, fastly] = [Math.exp(slow * time), Math.exp(fast * time)];
    return target * (1 + ((c - w) * slowly + slow * fastly) / (2 * w)) - (initialVelocity * (slowly - fastly)) / (2 * w);
  }

  velocityAt(target: number, initialVelocity: number, time: number): number {
    const [w, c] = [this.#angularFrequency, this.#decayConstant];
    const pull = target * c - initialVelocity;
    if (w > 0) {
      const [sin, cos] = [Math.sin(w * time), Math.cos(w * time)];
      return Math.exp(-c * time) * ((pull * (c * sin - w * cos)) / w + target * (w * sin + c * cos));
    }
    if (w === 0) return (pull * (c * time - 1) + target * c) * Math.exp(-c * time);
    const [slow, fast] = [-w - c, w - c];
    const [slowly, fastly] = [Math.exp(slow * time), Math.exp(fast * time)];
    return (target * ((c - w) * slow * slowly + slow * fast * fastly) - initialVelocity * (slow * slowly - fast * fastly)) / (2 * w);
  }

  /** Lets so many seconds pass. */
  advance(seconds: number): void {
    if (!(seconds > 0)) return;
    const distance = this.target - this.value;
    const velocity = this.velocityAt(distance, this.velocity, seconds);
    this.value += this.valueAt(distance, this.velocity, seconds);
    this.velocity = velocity;
    if (Math.abs(this.value - this.target) < REST_DISTANCE && Math.abs(velocity) < REST_SPEED) this.snap(this.target);
  }

  /** Sends it elsewhere from where it is. An `impulse` adds the speed that the new pull would give it in so many seconds. */
  retarget(next: number, response: number, dampingRatio: number, impulse = 0): void {
    if (impulse > 0 && response > 0 && dampingRatio > 0) this.velocity += (next - this.target) * (TAU / response) ** 2 * impulse;
    this.setParameters(response, dampingRatio);
    this.target = next;
  }

  snap(value: number): void {
    this.value = this.target = value;
    this.velocity = 0;
  }
}
