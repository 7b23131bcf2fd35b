import { expect, it } from 'vitest';
import { desktopEntry } from './url-scheme.ts';

it('keeps a folder’s name from becoming a part of the command', () => {
  const entry = desktopEntry({ scheme: 'zelu', name: 'Zelu', icon: '/icon.png', command: ['/bin/node', '/My "100%" $HOME/start.mjs'] });
  expect(entry).toContain('Exec=/bin/node "/My \\\\"100%%\\\\" \\\\$HOME/start.mjs" %u\n');
});
