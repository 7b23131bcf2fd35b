import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import { fileSharing, sharedFile, sharedFilePage } from '../files/share.ts';
import { sharing } from './api.ts';

const [ADA, GRACE] = [1, 2];
const DAY_MS = 24 * 60 * 60 * 1000;

const directory = mkdtempSync(join(tmpdir(), 'zelu-sharing-'));
let context: ServiceContext;
let file: string;
let share: (account: number, body: object) => { path: string };

beforeAll(async () => {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const name of ['ada', 'grace']) context.identity.accounts.enter({ email: `${name}@example.com` }, 'email');
  file = await context.files.add(ADA, { name: 'a.md', type: 'md', source: 'uploads', source_id: '0', tag: '', content: Buffer.from('a') });
  fileSharing(context);
  const api = {
    on(_: string, _input: unknown, handler: (request: object) => { path: string }) {
      share = (account, body) => handler({ account, body });
      return api;
    },
    onPrivate: () => api,
  };
  sharing({ ...context, api } as unknown as ServiceContext);
});
afterAll(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('gives a link to a file, for seven days', () => {
  const key = share(ADA, { type: 'resource', resource_id: file }).path.replace('/s/', '');
  const isShown = (days: number) => sharedFile(context, key, '', Date.now() + days * DAY_MS)?.file.id === file;
  expect([isShown(0), isShown(6.9), isShown(7.1)]).toEqual([true, true, false]);
});

it("shows a file to the user's own browser alone, which opens it within a minute", async () => {
  const keyOf = () => share(ADA, { type: 'resource_view', resource_id: file }).path.replace('/s/', '');
  const open = (key: string, cookie?: string, seconds = 0) => sharedFilePage(context, key, cookie, Date.now() + seconds * 1000);

  const late = keyOf();
  expect(sharedFile(context, late)).toBeUndefined();
  expect(await open(late, '', 61)).toBeUndefined();

  const key = keyOf();
  const page = await open(key, '', 59);
  expect(page?.html).toContain('a.md');
  const [cookie = ''] = page?.headers?.['Set-Cookie']?.split(';') ?? [];
  expect((await open(key, `other=1; ${cookie}`, 3600))?.html).toBe(page?.html);
  expect(sharedFile(context, key, cookie)?.file.id).toBe(file);
  expect([await open(key), await open(key, 'visitor='), await open(key, `visitor=${'a'.repeat(22)}`)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);

  // Another file leaves the cookie as it is.
  expect((await open(keyOf(), cookie))?.headers?.['Set-Cookie']).toContain(cookie);
});

it.each([
  ['the file of somebody else', GRACE, { type: 'resource' }, 'there is no such file'],
  ['a recap that is none', ADA, { type: 'listening_recap' }, 'there is no such recap'],
  ['what has no page', ADA, { type: 'memory' }, 'only recaps, files, routines and insights can be shared'],
])('gives no link to %s', (_, account, body, message) => {
  expect(() => share(account, { ...body, resource_id: file })).toThrow(message);
});
