import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const renderer = join(import.meta.dirname, '..');
const styleSheets = readdirSync(renderer, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.css'));

/**
 * Such a selector says of no element that it can't match. So whenever anything enters or leaves the page,
 * Chromium gives all elements below the place their styles anew: below a thousand messages, that takes a tenth of a second.
 */
const LOOKS_EVERYWHERE = /:nth-|-of-type|(^|[\s>,])([a-z][a-z0-9]*|\*) [+~] /;

it('finds neighbours by their class or attribute, not by their number or tag', () => {
  const found = styleSheets.flatMap((file) => {
    const selectors = readFileSync(join(renderer, file), 'utf8').match(/[^{};]+(?=\{)/g) ?? [];
    return selectors.filter((selector) => !selector.includes('/*') && LOOKS_EVERYWHERE.test(selector)).map((selector) => [file, selector]);
  });
  expect(found).toEqual([]);
});
