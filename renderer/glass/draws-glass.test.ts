import { afterEach, expect, it, vi } from 'vitest';
import { drawsGlass } from './draws-glass.ts';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['linux', true, false],
  ['win32', true, false],
  ['darwin', true, true],
  ['darwin', false, false],
])('on %s with a graphics card (%s), glass is drawn: %s', (platform, hasGraphicsCard, expected) => {
  vi.stubGlobal('window', { zelu: { app: { platform, hasGraphicsCard } } });
  expect(drawsGlass()).toBe(expected);
});
