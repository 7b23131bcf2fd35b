import { expect, it } from 'vitest';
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
