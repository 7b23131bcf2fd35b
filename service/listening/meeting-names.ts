import type { CaptureChannel } from '../../common/capture.ts';
import type { SpeakerNote } from '../../common/listening-line.ts';
import { fold } from '../language/stem.ts';

/** A time, in milliseconds since 1970. */
interface Span {
  readonly from: number;
  readonly to: number;
}

/**
 * The name that held for most of the time in which one side of a call spoke; empty where it was none. Only the user is at the
 * microphone, and nobody hears them from the loudspeakers. Notes may come more than once, and later than others.
 */
export function nameDuring({ from, to }: Span, source: CaptureChannel, notes: readonly SpeakerNote[]): string {
  const inOrder = [{ at: 0, speaker: '', self: '' }, ...notes].sort((a, b) => a.at - b.at);
  const lengths = new Map<string, number>();
  for (const [place, { at, speaker, self }] of inOrder.entries()) {
    const length = Math.min(to, inOrder[place + 1]?.at ?? to) - Math.max(from, at);
    if (length <= 0 || (source === 'systemAudio' && speaker !== '' && speaker === self)) continue;
    const name = source === 'microphone' ? self : speaker;
    lengths.set(name, (lengths.get(name) ?? 0) + length);
  }
  const [longest] = [...lengths].sort(([, a], [, b]) => b - a);
  return longest?.[0] ?? '';
}

/** "Ben 🎉" */
const PICTURES = /(?:[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}]|\u200d|\ufe0f)+/gu;
/** "Anna Weber (Guest)" */
const ADDITION = /\s*[(（][^()（）]*[)）]\s*$/u;

/** The names alone, without what a meeting's program or its users put beside them, as long as that tells nobody from another. */
export function plainNames(names: ReadonlyMap<number, string>): Map<number, string> {
  const plain = new Map([...names].map(([speaker, name]) => [speaker, plainName(name)]));
  const count = (name: string) => [...plain.values()].filter((other) => fold(other) === fold(name)).length;
  return new Map([...plain].map(([speaker, name]) => [speaker, count(name) > 1 ? (names.get(speaker) ?? name) : name]));
}

const plainName = (name: string) => name.replace(PICTURES, ' ').replace(ADDITION, '').replace(/\s+/g, ' ').trim() || name;
