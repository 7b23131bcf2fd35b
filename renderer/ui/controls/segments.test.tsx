// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { SegmentedControl } from './segmented-control.tsx';
import { SegmentedTabs } from './segmented-tabs.tsx';

afterEach(cleanup);

const OPTIONS = ['day', 'week', 'month'].map((id) => ({ id, value: id, label: id }));

function Control({ onChange }: { onChange(value: string): void }) {
  const [value, setValue] = useState('day');
  const change = (next: string) => {
    setValue(next);
    onChange(next);
  };
  return <SegmentedControl label="Period" value={value} options={OPTIONS} onChange={change} />;
}

it('moves focus and choice in a circle by the arrow keys', () => {
  const onChange = vi.fn();
  render(<Control onChange={onChange} />);
  screen.getByRole('radio', { name: 'day' }).focus();
  for (const key of ['ArrowLeft', 'ArrowDown', 'End', 'End', 'a']) fireEvent.keyDown(document.activeElement as Element, { key });
  expect(onChange.mock.calls).toEqual([['month'], ['day'], ['month']]);
  expect(document.activeElement).toBe(screen.getByRole('radio', { checked: true, name: 'month' }));
  expect(screen.getAllByRole('radio').map((option) => option.tabIndex)).toEqual([-1, -1, 0]);
});

it('makes one tab stop of a tab list, past its divider too', () => {
  const onChange = vi.fn();
  render(
    <SegmentedTabs
      label="Period"
      semantics="tablist"
      rovingFocus
      idPrefix="period"
      dividerAfterId="day"
      tabs={OPTIONS}
      activeId="day"
      onChange={onChange}
    />,
  );
  const [first, second] = screen.getAllByRole('tab') as [HTMLElement, HTMLElement];
  expect([first.tabIndex, second.tabIndex, first.getAttribute('aria-controls')]).toEqual([0, -1, 'period-tabpanel-day']);
  fireEvent.keyDown(first, { key: 'Home' });
  fireEvent.keyDown(first, { key: 'ArrowRight' });
  expect(onChange.mock.calls).toEqual([['day'], ['week']]);
  expect(document.activeElement).toBe(second);
});

it('leaves the arrow keys of a filter bar alone', () => {
  const onChange = vi.fn();
  render(<SegmentedTabs label="Period" tabs={OPTIONS} activeId="day" onChange={onChange} />);
  fireEvent.keyDown(screen.getByRole('button', { pressed: true, name: 'day' }), { key: 'ArrowRight' });
  expect(onChange).not.toHaveBeenCalled();
});
