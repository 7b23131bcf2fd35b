// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { type ConfirmRequest, dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { RoutineInstructions, type RoutineInstructionsView } from './instructions.tsx';
import { RoutineInstructionsGroup, type RoutineInstructionsGroupProps } from './instructions-group.tsx';

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
afterEach(cleanup);

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const buttons = () =>
  screen.queryAllByRole<HTMLButtonElement>('button').map(({ textContent, disabled }) => `${textContent}${disabled ? ' ✗' : ''}`);
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));
/** Answers what is asked before a text goes. */
const leaveByKey = (agreed: boolean) =>
  act(async () => {
    fireEvent.keyDown(field(), { key: 'Escape' });
    const { id, resolve } = getActiveAlert() as ConfirmRequest;
    dismissActiveAlert(id);
    resolve(agreed);
  });

const group = (props: Partial<RoutineInstructionsGroupProps>) => (
  <RoutineInstructionsGroup title="Instructions" text="Look for Lisbon" onSave={() => true} {...props} />
);

it.each<[string, Partial<RoutineInstructionsGroupProps>, string[]]>([
  [' Look for Lisbon ', {}, []],
  ['Look for Porto', {}, ['Cancel', 'Save']],
  ['  ', {}, ['Cancel', 'Save ✗']],
  ['', { quiet: true }, ['Save']],
])('after typing "%s", with %o, offers %o', (text, props, offered) => {
  render(group(props));
  type(text);
  expect(buttons()).toEqual(offered);
});

it('follows the stored text only while nothing else is typed', async () => {
  const onSave = vi.fn(async () => true);
  const { rerender } = render(group({ onSave }));
  rerender(group({ onSave, text: 'Look for Faro' }));
  expect(field().value).toBe('Look for Faro');
  type('Look for Porto ');
  rerender(group({ onSave, text: 'Look for Lisbon' }));
  expect(field().value).toBe('Look for Porto ');
  await press('Save');
  expect(onSave.mock.calls).toEqual([['Look for Porto']]);
  rerender(group({ onSave, text: 'Look for Porto' }));
  rerender(group({ onSave, text: 'Look for Braga' }));
  expect(field().value).toBe('Look for Braga');
});

it('keeps what could not be saved, until it is thrown away', async () => {
  render(group({ onSave: () => false }));
  type('Look for Porto');
  await press('Save');
  expect([field().value, buttons()]).toEqual(['Look for Porto', ['Cancel', 'Save']]);
  await leaveByKey(false);
  expect(field().value).toBe('Look for Porto');
  await leaveByKey(true);
  expect(field().value).toBe('Look for Lisbon');
});

const view = (view: Partial<RoutineInstructionsView> = {}) => <RoutineInstructions view={{ text: 'Look for Lisbon', ...view }} />;

it('shows the beginning of a long text first', async () => {
  const { rerender } = render(view({ text: 'x'.repeat(320) }));
  expect(buttons()).toEqual([]);
  rerender(view({ text: 'x'.repeat(321) }));
  await press('Show more');
  expect(buttons()).toEqual(['Show less']);
});

it('can’t be left while it saves, and goes on after a failure', async () => {
  let fail = (_: Error) => {};
  const onSave = () =>
    new Promise<boolean>((_, reject) => {
      fail = reject;
    });
  render(view({ onSave }));
  await press('Edit');
  type(' Look for Lisbon');
  expect(buttons()).toEqual(['Cancel', 'Save ✗']);
  type('Look for Porto');
  await press('Save');
  fireEvent.keyDown(field(), { key: 'Escape' });
  expect(buttons()).toEqual(['Cancel ✗', 'Save ✗']);
  await act(async () => fail(new Error('offline')));
  expect([field().value, buttons()]).toEqual(['Look for Porto', ['Cancel', 'Save']]);
  await leaveByKey(false);
  expect(field().value).toBe('Look for Porto');
  await leaveByKey(true);
  expect(buttons()).toEqual(['Edit']);
});
