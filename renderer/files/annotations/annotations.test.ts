// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { placeAtPassage } from './popover-place.ts';
import { renderedContext } from './rendered-context.ts';

const layer = { width: 400, height: 600 };
const size = { width: 100, height: 40 };
const passageAt = (top: number, left = 150) => ({ left, right: left + 100, top, bottom: top + 20 });

it.each([
  ['a prompt in the middle above its passage', 'above', passageAt(300), { left: 150, top: 254 }],
  ['a prompt below one at the top', 'above', passageAt(40), { left: 150, top: 66 }],
  ['a comment below the end of its passage', 'below', { ...passageAt(300), right: 300 }, { left: 200, top: 326 }],
  ['a comment above one at the bottom', 'below', passageAt(560), { left: 150, top: 514 }],
  ['nothing outside of the layer', 'below', passageAt(900, -80), { left: 8, top: 552 }],
  ['what has no passage any more in the corner', 'below', undefined, { left: 8, top: 8 }],
] as const)('places %s', (_, side, passage, place) => expect(placeAtPassage(side, passage, size, layer)).toEqual(place));

it('reads what is drawn around an occurrence, in whole characters', () => {
  const field = document.createElement('div');
  field.innerHTML = `<p>😀${'a'.repeat(255)}<b>one</b> two</p><p>one more</p>`;
  expect(renderedContext(field, 'one', 0)).toEqual({ contextBefore: `😀${'a'.repeat(255)}`, contextAfter: ' twoone more' });
  expect(renderedContext(field, 'one', 1).contextAfter).toBe(' more');
  expect(renderedContext(field, 'one', 2)).toEqual({ contextBefore: '', contextAfter: '' });
});
