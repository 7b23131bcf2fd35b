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
  ['//example.com/a', { kind: 'confirm', url: 'https://example.com/a', displayUrl: 'https://example.com/a' }],
  ['https://bücher.example', { kind: 'confirm', url: 'https://xn--bcher-kva.example/', displayUrl: 'https://xn--bcher-kva.example/' }],
  ['mailto:a@example.com', { kind: 'confirm', url: 'mailto:a@example.com', displayUrl: 'mailto:a@example.com' }],
])('decides on %s', (href, decision) => {
  expect(classifyExternalLinkHref(href)).toEqual(decision);
});

it.each([
  ['https://www.zelu.localhost/policies/', true, 'open'],
  ['https://www.zelu.localhost/policies/', false, 'confirm'],
  ['http://www.zelu.localhost/policies/', true, 'confirm'],
  ['https://www.zelu.localhost.example.com/', true, 'confirm'],
])('opens only marked links to the own web site at once: %s, marked %s', (href, firstParty, kind) => {
  expect(classifyExternalLinkHref(href, { firstParty }).kind).toBe(kind);
});
