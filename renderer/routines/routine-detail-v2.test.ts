/*
 * Builds service messages with `create`, maps them with `mapRoutineDetailV2` or `mapOutput`, and
 * compares the page model that comes out. The `detail` helper gives a message with every part that
 * the mapping insists on, so that a test names just the part it is about. The last test goes
 * through `fetchRoutineDetailV2` instead, with `window` stubbed to stand for the bridge.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { failure } from '../../common/bridge-result.ts';
import {
  FetchRoutineDetailV2Response,
  RoutineActivityMode,
  RoutineDetailV2Activity,
  RoutineDetailV2Header,
  RoutineDetailV2Info,
  RoutineDetailV2Instructions,
  RoutineDetailV2Listening,
  RoutineDetailV2Now,
  RoutineDetailV2Output,
  RoutineDetailV2Related,
  RoutineDetailV2Run,
  RoutineDetailV2Settings,
} from '../../common/services/routine/routine.ts';
import { fetchRoutineDetailV2, mapOutput, mapRoutineDetailV2 } from './routine-detail-v2.ts';

// Puts back the `window` that a test has replaced, so that its stub doesn't reach the next one.
afterEach(() => void vi.unstubAllGlobals());

const { ROUTINE_ACTIVITY_MODE_FLAT: FLAT, ROUTINE_ACTIVITY_MODE_DAILY: DAILY } = RoutineActivityMode;
/**
 * A mode is set here because the mapping refuses an activity whose mode it has no word for, such
 * as 0.
 */
const activity = (fields: Partial<RoutineDetailV2Activity>) => RoutineDetailV2Activity.create({ mode: FLAT, ...fields });
/**
 * The given fields are spread last, so they win over the defaults, and `settings: undefined` takes
 * that part away.
 */
const detail = (fields: Partial<FetchRoutineDetailV2Response> = {}) =>
  FetchRoutineDetailV2Response.create({
    info: RoutineDetailV2Info.create({ name: 'Lisbon', status: 'active' }),
    header: RoutineDetailV2Header.create({}),
    activity: activity({}),
    instructions: RoutineDetailV2Instructions.create({ goalFull: 'Every day, look for Lisbon.', when: 'Every day' }),
    settings: RoutineDetailV2Settings.create({ notifications: 'off' }),
    ...fields,
  });

// The same two days go in both times and the mode alone differs: flat leaves them out, daily
// passes them on.
it('tells runs by day only where the service does', () => {
  const days = { date: '2027-01-13', dates: ['2027-01-13', '2027-01-12'] };
  expect(mapRoutineDetailV2(detail({ activity: activity(days) }), '7')).toMatchObject({
    mode: 'flat',
    selectedDate: null,
    outputDates: [],
  });
  expect(mapRoutineDetailV2(detail({ activity: activity({ ...days, mode: DAILY }) }), '7')).toMatchObject({
    mode: 'daily',
    selectedDate: days.date,
    outputDates: days.dates,
  });
});

// The item without a kind gives nothing but still takes place 1, so the ids end in 0, 2 and 3.
it('keeps apart what the stream tells twice, and drops what it doesn’t know', () => {
  const normal = RoutineDetailV2Run.create({ runId: 'r' });
  const listening = RoutineDetailV2Listening.create({ chatId: 5, runs: [normal] });
  const items = [
    { kind: { $case: 'normal', normal } },
    {},
    { kind: { $case: 'normal', normal } },
    { kind: { $case: 'listening', listening } },
  ];
  const { activityItems } = mapRoutineDetailV2(detail({ activity: activity({ items: items as never }) }), '7');
  expect(activityItems.map(({ id }) => id)).toEqual(['normal:r:0', 'normal:r:2', 'listening:5:3']);
});

// No chat id is set in the info, which the page tells as null, and "Plan" with the type "md"
// becomes "Plan.md".
it('answers the routine with what is set for it', () => {
  const related = [RoutineDetailV2Related.create({ chatId: 42, title: 'Travel' })];
  const now = RoutineDetailV2Now.create({ resTitle: 'Plan', resType: 'md', resId: 'f' });
  const page = mapRoutineDetailV2(detail({ related, header: RoutineDetailV2Header.create({ now }) }), '7');
  expect(page).toMatchObject({
    sidekick: { id: '7', name: 'Lisbon', status: 'active', triggerText: 'Every day' },
    chatId: null,
    now: { title: 'Plan.md', resourceId: 'f' },
    related: [{ kind: 'chat', id: '42' }],
    settings: { notifications: 'off' },
  });
  // `toMatchObject` passes over keys that it wasn't asked about, so the absence of `shared` needs
  // a check of its own.
  expect('shared' in page.sidekick).toBe(false);
});

it.each<[Partial<RoutineDetailV2Output>, object]>([
  [
    { type: 'artifact', resId: 'f', resTitle: 'Plan.md', resType: 'md', id: 'o' },
    { type: 'artifact', entityId: 'f', title: 'Plan.md', resource: { id: 'f', name: 'Plan.md' } },
  ],
  [
    { type: 'artifact', resTitle: 'Plan', resType: 'md' },
    { title: 'Plan.md', resource: undefined },
  ],
  [
    { type: 'poem', id: 'o', cardsJson: ['[{"a":1},{"a":2}]', '{'] },
    { type: 'card', entityId: 'o', cards: [{ a: 1 }, { a: 2 }] },
  ],
])('reads the output %o', (fields, expected) => {
  const output = mapOutput(RoutineDetailV2Output.create(fields));
  // The key comes first so that it exists where the output has no resource, as `toMatchObject`
  // wants it present even to match undefined. An output's own resource replaces it.
  expect({ resource: undefined, ...output }).toMatchObject(expected);
});

it.each([
  [{ settings: undefined }, 'Routine detail v2 is incomplete'],
  [{ activity: activity({ mode: 0 }) }, 'Routine detail v2 has an unknown activity mode'],
])('refuses a detail with %o', (fields, message) => {
  expect(() => mapRoutineDetailV2(detail(fields), '7')).toThrow(message);
});

// The bridge lookup throws inside an async function, so the caller sees a rejected promise in both
// cases. The second message holds the reason, not the text "gone".
it('says why there is no detail', async () => {
  vi.stubGlobal('window', {});
  await expect(fetchRoutineDetailV2('7')).rejects.toThrow('Routine bridge is unavailable');
  vi.stubGlobal('window', { zelu: { routine: { fetchDetailV2: async () => failure('rejected', 'gone') } } });
  await expect(fetchRoutineDetailV2('7')).rejects.toThrow('Routine detail request failed: rejected');
});
