// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react';
import { type FormEvent, useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { CodeInput } from './code-input.tsx';

vi.mock('react-i18next', () => ({ useTranslation: () => ({ t: (key: string) => key }) }));

const onComplete = vi.fn();
afterEach(() => {
  onComplete.mockClear();
  document.body.innerHTML = '';
});

function Harness({ first = '' }) {
  const [code, setCode] = useState(first);
  return <CodeInput value={code} disabled={false} invalid={false} active onChange={setCode} onComplete={onComplete} />;
}

const boxes = () => screen.getAllByRole<HTMLInputElement>('textbox');
const code = () =>
  boxes()
    .map((box) => box.value || '_')
    .join('');
const focused = () => boxes().indexOf(document.activeElement as HTMLInputElement);
const press = (key: string) => fireEvent.keyDown(document.activeElement as Element, { key });
const paste = (text: string) => fireEvent.paste(boxes()[0]!, { clipboardData: { getData: () => text } });

it('fills its boxes one by one and completes with the last digit', () => {
  render(<Harness />);
  for (const sign of ['1', 'x', '2', '3', '4', '5']) fireEvent.change(document.activeElement as Element, { target: { value: sign } });
  expect([code(), focused(), onComplete.mock.calls]).toEqual(['12345_', 5, []]);
  fireEvent.change(document.activeElement as Element, { target: { value: '6' } });
  expect(onComplete.mock.calls).toEqual([['123456']]);
});

it.each([
  ['12-34 56', '123456', 1],
  ['no digits', '9_____', 0],
  ['123456789', '123456', 1],
  ['12', '12____', 0],
])('takes the pasted text "%s"', (text, expected, completions) => {
  render(<Harness first="9" />);
  paste(text);
  expect([code(), onComplete.mock.calls.length]).toEqual([expected, completions]);
});

it('takes a code that the system fills into the first box whole', () => {
  render(<Harness />);
  fireEvent.change(boxes()[0]!, { target: { value: '654321' } });
  expect([code(), onComplete.mock.calls]).toEqual(['654321', [['654321']]]);
});

it('removes digits from the end, first in the full last box', () => {
  render(<Harness first="123456" />);
  press('Backspace');
  expect([code(), focused()]).toEqual(['12345_', 5]);
  press('Backspace');
  expect([code(), focused()]).toEqual(['1234__', 4]);
});

it('sends its form with Enter', () => {
  const onSubmit = vi.fn((event: FormEvent) => event.preventDefault());
  render(
    <form onSubmit={onSubmit}>
      <Harness first="12" />
    </form>,
  );
  press('Enter');
  expect(onSubmit).toHaveBeenCalledOnce();
});

it('lets only the box at the cursor have the focus', () => {
  render(<Harness first="12" />);
  expect(focused()).toBe(2);
  boxes()[4]!.focus();
  expect([focused(), boxes().map((box) => box.tabIndex)]).toEqual([2, [-1, -1, 0, -1, -1, -1]]);
});
