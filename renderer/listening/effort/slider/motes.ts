/** Small lights that stream along a track and circle it like a helix. All lengths are pixels, all times seconds. */

export const MOTE_COUNT = 180;
/** Centre (2), radius, alpha, depth, defocus, stretch, rotation, colour variation, and one that is free. */
export const FLOATS_PER_INSTANCE = 10;

const SURGE_DECAY = 2;
const IGNITION_SURGE_DECAY = 5;
const IGNITION_LASTS_SECONDS = 0.5;
const FAINTEST_ALPHA = 0.003;

/** The slider as the lights see it. */
export interface SliderEffectsState {
  readonly trackStart: number;
  /** Where the filled part ends: the middle of the knob. */
  readonly trackEnd: number;
  readonly trackCenterY: number;
  readonly trackRadius: number;
  readonly knobCenterX: number;
  readonly knobCenterY: number;
  readonly knobWidth: number;
  readonly knobHeight: number;
  /** The length of the whole track. */
  readonly peakSpan: number;
  /** How much the last step is shown, from 0 to 1. */
  readonly emphasis: number;
  readonly isBoosted: boolean;
  readonly reducesMotion: boolean;
}

interface Mote {
  /** From the track's start. */
  x: number;
  readonly baseSpeed: number;
  speed: number;
  /** A push that fades. */
  surge: number;
  surgeDecay: number;
  readonly life: number;
  age: number;
  /** Around the track's axis. */
  angle: number;
  readonly baseSpin: number;
  spin: number;
  /** In radii of the track. */
  orbit: number;
  readonly restOrbit: number;
  orbitVelocity: number;
  readonly size: number;
  readonly baseDefocus: number;
  readonly brightness: number;
  /** Per second; 0 for one that doesn't twinkle. */
  readonly glintRate: number;
  readonly glintPhase: number;
  readonly variation: number;
  readonly seed: number;
  /** Where it was drawn last. */
  last: { readonly x: number; readonly y: number } | undefined;
}

/** What a frame needs beyond the slider's state. */
export interface MoteFrame {
  readonly state: SliderEffectsState;
  /** The canvas's corner in the slider. */
  readonly originX: number;
  readonly originY: number;
  readonly now: number;
  readonly frameSeconds: number;
}

const clamp = (value: number) => Math.min(Math.max(value, 0), 1);

function smoothstep(from: number, to: number, value: number): number {
  const t = clamp((value - from) / (to - from));
  return t * t * (3 - 2 * t);
}

const spanOf = ({ trackStart, trackEnd }: SliderEffectsState) => Math.max(1, trackEnd - trackStart);

export class Motes {
  readonly #random: () => number;
  #motes: Mote[] = [];
  #flowTime = 0;
  #ignitedAt = -Infinity;
  #isIgnitionPending = false;
  readonly #scratch = new Float32Array(MOTE_COUNT * FLOATS_PER_INSTANCE);
  readonly #order: number[] = [];
  /** What `pack` has written, the hindmost first. */
  readonly instances = new Float32Array(MOTE_COUNT * FLOATS_PER_INSTANCE);

  constructor(random = Math.random) {
    this.#random = random;
  }

  /** The next ones begin afresh. */
  clear(): void {
    this.#motes = [];
    this.#flowTime = 0;
  }

  /** Sends a burst along the track with the next step, if that comes soon. */
  ignite(now: number): void {
    this.#ignitedAt = now;
    this.#isIgnitionPending = true;
  }

  /** Moves all by so many seconds of flow. */
  advance(seconds: number, now: number, state: SliderEffectsState): void {
    const { trackRadius, peakSpan } = state;
    const field = Math.max(peakSpan, spanOf(state));
    const ignites = this.#isIgnitionPending && now - this.#ignitedAt < IGNITION_LASTS_SECONDS;
    this.#isIgnitionPending = false;
    this.#flowTime += seconds;
    if (this.#motes.length === 0) {
      this.#motes = Array.from({ length: MOTE_COUNT }, () =>
        ignites ? this.#burst(field, trackRadius) : this.#spawn(field, trackRadius, true),
      );
    } else if (ignites) {
      for (const mote of this.#motes) mote.surge += this.#between(0.25, 0.6) * field * mote.surgeDecay;
    }
    if (seconds <= 0) return;
    for (const [index, mote] of this.#motes.entries()) {
      this.#move(mote, seconds);
      const isPast = mote.x > field + trackRadius;
      if (!isPast && mote.age < mote.life) continue;
      const next = this.#spawn(field, trackRadius);
      if (isPast) Object.assign(next, { surge: mote.surge, surgeDecay: mote.surgeDecay });
      this.#motes[index] = next;
    }
  }

  /** Writes what is to be drawn to `instances`. Answers how many there are. */
  pack(frame: MoteFrame): number {
    this.#order.length = 0;
    for (const mote of this.#motes) if (this.#write(mote, frame, this.#order.length)) this.#order.push(this.#order.length);
    const depthOf = (slot: number) => this.#scratch[slot * FLOATS_PER_INSTANCE + 4] ?? 0;
    this.#order.sort((one, other) => depthOf(one) - depthOf(other));
    for (const [place, slot] of this.#order.entries()) {
      const from = slot * FLOATS_PER_INSTANCE;
      this.instances.set(this.#scratch.subarray(from, from + FLOATS_PER_INSTANCE), place * FLOATS_PER_INSTANCE);
    }
    return this.#order.length;
  }

  #between(from: number, to: number): number {
    return from + (to - from) * this.#random();
  }

  /** With a variance of 1. */
  #noise(): number {
    return this.#between(-1.732, 1.732);
  }

  /** One that enters from the left, or that has been on its way for a while. */
  #spawn(span: number, radius: number, isUnderWay = false): Mote {
    const baseSpeed = this.#between(35, 75);
    const life = ((span + 2 * radius) / baseSpeed) * this.#between(1.4, 2.2);
    const baseSpin = this.#between(0.6, 2) * (this.#random() < 0.8 ? 1 : -1);
    const kind = this.#kind(Math.min(Math.max(radius / 18, 0.65), 1));
    return {
      ...kind,
      x: isUnderWay ? this.#between(0, Math.max(span, 1)) : -radius * this.#between(0.6, 1.2),
      baseSpeed,
      speed: baseSpeed,
      surge: 0,
      surgeDecay: SURGE_DECAY,
      life,
      age: life * (isUnderWay ? this.#between(0.15, 0.7) : 0.15),
      angle: this.#between(0, 2 * Math.PI),
      baseSpin,
      spin: baseSpin,
      orbit: kind.restOrbit,
      orbitVelocity: 0,
      glintPhase: this.#between(0, 2 * Math.PI),
      variation: this.#random() ** 1.5,
      seed: this.#between(0, 100),
      last: undefined,
    };
  }

  /** Most are fine grains, some are sparks, and some are soft discs out of focus. */
  #kind(scale: number): Pick<Mote, 'restOrbit' | 'size' | 'baseDefocus' | 'brightness' | 'glintRate'> {
    const draw = this.#random();
    if (draw < 0.83) {
      const grain = this.#random() ** 2.2;
      return {
        restOrbit: this.#between(1.12, 2),
        size: (0.35 + 0.9 * grain) * scale,
        baseDefocus: this.#between(0, 0.1),
        brightness: 0.45 + 0.4 * grain + this.#between(0, 0.15),
        glintRate: this.#random() < 0.3 ? this.#between(0.5, 1.4) : 0,
      };
    }
    if (draw < 0.89) {
      return {
        restOrbit: this.#between(1.2, 1.9),
        size: this.#between(1.3, 2) * scale,
        baseDefocus: this.#between(0, 0.2),
        brightness: this.#between(0.85, 1),
        glintRate: this.#between(0.3, 0.8),
      };
    }
    return {
      restOrbit: this.#between(1.3, 2.3),
      size: this.#between(2.4, 5.5) * scale,
      baseDefocus: this.#between(0.65, 1),
      brightness: this.#between(0.12, 0.3),
      glintRate: 0,
    };
  }

  /** One that a fading push carries from the left to its place somewhere along the track. */
  #burst(span: number, radius: number): Mote {
    const mote = this.#spawn(span, radius);
    mote.x -= this.#between(0, 0.5) * span;
    mote.surgeDecay = IGNITION_SURGE_DECAY;
    mote.surge = (this.#between(0, span) - mote.x) * IGNITION_SURGE_DECAY;
    return mote;
  }

  #move(mote: Mote, seconds: number): void {
    const jitter = Math.sqrt(seconds);
    const gust = 0.5 * Math.sin(0.9 * this.#flowTime) + 0.3 * Math.sin(2.3 * this.#flowTime + mote.seed);
    mote.speed += (mote.baseSpeed * (1 + 0.7 * gust) - mote.speed) * Math.min(3 * seconds, 1) + 45 * jitter * this.#noise();
    mote.x += (Math.max(mote.speed, 4) + mote.surge) * seconds;
    mote.surge *= Math.exp(-mote.surgeDecay * seconds);
    mote.spin += (mote.baseSpin - mote.spin) * Math.min(1.2 * seconds, 1) + 1.8 * jitter * this.#noise();
    mote.angle += mote.spin * seconds * (1 + Math.min(mote.surge / 250, 2));
    mote.orbitVelocity += (-5 * (mote.orbit - mote.restOrbit) - 2 * mote.orbitVelocity) * seconds + 1.2 * jitter * this.#noise();
    mote.orbit = Math.max(1.08, mote.orbit + mote.orbitVelocity * seconds);
    mote.age += seconds;
  }

  /** Answers false for one that can't be seen. */
  #write(mote: Mote, { state, originX, originY, now, frameSeconds }: MoteFrame, slot: number): boolean {
    const { trackRadius: radius, knobWidth, emphasis } = state;
    const { x, angle, baseDefocus } = mote;
    const span = spanOf(state);
    const flash = Math.exp(-1.4 * Math.min(Math.max(now - this.#ignitedAt, 0), 100));

    // The helix tightens before the knob.
    const orbit = mote.orbit * radius * (1 - 0.4 * smoothstep(span - 2 * radius, span, x));
    const z = orbit * Math.cos(angle);
    const perspective = (7 * radius) / (7 * radius - z);
    const centerX = state.trackStart - originX + x;
    const centerY = state.trackCenterY - originY + orbit * Math.sin(angle) * perspective;
    const { last } = mote;
    mote.last = { x: centerX, y: centerY };

    const progress = mote.age / mote.life;
    // They fade in on their way from the left.
    const shown = smoothstep(0, 0.15, progress) * (1 - smoothstep(0.75, 1, progress)) * smoothstep(-0.5 * radius, 0.6 * span, x);
    const reached = smoothstep(span - knobWidth / 2 - 0.4 * radius, span - 0.15 * knobWidth, x);
    let alpha = mote.brightness * clamp(emphasis) * shown * (1 - reached) * (1 + 0.9 * flash);
    if (alpha <= FAINTEST_ALPHA) return false;

    const defocus = Math.min(baseDefocus + 0.6 * smoothstep(0.25, 1, Math.abs(z - 0.3 * radius) / (2 * radius)), 1);
    const depth = z / orbit;
    alpha *= (0.55 + 0.45 * (0.5 * depth + 0.5)) * (1 - 0.7 * defocus);
    if (mote.glintRate > 0) {
      alpha *= 1 + 1.6 * Math.max(Math.sin((now % 3600) * mote.glintRate * 2 * Math.PI + mote.glintPhase), 0) ** 16;
    }
    const size = (mote.size + 2.4 * defocus * (1 - baseDefocus)) * perspective * (1 + 0.2 * flash);

    let [stretch, rotation] = [1, 0];
    if (last && frameSeconds > 0) {
      const [dx, dy] = [centerX - last.x, centerY - last.y];
      stretch += Math.min((0.005 * Math.hypot(dx, dy)) / frameSeconds, 1.6) * (1 - defocus) ** 2;
      rotation = Math.atan2(dy, dx);
    }
    const record = [
      centerX,
      centerY,
      size * (3 - 1.85 * defocus),
      Math.min(alpha, 1),
      depth,
      defocus,
      stretch,
      rotation,
      mote.variation,
      0,
    ];
    this.#scratch.set(record, slot * FLOATS_PER_INSTANCE);
    return true;
  }
}
