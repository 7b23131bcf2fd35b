import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type PickResult, QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../../common/quick-capture.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerQuickCaptureIpc } from './quick-capture.ts';

let directory: string;
beforeAll(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-pick-'));
});
afterAll(() => rmSync(directory, { recursive: true }));

/** A user who chooses these files, with or without a window of the application in front. */
async function pick(kind: unknown, names: readonly string[], isFocused = true) {
  const window = { isFocused, focus: vi.fn() };
  const showOpenDialog = vi.fn(async () => names.map((name) => join(directory, name)));
  let handler = (_kind: unknown, _sender: PageDocument): unknown => undefined;
  const requests = { handle: (_: string, added: never) => (handler = added) } as unknown as RequestRegistry;
  registerQuickCaptureIpc(requests, { windows: [window], showOpenDialog } as never);
  const { files, rejected } = (await handler(kind, { window } as never)) as PickResult;
  return { files: files.map(({ name, bytes }) => `${name} ${bytes.length}`), rejected, showOpenDialog, focus: window.focus };
}

it('answers the first ten of the chosen files, also empty ones', async () => {
  const names = Array.from({ length: 12 }, (_, index) => `${index}.png`);
  for (const [index, name] of names.entries()) writeFileSync(join(directory, name), 'a'.repeat(index));
  const { files, rejected, showOpenDialog, focus } = await pick('media', names, false);
  expect([files.length, files[0], files[9], rejected]).toEqual([10, '0.png 0', '9.png 9', 2]);
  expect(showOpenDialog).toHaveBeenCalledWith({
    title: expect.any(String),
    extensions: expect.arrayContaining(['heic', 'mov']),
    asker: expect.anything(),
  });
  expect(focus).toHaveBeenCalled();
});

it('leaves out what is no file, has gone or is too large', async () => {
  mkdirSync(join(directory, 'folder.pdf'));
  for (const [name, size] of Object.entries({ largest: 0, larger: 1 })) {
    writeFileSync(join(directory, name), '');
    truncateSync(join(directory, name), QUICK_CAPTURE_MAX_UPLOAD_BYTES + size);
  }
  expect(await pick('mixed', ['folder.pdf', 'gone', 'larger', 'largest'])).toMatchObject({
    files: [`largest ${QUICK_CAPTURE_MAX_UPLOAD_BYTES}`],
    rejected: 3,
  });
});

it.each(['image', undefined, 'toString'])('asks nobody for the kind %s', async (kind) => {
  const { files, showOpenDialog } = await pick(kind, ['a']);
  expect(files).toEqual([]);
  expect(showOpenDialog).not.toHaveBeenCalled();
});
