/*
 * Declares a stream of telemetry events, each a name with a map of typed properties. The
 * subscription request has no fields, so it can't narrow down what comes.
 */
import { bool, double, int64, map, member, message, type Of, oneOf, plain, string } from '../messages.ts';
import { type ProxyOf, service, stream } from '../service.ts';

export const SubscribeTelemetryEventsRequest = message('SubscribeTelemetryEventsRequest', {});

/**
 * Holds one kind at a time. Whole numbers fit both `integer` and `number`, so a reader that
 * expects 3 has to look at both.
 */
export const TelemetryValue = message('TelemetryValue', {
  value: oneOf({
    token: member(1, string),
    flag: member(2, bool),
    integer: member(3, int64),
    number: member(4, double),
  }),
});
export type TelemetryValue = Of<typeof TelemetryValue>;

export const TelemetryEvent = message('TelemetryEvent', {
  name: plain(1, string),
  properties: map(2, TelemetryValue),
});
export type TelemetryEvent = Of<typeof TelemetryEvent>;

export const Telemetry = service(21, 'Telemetry', {
  subscribeEvents: stream(1, SubscribeTelemetryEventsRequest, TelemetryEvent),
});
export type TelemetryProxy = ProxyOf<typeof Telemetry>;
