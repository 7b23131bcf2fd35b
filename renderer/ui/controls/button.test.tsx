// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { Button } from './button.tsx';
import { PanelToggleButton } from './panel-toggle-button.tsx';

afterEach(cleanup);

it.each([
  [{}, 'neutral'],
  [{ variant: 'neutral' }, 'inverted'],
  [{ variant: 'primary', tone: 'danger' }, 'danger'],
  [{ appearance: 'bare', tone: 'danger' }, null],
] as const)('draws a button with %o in the tone %s', (look, tone) => {
  render(<Button {...look}>Save</Button>);
  expect(screen.getByRole('button').getAttribute('data-tone')).toBe(tone);
});

it('keeps its name and can not be pressed while its work runs', () => {
  const onClick = vi.fn();
  render(
    <Button pending onClick={onClick}>
      Save
    </Button>,
  );
  const button = screen.getByRole('button', { name: 'Save', busy: true });
  fireEvent.click(button);
  expect(onClick).not.toHaveBeenCalled();
  expect(button.querySelector<HTMLElement>('.zelu-loading')?.style.getPropertyValue('--zelu-loading-size')).toBe('15px');
});

// A click that the keyboard made counts no presses.
const POINTER_CLICK = { detail: 1 };
const KEYBOARD_CLICK = { detail: 0 };

it.each([
  ['a press and its click', [{ button: 0 }], POINTER_CLICK, 1],
  ['the secondary button', [{ button: 2 }], undefined, 0],
  ['a key', [], KEYBOARD_CLICK, 1],
  ['a key after a press that ended elsewhere', [{ button: 0 }], KEYBOARD_CLICK, 2],
] as const)('toggles a panel exactly once by each activation: %s', (_, presses, click, times) => {
  const onToggle = vi.fn();
  render(<PanelToggleButton icon={null} label="Outputs" open={false} count={0} activateOnMouseDown onToggle={onToggle} />);
  const button = screen.getByRole('button', { name: 'Outputs', expanded: false });
  for (const press of presses) fireEvent.mouseDown(button, press);
  if (click) fireEvent.click(button, click);
  expect(onToggle).toHaveBeenCalledTimes(times);
  expect(button.textContent).toBe('Outputs0');
});
