// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { Checkbox } from '../../ui/controls/checkbox.tsx';
import { keepCardFocus } from './kept-card-focus.ts';
import { ignoreSecondPress } from './second-press.ts';

afterEach(cleanup);

/** A card that asks, in whose place a to-do comes once it is answered. */
function drawCard() {
  const tick = vi.fn();
  const cardWith = (content: ReactNode) => (
    <article onFocus={keepCardFocus} onClickCapture={ignoreSecondPress}>
      {content}
    </article>
  );
  const { rerender } = render(cardWith(<button type="button">Yes</button>));
  const answer = () =>
    rerender(
      cardWith(
        <ul>
          <li>
            <Checkbox checked={false} label="Tape" onToggle={tick} />
            <button type="button">More actions</button>
          </li>
        </ul>,
      ),
    );
  return { tick, answer };
}

it('gives the focus of an answered card to no checkbox, which the next key would tick', async () => {
  const { answer } = drawCard();
  screen.getByText('Yes').focus();
  answer();
  await expect.poll(() => document.activeElement?.textContent).toBe('More actions');
});

it.each([
  ['where the answer was pressed', 100, 0],
  ['elsewhere', 200, 1],
])('ticks a to-do that has just come by a second click %s: %i, %i', (_, clientX, ticked) => {
  const { tick, answer } = drawCard();
  fireEvent.click(screen.getByText('Yes'), { detail: 1, clientX: 100 });
  answer();
  fireEvent.click(screen.getByRole('checkbox'), { detail: 2, clientX });
  expect(tick).toHaveBeenCalledTimes(ticked);
});
