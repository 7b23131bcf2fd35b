// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { SidekickIcon } from './sidekick-icon.tsx';

afterEach(cleanup);

it.each([
  [{}, 32, 16],
  [{ medium: true }, 40, 20],
  [{ large: true, medium: true }, 48, 24],
  [{ large: true, size: 18 }, 18, 12],
  [{ size: 22 }, 22, 12],
  [{ size: 35 }, 35, 16],
  [{ size: 50 }, 50, 20],
])('with %j measures %i px and its glyph %i px', (sizes, frame, glyph) => {
  const { container } = render(<SidekickIcon icon="" {...sizes} />);
  expect((container.firstElementChild as HTMLElement).style.width).toBe(`${frame}px`);
  expect(container.querySelector('svg')?.getAttribute('width')).toBe(`${glyph}`);
});

it('shows the glyph in place of a picture that fails, and tries a new address', () => {
  const { container, rerender } = render(<SidekickIcon icon="sun" iconUrl="https://a.example/1.png" />);
  const face = () => container.querySelector('img, svg')?.tagName;
  fireEvent.error(container.querySelector('img') as Element);
  expect(face()).toBe('svg');
  rerender(<SidekickIcon icon="sun" iconUrl="https://a.example/2.png" />);
  expect(face()).toBe('IMG');
  rerender(<SidekickIcon icon="sun" iconUrl="https://a.example/1.png" />);
  expect(face()).toBe('IMG');
});
