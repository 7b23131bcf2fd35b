import { expect, it } from 'vitest';
import { JOBS } from './jobs.ts';
import { libraryFor, templateIn } from './library.ts';
import { TEMPLATES } from './templates.ts';

it('offers every template on a shelf, and says which ones the user has', () => {
  const { categories, templates } = libraryFor(new Map([['due-today', '7']]), { category: '' });
  expect(categories.map(({ name, count }) => `${name} ${count}`)).toEqual([
    'After a meeting 3',
    'Your day 5',
    'Keep an eye on 2',
    'While you listen 2',
  ]);
  expect(templates.filter(({ routineId }) => routineId).map(({ templateId }) => templateId)).toEqual(['due-today']);
  expect(templates.filter(({ enableMode }) => enableMode !== 'template').map(({ name }) => name)).toEqual(['A project', 'A person']);
  expect(templates.map(({ seedMessage }) => templateIn(seedMessage)?.templateId)).toEqual(TEMPLATES.map(({ templateId }) => templateId));
  expect(libraryFor(new Map(), { category: 'watch' })).toMatchObject({ categories: [{ id: 'watch' }], templates: [{}, {}] });
});

it('has a conversation turn on what would wait for a calendar', () => {
  const { templates } = libraryFor(new Map(), { category: 'day' }, ({ jobs }) => !jobs.includes('preparation'));
  expect(templates.filter(({ enableMode }) => enableMode === 'chat').map(({ name }) => name)).toEqual(['Before you meet']);
});

it('has an example and a job for each template', () => {
  for (const { plan, samples } of TEMPLATES) {
    expect(samples).not.toEqual([]);
    expect(plan.jobs.every((job) => job in JOBS)).toBe(true);
  }
});
