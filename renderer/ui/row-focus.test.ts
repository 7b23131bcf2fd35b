// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { rememberFocus, returnFocus } from './row-focus.ts';

const row = (name: string) => `<article><button>${name}</button><button role="checkbox" aria-label="Tick ${name}"></button></article>`;

function list(...names: string[]): HTMLElement {
  document.body.innerHTML = `<div role="group">${names.map(row).join('')}</div>`;
  return document.body.firstElementChild as HTMLElement;
}

const focused = () => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent;

it.each([
  ['a', '[role=checkbox]', 'Tick b'],
  ['b', '[role=checkbox]', 'Tick a'],
  ['a', 'button', 'b'],
])('goes on in the row beside “%s” when that goes while its %s works', async (name, control, next) => {
  const rows = [...list('a', 'b').children];
  const gone = rows[name === 'a' ? 0 : 1] as Element;
  const button = gone.querySelector(control) as HTMLButtonElement;
  const find = rememberFocus(button);
  button.disabled = true;
  returnFocus(find);
  gone.remove();
  await expect.poll(focused).toBe(next);
});
