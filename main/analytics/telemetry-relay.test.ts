import { expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import type { TelemetryEvent, TelemetryValue } from '../../common/services/telemetry.ts';
import { SdkTelemetryRelay } from './telemetry-relay.ts';

it('passes events on with plain values, over one stream, until it is stopped', () => {
  let deliver: (event: StreamEvent<TelemetryEvent>) => void = () => {};
  const dispose = vi.fn();
  const subscribeEvents = vi.fn((_: object, callback: typeof deliver) => {
    deliver = callback;
    return dispose;
  });
  const capture = vi.fn();
  const logger = { info: vi.fn(), warn: vi.fn() };
  const relay = new SdkTelemetryRelay({ client: { telemetry: { subscribeEvents } }, capture, logger });
  const values: Record<string, TelemetryValue['value']> = {
    a: { $case: 'token', token: 't' },
    b: { $case: 'flag', flag: false },
    c: { $case: 'integer', integer: 0 },
    d: { $case: 'number', number: 0.5 },
    e: undefined,
  };
  const properties = new Map(Object.entries(values).map(([name, value]) => [name, { value }]));
  const event: StreamEvent<TelemetryEvent> = { type: 'message', value: { name: 'core_started', properties } };
  relay.start();
  relay.start();
  deliver(event);
  expect(capture.mock.calls).toEqual([['core_started', { a: 't', b: false, c: 0, d: 0.5 }]]);
  relay.stop();
  relay.stop();
  deliver(event);
  expect([subscribeEvents, capture, dispose].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);

  relay.start();
  deliver({ type: 'failed', error: new Error('Gone') as never });
  relay.stop();
  expect(logger.warn).toHaveBeenCalledWith('[sdk-telemetry] SDK subscription failed', { error: 'Gone' });
  expect(dispose).toHaveBeenCalledOnce();
});
