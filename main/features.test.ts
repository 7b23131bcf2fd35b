import { expect, it, vi } from 'vitest';
import type { Application } from './application.ts';
import { startFeatures } from './features.ts';

it('starts every feature, whichever of them fails, and names that one in the log', async () => {
  const logger = { warn: vi.fn(), error: vi.fn() };
  const started: string[] = [];
  const features = {
    'at once': () => void started.push('at once'),
    broken() {
      throw new Error('no');
    },
    rejected: () => Promise.reject(new Error('later')),
    last: async () => void started.push('last'),
  };
  expect(await startFeatures({} as Application, logger, features)).toBe(false);
  expect(started).toEqual(['at once', 'last']);
  expect(logger.error.mock.calls.map(([text]) => text)).toEqual(['"broken" could not start:', '"rejected" could not start:']);
  expect(await startFeatures({} as Application, logger, { last: features.last })).toBe(true);
});
