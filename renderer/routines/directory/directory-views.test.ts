/*
 * Checks the views and page states of the routine directory against records that went through the
 * same normalizing functions the models module offers. The records start as protocol messages, so
 * the tests cover the step from message to view as well. Labels are compared as English text,
 * which is why the translations are set up before any test runs.
 */
import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import {
  FetchRoutineLibraryResponse,
  RoutineEntry,
  RoutineLibraryCategory,
  RoutineLibraryTemplate,
  RoutineTemplate,
} from '../../../common/services/routine/routine.ts';
import { normalizeRoutineLibrary, normalizeRoutineList, routineEntry } from '../models.ts';
import {
  EMPTY_LIST,
  homePageState,
  listPageState,
  sidekickHomeView,
  sidekickListView,
  sidekickTemplateSheetView,
} from './directory-views.ts';

// The void keeps the result of the setup from Vitest, which would take a returned function for a
// teardown.
beforeAll(() => void setupI18n());

/**
 * The given fields are spread last, so a test can replace the active status.
 */
const entry = (id: string, fields: Partial<RoutineEntry> = {}) => routineEntry(RoutineEntry.create({ id, status: 'active', ...fields }));
const template = (templateId: string, category: string, fields: Partial<RoutineLibraryTemplate> = {}) =>
  RoutineLibraryTemplate.create({ templateId, category, ...fields });
/**
 * Each template stands for one case: c already has a routine, d names a category the library
 * doesn't list, and a comes before b though its category comes later. The category "empty" gets no
 * template.
 */
const library = normalizeRoutineLibrary(
  FetchRoutineLibraryResponse.create({
    categories: ['day', 'watch', 'empty'].map((id) => RoutineLibraryCategory.create({ id, name: id.toUpperCase() })),
    templates: [
      template('a', 'watch'),
      template('b', 'day'),
      template('c', 'day', { routineId: 'r' }),
      template('d', 'lost'),
      template('e', 'day'),
    ],
  }),
);

// The shelves follow the categories, so DAY comes before WATCH although template a is first in the
// list. Templates c and d are left out, and so is the shelf without templates.
it('puts on the shelves what the user doesn’t have, in the library’s order', () => {
  const { shelves } = sidekickHomeView(EMPTY_LIST, library, 'en-US');
  expect(shelves.map(({ title, templates }) => [title, templates.map(({ template }) => template.id)])).toEqual([
    ['DAY', ['b', 'e']],
    ['WATCH', ['a']],
  ]);
});

it('lists routines by whether they run, each with its date', () => {
  // Months count from zero, so 3 is April and the label reads 04/22.
  const updatedAt = new Date(2026, 3, 22).getTime();
  const sidekicks = [
    entry('a'),
    entry('b', { status: 'paused', updatedAt }),
    entry('c', { status: 'closed' }),
    entry('d', { status: 'draft' }),
  ];
  // The closed routine and the draft must turn up in neither list. Routine a has no creation time,
  // so a dash takes the place of its date.
  const { active, paused } = sidekickListView({ sidekicks, templates: [] }, 'en-US');
  expect([active, paused].map((cards) => cards.map(({ sidekick, dateLabel }) => [sidekick.id, dateLabel]))).toEqual([
    [['a', 'Created on —']],
    [['b', 'Last update 04/22']],
  ]);
});

it('says of a template only what is known', () => {
  const [bare] = normalizeRoutineList({
    error: 1,
    cached: false,
    routines: [],
    templates: [RoutineTemplate.create({ templateId: 't' })],
  }).templates;
  // The guard is there for the type checker, as an array element may be undefined. Were it
  // missing, the match below would fail.
  const view = bare && sidekickTemplateSheetView(bare);
  // toMatchObject compares arrays by length too, so this also proves that there is no second fact.
  expect(view).toMatchObject({ facts: [{ label: 'Trigger', value: 'Runs during listening' }], samples: [] });
  const samples = [{ kind: 'message' as const, when: '', markdown: 'a', imageUrl: '' }];
  // The empty "when" must not leave a separator behind: the caption is "Message" alone.
  const full = bare && sidekickTemplateSheetView({ ...bare, library: { categoryId: '', reads: 'Mail', enableMode: 'chat', samples } });
  expect(full).toMatchObject({ facts: [{}, { label: 'Reference', value: 'Mail' }], samples: [{ caption: 'Message' }] });
});

/**
 * A list that was read but holds a lone draft. Drafts count neither as active nor as paused, so
 * the pages treat it as empty.
 */
const nobody = { sidekicks: [entry('a', { status: 'draft' })], templates: [] };
// The columns are the data, the error, whether the library is still pending, and the states
// expected of the list page and the home page. The last row shows that data already read wins over
// a later error.
it.each([
  ['nothing yet', undefined, undefined, true, 'loading', 'loading'],
  ['a refusal', undefined, new Error(), true, 'failed', 'failed'],
  ['only a draft, before the library', nobody, undefined, true, 'empty', 'loading'],
  ['only a draft, without a library', nobody, undefined, false, 'empty', 'empty'],
  ['paused ones, read before a failure', { ...nobody, sidekicks: [entry('a', { status: 'paused' })] }, new Error(), true, 'ready', 'ready'],
])('with %s is "%s"', (_, data, error, isPending, list, home) => {
  const shown = data ?? EMPTY_LIST;
  expect(listPageState({ data, error }, sidekickListView(shown, 'en-US'))).toBe(list);
  expect(homePageState({ data, error }, sidekickHomeView(shown, undefined, 'en-US'), isPending)).toBe(home);
});
