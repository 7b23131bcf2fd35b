import { expect, it } from 'vitest';
import { Telemetry } from './telemetry.ts';

it('keeps the newest early events for the first subscriber, and serves only the last one', () => {
  const telemetry = new Telemetry();
  for (let index = 0; index < 300; index++) telemetry.record('early', { index });
  const first: string[] = [];
  const second: string[] = [];
  const end = telemetry.subscribe(({ name }) => first.push(name));
  telemetry.record('live', { outcome: 'x' });
  telemetry.subscribe(({ name }) => second.push(name));
  end();
  telemetry.record('later', {});
  expect([first.length, first.at(-1), second]).toEqual([257, 'live', ['later']]);
});
