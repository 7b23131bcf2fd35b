import { ownLabelId } from '../../../common/speakers.ts';

/** The colours and marks by which people and speakers are told apart, the same on every page and after every start. */

const FAMILIES = [
  ...['brand', 'green', 'blue', 'orange', 'orchid', 'red', 'violet', 'lynch', 'lime', 'yellow', 'emerald', 'teal', 'jade'],
  ...['cyan', 'sky', 'indigo', 'purple', 'pink', 'rose', 'gray', 'zinc', 'neutral', 'stone', 'ruby', 'amber', 'coral'],
] as const;

export type ColorFamily = (typeof FAMILIES)[number];

/** Families whose step 300 would be too pale or too strong for an avatar. */
const FILL_STEPS: Partial<Record<ColorFamily, number>> = {
  ...{ lime: 500, yellow: 500, coral: 500 },
  ...{ emerald: 400, teal: 400, jade: 400, cyan: 400, amber: 400 },
  ruby: 200,
};

const step = (family: ColorFamily, number: number) => `var(--zelu-color-${family}-${number})`;
const wash = (color: string, share: number) => `color-mix(in srgb, ${color} ${share}%, transparent)`;

export const SPEAKER_AVATAR_PALETTE = FAMILIES.map((family) => ({ family, color: step(family, 300) }));

export interface PersonAvatarTone {
  readonly family: ColorFamily;
  readonly accent: string;
  readonly fill: string;
  readonly soft: string;
  readonly strong: string;
}

function toneOf(family: ColorFamily): PersonAvatarTone {
  const accent = step(family, 400);
  return {
    family,
    accent,
    fill: `color-mix(in oklab, ${step(family, FILL_STEPS[family] ?? 300)} 70%, ${step('stone', 400)})`,
    soft: wash(accent, 5),
    strong: wash(accent, 20),
  };
}

export const PERSON_AVATAR_TONES = FAMILIES.map(toneOf);

/** The tone of documents that are about the user, not about one among many people. */
export const ACCENT_AVATAR_TONE = toneOf('brand');

/** 32-bit FNV-1a over the text's UTF-8 bytes, as a place in the palette. */
export function identityIndex(identity: string): number {
  let hash = 0x811c9dc5;
  for (const byte of new TextEncoder().encode(identity)) hash = Math.imul(hash ^ byte, 0x01000193);
  return (hash >>> 0) % FAMILIES.length;
}

/** What the colour of somebody with this id hangs on, in transcripts as in lists of people. */
export const personIdentity = (id: string): string => `speaker_label:${id}`;

/** The same for the user, wherever they appear. */
export const ownIdentity = (account: number): string => personIdentity(ownLabelId(account));

export const personAvatarTone = (identity: string): PersonAvatarTone => PERSON_AVATAR_TONES[identityIndex(identity)] ?? ACCENT_AVATAR_TONE;
export const personAvatarColor = (identity: string): string => personAvatarTone(identity).fill;

/** Speakers are counted from 1. Any other number names no known speaker. */
const isOrdinal = (value: number) => Number.isInteger(value) && value >= 1;

export function speakerAvatarColor(ordinal: number): string {
  const known = isOrdinal(ordinal) ? SPEAKER_AVATAR_PALETTE[(ordinal - 1) % SPEAKER_AVATAR_PALETTE.length] : undefined;
  return known?.color ?? step('neutral', 300);
}

export const speakerAvatarMark = (ordinal: number): string => (isOrdinal(ordinal) ? `S${ordinal}` : '?');

/** The first character of a name, whole: many a name begins with one that takes two code units. */
export function personInitial(name: string | undefined): string {
  const [first = '?'] = (name ?? '').trim();
  return first.toUpperCase();
}
