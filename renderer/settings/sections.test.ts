import { expect, it } from 'vitest';
import { settingsNavigation, visibleSection } from './sections.ts';

it('leaves out hidden sections and the groups that they empty', () => {
  const ids = (...[hidden, withDiagnostics]: Parameters<typeof settingsNavigation>) =>
    settingsNavigation(hidden, withDiagnostics).map((group) => group.map(({ id }) => id).join(' '));
  expect(ids(['mcp', 'devices'], true)).toEqual(['general account', 'dictionary', 'connectors diagnostics', 'privacy']);
  expect(ids(['dictionary', 'devices', 'connectors', 'mcp', 'privacy'])).toEqual(['general account']);
  expect([visibleSection('connectors', ['connectors']), visibleSection('account', ['connectors'])]).toEqual(['general', 'account']);
});
