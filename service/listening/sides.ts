import type { CaptureChannel } from '../../common/capture.ts';

/** Which side of a call has said which words. People answer each other within a fifth of a second, which is no pause for the recogniser. */

export interface Said {
  readonly lengthMs: number;
  /** How loud both sides were meanwhile. */
  readonly loudness: Readonly<Record<CaptureChannel, number>>;
}

/** What a change costs. Whoever is louder for less than two of them doesn't speak: it is a noise, or one side is heard on the other. */
const CHANGE_MS = 100;

const OTHER = { microphone: 'systemAudio', systemAudio: 'microphone' } as const satisfies Record<CaptureChannel, CaptureChannel>;

/** One way to share out the words so far. It costs the time in which the other side was louder, and something for each change. */
interface Way {
  readonly cost: number;
  readonly sides: readonly CaptureChannel[];
}

/** Who has most likely said each of the words: the microphone where nobody knows. */
export function sidesOf(words: readonly Said[]): readonly CaptureChannel[] {
  const begin: Way = { cost: 0, sides: [] };
  const goOn = (ways: Record<CaptureChannel, Way>, side: CaptureChannel, { lengthMs, loudness }: Said): Way => {
    const other = ways[OTHER[side]];
    const changed = other.cost + CHANGE_MS;
    const before = ways[side].cost <= changed ? ways[side] : { ...other, cost: changed };
    const all = loudness.microphone + loudness.systemAudio;
    const wrongly = all > 0 ? (lengthMs * loudness[OTHER[side]]) / all : 0;
    return { cost: before.cost + wrongly, sides: [...before.sides, side] };
  };
  const { microphone, systemAudio } = words.reduce(
    (ways, said) => ({ microphone: goOn(ways, 'microphone', said), systemAudio: goOn(ways, 'systemAudio', said) }),
    { microphone: begin, systemAudio: begin },
  );
  return systemAudio.cost < microphone.cost ? systemAudio.sides : microphone.sides;
}
