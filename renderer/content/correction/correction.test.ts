// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { contextAfter, contextBefore } from './contexts.ts';
import {
  applyTextReplacements,
  CorrectionOverlayStore,
  correctAgendaRecaps,
  correctFileListItems,
  correctHomeInsight,
  correctInsightCard,
  correctRecap,
} from './overlay.ts';
import { resolveCorrection } from './resolve-correction.ts';

/**
 * `drawnIndex` counts from the end of `prefix`, as the index counted in a field's element does.
 */
const resolve = (sourceText: string, text: string, drawnIndex: number, prefix = '') =>
  resolveCorrection({ fieldPath: '/body', sourceText, prefix }, text, drawnIndex);

// In the second case the prefix is 18 long and "word" is drawn at 0, 5 and 18. Two places lie
// before the element's part, so its index 0 becomes 2. In the third, index 5 is past the end and
// the last drawn place is taken. In the fourth, the link's address holds the stored occurrences 1
// and 2, which aren't drawn.
it.each<[string, ReturnType<typeof resolve>, number | undefined]>([
  ['the second of three', resolve('a word, a word, a word', 'word', 1), 1],
  ['the first of a later section', resolve('word word\n\n## Two\nword', 'word', 0, 'word word\n\n## Two\n'), 2],
  ['one that is drawn twice where it is stored once', resolve('word word word', 'word', 5), 2],
  ['the second that is drawn, which is the fourth that is stored', resolve('[Acme](zelu://a?q=Acme&title=Acme) … Acme', 'Acme', 1), 3],
  ['one in code', resolve('```Acme\nAcme\n```', 'Acme', 0), 1],
  ['none in an address', resolve('[here](Acme)', 'Acme', 0), undefined],
])('finds %s', (_, resolved, occurrenceIndex) => {
  // A null answer, for a text that isn't drawn anywhere, reads as undefined here.
  expect(resolved?.occurrenceIndex).toBe(occurrenceIndex);
});

it('takes along what stands around a place, in whole characters', () => {
  // Each smiley takes two code units, so these are 600 units, and the 512 expected below are 256
  // smileys.
  const smileys = '😀'.repeat(300);
  expect(resolve(`${smileys}word`, 'word', 0)).toMatchObject({ contextBefore: '😀'.repeat(256), contextAfter: '', wholeWords: true });
  expect([contextBefore('0123456789word', 10), contextAfter(smileys, 0).length]).toEqual(['0123456789', 512]);
  // Half a character counts as one.
  expect(contextBefore('a\ude00b', 3, 2)).toBe('\ude00b');
});

const recap = { kind: 'listeningRecap', listeningChatId: 7 } as const;
/**
 * With `wholeWords`, the "form" inside "format" or "information" must stay as it is.
 */
const form = { original: 'form', corrected: 'format', wholeWords: true };

it.each([
  ['what reads right already', 'form and format', [form], 'format and format'],
  ['longer words', 'form, information', [form], 'format, information'],
  ['parts of words when one was selected', 'Anna', [{ original: 'Ann', corrected: 'Han', wholeWords: false }], 'Hana'],
  [
    'one after the other',
    'a',
    [
      { ...form, original: 'a', corrected: 'b' },
      { ...form, original: 'b', corrected: 'c' },
    ],
    'c',
  ],
])('applies corrections: %s', (_, text, rewordings, corrected) => {
  // Expiry 2 is later than the time 1, so the corrections apply. In the last case "a" becomes "b",
  // and the second correction finds that "b".
  expect(
    applyTextReplacements(
      text,
      rewordings.map((each) => ({ ...each, expiresAt: 2 })),
      1,
    ),
  ).toBe(corrected);
  // A correction that expires at exactly the present time is already over.
  expect(
    applyTextReplacements(
      text,
      rewordings.map((each) => ({ ...each, expiresAt: 1 })),
      1,
    ),
  ).toBe(text);
});

it('records corrections for a minute, and none that change nothing', () => {
  const store = new CorrectionOverlayStore();
  const listener = vi.fn();
  store.subscribe(listener);
  // Neither an empty original nor an unchanged wording may reach the listeners.
  store.record(recap, { ...form, original: '' }, 0);
  store.record(recap, { ...form, corrected: 'form' }, 0);
  expect(listener).not.toHaveBeenCalled();
  store.record(recap, form, 0);
  const first = store.getSnapshot();
  // The first correction expires at 60,000, the very time of this call, so recording the second
  // drops it. The snapshot taken before must still hold its one entry, as a new map is set each
  // time.
  store.record({ kind: 'insight', insightId: 'i' }, form, 60_000);
  expect([[...first.values()].flat().length, [...store.getSnapshot().values()].flat().length]).toEqual([1, 1]);
});

it('corrects the copies that lists hold, each with what belongs to it', () => {
  const store = new CorrectionOverlayStore();
  store.record(recap, form, 0);
  // The same chat with a recap id is a target of its own: "shape" must not reach the session's
  // recap, nor "format" the episode's.
  store.record({ ...recap, recapId: 'e' }, { ...form, corrected: 'shape' }, 0);
  store.record({ kind: 'insight', insightId: 'i' }, form, 0);
  const overlay = store.getSnapshot();
  const texts = { title: 'A form', summary: 'form' };
  // A null `recap_id` must match the correction above that was recorded with no `recapId` at all.
  const ofSession = { listening_chat_id: 7, recap_id: null, ...texts };
  const ofEpisode = { ...ofSession, recap_id: 'e' };
  const others = [{ ...ofSession, recap_id: 'other' }, { ...ofSession, listening_chat_id: 8 }, texts];

  expect(correctRecap(ofSession, overlay, 1)).toEqual({ ...ofSession, title: 'A format', summary: 'format' });
  expect(correctRecap(ofEpisode, overlay, 1)).toEqual({ ...ofEpisode, title: 'A shape', summary: 'shape' });
  // Another recap, another chat and a record without a chat must come back as the same object, not
  // as an equal copy.
  for (const other of others) expect(correctRecap(other, overlay, 1)).toBe(other);

  const files = [{ listeningChatId: 7, ...texts }, { listeningChatId: 7, recapId: 'e', ...texts }, { insightId: 'i', ...texts }, texts];
  expect(correctFileListItems(files, overlay, 1).map(({ title }) => title)).toEqual(['A format', 'A shape', 'A format', 'A form']);
  // Once the minute has passed, the item itself comes back, not a copy.
  expect(correctFileListItems(files, overlay, 60_000)[0]).toBe(files[0]);

  const day = { events: [{ recaps: [ofSession] }], listening_entries: [{ recap: ofEpisode, starts_at: 1 }] };
  expect(correctAgendaRecaps(day, overlay, 1)).toMatchObject({
    events: [{ recaps: [{ title: 'A format' }] }],
    listening_entries: [{ recap: { title: 'A shape' }, starts_at: 1 }],
  });
  expect([correctAgendaRecaps(undefined, overlay, 1), correctAgendaRecaps(day, new Map(), 1)]).toEqual([undefined, day]);

  const insight = { id: 'i', title: 'form', body: 'A form' };
  expect(correctHomeInsight(insight, overlay, 1)).toEqual({ id: 'i', title: 'format', body: 'A format' });
  // The empty summary stays empty, and the icon beside the corrected `why_now` content must
  // survive.
  const card = { id: 'i', title: 'form', summary: '', why_now: { content: 'form', icon: 'x' } };
  expect(correctInsightCard(card, overlay, 1)).toEqual({ ...card, title: 'format', why_now: { content: 'format', icon: 'x' } });
  expect(correctInsightCard({ ...card, id: 'j' }, overlay, 1).title).toBe('form');
});
