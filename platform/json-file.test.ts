import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import * as v from 'valibot';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { JsonFile } from './json-file.ts';

const Note = v.object({ text: v.string() });
let directory: string;
let path: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-json-'));
  path = join(directory, 'note.json');
});
afterEach(() => rmSync(directory, { recursive: true }));

it('does what it is asked in order, also behind a failure', async () => {
  const file = new JsonFile<{ text: string }>(path, Note);
  const answers = [file.read(), file.write({ text: 'a' }), file.read(), file.remove(), file.read(), file.write({ text: 'b' })];
  expect(await Promise.all(answers)).toEqual([undefined, undefined, { text: 'a' }, undefined, undefined, undefined]);
  expect([readFileSync(path, 'utf8'), statSync(path).mode & 0o777]).toEqual(['{"text":"b"}', 0o600]);

  const nowhere = new JsonFile<{ text: string }>(join(directory, 'missing', 'note.json'), Note);
  const refused = nowhere.write({ text: 'a' });
  expect(await nowhere.read()).toBeUndefined();
  await expect(refused).rejects.toThrow('ENOENT');
  // A folder stands in its place.
  expect(await new JsonFile<{ text: string }>(directory, Note).read()).toBeUndefined();
});

it.each(['{"text":', '{"text":7}', 'null'])('tells that %s is damaged, and keeps it once where that is wanted', async (text) => {
  const kept = join(directory, 'kept.json');
  for (const change of ['write', 'writeSync'] as const) {
    writeFileSync(path, text);
    const file = new JsonFile<{ text: string }>(path, Note, { keepDamagedAs: kept });
    expect([await file.read(), file.isDamaged, file.readSync(), file.isDamaged]).toEqual([undefined, true, undefined, true]);
    await file[change]({ text: 'new' });
    await file[change]({ text: 'newer' });
    expect([readFileSync(kept, 'utf8'), readFileSync(path, 'utf8')]).toEqual([text, '{"text":"newer"}']);
    expect([file.readSync(), file.isDamaged]).toEqual([{ text: 'newer' }, false]);
  }
});
