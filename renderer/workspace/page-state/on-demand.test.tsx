// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { loadScreensAhead, onDemand } from './on-demand.tsx';

const Greeting = ({ name }: { name: string }) => <p>Hello {name}</p>;

beforeAll(startI18n);
afterEach(cleanup);

it('draws a screen at once that was loaded ahead', async () => {
  const load = vi.fn(async () => Greeting);
  const Screen = onDemand(load);
  await loadScreensAhead(async () => {});
  render(<Screen name="Ada" />);
  expect(screen.getByText('Hello Ada')).toBeTruthy();
  expect(load).toHaveBeenCalledOnce();
});

it('says that a screen did not load, and tries again when asked', async () => {
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error('The file has gone'));
  const Screen = onDemand(load);
  await act(async () => render(<Screen name="Ada" />));
  expect(screen.getByText('Something went wrong')).toBeTruthy();
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Retry' })));
  expect(screen.getByText('Hello Ada')).toBeTruthy();
});
