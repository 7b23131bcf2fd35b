// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { type ReactNode, useLayoutEffect } from 'react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { EMPTY_MEMORY } from './memory-data.ts';
import { MemorySection, type MemorySectionProps } from './memory-section.tsx';
import { type MemoryNav, useMemorySection } from './section-context.ts';

vi.mock('../ui/workspace/panel-actions.tsx', () => ({ WorkspacePanelActions: ({ children }: { children: ReactNode }) => children }));

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  globalThis.IntersectionObserver = class {
    observe() {}
    disconnect() {}
  } as never;
  startI18n();
});
afterEach(cleanup);

const record: MemoryNav = { level: 'detail', title: 'Lisbon', edit: { onClick: () => {} }, menu: [] };

function View({ nav }: { nav: MemoryNav | undefined }) {
  const { setNav, openSection } = useMemorySection();
  useLayoutEffect(() => {
    if (nav) setNav(nav);
  }, [nav, setNav]);
  return (
    <button type="button" onClick={() => openSection('people')}>
      People
    </button>
  );
}

const open = (nav?: MemoryNav, props: Partial<MemorySectionProps> = {}) =>
  render(<MemorySection section="topics" contentNode={<View nav={nav} />} {...props} />);
const shown = () => ['Topics', 'Edit', 'More'].filter((text) => screen.queryByText(text) ?? screen.queryByLabelText(text));

it.each<[string, string[], ...Parameters<typeof open>]>([
  ['a list', ['Topics']],
  ['a record, as its view says', ['Edit'], record],
  ['a record whose view has said nothing yet', [], undefined, { detailActive: true }],
  ['a list whose view still has a record', ['Topics'], record, { detailActive: false }],
])('shows %s', (_, expected, ...input) => {
  open(...input);
  expect(shown()).toEqual(expected);
});

it('opens other parts of the memory, where the page can', () => {
  const onOpenRoute = vi.fn();
  const { unmount } = open();
  fireEvent.click(screen.getByText('People'));
  unmount();
  open(undefined, { onOpenRoute });
  fireEvent.click(screen.getByText('People'));
  expect(onOpenRoute.mock.calls).toEqual([['people']]);
});

it('shows recaps that are being written, and offers to read them again after a failure', () => {
  const recaps = { files: [], loading: false, error: false, onRetry: vi.fn(), onOpen: vi.fn() };
  const overview = (more: Partial<typeof recaps> & Pick<Partial<MemorySectionProps>, 'data'>) => (
    <MemorySection section="overview" data={EMPTY_MEMORY} recentRecaps={{ ...recaps, ...more }} />
  );
  const { rerender } = render(overview({}));
  expect([screen.queryByText('No files yet'), screen.queryByText('All')].map(Boolean)).toEqual([true, false]);
  rerender(overview({ error: true }));
  fireEvent.click(screen.getByText('Retry'));
  expect(recaps.onRetry).toHaveBeenCalledOnce();
  const file = { id: 'r', title: 'Sync', previewKind: 'unknown', previewLayout: { mode: 'unknown' }, recapProcessing: true } as const;
  rerender(overview({ files: [file] as never }));
  expect([screen.queryByLabelText('Generating recap…'), screen.queryByText('Sync')].map(Boolean)).toEqual([true, false]);
});
