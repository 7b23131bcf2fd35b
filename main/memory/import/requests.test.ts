import { expect, it, vi } from 'vitest';
import type { DesktopWindow, PageDocument } from '../../../platform/desktop/api.ts';
import type { RequestRegistry } from '../../bridge/requests.ts';
import type { MemoryImportController } from './controller.ts';
import { registerMemoryImportIpc } from './requests.ts';

const BATCH = 'ABCDEF00-0000-4000-8000-000000000000';

const [mainWindow, pill] = [{}, {}] as DesktopWindow[];
const run = vi.fn(() => 'done');
const controller = new Proxy({} as MemoryImportController, { get: () => run });
const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
let isSignedIn = true;
registerMemoryImportIpc(
  requests,
  controller,
  () => mainWindow,
  () => isSignedIn,
);

const ask = (method: string, payload?: unknown, window = mainWindow) =>
  handlers.get(`memoryImport.${method}`)?.(payload, { window } as PageDocument);

it('serves the main window of a signed-in user alone', () => {
  expect(ask('cancel', BATCH)).toBe('done');
  const refusal = 'Memory import requires a signed-in main window.';
  expect(() => ask('cancel', BATCH, pill)).toThrow(refusal);
  isSignedIn = false;
  for (const method of handlers.keys()) expect(() => ask(method.split('.')[1] ?? '', BATCH)).toThrow(refusal);
  isSignedIn = true;
});

it.each([
  ['prepareAgent', 'paste', 'Unsupported memory import source.'],
  ['startAgent', 'a', 'Invalid memory import batch.'],
  ['submitPaste', { batchId: `${BATCH}0`, content: 'a' }, 'Invalid memory import batch.'],
  ['submitPaste', { batchId: BATCH, content: 5 }, 'Invalid memory import content.'],
])('refuses %s with %o', (method, payload, message) => {
  run.mockClear();
  expect(() => ask(method, payload)).toThrow(message);
  expect(run).not.toHaveBeenCalled();
});
