/*
 * Pins down how plain text alone decides whether a menu has a query, whether a chosen skill stays,
 * and which commands in a message become skills. Most cases are tables of input and expected
 * result. The functions under test keep no state, so the order of the cases doesn't matter.
 */
import { expect, it } from 'vitest';
import {
  draftFromSelectedSkillSuffix,
  draftKeepsSelectedSkill,
  filterComposerSkills,
  mapComposerSkillCatalog,
  parseInlineSkillSegments,
  routineMentionRefer,
  routineQueryFromDraft,
  selectedSkillDraftSuffix,
  slashQueryFromDraft,
} from './mentions.ts';

const skill = (command: string, title = command) => ({ id: command, command, title });
const plan = skill('/plan');

it('offers the skills that can be used, and knows the others', () => {
  // The paused entry and the one without actions are still known in messages. The entry without an
  // id and the null are dropped from both lists.
  const items = [
    { skill_id: '1', slash_command: 'plan', title: 'Ask zelu', actions: { use: true } },
    { skill_id: '2', slash_command: '/old', activation_status: 'paused', actions: { use: true } },
    { skill_id: '3', slash_command: '/locked' },
    { slash_command: '/nobody' },
    null,
  ];
  const { pickerItems, messageItems } = mapComposerSkillCatalog({ items });
  expect(pickerItems).toEqual([{ id: '1', command: '/plan', title: 'Ask Zelu' }]);
  expect(messageItems.map(({ command }) => command)).toEqual(['/plan', '/old', '/locked']);
  expect(mapComposerSkillCatalog(undefined).messageItems).toEqual([]);
});

it('puts commands that begin with the query first', () => {
  // "/x" matches by its title alone and "/replan" in the middle of its command, so both follow
  // "/plan" in the order they have here.
  const items = [skill('/x', 'My plan'), skill('/replan'), plan, skill('/y')];
  expect(filterComposerSkills(items, 'PLAN').map(({ command }) => command)).toEqual(['/plan', '/x', '/replan']);
  expect(filterComposerSkills(items, '')).toEqual(items);
});

it.each([
  ['/', ''],
  ['/pl', 'pl'],
  ['/pl an', undefined],
  [' /pl', undefined],
])('asks for skills with "%s": %s', (draft, query) => {
  expect(slashQueryFromDraft(draft)).toBe(query);
});

it.each([
  ['@', { query: '', start: 0 }],
  ['Ask @bri', { query: 'bri', start: 4 }],
  ['a@b', undefined],
  ['@bri now', undefined],
])('asks for routines with "%s": %o', (draft, query) => {
  expect(routineQueryFromDraft(draft)).toEqual(query);
});

// Only the suffix needs the command at the very start, which is why the last row gives undefined
// and yet true. One space is taken off, so two leave " x".
it.each([
  ['/plan', '', true],
  ['/plan  x', ' x', true],
  ['/planx', undefined, false],
  ['  /plan x', undefined, true],
])('reads "%s" with a chosen skill', (draft, suffix, isKept) => {
  expect(selectedSkillDraftSuffix(draft, plan)).toBe(suffix);
  expect(draftKeepsSelectedSkill(draft, plan)).toBe(isKept);
});

// A command counts only at the start or after whitespace, so the second "/plan" in "/plan/plan"
// stays text. "/planx" is looked up whole and not found.
it.each([
  ['Do /plan now', ['Do ', plan, ' now']],
  ['/plan/plan', [plan, '/plan']],
  ['a/plan', ['a/plan']],
  ['/planx', ['/planx']],
  ['', ['']],
])('sets the skills apart in "%s"', (text, parts) => {
  const segments = parseInlineSkillSegments(text, [plan]);
  expect(segments.map((segment) => (segment.kind === 'text' ? segment.text : segment.skill))).toEqual(parts);
});

it('names a routine by its page', () => {
  expect(draftFromSelectedSkillSuffix('x', plan)).toBe('/plan x');
  // The blank title trims to nothing, so there is no quoted_text.
  expect(routineMentionRefer({ id: '1', title: ' ' })).toEqual({
    routine_ids: ['1'],
    view: { page: 'sidekick_detail', snapshot: { sidekick_id: '1' } },
  });
});
