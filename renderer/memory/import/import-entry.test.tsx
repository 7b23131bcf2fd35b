// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type {
  MemoryImportBatches,
  MemoryImportOptions,
  MemoryImportPasteAnswer,
  MemoryImportUpdate,
} from '../../../common/memory-import.ts';
import { startI18n } from '../../i18n/language.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { MemoryImportEntry } from './import-entry.tsx';
import { MemoryImportStatusProvider } from './import-status-provider.tsx';

const MAX_CHARS = 9;

/** The main process, as far as imports go. */
function createBridge() {
  let push = (_: MemoryImportUpdate) => {};
  const bridge = {
    getOptions: vi.fn(async (): Promise<MemoryImportOptions> => ({ agents: ['codex'], opensApp: false })),
    getSnapshot: vi.fn(async (): Promise<MemoryImportBatches> => ({})),
    onChanged: vi.fn((listener: typeof push) => {
      push = listener;
      return () => {};
    }),
    prepareAgent: vi.fn(async () => ({ batchId: 'draft', prompt: 'Fetch this' })),
    discardAgentDraft: vi.fn(async (_: string) => {}),
    startAgent: vi.fn(async () => ({ appOpenFailed: false })),
    cancel: vi.fn(async () => 'cancelled' as const),
    getPasteConfig: vi.fn(async () => ({ prompt: 'List all', maxChars: MAX_CHARS })),
    submitPaste: vi.fn(async (_batchId: string, _content: string): Promise<MemoryImportPasteAnswer> => ({ accepted: true })),
  };
  return { bridge, push: (update: MemoryImportUpdate) => act(async () => push(update)) };
}

let main: ReturnType<typeof createBridge>;

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  startI18n();
});
beforeEach(() => {
  main = createBridge();
  vi.stubGlobal('zelu', { memoryImport: main.bridge });
});
afterEach(() => {
  cleanup();
  toastQueue.clear();
});

const onOpenAboutYou = vi.fn();
const view = (isAboutYouOpen = false) => (
  <MemoryImportStatusProvider isAboutYouOpen={isAboutYouOpen} onOpenAboutYou={onOpenAboutYou}>
    <MemoryImportEntry bridge={main.bridge} onOpenAboutYou={onOpenAboutYou} />
  </MemoryImportStatusProvider>
);
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })));
const notices = () => toastQueue.getSnapshot().map(({ content: { title, action } }) => [title, action?.label]);
const written = { source: 'codex', batchId: 'a', status: { state: 'written', written: 2 } } as const;
const done = { batches: { codex: { batchId: 'a', status: written.status } }, completed: written };

async function open(isAboutYouOpen = false) {
  const page = render(view(isAboutYouOpen));
  await act(async () => {});
  await press('Import');
  return page;
}

it('shows what was pushed, whatever an older answer says', async () => {
  let answer = (_: MemoryImportBatches) => {};
  main.bridge.getSnapshot.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await open();
  await main.push({ batches: { codex: { batchId: 'a', status: { state: 'reading' } } } });
  await act(async () => answer({}));
  expect(screen.getByRole('button', { name: 'Cancel import — Codex' })).toBeTruthy();
});

it('offers to show what was added, unless the user sees it anyway', async () => {
  const { rerender } = await open();
  await main.push(done);
  expect(notices()).toEqual([['Entries added to About you (2).', 'View']]);
  rerender(view(true));
  await main.push(done);
  expect(notices()).toEqual([['Entries added to About you (2).', undefined]]);
  rerender(view());
  await press('Import from Codex');
  await main.push({ batches: { codex: { batchId: 'b', status: { state: 'reading' } } } });
  await main.push({ batches: { codex: { batchId: 'b', status: written.status } }, completed: { ...written, batchId: 'b' } });
  expect(notices()[0]).toEqual(['Entries added to About you (2).', undefined]);
  expect(screen.getByRole('button', { name: 'Open About you' })).toBeTruthy();
});

it('leaves no prepared import behind, whether it was left or could not be started', async () => {
  await open();
  await press('Import from Codex');
  main.bridge.startAgent.mockRejectedValueOnce(new Error());
  await press('Copy');
  expect(screen.getByText("Couldn't start the import on this computer.")).toBeTruthy();
  expect(main.bridge.discardAgentDraft.mock.calls).toEqual([['draft']]);
  await press('Retry');
  await press('Close');
  expect(main.bridge.discardAgentDraft.mock.calls).toEqual([['draft'], ['draft']]);
  // One that comes only after its steps were left
  let prepared = (_: { batchId: string; prompt: string }) => {};
  main.bridge.prepareAgent.mockReturnValueOnce(
    new Promise((resolve) => {
      prepared = resolve;
    }),
  );
  await press('Import from Codex');
  await press('Close');
  await act(async () => prepared({ batchId: 'late', prompt: '' }));
  expect(main.bridge.discardAgentDraft).toHaveBeenLastCalledWith('late');
});

it('goes back once an import is cancelled, unless the user has gone on meanwhile', async () => {
  await open();
  await main.push({ batches: { codex: { batchId: 'a', status: { state: 'waiting' }, prompt: 'Fetch this' } } });
  await press('Import from Codex');
  let answer = (_: 'cancelled') => {};
  main.bridge.cancel.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await press('Cancel import');
  await press('Continue in background');
  await press('Import from ChatGPT, Gemini, or another AI');
  await act(async () => answer('cancelled'));
  expect(screen.getByRole('textbox')).toBeTruthy();
  await press('Cancel');
  await press('Import from Codex');
  await press('Cancel import');
  expect(screen.getByRole('button', { name: 'Import from Codex' })).toBeTruthy();
});

it('sends the same reply as the same import, until it is edited', async () => {
  main.bridge.getOptions.mockResolvedValue({ agents: [], opensApp: false });
  await open();
  const write = (value: string) => act(async () => fireEvent.change(screen.getByRole('textbox'), { target: { value } }));
  const submit = async () => {
    const buttons = screen.getAllByRole<HTMLButtonElement>('button', { name: 'Import' });
    await act(async () => buttons.at(-1)?.click());
  };
  await write(` ${'𝒜'.repeat(MAX_CHARS + 1)}`);
  expect(screen.getByRole('alert').textContent).toBe('The reply must be 9 characters or fewer.');
  const longest = ` ${'𝒜'.repeat(MAX_CHARS)} `;
  await write(longest);
  main.bridge.submitPaste.mockRejectedValueOnce(new Error()).mockRejectedValueOnce(new Error());
  await submit();
  await submit();
  expect(notices()[0]?.[0]).toBe('Could not submit the import. Try again.');
  await write('Porto');
  main.bridge.submitPaste.mockResolvedValueOnce({ accepted: false, reason: 'is_prompt' });
  await submit();
  expect(screen.getByRole('alert').textContent).toBe("Paste the AI's reply here.");
  const [first, second, third] = main.bridge.submitPaste.mock.calls;
  expect([first?.[1], second?.[0] === first?.[0], third?.[0] === first?.[0]]).toEqual([longest, true, false]);
});
