// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';

it('takes no key for an answer until the user has stopped typing', async () => {
  vi.stubGlobal('pagePort', { request: async () => {} });
  const message = { type: 'info', title: 'Update ready', detail: '', buttons: ['Restart', 'Later'] };
  vi.stubGlobal('processArguments', ['dialog-1', JSON.stringify(message)]);
  await import('./message.ts');
  /** Answers whether the key does something. */
  const happen = (event: Event, at: number) => dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: at }));
  const press = (key: string, at: number) => happen(new KeyboardEvent('keydown', { key, cancelable: true }), at);
  happen(new FocusEvent('focus'), 10_000);
  expect([press('a', 10_100), press(' ', 10_400), press('Enter', 10_600), press('Enter', 11_200)]).toEqual([true, false, false, true]);
});
