// @vitest-environment jsdom
import { expect, it } from 'vitest';
import type { ConnectorView } from '../connectors/connectors.ts';
import { hintClauses } from '../listening/guide/hint-clauses.ts';
import { hasConnected, offeredConnectors } from './connector-choice.ts';
import { type RoleAnswer, roleOf } from './role-answer.ts';
import { toggleRoutine } from './routine-choice.ts';
import { entryOf } from './use-onboarding-flow.ts';

const app = (name: string, status = 'disconnected', apps: string[] = []) =>
  ({ name, status, connected_apps: apps.map((each) => ({ name: each, display_name: '' })) }) as unknown as ConnectorView;

it.each<[string, ConnectorView[], ConnectorView[], string[], boolean]>([
  ['Outlook, though nobody has connected it', [], [app('outlook'), app('slack')], ['outlook'], false],
  ['what is connected', [], [app('gmail', 'active'), app('outlook')], ['outlook', 'gmail'], true],
  [
    'a connected bundle without its own apps',
    [app('office', 'active', ['outlook', 'teams'])],
    [app('outlook', 'active'), app('teams', 'active')],
    ['office', 'outlook'],
    true,
  ],
  [
    'the apps of a bundle that is not connected',
    [app('office', 'expired', ['teams'])],
    [app('teams', 'active')],
    ['office', 'teams'],
    true,
  ],
])('offers %s', (_, bundles, connectors, names, canContinue) => {
  const offered = offeredConnectors(bundles, connectors);
  expect([offered.map(({ name }) => name), hasConnected(offered)]).toEqual([names, canContinue]);
});

it.each<[RoleAnswer, boolean, string | undefined]>([
  [{ groupId: 'a', option: 'Designer' }, false, 'Designer'],
  [{ groupId: 'b', option: 'Designer' }, true, undefined],
  [{ typed: ' Gardener ' }, true, 'Gardener'],
  [{ typed: 'Gardener' }, false, undefined],
  [{ typed: ' ' }, true, undefined],
  [{ typed: '𝒜'.repeat(80) }, true, '𝒜'.repeat(80)],
  [{ typed: 'a'.repeat(81) }, true, undefined],
])('takes the answer %o, with free text %s, as the role %s', (answer, allowCustomInput, role) => {
  const groups = [{ id: 'a', label: '', options: ['Designer'] }];
  expect(roleOf(answer, { groups, allowCustomInput, language: '', title: '', subtitle: '' })).toBe(role);
});

it('lets the user choose three routines, in the order of the offer', () => {
  const offered = ['a', 'b', 'c', 'd'];
  const press = (...ids: string[]) => ids.reduce<readonly string[]>((chosen, id) => toggleRoutine(offered, chosen, id), []);
  expect([press('c', 'a'), press('a', 'b', 'c', 'd'), press('a', 'b', 'a')]).toEqual([['a', 'c'], ['a', 'b', 'c'], ['b']]);
});

const elsewhere = { ready: true, needsSetup: false, open: false };
const onMac = { ready: true, needsSetup: true, open: true };
it.each([
  ['whoever has just signed in waits', 'checking', true, elsewhere, 'checking', false, true],
  ['others work meanwhile', 'starting', false, elsewhere, 'starting', true, false],
  ['permissions are missing, so the user waits', 'checking', false, onMac, 'checking', false, true],
  ['there is something to ask', 'name', false, elsewhere, 'name', true, true],
  ['all was asked', 'local-permissions', true, elsewhere, 'done', true, false],
  ['permissions are missing', 'local-permissions', false, onMac, 'local-permissions', true, true],
  ['it is over', 'done', true, onMac, 'done', true, false],
] as const)('decides what the window shows: %s', (_, phase, waitForEntry, permissions, shown, ready, open) => {
  expect(entryOf(phase, true, waitForEntry, permissions)).toEqual({ phase: shown, ready, open });
});

it.each([
  ['Take notes. Try it.', ['Take notes.', true, 'Try it.', false]],
  ['メモを取ります。どうぞ', ['メモを取ります。', false, 'どうぞ', false]],
  ['…', ['…', false]],
])('reads the hint %s clause by clause', (text, clauses) => {
  expect(hintClauses(text).flatMap(({ clause, spaced }) => [clause, spaced])).toEqual(clauses);
});
