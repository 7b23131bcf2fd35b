// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { ListeningMessage, TimelineCapture, TimelineChapter, TimelineItem, TimelineRoutine } from '../../common/services/timeline.ts';
import { timelineFeedbackTarget } from './timeline-feedback.ts';
import { timelineReplyReference } from './timeline-reply.ts';
import { foldCollapsed, timelineCaptureVM, timelineRowFromItem, timelineRowLayout } from './timeline-rows.ts';

/**
 * Knows the routine "r" alone. Any other id gives undefined, so its messages get the source of an
 * unknown maker. The empty icon is left out of the source, while the picture's address is passed
 * on.
 */
const sidekickFor = (id: string) => (id === 'r' ? { name: 'Keeper', icon: '', iconUrl: '/keeper.png' } : undefined);
/**
 * The fields are spread last, so a case can replace even the id. What it doesn't name keeps the
 * default of the generated message type.
 */
const rowOf = (fields: Partial<TimelineItem>) => timelineRowFromItem(TimelineItem.create({ id: '1', ...fields }), sidekickFor);
const json = (value: unknown): TimelineItem['detail'] => ({ $case: 'detailJson', detailJson: JSON.stringify(value) });
/**
 * Sets no actor, so the source of such a row depends on its cards alone: "people" with a
 * PeopleCard among them, otherwise "insight". Cases that need a maker spread one in beside it.
 */
const said = (fields: Partial<ListeningMessage>): Partial<TimelineItem> => ({
  objectType: 'listening_message',
  objectId: 'm',
  detail: { $case: 'listeningMessage', listeningMessage: ListeningMessage.create(fields) },
});
const byRoutine = { actorType: 'sidekick', actorId: 'r' };
/**
 * One card as text. The cases use it both alone and within a list, since each text of a message
 * may hold either.
 */
const person = JSON.stringify({ type: 'PeopleCard', props: { name: 'Ada' } });

describe('a row', () => {
  it.each<[string, Partial<TimelineItem>, object]>([
    [
      'a chapter, with the times that are seconds in milliseconds',
      { createdAt: 5, objectType: 'chapter', detail: { $case: 'chapter', chapter: TimelineChapter.create({ startMs: 3, startedAt: 4 }) } },
      { kind: 'chapter', createdAt: 5000, startMs: 3, startedAt: 4000, source: { kind: 'chapter' } },
    ],
    [
      'a task without a shell',
      { objectType: 'task', detail: json({ id_str: '7' }) },
      { kind: 'task', card: { type: 'TaskCard', raw: {} } },
    ],
    ['to-dos without a shell', { objectType: 'todo', detail: json({ todo_id_strs: ['7'] }) }, { kind: 'unknown' }],
    [
      'to-dos',
      { objectType: 'todo', detail: json({ todo_id_strs: ['7', ' ', 8], shell: {} }), ...byRoutine },
      { kind: 'todo', card: { payload: { dataSource: { todo_id_strs: ['7'] } } }, source: { kind: 'action-spotter', label: 'Keeper' } },
    ],
    ['what can’t be read', { objectType: 'task', detail: { $case: 'detailJson', detailJson: '[{' } }, { kind: 'unknown' }],
    [
      'a to-do by its id',
      { objectType: 'todo', objectId: '7' },
      { kind: 'todo', card: { payload: { dataSource: { todo_id_strs: ['7'] } } } },
    ],
    ['a to-do of no id', { objectType: 'todo' }, { kind: 'unknown' }],
    ['a status', { objectType: 'status', title: 'Resumed' }, { kind: 'status', source: { kind: 'status', label: 'Resumed' } }],
    ['a capture', { objectType: 'capture', actorType: 'user' }, { source: { kind: 'quick-capture' } }],
    ['what an unknown routine says', { ...said({}), actorType: 'sidekick', actorId: 'x' }, { source: { kind: 'insight' } }],
    ['a person', said({ cardsJson: ['{', `[${person}]`] }), { source: { kind: 'people' }, cards: [{ type: 'PeopleCard' }] }],
    [
      'what a routine says',
      { ...said({ outputId: 'o', text: 'Hello' }), ...byRoutine },
      { outputId: 'o', source: { kind: 'sidekick', label: 'Keeper', sidekickId: 'r', avatarUrl: '/keeper.png' } },
    ],
    [
      'a routine, with the row’s icon where it has none',
      { objectType: 'routine', iconUrl: '/a.png', detail: { $case: 'routine', routine: TimelineRoutine.create({ routineId: 'r' }) } },
      { kind: 'routine', card: { type: 'SidekickCard', payload: { props: { id: 'r', iconUrl: '/a.png' } } } },
    ],
  ])('is made of %s', (_, fields, row) => {
    // Fields that a case doesn't name aren't compared, but arrays must agree in length. So the
    // to-do list of "7" alone also proves that the blank and the number 8 were dropped, and the
    // single PeopleCard that the unreadable text before it added nothing.
    expect(rowOf(fields)).toMatchObject(row);
  });

  // The three cases share one card and differ in a single condition: a finished message without
  // text is a card, while one that is being written, or that has text of its own, is laid out as
  // text.
  it.each([
    ['card', said({ cardsJson: [person] })],
    ['text', said({ cardsJson: [person], status: 'writing' })],
    ['text', said({ cardsJson: [person], text: 'Ada' })],
  ])('is laid out as a %s', (layout, fields) => {
    expect(timelineRowLayout(rowOf(fields))).toBe(layout);
  });

  // The first two notes have no resource, so their excerpt is the text, and the heading stays
  // empty where the title only repeats the text's first line. A resource id makes the third note
  // show its summary instead. A recording shows neither, although it has a summary.
  it.each([
    [{ captureType: 'note', title: 'Call Ada', text: 'Call Ada\nsoon' }, '', 'Call Ada\nsoon'],
    [{ captureType: 'note', title: 'Plan', text: 'Call Ada' }, 'Plan', 'Call Ada'],
    [{ captureType: 'note', title: 'Plan', summary: 'A plan', resourceId: '3' }, '', 'A plan'],
    [{ captureType: 'recording', summary: 'Words' }, '', ''],
  ])('shows of the capture %j the heading %j and the excerpt %j', (capture, heading, excerpt) => {
    expect(timelineCaptureVM(TimelineCapture.create(capture), false)).toMatchObject({ heading, excerpt });
  });
});

it('shows the newest item of each story, and none of one that was taken back', () => {
  // The sort place runs against the ledger's: seq 7 sorts at 3 and seq 3 at 7. The expected order
  // can therefore come only from sorting by sortSeq, not from seq or from the order of the input.
  const item = (seq: number, collapseKey: string, status = '') =>
    TimelineItem.create({ id: String(seq), seq, sortSeq: 10 - seq, collapseKey, ...said({ status }) });
  // The newest item of story "a" stands between two older ones, so neither the first nor the last
  // one found may win. The item with an empty key belongs to no story and always stays.
  const items = [item(5, 'a'), item(7, 'a'), item(6, 'a'), item(1, 'b'), item(2, 'b', 'withdrawn'), item(3, '')];
  const seqs = (keep?: string[]) => foldCollapsed(items, keep && new Set(keep)).map(({ seq }) => seq);
  // Story "b" vanishes altogether: item 2 is withdrawn, yet it still counts as the newest, so item
  // 1 doesn't come back in its place.
  expect(seqs()).toEqual([7, 3]);
  // Keeping "b" brings back the withdrawn item 2 but not the older item 1. It comes last because
  // it sorts at 8.
  expect(seqs(['b'])).toEqual([7, 3, 2]);
});

describe('rating', () => {
  // The lookup doesn't know this id, so its messages have the source "insight", just like those of
  // the unknown routine "x". Only the comparison with this very id makes them ratable.
  const advisor = { actorType: 'sidekick', actorId: 'zelu.advisor' };
  it.each<[string, Partial<TimelineItem>, string | undefined]>([
    ['what a routine says, by its output', { ...said({ outputId: 'o' }), ...byRoutine }, 'o'],
    ['what has no output, by its own id', { ...said({}), ...byRoutine }, 'm'],
    ['the advice of Zelu itself', { ...said({}), ...advisor }, 'm'],
    ['a task', { objectType: 'task', objectId: '7', detail: json({ id_str: '7' }), ...byRoutine }, '7'],
    ['no message that is being written', { ...said({ status: 'writing' }), ...byRoutine }, undefined],
    ['nothing of an unknown routine', { ...said({}), actorType: 'sidekick', actorId: 'x' }, undefined],
    ['nothing of the user’s', { objectType: 'capture', actorType: 'user', actorId: 'r', objectId: '7' }, undefined],
  ])('is for %s', (_, fields, outputId) => {
    // A row that can't be rated gives null, which the optional chaining turns into the undefined
    // of the table.
    expect(timelineFeedbackTarget(rowOf(fields), 3)?.output_id).toBe(outputId);
  });
});

describe('a reply', () => {
  // The card comes without message text, so the title falls back to its headline, from which the
  // Markdown marks must be gone.
  const headline = JSON.stringify({ type: 'X', shell: { headline: '**Ask** Ada' } });
  // The object id is needed for a reference at all. With an empty shell the card has no headline
  // and the row no title, which leaves the fallback.
  const task = (shell: object): Partial<TimelineItem> => ({ objectType: 'task', objectId: '7', detail: json({ id_str: '7', shell }) });
  it.each<[string, Partial<TimelineItem>, string | undefined]>([
    ['the beginning of the text', said({ outputId: 'o', text: `# ${'🙂'.repeat(130)}` }), '🙂'.repeat(120)],
    ['the headline of a card', said({ outputId: 'o', cardsJson: [headline] }), 'Ask Ada'],
    ['the output’s title', said({ outputId: 'o', title: 'Notes' }), 'Notes'],
    ['a task’s headline', task({ headline: 'Call' }), 'Call'],
    ['something where a task says nothing', task({}), 'fallback'],
    ['nothing that is being written', said({ outputId: 'o', text: 'A', status: 'writing' }), undefined],
    ['nothing without an output', said({ text: 'A' }), undefined],
  ])('quotes %s', (_, fields, title) => {
    const reference = timelineReplyReference(rowOf(fields), 3, 'fallback');
    // Title and quote must agree, and both are undefined where there is no reference. In the first
    // case the heading mark is removed before the cut, so it uses up none of the 120 characters.
    expect([reference?.title, reference?.refer.quoted_text]).toEqual([title, title]);
  });

  it('names what it is about', () => {
    const reference = timelineReplyReference(rowOf({ ...said({ outputId: 'o', text: 'A' }), ...byRoutine }), 3, '');
    // Compares the whole reference: a message made by a routine names both the routine and the
    // output, and carries no task ids.
    expect(reference).toEqual({
      kind: 'timeline',
      chatId: 3,
      title: 'A',
      refer: { routine_ids: ['r'], output_ids: ['o'], quoted_text: 'A' },
    });
  });
});
