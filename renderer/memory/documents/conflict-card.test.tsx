// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { AboutYouConflictCard } from './conflict-card.tsx';

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
afterEach(cleanup);

it('takes no second click of a double click, which was meant for the card before it', () => {
  const onResolve = vi.fn();
  const conflict = { id: 'home', sectionTitle: 'Basics', current: 'I live in Porto.', proposed: 'I live in Ghent.', source: 'Chat' };
  render(<AboutYouConflictCard conflict={{ ...conflict, resolving: false }} onResolve={onResolve} />);
  for (const answer of ['Use new', 'Keep mine']) fireEvent.click(screen.getByText(answer), { detail: 2 });
  expect(onResolve).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Keep mine'), { detail: 1 });
  fireEvent.click(screen.getByText('Use new'), { detail: 0 });
  expect(onResolve.mock.calls).toEqual([
    ['home', false],
    ['home', true],
  ]);
});
