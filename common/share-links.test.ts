/*
 * Checks how a share path and a base address become the address of the share page.
 */
import { expect, it } from 'vitest';
import { buildShareUrl } from './share-links.ts';

// Unescaped, the & in "a+b&c" would end `k` early.
it.each([
  ['/s/abc123/', 'https://www.zelu.example/', 'https://www.zelu.example/m/share?k=abc123&t=l'],
  ['a+b&c', 'http://www.zelu.localhost:5000/', 'http://www.zelu.localhost:5000/m/share?k=a%2Bb%26c&t=l'],
  ['', 'https://www.zelu.example/', 'https://www.zelu.example/m/share?k=&t=l'],
])('makes of the path "%s" at %s the address %s', (path, base, url) => {
  expect(buildShareUrl(path, 'listening_recap', base)).toBe(url);
});
