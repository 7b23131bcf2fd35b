// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { applyServerStorageScopeBarrier } from './storage-scope.ts';

afterEach(() => {
  localStorage.clear();
  vi.restoreAllMocks();
});

const DRAFT = 'zelu.chat.main.draft.v1';
const LANGUAGE = 'zelu.uiLanguageChoice';
const MARKER = 'zelu.server-storage-scope.v1';

it.each([
  ['the same servers', 'here', 'text'],
  ['other servers', 'there', null],
  ['servers that were never named', undefined, null],
])('keeps what a page stored for %s only, and always the settings', (_, scope, draft) => {
  if (scope) localStorage.setItem(MARKER, scope);
  localStorage.setItem(DRAFT, 'text');
  localStorage.setItem(LANGUAGE, 'de');
  applyServerStorageScopeBarrier('here');
  expect([DRAFT, LANGUAGE, MARKER].map((key) => localStorage.getItem(key))).toEqual([draft, 'de', 'here']);
});

it('starts no page that does not know its servers, and empties a storage that fails half-way', () => {
  expect(() => applyServerStorageScopeBarrier('')).toThrow();
  localStorage.setItem(DRAFT, 'text');
  vi.spyOn(Storage.prototype, 'removeItem').mockImplementation(() => {
    throw new Error('refused');
  });
  applyServerStorageScopeBarrier('here');
  expect({ ...localStorage }).toEqual({ [MARKER]: 'here' });
});
