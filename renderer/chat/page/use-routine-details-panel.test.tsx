// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { requestRoutineDetails } from '../../routines/details/details-request.ts';
import { useRoutineDetailsPanel } from './use-routine-details-panel.ts';

vi.mock('../../routines/details/use-routine-details.ts', () => ({ useRoutineDetails: () => ({}) }));
vi.mock('react-i18next', () => ({ useTranslation: () => ({ t: String }) }));

afterEach(cleanup);

it('opens when it is asked for elsewhere, also before its page is there, and closes with the chat', () => {
  const { result, rerender } = renderHook((id?: string) => useRoutineDetailsPanel(id, 0));
  act(() => requestRoutineDetails('a'));
  rerender('b');
  expect(result.current.isOpen).toBe(false);
  rerender('a');
  expect(result.current.isOpen).toBe(true);
  rerender('b');
  expect(result.current.isOpen).toBe(false);
  rerender('a');
  expect(result.current.isOpen).toBe(false);
});

it('comes back when there is room again, unless the user has closed it', () => {
  const { result } = renderHook(() => useRoutineDetailsPanel('a', 0));
  const isOpenAfter = (change?: () => void) => {
    act(() => change?.());
    return result.current.isOpen;
  };
  expect(isOpenAfter(result.current.open)).toBe(true);
  const { onCloseOnOverlay, onRoom } = result.current.descriptor ?? {};
  expect([isOpenAfter(onCloseOnOverlay), isOpenAfter(onRoom)]).toEqual([false, true]);
  expect([isOpenAfter(result.current.close), isOpenAfter(onRoom)]).toEqual([false, false]);
});
