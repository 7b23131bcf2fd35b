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

/**
 * Neither does what lies, without a name, in the first or last of some elements. The whole page lies in the last element
 * of the body, which it no longer is once a menu or a notice comes.
 */
const NAMELESS_IN_FIRST_OR_LAST = /-child\S* (& )?(> )?(\*|:(?!is|where))/;

/** Each selector, behind those in which it is nested. */
function selectorsOf(css: string): readonly string[] {
  const open: string[] = [];
  return [...css.replace(/\/\*.*?\*\//gs, '').matchAll(/([^{};]*)([{};])/g)].flatMap(([, text = '', end]) => {
    if (end === '}') open.pop();
    if (end !== '{') return [];
    open.push(text.trim());
    return open.join(' ');
  });
}

it.each([
  ['finds neighbours by their class or attribute, not by their number or tag', LOOKS_EVERYWHERE],
  ['names what it looks for in the first or last of some elements', NAMELESS_IN_FIRST_OR_LAST],
])('%s', (_, fault) => {
  const found = styleSheets.flatMap((file) =>
    selectorsOf(readFileSync(join(renderer, file), 'utf8'))
      .filter((selector) => fault.test(selector))
      .map((selector) => [file, selector]),
  );
  expect(found).toEqual([]);
});
