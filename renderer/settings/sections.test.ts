import { expect, it } from 'vitest';
import { contentReviewCopy } from './content-review.ts';
import { settingsNavigation, visibleSection } from './sections.ts';

it('leaves out hidden sections and the groups that they empty', () => {
  const ids = (...[hidden, withDiagnostics]: Parameters<typeof settingsNavigation>) =>
    settingsNavigation(hidden, withDiagnostics).map((group) => group.map(({ id }) => id).join(' '));
  expect(ids(['mcp', 'devices'], true)).toEqual(['general account', 'dictionary', 'connectors diagnostics', 'privacy']);
  expect(ids(['dictionary', 'devices', 'connectors', 'mcp', 'privacy'])).toEqual(['general account']);
  expect([visibleSection('connectors', ['connectors']), visibleSection('account', ['connectors'])]).toEqual(['general', 'account']);
});

it.each([
  ['it', 'en', 'en'],
  ['zh-CN', 'zh-Hans', 'zh'],
  ['pt-BR', 'pt-BR', 'pt'],
])('asks for a content review in %s with the texts of %s, called "%s"', (language, textLanguage, copyLanguage) => {
  expect(contentReviewCopy(language)).toEqual({ textLanguage, copyLanguage });
});
