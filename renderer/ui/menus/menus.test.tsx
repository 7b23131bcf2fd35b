// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ActionMenu } from './action-menu.tsx';
import { type ContextMenuItem, useContextMenu } from './context-menu.tsx';
import { DropdownMenu, LateDropdownMenu } from './dropdown-menu.tsx';

// The primitive needs a ResizeObserver, which jsdom lacks. Fake timers let the tests step through
// the menus' delays to the millisecond.
beforeEach(() => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  // For enterByKey, which scrolls the row it has focused into view; jsdom has no such method.
  Element.prototype.scrollIntoView = () => {};
  vi.useFakeTimers();
});
afterEach(() => {
  // Unmounting comes first, while the stubs and fake timers that the components' own cleanup may
  // use are still in place.
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Wrapped in act, so that state set by a timer is rendered before the next expectation.
 */
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));
/**
 * The role "menuitem" does not match the radio rows of a choice, so this lists commands only. It
 * gives an empty list when no menu is open.
 */
const rows = () => screen.queryAllByRole('menuitem').map((row) => row.getAttribute('aria-label') ?? row.textContent);

describe('a choice', () => {
  const options = [
    { key: 'on', label: 'On' },
    { key: 'off', label: 'Off' },
    { key: 'never', label: 'Never', disabled: true },
  ];

  // Each case holds the value, the appearance, the accessible name and the visible text. For
  // "sort" the text is two spans read together, hence "NotificationsOff" without a space.
  it.each<[string | undefined, ComponentProps<typeof DropdownMenu>['appearance'], string, string]>([
    ['off', 'default', 'Notifications: Off', 'Off'],
    ['off', 'sort', 'Notifications: Off', 'NotificationsOff'],
    [undefined, 'default', 'Notifications', 'Notifications'],
  ])('with %s chosen names its %s button', (value, appearance, name, text) => {
    render(<DropdownMenu label="Notifications" value={value} options={options} appearance={appearance} onValueChange={() => {}} />);
    expect(screen.getByRole('button', { name }).textContent).toBe(text);
  });

  it('reports what was chosen and leaves the choice to its owner', () => {
    const onValueChange = vi.fn();
    render(<DropdownMenu label="Notifications" value="on" options={options} onValueChange={onValueChange} />);
    fireEvent.keyDown(screen.getByRole('button'), { key: 'Enter' });
    // A disabled row neither reports nor closes the menu, so "Off" can still be clicked after it.
    fireEvent.click(screen.getByText('Never'));
    fireEvent.click(screen.getByText('Off'));
    // Compares all calls, so a report of "never" or a second one of "off" would fail.
    expect(onValueChange.mock.calls).toEqual([['off']]);
    // The value passed in is still "on". The selector keeps the search inside the button, away
    // from any row with the same text.
    expect(screen.getByText('On', { selector: 'button *' })).toBeTruthy();
  });
});

it('makes a late menu at the first press, for the chosen row to have the focus, and gives that back to the button', () => {
  const getOptions = vi.fn(() => ['one', 'two'].map((key) => ({ key, label: key })));
  const onValueChange = vi.fn();
  render(
    <LateDropdownMenu
      value="two"
      getOptions={getOptions}
      onValueChange={onValueChange}
      trigger={(attributes) => (
        <button type="button" {...attributes}>
          Why
        </button>
      )}
    />,
  );
  const button = screen.getByRole('button', { name: 'Why' });
  // A fired key event does not move the focus, so the button gets it as it would from a user.
  button.focus();
  expect(getOptions).not.toHaveBeenCalled();
  // The second round finds the menu already mounted. It shows that a new press sends the focus to
  // "two" again, although the first opening has used up its mark.
  for (const _ of ['first', 'second']) {
    fireEvent.keyDown(button, { key: 'Enter' });
    pass(0);
    expect([button.getAttribute('aria-expanded'), document.activeElement?.textContent]).toEqual(['true', 'two']);
    fireEvent.keyDown(document.activeElement as Element, { key: 'Escape' });
    // Long enough for the menu to leave and for the focus to settle on the button.
    pass(500);
    expect([screen.queryByRole('menu'), button.getAttribute('aria-expanded'), document.activeElement]).toEqual([null, 'false', button]);
  }
  fireEvent.keyDown(button, { key: 'ArrowDown' });
  fireEvent.click(screen.getByText('one'));
  expect(onValueChange.mock.calls).toEqual([['one']]);
});

it('names commands with what stands at their end', () => {
  const onSelect = () => {};
  render(
    <ActionMenu
      trigger={<button type="button">Open</button>}
      header="Mara"
      onHeaderSelect={onSelect}
      headerActions={[{ key: 'switch', label: 'Switch account', onSelect }]}
      items={[
        { key: 'files', label: 'Recent files', trailingLabel: '3', onSelect },
        { key: 'web', label: 'Web site', external: true, shortcut: 'W', onSelect },
        { key: 'more', label: 'More', items: [] },
      ]}
    />,
  );
  fireEvent.keyDown(screen.getByRole('button'), { key: 'Enter' });
  // The header and its action count as rows and come first, "More" is listed though its items are
  // empty, and the shortcut "W" does not appear as text.
  expect([rows(), screen.queryByText('W'), screen.queryByRole('separator')]).toEqual([
    ['Mara', 'Switch account', 'Recent files 3', 'Web site', 'More'],
    null,
    null,
  ]);
});

interface RowsProps {
  names: readonly string[];
  itemsOf: (name: string) => ContextMenuItem[];
}

/** Buttons with a menu each; "b" has been told that it is closed. */
function Rows({ names, itemsOf }: RowsProps) {
  // All buttons share one menu, which is why opening one has to replace another.
  const { open, node } = useContextMenu();
  return (
    <>
      {names.map((name) => (
        <button key={name} type="button" aria-expanded={name === 'b' ? false : undefined} onClick={(event) => open(event, itemsOf(name))}>
          {name}
        </button>
      ))}
      {node}
    </>
  );
}

describe('a context menu', () => {
  // Limited to buttons, since a menu may hold the same text.
  const trigger = (name: string) => screen.getByText(name, { selector: 'button' });
  const open = (name: string) => fireEvent.click(trigger(name));

  it('is replaced by the last one asked for, once it has left', () => {
    // The divider comes first in each list, so "none" has a divider and no row at all.
    render(
      <Rows
        names={['a', 'b', 'c', 'none']}
        itemsOf={(name) => [{ divider: true }, ...(name === 'none' ? [] : [{ label: `Open ${name}` }])]}
      />,
    );
    open('a');
    expect(rows()).toEqual(['Open a']);
    open('b');
    // "b" is replaced before its 110 ms are over. The wait starts again with "c": at 100 + 109 =
    // 209 ms it is not there yet, at 210 ms it is.
    pass(100);
    open('c');
    pass(109);
    expect(rows()).not.toContain('Open c');
    pass(1);
    expect(rows()).toEqual(['Open c']);
    open('none');
    pass(110);
    expect(rows()).toEqual([]);
  });

  it('marks its button while it is open', () => {
    render(<Rows names={['a', 'b']} itemsOf={() => [{ label: 'Open' }]} />);
    // Reads both marks of a button: the state told to screen readers and the data attribute.
    const marks = (name: string) => [trigger(name).getAttribute('aria-expanded'), trigger(name).dataset.contextMenuOpen];
    open('a');
    expect(marks('a')).toEqual(['true', 'true']);
    open('b');
    // "a" loses its marks at once, before the menu of "b" appears. It had no aria-expanded, so the
    // attribute goes away again.
    expect(marks('a')).toEqual([null, undefined]);
    pass(110);
    expect(marks('b')).toEqual(['true', 'true']);
    fireEvent.keyDown(document.body, { key: 'Escape' });
    // "b" had aria-expanded "false" before, and gets that back instead of losing the attribute.
    expect(marks('b')).toEqual(['false', undefined]);
  });

  it('shows the content of a row in place of the rows, until the next menu', () => {
    render(<Rows names={['a', 'b']} itemsOf={() => [{ label: 'Rename', content: 'New name' }]} />);
    open('a');
    fireEvent.click(screen.getByText('Rename'));
    // The same menu element now holds the content alone, so no row is left to find.
    expect([screen.getByRole('menu').textContent, rows()]).toEqual(['New name', []]);
    open('b');
    pass(110);
    // The next menu starts with its rows again, not with the content shown last.
    expect(rows()).toEqual(['Rename']);
  });
});
