/*
 * Checks how loose service answers become the cards, groups, prompts and sheets that the skill
 * pages show. The grouping cases go through the whole list mapping and keep just keys, titles and
 * ids, while the table cases call one mapper directly. Expected texts are English, so i18n has to
 * be set up before the first case runs.
 */
import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { mapPrompt, mapSkillCard, mapSkillList, mapSkillSheet } from './skill-views.ts';

beforeAll(() => void setupI18n());

/**
 * In milliseconds, while `last_used_at` is in seconds, so the card case divides it by 1000. Being
 * fixed, it keeps "Used just now" true whenever the tests run.
 */
const NOW = Date.UTC(2026, 4, 6, 12);
const titles = (answer: unknown) =>
  mapSkillList(answer, 'en', NOW).groups.map(({ key, title, skills }) => [key, title, skills.map(({ id }) => id)]);

const items = [
  { skill_id: 'a', activation_status: 'paused' },
  { skill_id: ' b ', activation_status: 'active' },
  { skill_id: 'c' },
  { skill_id: 'd', activation_status: 'broken' },
];

it('groups skills as the service says, and the others by their status', () => {
  // The id of b comes out trimmed, c counts as active because its status isn't told, and d has a
  // status for which the page makes no group.
  expect(titles({ items })).toEqual([
    ['active', 'Active', ['b', 'c']],
    ['paused', 'Paused', ['a']],
  ]);
  // The first group takes c, so the second stays empty and is dropped. It still counts for the
  // numbering: the third gets the key `group-2`, by its place in the answer.
  const groups = [
    { key: 'x', title: 'Mine', skill_ids: ['c', 'gone'] },
    { skill_ids: ['gone', 'c'] },
    { skill_ids: ['d', 'c'] },
    'no group',
  ];
  expect(titles({ items, groups })).toEqual([
    ['x', 'Mine', ['c']],
    ['group-2', 'Skills', ['d']],
    ['active', 'Active', ['b']],
    ['paused', 'Paused', ['a']],
  ]);
  expect(titles('no answer')).toEqual([]);
});

it.each([
  [{}, { id: 'skill-3', title: 'Untitled skill', activationStatus: 'active', hasUnreadDot: false }],
  [
    { title: ' Ask zelu ', summary: '', has_unread_dot: 1 },
    { id: 'Ask zelu', title: 'Ask Zelu', hasUnreadDot: false },
  ],
  [{ last_used_at: NOW / 1000 - 30, maturity: 'Refined' }, { proficiency: 'Used just now' }],
  [{ last_used_at: 0, maturity: 'Refined' }, { proficiency: 'Refined' }],
  [{ last_used_at: 5, activation_status: 'paused' }, { proficiency: 'Paused' }],
  [
    { actions: { use: 'yes', edit: true }, slash_command: '/a' },
    { actions: { use: false, edit: true }, examplePrompt: { id: '/a', text: '/a' } },
  ],
])('reads the skill %o', (item, card) => {
  expect(mapSkillCard(item, 3, 'en', NOW)).toMatchObject(card);
});

it.each([
  [' ask ', { id: 'ask', text: 'ask' }],
  [
    { text: 'ask', example_id: '1' },
    { id: '1', text: 'ask' },
  ],
  [{ example_id: '1' }, undefined],
  ['', undefined],
  [7, undefined],
])('reads the prompt %o', (raw, prompt) => {
  expect(mapPrompt(raw)).toEqual(prompt);
});

it('takes from the selection what the answer doesn’t tell', () => {
  const actions = { use: true, pause: true, resume: false, edit: true, delete: false };
  const fallbackSkill = { id: 'a', title: 'Find', description: 'Finds', activationStatus: 'paused', actions, hasUnreadDot: true };
  expect(mapSkillSheet(undefined, { status: 'loading', fallbackSkill })).toMatchObject({
    ...{ status: 'loading', skillId: 'a', title: 'Find', summary: 'Finds', activationStatus: 'paused', hasUnreadDot: true },
    askZeluAvailable: true,
  });
  // A false in the answer wins over the true known before, as `hasUnreadDot` and `edit` show,
  // whereas `use` isn't told and stays true.
  const skill = { skill_id: 'b', title: 'Search', has_unread_dot: false, actions: { edit: false } };
  const sections = { example_use_cases: ['', 'Lisbon', {}], capability: [' looks ', 5], content_preview: { content: ' # A ' } };
  const sheet = mapSkillSheet({ skill, sections }, { fallbackSkill });
  expect(sheet).toMatchObject({ skillId: 'b', title: 'Search', hasUnreadDot: false, content: '# A', capabilities: ['looks'] });
  expect(sheet).toMatchObject({ examplePrompts: [{ text: 'Lisbon' }], actions: { use: true, edit: false }, askZeluAvailable: false });
});
