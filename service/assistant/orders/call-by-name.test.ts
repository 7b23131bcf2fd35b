import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { openStore } from '../../store.ts';
import { Tones } from '../../tone/tones.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { callByName } from './call-by-name.ts';

it('calls users as they ask for it, keeps the rest of their tone, and takes no call for a name', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-call-by-name-'));
  const store = openStore(directory);
  const tones = new Tones(store);
  tones.set(1, 'Keep it short.');
  const ask = (sentence: string) => callByName({ account: 1, wanted: { sentence } } as Request, { tones } as Sources);

  for (const call of ['Call me a taxi', 'Call me Friday at 5', 'Call me back', 'Call Nora']) expect(ask(call)).toBeUndefined();
  expect(tones.of(1)).toBe('Keep it short.');
  expect(ask('call me nora from now on')).toContain('I’ll call you Nora');
  ask('Call me Nora');
  expect(tones.of(1)).toBe('Keep it short.\nCall me Nora.');
  expect(tones.mannerFor(1)).toEqual({ isShort: true, name: 'Nora' });

  store.close();
  rmSync(directory, { recursive: true });
});
