// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { RoutineCreateDialog } from './create-dialog.tsx';
import { CREATE_ROUTINE_INSTRUCTION, routineCreateHandoff } from './create-handoff.ts';

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
afterEach(cleanup);

const onSubmit = vi.fn();
const onClose = vi.fn();
let show: (open: boolean) => void;
// Resetting onSubmit drops the calls and implementations of the test before, which matters because
// the tests compare its whole call list. The calls of onClose pile up, but no test counts them.
beforeEach(() => {
  onSubmit.mockReset();
  const dialog = (open: boolean) => <RoutineCreateDialog open={open} onClose={onClose} onSubmit={onSubmit} />;
  const { rerender } = render(dialog(true));
  // Drawing the same tree again keeps the component instance, and with it the ref that remembers
  // whether the sentence was handed on. A fresh render would lose that and prove nothing about
  // opening again.
  show = (open) => rerender(dialog(open));
});

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const press = (init: object = {}) => fireEvent.keyDown(field(), { key: 'Enter', ...init });

// Three presses must come to nothing: one on blanks alone, one with Shift, and one while an input
// method is composing. Of the two plain presses at the end, the second finds the dialog already
// done.
it('hands a sentence on once, without the blanks around it', () => {
  type(' \n ');
  press();
  type('  Water the plants ');
  press({ shiftKey: true });
  press({ isComposing: true });
  expect(onSubmit).not.toHaveBeenCalled();
  press();
  press();
  expect(onSubmit.mock.calls).toEqual([['Water the plants']]);
});

// Each row gives a way to leave and the text expected afterwards. The last row does nothing of its
// own, so the dialog is never marked as done and the text survives.
it.each([
  ['after it was handed on', () => press(), ''],
  ['after Cancel', () => fireEvent.click(screen.getByRole('button', { name: 'Cancel' })), ''],
  ['after a press beside the dialog', () => {}, 'Water the plants'],
])('opened again %s, holds “%s”', (_, leave, text) => {
  type('Water the plants');
  leave();
  // onClose is a bare mock and closes nothing, even after Cancel, so the test has to play the
  // parent that changes open.
  show(false);
  show(true);
  expect(field().value).toBe(text);
});

it('takes the sentence again that could not be handed on', () => {
  type('Water the plants');
  // This holds for one call. The second press reaches the plain mock and succeeds.
  onSubmit.mockImplementationOnce(() => {
    throw new Error('no chat');
  });
  // An error thrown in a React event handler surfaces as an error event on the window. Preventing
  // its default keeps the expected failure out of the test output.
  const failed = vi.fn((event: Event) => event.preventDefault());
  window.addEventListener('error', failed, { once: true });
  press();
  press();
  // One error but two calls: the failed attempt took back its mark, so the second press got
  // through.
  expect([failed.mock.calls.length, onSubmit.mock.calls.length]).toEqual([1, 2]);
});

it('makes a message of a sentence, whose hidden part says what it is for', () => {
  expect(routineCreateHandoff(' \n')).toBeNull();
  expect(routineCreateHandoff(' Water the plants ')).toEqual({
    text: 'Water the plants',
    options: { newSession: true, hiddenText: `${CREATE_ROUTINE_INSTRUCTION}\n\nWater the plants` },
  });
  // Blank lines part the instruction into five paragraphs, the tags belonging to the first and the
  // last. Adding or removing a paragraph means changing this number.
  expect(CREATE_ROUTINE_INSTRUCTION.split('\n\n')).toHaveLength(5);
});
