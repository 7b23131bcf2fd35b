// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { useEscapeBackNavigation, useShellShortcuts } from './shortcuts.ts';

afterEach(cleanup);

const toggleSidebar = vi.fn();
const toggleGlobalSearch = vi.fn();
const openSidebarRoute = vi.fn();
const goBack = vi.fn();

interface Place {
  enabled?: boolean;
  platform?: string;
  sidebarHidden?: boolean;
}

function Shell({ enabled = true, platform = 'linux', sidebarHidden = false }: Place) {
  const { shortcutModifierDown } = useShellShortcuts({
    enabled,
    platform,
    sidebarHidden,
    toggleSidebar,
    toggleGlobalSearch,
    openSidebarRoute,
  });
  useEscapeBackNavigation({ enabled, canGoBack: true, goBack });
  return (
    <>
      <output>{shortcutModifierDown ? 'digits' : ''}</output>
      <input />
      <input type="checkbox" />
      <div contentEditable suppressContentEditableWarning>
        <b>text</b>
      </div>
    </>
  );
}

/** What a key press does: the name of the command, or the place that opens. */
function press(keys: KeyboardEventInit, place?: Place, target = 'body'): string | undefined {
  vi.clearAllMocks();
  render(<Shell {...place} />);
  const isUnhandled = fireEvent.keyDown(document.querySelector(target) as Element, keys);
  cleanup();
  const [routeId] = openSidebarRoute.mock.calls.flat();
  const done = [
    toggleSidebar.mock.calls.length > 0 && 'sidebar',
    toggleGlobalSearch.mock.calls.length > 0 && 'search',
    goBack.mock.calls.length > 0 && 'back',
    routeId,
  ].find(Boolean);
  expect(isUnhandled).toBe(done === undefined);
  return done;
}

const ctrl = (key: string, more?: KeyboardEventInit) => ({ key, ctrlKey: true, ...more });

it.each<[string, KeyboardEventInit, string | undefined, Place?, string?]>([
  ['Ctrl+B', ctrl('B'), 'sidebar'],
  ['a held Ctrl+B', ctrl('b', { repeat: true }), undefined],
  ['Ctrl+Alt+B', ctrl('b', { altKey: true }), undefined],
  ['Ctrl+B in a text', ctrl('b'), undefined, {}, 'b'],
  ['Ctrl+B in a text field', ctrl('b'), undefined, {}, 'input'],
  ['Ctrl+B on a checkbox', ctrl('b'), 'sidebar', {}, '[type=checkbox]'],
  ['Ctrl+B on macOS', ctrl('b'), undefined, { platform: 'darwin' }],
  ['Command+B on macOS', { key: 'b', metaKey: true }, 'sidebar', { platform: 'darwin' }],
  ['Ctrl+B while something covers the workspace', ctrl('b'), undefined, { enabled: false }],
  ['Ctrl+K', ctrl('k'), 'search'],
  ['Ctrl+G in a text field', ctrl('g'), 'search', {}, 'input'],
  ['Ctrl+Shift+K', ctrl('K', { shiftKey: true }), undefined],
  ['Ctrl+4', ctrl('4'), 'memory.listening-recap'],
  ['Ctrl and the key of 1 on a French keyboard', ctrl('&', { code: 'Digit1' }), 'for-you'],
  ['Ctrl+6', ctrl('6'), undefined],
  ['Ctrl+1 without a sidebar', ctrl('1'), undefined, { sidebarHidden: true }],
  ['Escape', { key: 'Escape' }, 'back'],
  ['a held Escape', { key: 'Escape', repeat: true }, undefined],
  ['Shift+Escape', { key: 'Escape', shiftKey: true }, undefined],
  ['Escape while composing', { key: 'Escape', isComposing: true }, undefined],
  ['Escape in a text field', { key: 'Escape' }, undefined, {}, 'input'],
])('%s does %j: %s', (_, keys, expected, place, target) => expect(press(keys, place, target)).toBe(expected));

it.each([
  ['menu', 'open', undefined],
  ['menu', 'closed', 'back'],
  ['alertdialog', 'visible', undefined],
  ['dialog', 'leaving', 'back'],
])('leaves Escape to a %s that is %s', (role, state, expected) => {
  const layer = document.body.appendChild(document.createElement('div'));
  layer.setAttribute('role', role);
  layer.dataset.state = state;
  expect(press({ key: 'Escape' })).toBe(expected);
  layer.remove();
});

it.each<[string, string | null, string | undefined]>([
  ['dialog', null, undefined],
  ['dialog', 'false', 'for-you'],
  ['menu', null, 'for-you'],
])('opens a place beside a %s with aria-modal %s: %s', (role, modal, expected) => {
  const layer = document.body.appendChild(document.createElement('div'));
  layer.setAttribute('role', role);
  if (modal) layer.setAttribute('aria-modal', modal);
  expect(press(ctrl('1'))).toBe(expected);
  layer.remove();
});

it.each<[string, () => void, string]>([
  ['Ctrl is released', () => fireEvent.keyUp(document.body, { key: 'Control' }), ''],
  ['the window loses the focus', () => fireEvent.blur(window), ''],
  ['the pointer is pressed without Ctrl', () => fireEvent.pointerDown(document.body), ''],
  ['another key is released', () => fireEvent.keyUp(document.body, ctrl('c')), 'digits'],
])('shows the digits until %s', (_, act, expected) => {
  render(<Shell />);
  const digits = () => document.querySelector('output')?.textContent;
  fireEvent.keyDown(document.body, ctrl('Control'));
  expect(digits()).toBe('digits');
  act();
  expect(digits()).toBe(expected);
});
