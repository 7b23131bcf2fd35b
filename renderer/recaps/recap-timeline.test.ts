// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { ListeningMessage, TimelineCapture, TimelineChapter, TimelineItem, TimelineRecap } from '../../common/services/timeline.ts';
import { timelineRowFromItem } from '../timeline/timeline-rows.ts';
import type { TimelineVM } from '../timeline/use-listening-timeline.ts';
import { placeMessages } from './message-placements.ts';
import {
  isInEpisode,
  type RecapTimelineOptions,
  recapEpisodeScope,
  recapTimelineEnd,
  recapTimelineNeedsOlder,
  recapTimelineVM,
} from './recap-timeline.ts';

/**
 * In milliseconds, while the rows below are given in seconds: row(10) is compared as 10_000.
 */
const window = { startMs: 10_000, endMs: 20_000, isFinal: false };
const captures = { status: 'ready', loaded: true, captureIds: ['c'] };
const items = { taskIds: ['t'], todoIds: ['b'] };
const scope = recapEpisodeScope('r', window, items, captures);

/** A row that was created so many seconds after the beginning. */
const row = (createdAt: number, fields: Partial<TimelineItem> = {}) =>
  timelineRowFromItem(TimelineItem.create({ id: `${createdAt}`, seq: createdAt, createdAt, title: 'Row', ...fields }));
/**
 * Without a recap id no source is set, so the row's time decides, unless placeMessages gives it a
 * recap.
 */
const message = (createdAt: number, recapId = '', status = '') => {
  const source = { listeningId: '', chatId: '', recapId };
  const listeningMessage = ListeningMessage.create({ status, ...(recapId && { source }) });
  return row(createdAt, { objectType: 'listening_message', detail: { $case: 'listeningMessage', listeningMessage } });
};
const chapter = (createdAt: number, startedAt: number) =>
  row(createdAt, { objectType: 'chapter', detail: { $case: 'chapter', chapter: TimelineChapter.create({ startedAt }) } });
const capture = (createdAt: number, captureId: string) =>
  row(createdAt, { objectType: 'capture', detail: { $case: 'capture', capture: TimelineCapture.create({ captureId }) } });
const recap = (createdAt: number, recapId: string, startedAt: number, endAt: number) =>
  row(createdAt, { objectType: 'recap', detail: { $case: 'recap', recap: TimelineRecap.create({ recapId, startedAt, endAt }) } });
/**
 * At one second, before the window opens, so only a matching id can bring the row into the
 * episode.
 */
const todos = (...ids: string[]) =>
  row(1, { objectType: 'todo', detail: { $case: 'detailJson', detailJson: JSON.stringify({ todo_id_strs: ids, shell: {} }) } });

describe('an episode', () => {
  // Some times contradict the ids on purpose: capture c at 90 s lies outside the window and still
  // counts, capture d at 15 s lies inside and doesn't. The window is half open, so 10_000 is in
  // and 20_000 is out, but a covered recap may end exactly at 20_000. The earlier recap has its
  // row at 10 s, yet it covers 5 to 10 s and stays out.
  it.each([
    ['what came at its start', row(10), true],
    ['nothing that came at its end', row(20), false],
    ['a message that names its recap, whatever the time', message(90, 'r'), true],
    ['no message that names another recap', message(15, 'other'), false],
    ['a message that is placed in it', placeMessages([message(90)], new Map([[90, 'r']]))[0], true],
    ['a chapter by its beginning', chapter(90, 15), true],
    ['a chapter of unknown beginning by its row', chapter(15, 0), true],
    ['a recap of a part of it', recap(90, 'part', 12, 20), true],
    ['no recap of what came before', recap(10, 'earlier', 5, 10), false],
    ['not itself', recap(15, 'r', 10, 20), false],
    ['its captures', capture(90, 'c'), true],
    ['no other captures', capture(15, 'd'), false],
    ['to-dos of which it names one', todos('a', 'b'), true],
    ['no other to-dos', todos('a'), false],
  ])('has %s', (_, row, isIn) => {
    // A null scope or a missing row would yield null or undefined, which equals neither true nor
    // false, so the case fails.
    expect(scope && row && isInEpisode(row, scope)).toBe(isIn);
  });

  it('goes by the time where its lists are missing, and waits for what may still come', () => {
    // Only an error lets a scope be made without loaded captures; its captureIds are then null.
    const failed = recapEpisodeScope('r', { ...window, endMs: null }, null, { ...captures, loaded: false, status: 'error' });
    // With no end, capture d at 90 s is in by time. To-do b is in the usual list, but without that
    // list its 1 s comes before the start.
    expect([capture(90, 'd'), todos('b')].map((row) => failed && isInEpisode(row, failed))).toEqual([true, false]);
    expect(recapEpisodeScope('r', window, items, { ...captures, loaded: false })).toBeNull();
    expect(recapEpisodeScope('r', null, items, captures)).toBeNull();
  });
});

const timeline = (fields: Partial<TimelineVM>): TimelineVM => ({
  status: 'ready',
  listeningId: '1',
  olderBeforeSeq: 5,
  loadingOlder: false,
  canLoadOlder: true,
  rows: [row(12)],
  ...fields,
});

// Row 9 is from before 10_000 and its seq isn't below 5, so the beginning is reached. Row 4 is
// earlier too, but 4 < 5 leaves a possible gap, so more is asked for.
it.each([
  ['rows of an episode that may have begun earlier', {}, true],
  ['no rows before an episode that is whole', { rows: [row(9), row(12)] }, false],
  ['rows where only an earlier stream knew older ones', { rows: [row(4), row(12)] }, true],
  ['nothing while an older page is on its way', { canLoadOlder: false }, false],
])('asks for %s', (_, fields, needsOlder) => {
  expect(recapTimelineNeedsOlder(timeline(fields), window)).toBe(needsOlder);
});

describe('the timeline of a recap', () => {
  const at = { episode: true, scope, autoPaging: false, stalled: false };
  // At 90 s the scope filters it out, which leaves no rows: the paging flags then decide between
  // loading, ready and empty.
  const outside = { rows: [row(90)] };
  // Each case gives source fields, options, then the status, row count and canLoadOlder expected.
  // The source can load older rows by default, but the result says so only when stalled. In the
  // session case the untitled row and the message still being written drop out, which leaves one
  // of three.
  it.each<[string, Partial<TimelineVM>, Partial<RecapTimelineOptions>, string, number, boolean]>([
    ['shows the episode', { rows: [row(12), row(90)] }, {}, 'ready', 1, false],
    [
      'shows all of a session that can be drawn',
      { rows: [row(90), row(91, { title: '' }), message(92, '', 'writing')] },
      { episode: false, scope: null },
      'ready',
      1,
      false,
    ],
    ['waits for what decides', {}, { scope: null }, 'loading', 0, false],
    ['waits for messages to be placed', {}, { placing: true }, 'loading', 0, false],
    ['waits for older rows', outside, { autoPaging: true }, 'loading', 0, false],
    ['waits for an older page', { ...outside, loadingOlder: true }, {}, 'loading', 0, false],
    ['lets the user ask for older rows', outside, { stalled: true }, 'ready', 0, true],
    ['says that nothing happened', outside, {}, 'empty', 0, false],
    ['fails with the session’s', { status: 'error' }, {}, 'error', 0, false],
  ])('%s', (_, source, options, status, count, canLoadOlder) => {
    const shown = recapTimelineVM(timeline(source), { ...at, ...options });
    expect([shown.status, shown.rows.length, shown.canLoadOlder]).toEqual([status, count, canLoadOlder]);
  });

  // The window's end of 20_000 wins over the shell's 30 only while the episode isn't final. A time
  // of 0 counts as unknown, so the result is null and its endMs undefined.
  it.each([
    ['where the episode ends so far', true, window, 30, 20_000],
    ['where a final episode’s recap ends', true, { ...window, isFinal: true }, 30, 30],
    ['where the session ended', false, null, 30, 30],
    ['nowhere without a time', false, null, 0, undefined],
  ])('ends %s', (_, episode, window, shellEndMs, endMs) => {
    expect(recapTimelineEnd(timeline({}), { episode, window, shellEndMs })?.endMs).toBe(endMs);
  });
});
