/** Takes out what sounds all the time, such as a fan: in noise that people hardly notice, the model misses twice as many words. */

const WINDOW = 512;
const STEP = WINDOW / 2;
const PITCHES = WINDOW / 2 + 1;

/** In so much of the time, nobody speaks at a pitch: what is there then is noise, which is mostly louder than in its quietest moments. */
const QUIET_SHARE = 0.2;
const LOUDER = 2;
/** Single pitches vary by chance, so their neighbours count, too. */
const NEIGHBOURS = 2;
/** So much of each pitch always remains: speech with holes is harder to understand than noise. */
const LEAST_LEFT = 0.1;

/** Fades each part in and out, twice, so that together they are the whole again. */
const FADE = Float32Array.from({ length: WINDOW }, (_, at) => Math.sin((Math.PI * (at + 0.5)) / WINDOW));

/** A sound between -1 and 1 with less of its steady noise. */
export function withoutNoise(samples: Float32Array): Float32Array {
  const count = Math.ceil(samples.length / STEP) + 1;
  // Half a part of silence before and behind the sound, so that all of it is in two parts.
  const padded = new Float32Array((count + 1) * STEP);
  padded.set(samples, STEP);
  const parts = Array.from({ length: count }, (_, part) => wavesIn(padded.subarray(part * STEP, part * STEP + WINDOW)));
  const noise = noiseIn(parts);
  padded.fill(0);
  for (const [part, waves] of parts.entries()) {
    weaken(waves, noise);
    // With both halves exchanged, the same steps lead back.
    transform({ re: waves.im, im: waves.re });
    for (let at = 0; at < WINDOW; at++) {
      const place = part * STEP + at;
      padded[place] = (padded[place] as number) + ((waves.re[at] as number) * (FADE[at] as number)) / WINDOW;
    }
  }
  return padded.slice(STEP, STEP + samples.length);
}

function wavesIn(part: Float32Array): Waves {
  const waves = { re: part.map((sample, at) => sample * (FADE[at] as number)), im: new Float32Array(WINDOW) };
  transform(waves);
  return waves;
}

const powerOf = ({ re, im }: Waves, pitch: number) => (re[pitch] as number) ** 2 + (im[pitch] as number) ** 2;

/** Takes the noise from each pitch, which stands in two places. */
function weaken(waves: Waves, noise: Float32Array): void {
  for (let pitch = 0; pitch < PITCHES; pitch++) {
    const share = (noise[pitch] as number) / (powerOf(waves, pitch) || 1);
    const left = Math.max(LEAST_LEFT, Math.sqrt(Math.max(0, 1 - share)));
    for (const at of pitch % STEP === 0 ? [pitch] : [pitch, WINDOW - pitch]) {
      waves.re[at] = (waves.re[at] as number) * left;
      waves.im[at] = (waves.im[at] as number) * left;
    }
  }
}

/** The power of the noise at each pitch. */
function noiseIn(parts: readonly Waves[]): Float32Array {
  const place = Math.floor(parts.length * QUIET_SHARE);
  const powers = new Float32Array(parts.length);
  const each = new Float32Array(PITCHES).map((_, pitch) => {
    for (let part = 0; part < parts.length; part++) powers[part] = powerOf(parts[part] as Waves, pitch);
    return LOUDER * (powers.sort()[place] as number);
  });
  return each.map((_, pitch) => {
    const near = each.subarray(Math.max(0, pitch - NEIGHBOURS), pitch + NEIGHBOURS + 1);
    return near.reduce((sum, power) => sum + power, 0) / near.length;
  });
}

interface Waves {
  readonly re: Float32Array;
  readonly im: Float32Array;
}

const BITS = Math.log2(WINDOW);
const MIRRORED = Uint16Array.from({ length: WINDOW }, (_, at) =>
  Number.parseInt([...at.toString(2).padStart(BITS, '0')].reverse().join(''), 2),
);
const COS = Float32Array.from({ length: WINDOW / 2 }, (_, at) => Math.cos((2 * Math.PI * at) / WINDOW));
const SIN = Float32Array.from({ length: WINDOW / 2 }, (_, at) => -Math.sin((2 * Math.PI * at) / WINDOW));

function mirror(values: Float32Array): void {
  for (let at = 0; at < WINDOW; at++) {
    const other = MIRRORED[at] as number;
    if (other <= at) continue;
    const value = values[at] as number;
    values[at] = values[other] as number;
    values[other] = value;
  }
}

/** The fast Fourier transform, in place. */
function transform({ re, im }: Waves): void {
  mirror(re);
  mirror(im);
  for (let half = 1; half < WINDOW; half *= 2) {
    const turn = WINDOW / 2 / half;
    for (let at = 0; at < half; at++) {
      const cos = COS[at * turn] as number;
      const sin = SIN[at * turn] as number;
      for (let one = at; one < WINDOW; one += 2 * half) {
        const other = one + half;
        const x = (re[other] as number) * cos - (im[other] as number) * sin;
        const y = (re[other] as number) * sin + (im[other] as number) * cos;
        re[other] = (re[one] as number) - x;
        im[other] = (im[one] as number) - y;
        re[one] = (re[one] as number) + x;
        im[one] = (im[one] as number) + y;
      }
    }
  }
}
