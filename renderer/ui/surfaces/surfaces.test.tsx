// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { Card } from './card.tsx';
import { SkeletonLine } from './skeleton.tsx';

afterEach(cleanup);

it.each([
  ['its text', 'text', ['click', 'open']],
  ['a control in it', 'control', ['click']],
  ['an icon in that control', 'icon', ['click']],
  ['the cover button, which stands for the keyboard', 'cover', ['open']],
])('opens a card once by a click on %s', (_, target, expected) => {
  const calls: string[] = [];
  render(
    <Card openLabel="Open the recap" onOpen={() => calls.push('open')} onClick={() => calls.push('click')}>
      <p data-testid="text">Hiring sync</p>
      <a href="#share" data-testid="control">
        <svg role="none" data-testid="icon" />
      </a>
    </Card>,
  );
  fireEvent.click(target === 'cover' ? screen.getByRole('button', { name: 'Open the recap' }) : screen.getByTestId(target));
  expect(calls).toEqual(expected);
});

it('stays closed when a text in it is selected', () => {
  const onOpen = vi.fn();
  render(<Card onOpen={onOpen}>Hiring sync</Card>);
  const text = screen.getByText('Hiring sync');
  for (const clientX of [60, 1]) {
    fireEvent(text, new MouseEvent('pointerdown', { clientX: 0, bubbles: true }));
    fireEvent.click(text, { clientX });
    expect(onOpen).toHaveBeenCalledTimes(clientX === 1 ? 1 : 0);
  }
});

it('needs no cover when the card is a button itself', () => {
  const onOpen = vi.fn();
  render(
    <Card as="button" onOpen={onOpen}>
      Hiring sync
    </Card>,
  );
  fireEvent.click(screen.getByRole('button'));
  expect(onOpen).toHaveBeenCalledOnce();
});

it.each([
  [8, '8px', '', 'lg'],
  [10, '8px', '1px', 'full'],
  [20, '8px', '6px', 'full'],
  [21, '21px', '', 'lg'],
  ['1em', '1em', '', 'lg'],
] as const)('draws a skeleton line of height %s', (given, height, margin, radius) => {
  const { container } = render(<SkeletonLine height={given} radius="lg" />);
  const { style } = container.firstElementChild as HTMLElement;
  expect([style.height, style.marginBlock, style.borderRadius]).toEqual([height, margin, `var(--zelu-radius-${radius})`]);
});
