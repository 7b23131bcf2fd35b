import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import {
  humanize,
  sceneTopicLabel,
  taskCardEmailPreview,
  taskCardFileNames,
  taskCardFiles,
  taskCardLocationPreview,
  taskCardPreviewRows,
} from './task-card-readers.ts';

beforeAll(() => void setupI18n());

const cardWith = (...preview: unknown[]) => ({ slots: { preview } });

it.each([
  [{ type: 'KVRowGroup', props: { rows: [{ label: 'Total', value: '5' }, { label: 'A', value: 'A' }, {}, 7] } }, ['Total=5', '=A']],
  [{ type: 'Text', props: { spans: [{ text: ' one ' }, { text: 'two' }, {}] }, fallbackText: 'Other' }, ['=onetwo']],
  [{ type: 'Text', fallbackText: 'Other' }, ['=Other']],
  [{ type: 'BulletedList', props: { items: ['One ', { text: 'Two' }, ''] } }, ['=One', '=Two']],
  [{ type: 'Chart', props: { title: 'Sales', url: 'zelu://task/1' }, fallbackText: '[Chart]' }, ['Sales=']],
  [{ type: 'Chart', props: { url: 'zelu://task/1' }, fallbackText: '[Chart]' }, []],
  [{ type: 'Pdf', props: { name: 'Plan.pdf' } }, []],
  [{ type: 'Text', props: 'broken' }, []],
])('reads the rows of %j', (component, rows) => {
  expect(taskCardPreviewRows(cardWith(component)).map(([label, value]) => `${label}=${value}`)).toEqual(rows);
});

it('reads what else a task is about', () => {
  const email = { type: 'Email', props: { from: 'Ana', body: 'Hello', to: ['Tom', ' ', 5] } };
  const card = cardWith({ type: 'Link', fallbackText: 'Plan' }, { type: 'Pdf' }, email, { type: 'MapPin', props: { name: 'Lisbon' } });
  expect(taskCardFileNames(card)).toEqual(['Plan']);
  const note = { type: 'Note', props: { title: 'Trip.md', url: 'zelu://resource/detail?id=r1' } };
  const web = { type: 'Link', props: { title: 'Trip', url: 'https://example.com' } };
  expect(taskCardFiles(cardWith(note, web))).toEqual([{ resourceId: 'r1', name: 'Trip.md' }]);
  expect(taskCardEmailPreview(card)).toEqual({ sender: 'Ana', snippet: 'Hello', to: ['Tom'] });
  expect(taskCardLocationPreview(card)).toEqual({ title: 'Lisbon' });
  expect(taskCardEmailPreview({ slots: 'broken' })).toBeNull();
});

it('names where a task comes from', () => {
  expect([sceneTopicLabel(' file '), sceneTopicLabel('weekly_plan'), sceneTopicLabel(null)]).toEqual(['File', 'Weekly Plan', '']);
  expect(humanize('toString')).toBe('ToString');
});
