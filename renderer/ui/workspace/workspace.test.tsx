// @vitest-environment jsdom
import { act, cleanup, render, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { ScreenStack } from '../transitions/screen-stack.tsx';
import { DetailPageActions } from './detail-page-actions.tsx';
import { FilePreviewReadyProvider, useFilePreviewReady } from './file-preview-ready.tsx';
import { WorkspacePanelActions, WorkspacePanelActionsHostProvider } from './panel-actions.tsx';
import { useWorkspaceRoutePop } from './workspace-back.tsx';

startI18n();
afterEach(cleanup);

function setUpPanel() {
  const host = document.createElement('div');
  const setTitleHidden = vi.fn<(hidden: boolean) => void>();
  const inPanel = (page: ReactNode) => (
    <WorkspacePanelActionsHostProvider host={host} setTitleHidden={setTitleHidden}>
      {page}
    </WorkspacePanelActionsHostProvider>
  );
  return { host, inPanel, isTitleHidden: () => setTitleHidden.mock.lastCall?.[0] ?? false };
}

it('shows the actions of the active screen only, and lets only that one hide the title', () => {
  const { host, inPanel, isTitleHidden } = setUpPanel();
  const stack = (currentKey: number) =>
    inPanel(
      <ScreenStack
        entries={[{ key: 1 }, { key: 2 }]}
        currentKey={currentKey}
        transition="none"
        renderScreen={({ key }) => <WorkspacePanelActions hideTitle={key === 2}>{`Save ${key}`}</WorkspacePanelActions>}
      />,
    );
  const { rerender } = render(stack(1));
  expect([host.textContent, isTitleHidden()]).toEqual(['Save 1', false]);
  rerender(stack(2));
  expect([host.textContent, isTitleHidden()]).toEqual(['Save 2', true]);
  rerender(stack(1));
  expect([host.textContent, isTitleHidden()]).toEqual(['Save 1', false]);
});

it('keeps the title hidden until its last owner withdraws', () => {
  const { inPanel, isTitleHidden } = setUpPanel();
  const pages = (first: boolean, second: boolean) =>
    inPanel(
      <>
        <WorkspacePanelActions hideTitle={first} />
        <WorkspacePanelActions hideTitle={second} />
      </>,
    );
  const { rerender } = render(pages(true, false));
  rerender(pages(true, true));
  rerender(pages(false, true));
  expect(isTitleHidden()).toBe(true);
  rerender(pages(false, false));
  expect(isTitleHidden()).toBe(false);
});

it('draws nothing where the panel offers no place', () => {
  const { host, inPanel } = setUpPanel();
  const { container } = render(inPanel(<WorkspacePanelActions slot="titleLead">Lead</WorkspacePanelActions>));
  render(<WorkspacePanelActions>Nowhere</WorkspacePanelActions>);
  expect([host.textContent, container.textContent]).toEqual(['', '']);
});

it('orders the actions of a detail page, and draws no empty toolbar', () => {
  const { host, inPanel } = setUpPanel();
  const { rerender } = render(inPanel(<DetailPageActions menu={[]} />));
  expect(host.childElementCount).toBe(0);
  const action = { onClick: () => {} };
  rerender(
    inPanel(
      <DetailPageActions menu={[{ label: 'Delete' }]} askZelu={action} share={<button type="button">Share</button>} edit={action}>
        <button type="button">Pause</button>
      </DetailPageActions>,
    ),
  );
  const names = [...host.querySelectorAll('button')].map((button) => button.getAttribute('aria-label') ?? button.textContent);
  expect(names).toEqual(['Pause', 'Edit', 'Share', 'Ask Zelu', 'More']);
  expect(host.querySelector('[data-detail-page-action=ask-zelu]')?.getAttribute('aria-expanded')).toBe('false');
});

it('can’t go back outside a workspace', () => {
  expect(renderHook(useWorkspaceRoutePop).result.current()).toBe(false);
});

it('reports a drawn preview on the next frame, once each time, and never after it has gone', () => {
  vi.useFakeTimers();
  const onReady = vi.fn();
  const { rerender, unmount } = renderHook(({ ready }) => useFilePreviewReady(ready), {
    initialProps: { ready: false },
    wrapper: ({ children }) => <FilePreviewReadyProvider onReady={onReady}>{children}</FilePreviewReadyProvider>,
  });
  const counts = [true, false, true].map((ready) => {
    rerender({ ready });
    act(() => vi.advanceTimersByTime(50));
    return onReady.mock.calls.length;
  });
  rerender({ ready: false });
  rerender({ ready: true });
  unmount();
  vi.advanceTimersByTime(50);
  vi.useRealTimers();
  expect([counts, onReady.mock.calls.length]).toEqual([[1, 1, 2], 2]);
});
