import { expect, it } from 'vitest';
import { classifyExternalLinkHref } from './external-links.ts';

it.each([
  ['JavaScript:alert(1)', { kind: 'block' }],
  ['java\tscript:alert(1)', { kind: 'block' }],
  ['data:text/html,x', { kind: 'block' }],
  ['file:///etc/passwd', { kind: 'block' }],
  ['#part', { kind: 'ignore' }],
  ['page.html', { kind: 'ignore' }],
  ['zelu://task/t1', { kind: 'ignore' }],
  ['sms:123', { kind: 'ignore' }],
])('decides on %s', (href, decision) => {
  expect(classifyExternalLinkHref(href)).toEqual(decision);
});

it.each([
  ['//example.com/a', 'https://example.com/a', ['https://', 'example.com', '/a']],
  ['https://bücher.example', 'https://xn--bcher-kva.example/', ['https://', 'xn--bcher-kva.example', '/']],
  ['https://www.google.com@evil.example:81/?a#b', 'https://www.google.com@evil.example:81/?a#b', ['https://', 'evil.example:81', '/?a#b']],
  ['mailto:a@example.com?subject=Hi', 'mailto:a@example.com?subject=Hi', ['mailto:', 'a@example.com', '?subject=Hi']],
  ['tel:+491234', 'tel:+491234', ['tel:', '+491234', '']],
])('asks before it opens %s, and shows where it leads', (href, url, [scheme, destination, rest]) => {
  expect(classifyExternalLinkHref(href)).toEqual({ kind: 'confirm', url, display: { scheme, destination, rest } });
});

it.each([
  ['https://www.zelu.localhost/policies/', true, 'open'],
  ['https://www.zelu.localhost/policies/', false, 'confirm'],
  ['http://www.zelu.localhost/policies/', true, 'confirm'],
  ['https://www.zelu.localhost.example.com/', true, 'confirm'],
])('opens only marked links to the own web site at once: %s, marked %s', (href, firstParty, kind) => {
  expect(classifyExternalLinkHref(href, { firstParty }).kind).toBe(kind);
});
