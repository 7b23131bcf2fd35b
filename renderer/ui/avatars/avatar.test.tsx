// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { Avatar, initialFontSize } from './avatar.tsx';
import { isDecodedSource, rememberDecodedSource } from './decoded-sources.ts';
import { identityIndex, PERSON_AVATAR_TONES, personInitial, speakerAvatarColor, speakerAvatarMark } from './identity.ts';

afterEach(cleanup);

// The hash is taken modulo the 26 families, so adding, removing or reordering families would give
// people other colours and break these rows.
it.each([
  ['', 3, 'orange'],
  ['a', 14, 'sky'],
  ['abc', 7, 'lynch'],
  // Beyond ASCII the hash runs over the text's bytes.
  ['Jürgen 🙂', 22, 'stone'],
])('gives the identity "%s" its colour for good', (identity, index, family) => {
  expect([identityIndex(identity), PERSON_AVATAR_TONES[index]?.family]).toEqual([index, family]);
});

it('tells speakers apart by their number', () => {
  // Number 26 takes the last family, and 27 wraps round to the first. 0 and 1.5 are no ordinals
  // and get the neutral colour.
  expect([1, 26, 27, 0, 1.5].map(speakerAvatarColor)).toEqual(
    ['brand-300', 'coral-300', 'brand-300', 'neutral-300', 'neutral-300'].map((name) => `var(--zelu-color-${name})`),
  );
  expect([3, 0, Number.NaN].map(speakerAvatarMark)).toEqual(['S3', '?', '?']);
});

// Surrounding blanks are trimmed first, and the string is then read by code points, which keeps a
// surrogate pair together.
it.each([
  ['  mara', 'M'],
  ['𠮷野', '𠮷'],
  ['🙂 Ana', '🙂'],
  ['   ', '?'],
  [undefined, '?'],
])('takes the first whole character of the name "%s"', (name, initial) => {
  expect(personInitial(name)).toBe(initial);
});

// The parenthesis in `size-display)` matters: without it the row would also accept
// `size-display-large`. For 56 px the ideal is 56 × 0.39 = 21.84, nearest to 22.
it.each([
  [24, 'size-micro'],
  [32, 'size-caption'],
  [40, 'size-title'],
  [56, 'size-display)'],
  [96, 'size-display-large'],
])('fits the initial to an avatar of %i px', (size, token) => expect(initialFontSize(size)).toContain(token));

it('leaves the initial when a photo fails, and shows a known photo at once', () => {
  const avatar = (imageUrl: string) => <Avatar name="Mara" imageUrl={imageUrl} />;
  const { container, rerender } = render(avatar('lost.png'));
  const photo = () => container.querySelector('img') as HTMLImageElement;
  fireEvent.error(photo());
  expect([photo(), container.textContent]).toEqual([null, 'M']);

  // The failure is stored by source, so a different address on the same mounted avatar gets its
  // image again.
  rerender(avatar(' mara.png '));
  expect([photo().getAttribute('src'), photo().dataset.loaded]).toEqual(['mara.png', undefined]);
  fireEvent.load(photo());
  // Unmounting discards the component's state, so the next avatar can know the photo only from the
  // shared set.
  cleanup();
  const again = render(avatar('mara.png')).container;
  expect(again.querySelector('img')?.dataset.loaded).toBe('true');
});

it('forgets the photo that was decoded longest ago', () => {
  for (let each = 0; each < 200; each++) rememberDecodedSource(`${each}.png`);
  // Remembering a source again moves it to the end, so the 201st entry pushes out `1.png` instead
  // of `0.png`.
  rememberDecodedSource('0.png');
  rememberDecodedSource('new.png');
  expect(['0.png', '1.png', '2.png', 'new.png'].map(isDecodedSource)).toEqual([true, false, true, true]);
});
