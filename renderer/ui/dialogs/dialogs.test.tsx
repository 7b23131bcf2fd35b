// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { type ComponentProps, StrictMode } from 'react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { i18n } from '../../../common/i18n/i18n.ts';
import { startI18n } from '../../i18n/language.ts';
import { ZeluAlertHost } from './alert-host.tsx';
import { confirm, dismissAllAlerts, promptText, runAlertAction } from './alert-queue.ts';
import { DialogChrome } from './dialog-chrome.tsx';

startI18n();
afterEach(() => {
  dismissAllAlerts();
  cleanup();
});

const button = (name: string) => screen.queryByRole('button', { name }) as HTMLButtonElement | null;
const press = (name: string) => act(async () => fireEvent.click(button(name) as HTMLButtonElement));
const pressEscape = () => act(async () => fireEvent.keyDown(document.activeElement ?? document.body, { key: 'Escape' }));

describe('questions', () => {
  const showHost = () =>
    act(async () => {
      render(
        <StrictMode>
          <ZeluAlertHost />
        </StrictMode>,
      );
    });

  it('shows what was asked before there was a host, and runs an action once that starts by itself', async () => {
    let finish = () => {};
    const action = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
    const done = runAlertAction({ title: 'Finishing', action });
    await showHost();
    await pressEscape();
    expect([action.mock.calls.length, screen.getByRole('alertdialog').textContent, button('OK')]).toEqual([1, 'Finishing', null]);
    await act(async () => finish());
    await expect(done).resolves.toBeUndefined();
  });

  it('hands the option to the action, and can’t be left while the action runs', async () => {
    let fail = (_: Error) => {};
    const action = vi.fn((_: boolean) => new Promise<void>((_, reject) => (fail = reject)));
    await showHost();
    const answer = confirm({ title: 'Open?', option: { label: 'Remember', defaultChecked: true }, action });
    answer.catch(() => {});
    await act(async () => {});
    fireEvent.click(screen.getByText('Remember'));
    fireEvent.click(screen.getByRole('checkbox'));
    await press('OK');
    await press('OK');
    await pressEscape();
    expect([action.mock.calls, button('Cancel')?.disabled]).toEqual([[[true]], true]);
    await act(async () => fail(new Error('No browser')));
    await expect(answer).rejects.toThrow('No browser');
  });

  it('turns to a new language while it is open', async () => {
    await showHost();
    await act(async () => void confirm({ title: 'Open?' }));
    await act(async () => i18n.changeLanguage('de').then(() => {}));
    expect([button('Cancel'), button('Abbrechen')?.disabled]).toEqual([null, false]);
    await act(async () => i18n.changeLanguage('en').then(() => {}));
  });

  it.each([
    ['one line', {}, {}, '  a  ', 'a'],
    ['several lines', { multiline: true }, { ctrlKey: true }, 'a\nb', 'a\nb'],
    ['nothing, where that is an answer', { required: false }, {}, ' ', ''],
  ])('answers a prompt with %s', async (_, options, modifiers, typed, expected) => {
    await showHost();
    const answer = promptText({ title: 'Name', ...options });
    await act(async () => {});
    const field = screen.getByRole('textbox');
    expect(document.activeElement).toBe(field);
    fireEvent.change(field, { target: { value: typed } });
    if ('multiline' in options) fireEvent.keyDown(field, { key: 'Enter' });
    await act(async () => fireEvent.keyDown(field, { key: 'Enter', ...modifiers }));
    await expect(answer).resolves.toBe(expected);
  });
});

describe('dialogs', () => {
  const onClose = vi.fn();
  const show = (props: Partial<ComponentProps<typeof DialogChrome>>) =>
    act(async () => {
      render(
        <DialogChrome open onClose={onClose} title="Note" {...props}>
          <input />
        </DialogChrome>,
      );
    });
  beforeEach(() => onClose.mockClear());

  it.each<[string, Partial<ComponentProps<typeof DialogChrome>>, boolean]>([
    ['without a footer', {}, true],
    ['with a footer', { footer: 'Save' }, false],
    ['with a footer that asks for it', { footer: 'Save', showClose: true }, true],
    ['that only its owner closes', { showClose: true, dismissible: false }, false],
  ])('a dialog %s has a close button: %s', async (_, props, expected) => {
    await show(props);
    expect(button('Close') !== null).toBe(expected);
  });

  it('puts the first focus into a field, never on the corner button', async () => {
    await show({ footer: 'Save' });
    expect(document.activeElement?.tagName).toBe('INPUT');
    cleanup();
    await show({ title: undefined, label: 'A picture' });
    expect(document.activeElement).toBe(screen.getByRole('dialog', { name: 'A picture' }));
  });

  it('asks its owner to close, unless it is busy', async () => {
    await show({ busy: true });
    await pressEscape();
    expect([button('Close')?.disabled, onClose.mock.calls.length]).toEqual([true, 0]);
    cleanup();
    await show({});
    await pressEscape();
    await press('Close');
    expect(onClose).toHaveBeenCalledTimes(2);
  });

  it('stays for the second press of the double click on the button that has opened it', async () => {
    const page = (open: boolean) => (
      <>
        <button type="button">Edit</button>
        <DialogChrome open={open} onClose={onClose} label="Note" />
      </>
    );
    const { rerender } = render(page(false));
    const opener = button('Edit') as HTMLButtonElement;
    opener.getBoundingClientRect = () => new DOMRect(100, 100, 80, 30);
    opener.focus();
    await act(async () => rerender(page(true)));
    // Only then does the primitive listen.
    await act(() => new Promise((resolve) => setTimeout(resolve, 10)));
    const pressAt = (clientX: number) =>
      act(async () => {
        fireEvent(document.body, new MouseEvent('pointerdown', { clientX, clientY: 110, bubbles: true }));
        fireEvent.click(document.body);
      });
    await pressAt(120);
    expect(onClose).not.toHaveBeenCalled();
    await pressAt(300);
    expect(onClose).toHaveBeenCalledOnce();
  });

  it.each([
    ['closes', { open: false }],
    ['is taken away', null],
  ])('gives the focus back when it %s', async (_, next) => {
    const page = (props: { open: boolean } | null) => (
      <>
        <button type="button">Edit</button>
        {props && <DialogChrome {...props} onClose={onClose} label="Note" />}
      </>
    );
    const { rerender } = render(page({ open: false }));
    button('Edit')?.focus();
    await act(async () => rerender(page({ open: true })));
    expect(document.activeElement).toBe(screen.getByRole('dialog'));
    await act(async () => rerender(page(next)));
    expect(document.activeElement?.textContent).toBe('Edit');
  });

  it('closes on Escape while a question above it fades out', async () => {
    await show({});
    await act(async () => void render(<ZeluAlertHost />));
    await act(async () => void confirm({ title: 'Sure?' }));
    await pressEscape();
    expect([screen.getByRole('alertdialog').dataset.state, onClose.mock.calls.length]).toEqual(['leaving', 0]);
    await pressEscape();
    expect(onClose).toHaveBeenCalledOnce();
  });
});
