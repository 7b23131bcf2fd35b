/*
 * Pins down how loosely shaped card data are read: payloads, buttons, forms, ids, references to
 * recaps and people, and the view of a recap. Where the rows of a table call different functions,
 * each wraps its call in `read`, so one comparison serves them all. Ids and statuses are checked
 * on the result of `agentCardsToLocal`, and the recap views start from one complete `shell` that
 * each row changes a little.
 */
import { describe, expect, it } from 'vitest';
import { normalizeCardForm } from './card-form.ts';
import { stableSerializeForCardId } from './card-id.ts';
import { normalizeAgentCardPayload, normalizeCardCTA, normalizeGeneratedComponent, propsFromData } from './card-payload.ts';
import { getDynamicListeningRecapRef, getDynamicPeopleCardRef, normalizeLegacyListeningRecapArtifacts } from './card-references.ts';
import { type ListeningRecapShell, listeningRecapCardVM } from './listening-recap-card.ts';
import { agentCardsToLocal } from './local-card.ts';

/**
 * The action is filled in because most uses here are about the label or the number of buttons.
 */
const button = (label: string, action = 'go') => ({ label, action });
/**
 * A payload inside itself can't be written as a literal, so the loop is closed on the next line.
 * Reading it must come to an end and give no payload, not descend forever.
 */
const itself: Record<string, unknown> = { type: 'Loop' };
itself.payload = itself;

it.each<[what: string, card: unknown, payload: unknown]>([
  [
    'a nested payload alone',
    { type: 'X', shell: { title: 'Outer' }, payload: { type: 'TaskCard', props: { a: 1 } } },
    { type: 'TaskCard', props: { a: 1 } },
  ],
  ['a payload that holds itself as none', itself, undefined],
  ['a card without a type as none', { props: { a: 1 } }, undefined],
  [
    'the shell with its headline and context',
    { type: 'X', shell: { title: ' Hello ', context: 'Today' } },
    { type: 'X', props: { title: ' Hello ', context: 'Today', headline: 'Hello', subline: 'Today' } },
  ],
  [
    'its own parts before those of the slots',
    { type: 'X', cta: { buttons: [button('A')] }, slots: { cta: { buttons: [button('B')] } } },
    { type: 'X', cta: { buttons: [button('A')] } },
  ],
  [
    'actions with both names of their target',
    { type: 'X', props: { actions: [{ action: '/a' }, 'b'] } },
    { type: 'X', props: { actions: [{ action: '/a', path: '/a', actionPath: '/a' }, 'b'] } },
  ],
  ['the texts of a suggestion', { type: 'SuggestionCard', text: 'Call Ana' }, { type: 'SuggestionCard', props: { text: 'Call Ana' } }],
])('reads %s', (_, card, payload) => {
  // `toEqual` passes over members that are undefined, so a row proves the values that are there,
  // not that an absent key is really missing.
  expect(normalizeAgentCardPayload(card)).toEqual(payload);
});

// Several rows mix good and bad entries to show that only the bad ones go: the option `{}` has no
// id, and a `maxRows` of 0 is dropped beside a `maxItems` of 3. A dropdown can't serve a multiple
// choice and becomes checkboxes. In the last row the blank text stays among the items, but the
// first text is `x`.
it.each<[what: string, read: () => unknown, value: unknown]>([
  ['two buttons at most', () => normalizeCardCTA({ buttons: ['A', 'B', 'C'].map((label) => button(label)) })?.buttons.length, 2],
  ['no selection without a button', () => normalizeCardCTA({ selection: { options: [{ id: '1' }] } }), undefined],
  [
    'the widget that fits the selection',
    () =>
      normalizeCardCTA({ buttons: [button('A')], selection: { mode: 'multi', widget: 'dropdown', options: [{ id: '1' }, {}] } })?.selection,
    { mode: 'multi', widget: 'checkbox', options: [{ id: '1' }] },
  ],
  ['no form without a labelled field', () => normalizeCardForm({ fields: [{ id: 'a' }, { label: 'b' }] }), undefined],
  [
    'a confirmation without its empty rows',
    () => normalizeCardForm({ fields: [{ id: 'a', label: 'A', mode: 'confirm', value: 'x', rows: [{ label: ' ' }] }] })?.fields,
    [{ id: 'a', label: 'A', mode: 'confirm' }],
  ],
  [
    'what a component says when it can’t be drawn',
    () => normalizeGeneratedComponent({ type: 'T', props: { title: 'Title' }, displayLimits: { maxRows: 0, maxItems: 3 } }),
    { category: 'preview', type: 'T', props: { title: 'Title' }, fallbackText: 'Title', displayLimits: { maxItems: 3 } },
  ],
  [
    'a list as its items, its first record and its first text',
    () => propsFromData([{ a: 1 }, ' ', 'x']),
    { items: [{ a: 1 }, ' ', 'x'], a: 1, text: 'x' },
  ],
])('keeps %s', (_, read, value) => {
  // The function is called inside the test, so an exception fails its own row and not the whole
  // file.
  expect(read()).toEqual(value);
});

describe('the ids of cards', () => {
  it('are made of the content, whatever the order of its keys', () => {
    // Three rules in one text: `cardId` is left out, `a` comes before `b`, and undefined vanishes
    // from the list. `JSON.stringify` would have written a second null there.
    expect(stableSerializeForCardId({ b: 1, cardId: 'x', a: [null, undefined] }, new Set(), 0)).toBe('{"a":[null],"b":1}');
    // Twelve objects inside one another, with a 1 in the innermost. The outermost has depth 0, so
    // the object at depth 8 is replaced by the marker and the 1 is never reached.
    const deep = JSON.parse(`${'{"a":'.repeat(12)}1${'}'.repeat(12)}`);
    expect(stableSerializeForCardId(deep, new Set(), 0)).toContain('"[MaxDepth]"');
  });

  it('tell equal cards of a message apart, and are its own elsewhere', () => {
    const card = { type: 'X', props: { a: 1 } };
    // The same content with an id of its own. It stands between two equal cards to show that it
    // doesn't count as one of them.
    const named = { ...card, cardId: 'mine' };
    const ids = agentCardsToLocal([card, named, card], 'm1').map(({ cardId }) => cardId);
    // The first card has no suffix. The third is the second without a name, so it gets `-1` and
    // not `-2`.
    expect(ids).toEqual([ids[0], 'mine', `${ids[0]}-1`]);
    // In another message only the front part of the id differs, because the rest is made of the
    // content alone.
    expect(agentCardsToLocal([card], 'm2')[0]?.cardId).toBe(ids[0]?.replace('m1', 'm2'));
    // The answers that users have given are stored under this id, so it may never change.
    expect(ids[0]).toBe('m1-card-ruwhttsecutl');
  });
});

it('tells cards that are drawn from those that are fetched', () => {
  const dataSource = { listeningChatId: '42' };
  // The first card has nothing but a source and must be fetched. The second has the same source,
  // but its shell already gives it something to draw. The third has no type and can't be shown.
  const cards = [{ type: 'X', dataSource }, { type: 'X', dataSource, shell: { title: 'A' } }, {}];
  expect(agentCardsToLocal(cards, 'm').map(({ status }) => status)).toEqual(['dynamic', 'ready', 'unsupported']);
});

/**
 * What the rows about people have in common. Each adds a single member, so that member alone
 * explains the result.
 */
const person = { chat_id: 1, proposal_id: 'p', asr_label: 'S1', name: 'Ana' };

// The first row mixes both spellings in one source and turns the text `42` into a number. A
// speaker index given as text is not converted but left out, and the person is still found. A
// target kind without the rest of its target, however, makes the whole reference void.
it.each<[what: string, read: () => unknown, ref: unknown]>([
  [
    'a recap by either spelling',
    () => getDynamicListeningRecapRef({ type: 'ListeningSummaryCard', dataSource: { listeningChatId: '42', recap_id: 'r' } }),
    { listeningChatId: 42, recapId: 'r' },
  ],
  [
    'no recap without a number',
    () => getDynamicListeningRecapRef({ type: 'ListeningRecapCard', dataSource: { listening_chat_id: 'x' } }),
    undefined,
  ],
  [
    'a person without a useless speaker',
    () => getDynamicPeopleCardRef({ type: 'PeopleCard', dataSource: { ...person, speaker_index: '2' } }),
    { chatId: 1, proposalId: 'p', asrLabel: 'S1', name: 'Ana' },
  ],
  [
    'nobody for half a target',
    () => getDynamicPeopleCardRef({ type: 'PeopleCard', dataSource: { ...person, target_kind: 'people_self' } }),
    undefined,
  ],
])('finds %s', (_, read, ref) => {
  expect(read()).toEqual(ref);
});

it('marks the recaps of finished sessions as results', () => {
  const cards = agentCardsToLocal([{ type: 'ListeningRecapCard', dataSource: { listeningChatId: 1 } }, { type: 'X' }], 'm');
  // `?.` lets a missing payload fail the comparison with `true` instead of throwing.
  expect(normalizeLegacyListeningRecapArtifacts(cards, 'done')[0]?.payload?.dataSource?.artifact).toBe(true);
  // `toBe` asks for the very same array. A session that still runs has no results to mark, so
  // nothing may be copied.
  expect(normalizeLegacyListeningRecapArtifacts(cards, 'running')).toBe(cards);
  // Without the recap only the card of type `X` is left. Even for a finished session the array
  // must then come back as it was.
  const others = cards.slice(1);
  expect(normalizeLegacyListeningRecapArtifacts(others, 'done')).toBe(others);
});

/**
 * A finished, full recap of a closed session, from which the rows depart. The second topic has an
 * empty title on purpose: it is counted among the topics but not listed.
 */
const shell: ListeningRecapShell = {
  ...{ status: 'ready', recap_kind: 'session_full', chat_status: 'closed', content_state: 'full', started_at: 0, duration_minutes: 5 },
  ...{
    headline: 'Review',
    listening_chat_id: 7,
    topics: [
      { id: 't', title: 'Budget' },
      { id: 'u', title: '' },
    ],
    tasks: [1],
    episode_refs: [1, 2, 3],
  },
};

// The rows show which member wins. A committed episode is a receipt when the recap is ready, but
// still an interaction while it is processing. Processing alone gives an artifact for a result,
// nothing for an active chat and a divider for a closed one. In the last row a duration of 0
// minutes brings no entry of its own among the stats.
it.each<[change: Partial<ListeningRecapShell>, isArtifact: boolean, view: object]>([
  [{ episode_recap_status: 'committed' }, false, { kind: 'episode-receipt' }],
  [{ episode_recap_status: 'committed', status: 'processing' }, false, { kind: 'episode-interaction', phase: 'committed' }],
  [
    { episode_recap_status: 'awaiting_confirmation', episode_recap_reason: 'Why' },
    false,
    { kind: 'episode-interaction', phase: 'awaiting-confirmation', reason: 'Why' },
  ],
  [{ episode_recap_status: 'cancelled' }, true, { kind: 'episode-artifact', phase: 'skipped' }],
  [{ status: 'processing' }, true, { kind: 'episode-artifact', phase: 'generating' }],
  [{ status: 'processing', chat_status: 'active' }, false, { kind: 'hidden' }],
  [{ status: 'processing' }, false, { kind: 'divider', phase: 'processing', duration: '5m' }],
  [
    { status: 'failed', recap_id: 'r' },
    false,
    { kind: 'divider', phase: 'failed', duration: '5m', retryTarget: { listeningChatId: 7, recapId: 'r' } },
  ],
  [{ status: 'failed', recap_kind: 'episode' }, false, { kind: 'episode-artifact', phase: 'failed' }],
  [{ content_state: 'empty' }, false, { kind: 'divider', phase: 'no-speech', duration: '5m' }],
  [{ content_state: 'low_signal' }, false, { kind: 'ready', detailDensity: 'summary-only', topics: [{ id: 't', title: 'Budget' }] }],
  [
    { recap_kind: 'session_rollup', duration_minutes: 0 },
    false,
    {
      stats: [
        { kind: 'episodes', value: 3 },
        { kind: 'topics', value: 2 },
        { kind: 'tasks', value: 1 },
      ],
    },
  ],
])('shows a recap with %o (result: %s) as %o', (change, isArtifact, view) => {
  // `change` is spread last and so overrides the base. `toMatchObject` compares only the members
  // that a row names, but a list such as `stats` must match in length and order.
  expect(listeningRecapCardVM({ shell: { ...shell, ...change } }, isArtifact)).toMatchObject(view);
});
