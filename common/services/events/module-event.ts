import { int64, type Members, member, message, oneOf, optional, plain, string, uint64 } from '../../messages.ts';

/** What all events of the agent have in common. */

export const AgentEventHeader = message('AgentEventHeader', {
  /** Rises with each event of the account. */
  seq: plain(1, uint64),
  /** Seconds. */
  at: plain(2, int64),
  /** The task, to-do, resource, routine, listening session or chat that the event is about. */
  objectId: plain(3, string),
  originDeviceId: plain(4, string),
});

/** A kind of event that this version has no case for. */
export const UnknownAgentEvent = message('UnknownAgentEvent', {
  kind: plain(1, string),
  dataJson: plain(2, string),
});

/** The events of one module: a header, and the case that says what happened. */
export const moduleEvent = <C extends Members>(name: string, cases: C) =>
  message(name, {
    header: optional(1, AgentEventHeader),
    kind: oneOf({ ...cases, unrecognized: member(100, UnknownAgentEvent) }),
  });
