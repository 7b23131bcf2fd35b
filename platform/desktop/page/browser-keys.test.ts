import { expect, it } from 'vitest';
import { acceleratorOf, isBrowserKey } from './browser-keys.ts';

const press = (combination: string) => {
  const words = combination.split('+');
  const key = words.pop() || '+';
  const has = (word: string) => words.includes(word);
  return { key, ctrlKey: has('Ctrl'), metaKey: has('Meta'), altKey: has('Alt'), shiftKey: has('Shift') };
};

it.each([
  'Ctrl+n',
  'Ctrl+Shift+N',
  'Ctrl+t',
  'Ctrl+h',
  'Ctrl+Tab',
  'Ctrl+1',
  'Ctrl+Shift+I',
  'Ctrl++',
  'Ctrl+-',
  'Ctrl+0',
  'Ctrl+Shift+Delete',
  'Meta+n',
  'F12',
  'Alt+Home',
])('takes %s from the browser', (combination) => expect(isBrowserKey(press(combination))).toBe(true));

it.each([
  'n',
  'Ctrl+c',
  'Ctrl+Shift+Z',
  'Ctrl+Shift+V',
  'Ctrl+Shift+ArrowLeft',
  'Ctrl+w',
  'Ctrl+r',
  'Shift+F10',
  'Ctrl+Alt+e',
  'Alt+ArrowLeft',
  'F5',
  'Tab',
])('leaves %s alone', (combination) => expect(isBrowserKey(press(combination))).toBe(false));

it.each([
  ['Ctrl+Alt+Shift+M', 'CommandOrControl+Alt+Shift+M'],
  ['Meta+Alt+Shift+m', 'CommandOrControl+Alt+Shift+M'],
  ['Ctrl+,', 'CommandOrControl+,'],
  ['Ctrl+Alt+,', undefined],
  ['Ctrl+Alt+m', undefined],
  ['Ctrl+Alt+Shift+Shift', undefined],
])('names %s as a shortcut of the application: %s', (combination, accelerator) =>
  expect(acceleratorOf(press(combination))).toBe(accelerator),
);
