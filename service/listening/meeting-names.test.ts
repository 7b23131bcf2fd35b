import { expect, it } from 'vitest';
import type { CaptureChannel } from '../../common/capture.ts';
import { nameDuring, plainNames } from './meeting-names.ts';

const note = (at: number, speaker: string, self = 'Ada') => ({ at, speaker, self });
const [ANNA, BEN, NOBODY, OFF] = [note(100, 'Anna'), note(200, 'Ben'), note(300, ''), note(400, '', '')];
const CALL = [ANNA, BEN, NOBODY, OFF];

it.each<[string, number, number, CaptureChannel, object[], string]>([
  ['who speaks', 110, 190, 'systemAudio', CALL, 'Anna'],
  ['who speaks for longer', 180, 290, 'systemAudio', CALL, 'Ben'],
  ['nobody before the first name', 0, 150, 'systemAudio', CALL, ''],
  ['nobody when names are off', 410, 500, 'systemAudio', CALL, ''],
  ['notes that come late and twice', 110, 190, 'systemAudio', [BEN, ANNA, BEN, ANNA], 'Anna'],
  ['the user at the microphone', 110, 190, 'microphone', CALL, 'Ada'],
  ['not the user from the loudspeakers', 150, 290, 'systemAudio', [note(0, 'Ada'), note(270, 'Ben')], 'Ben'],
  ['nobody without a meeting', 0, 100, 'microphone', [], ''],
])('names %s', (_, from, to, source, notes, name) => {
  expect(nameDuring({ from, to }, source, notes as (typeof CALL)[number][])).toBe(name);
});

it.each([
  [
    ['Anna', 'Anna Weber (Guest)', 'Ben 🎉', '👩🏽‍💻 Carla (she/her)'],
    ['Anna', 'Anna Weber', 'Ben', 'Carla'],
  ],
  // Two of them, and somebody who has no other name.
  [
    ['Anna', 'Anna (Guest)', '🎉', 'Zoë 🇫🇷'],
    ['Anna', 'Anna (Guest)', '🎉', 'Zoë'],
  ],
])('calls %s by their names', (shown, called) => {
  expect([...plainNames(new Map(shown.entries())).values()]).toEqual(called);
});
