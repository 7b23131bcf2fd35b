// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { installMutationObserverLoopGuard } from './mutation-observer-guard.ts';

it('disconnects an observer that keeps calling itself, and no other', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  installMutationObserverLoopGuard(window, { callbackLimit: 20 });
  installMutationObserverLoopGuard(window, { callbackLimit: 1 });
  const observe = (callback: () => void) => {
    const element = document.body.appendChild(document.createElement('p'));
    new MutationObserver(callback).observe(element, { attributes: true });
    return element;
  };
  let deliveries = 0;
  const runaway = observe(() => runaway.setAttribute('title', String(++deliveries)));
  const calm = vi.fn();
  const other = observe(calm);
  runaway.title = 'start';
  other.title = 'start';
  await vi.waitFor(() => expect(report).toHaveBeenCalledOnce(), 10_000);
  expect([deliveries, calm.mock.calls.length]).toEqual([20, 1]);
  expect(report.mock.calls[0]?.[0]).toContain('more than 20 callback deliveries');
});
