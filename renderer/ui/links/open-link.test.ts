// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openCardReference, openExternalReference } from './open-link.ts';

let clicked: Record<string, string>[];

function notice(event: MouseEvent) {
  event.preventDefault();
  const anchor = event.target as HTMLAnchorElement;
  clicked.push(Object.fromEntries(['href', 'target', 'rel', 'data-zelu-deeplink'].map((name) => [name, anchor.getAttribute(name) ?? ''])));
}

beforeEach(() => {
  clicked = [];
  document.addEventListener('click', notice, true);
});
afterEach(() => document.removeEventListener('click', notice, true));

const outside = { href: 'https://a.example/', target: '_blank', rel: 'noopener noreferrer', 'data-zelu-deeplink': '' };

it.each([
  [openExternalReference, 'https://a.example/', [outside]],
  [openCardReference, 'https://a.example/', [outside]],
  [openCardReference, 'zelu://task/t1', [{ href: 'zelu://task/t1', target: '', rel: '', 'data-zelu-deeplink': 'true' }]],
  [openExternalReference, 'zelu://task/t1', []],
  [openExternalReference, 'javascript:x', []],
  [openCardReference, '', []],
])('%o clicks %j through the page and leaves no anchor', (open, href, clicks) => {
  open(href);
  expect(clicked).toEqual(clicks);
  expect(document.querySelector('a')).toBeNull();
});
