import { expect, it } from 'vitest';
import { escapeHtml } from '../site-page.ts';
import { contentTypeOf } from './content-type.ts';
import { filePage, isShownByBrowsers } from './shared-page.ts';

it.each([
  ['mp4', undefined, '<video '],
  ['m4a', undefined, '<audio '],
  ['ts', 'const pier = 1;', '<pre class="as-written">const pier'],
  ['mpg', undefined, '>Download<'],
])('shows a file of the type %s as browsers can', (ending, text, shown) => {
  const name = `Harbour.${ending}`;
  const type = contentTypeOf({ name, type: ending });
  expect(isShownByBrowsers(type)).toBe(/audio|video/.test(shown));
  expect(filePage({ name, type, key: 'k', text }).html).toContain(shown);
});

it('shows what documents say as text alone', () => {
  const file = { name: 'Plan', type: '', key: 'k' };
  const sheets = [{ name: 'R&D', rows: [['Item'], ['<script>']], totalRows: 900, truncated: true }];
  const table = filePage({ ...file, document: { kind: 'sheet', sheets } }).html;
  expect(table).toContain(`<h2>${escapeHtml('R&D')}</h2><table><tr><th>Item</th></tr><tr><td>${escapeHtml('<script>')}</td></tr></table>`);
  expect(table).toContain('Showing the first 1 of 899 rows.');
  const deck = { slides: [{ index: 2, title: '<b>', lines: ['<i>'] }], truncated: false };
  expect(filePage({ ...file, document: { kind: 'slides', deck } }).html).toContain(
    `<h2>${escapeHtml('<b>')}</h2><ul><li>${escapeHtml('<i>')}</li></ul>`,
  );
});
