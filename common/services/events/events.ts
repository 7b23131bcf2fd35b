/*
 * Joins the event messages of the modules into one service of streams, and re-exports them so that
 * other code can import them from here. Each module has a stream of its own, which delivers that
 * module's event directly. `subscribeEvents` delivers AgentEvent instead, whose one-of names the
 * module and holds its event. Pushes have no case there and come through `subscribePush` or
 * `subscribeSessionPush`. The state of the connection is a stream too, separate from the events.
 */
import { bool, enumeration, int64, member, message, type Of, oneOf, optional, plain, repeated, uint64 } from '../../messages.ts';
import { type ProxyOf, service, stream } from '../../service.ts';
import { ChatEvent } from './chat.ts';
import { PresenceEvent, SystemEvent } from './device.ts';
import { ListeningEvent } from './listening.ts';
import { PushEvent } from './push.ts';
import { EditorEvent, ResourceEvent } from './resource.ts';
import { CaptureEvent, CardEvent, ConnectorEvent, InsightEvent, ProactiveEvent, SidekickEvent } from './routine.ts';
import { TaskEvent } from './task.ts';
import { TodoEvent, TopicEvent } from './todo.ts';

export * from './chat.ts';
export * from './device.ts';
export * from './listening.ts';
export { AgentEventHeader, UnknownAgentEvent } from './module-event.ts';
export * from './push.ts';
export * from './resource.ts';
export * from './routine.ts';
export * from './task.ts';
export * from './todo.ts';

/** The stream of everything that happens to an account's data, module by module. */

export const AgentEventModule = enumeration({
  AGENT_EVENT_MODULE_UNSPECIFIED: 0,
  AGENT_EVENT_MODULE_TASK: 1,
  AGENT_EVENT_MODULE_CHAT: 2,
  AGENT_EVENT_MODULE_LISTENING: 3,
  AGENT_EVENT_MODULE_EDITOR: 4,
  AGENT_EVENT_MODULE_TODO: 5,
  AGENT_EVENT_MODULE_TOPIC: 6,
  AGENT_EVENT_MODULE_RESOURCE: 7,
  AGENT_EVENT_MODULE_CARD: 8,
  AGENT_EVENT_MODULE_CAPTURE: 9,
  AGENT_EVENT_MODULE_CONNECTOR: 10,
  AGENT_EVENT_MODULE_PROACTIVE: 11,
  AGENT_EVENT_MODULE_SIDEKICK: 12,
  AGENT_EVENT_MODULE_INSIGHT: 13,
  AGENT_EVENT_MODULE_PRESENCE: 14,
  AGENT_EVENT_MODULE_SYSTEM: 15,
});

export const AgentEventsConnectionPhase = enumeration({
  AGENT_EVENTS_CONNECTION_PHASE_UNSPECIFIED: 0,
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTING: 1,
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTED: 2,
  AGENT_EVENTS_CONNECTION_PHASE_DISCONNECTED: 3,
});

/**
 * The list can name several modules by their numbers in AgentEventModule. The single-module
 * streams take this same request, although the choice of stream already fixes the type of event
 * that they deliver.
 */
export const SubscribeAgentEventsRequest = message('SubscribeAgentEventsRequest', { modules: repeated(1, AgentEventModule) });
/**
 * Names an account, which SubscribeAgentEventsRequest has no field for.
 */
export const SubscribeSessionPushRequest = message('SubscribeSessionPushRequest', { userId: plain(1, int64) });

/** An event of any module but the pushes. */
export const AgentEvent = message('AgentEvent', {
  module: oneOf({
    task: member(1, TaskEvent),
    chat: member(2, ChatEvent),
    listening: member(3, ListeningEvent),
    editor: member(4, EditorEvent),
    todo: member(5, TodoEvent),
    topic: member(6, TopicEvent),
    resource: member(7, ResourceEvent),
    card: member(8, CardEvent),
    capture: member(9, CaptureEvent),
    connector: member(10, ConnectorEvent),
    proactive: member(11, ProactiveEvent),
    sidekick: member(12, SidekickEvent),
    insight: member(13, InsightEvent),
    presence: member(14, PresenceEvent),
    system: member(15, SystemEvent),
  }),
});
export type AgentEvent = Of<typeof AgentEvent>;

/**
 * The generation shows reconnections that a subscriber did not see happen: whoever last saw 3 and
 * now reads 5 knows that the connection was made anew twice. `lastSeq` may be absent, which must
 * be told apart from a sequence number of 0.
 */
export const AgentEventsConnectionState = message('AgentEventsConnectionState', {
  phase: plain(1, AgentEventsConnectionPhase),
  /** 1 for the first connection, and one more with each further one. */
  connectionGeneration: plain(2, uint64),
  /** The highest sequence number that the runtime has delivered. */
  lastSeq: optional(3, uint64),
  weakNetwork: plain(4, bool),
});
export type AgentEventsConnectionState = Of<typeof AgentEventsConnectionState>;

/**
 * For the fifteen modules the number is the same in AgentEventModule, in the cases of AgentEvent
 * and in the calls here; chat, for example, is 2 in all three. A new module needs an entry in each
 * place. It cannot keep the numbers aligned, though, because 16 to 19 are taken here by the
 * pushes, the combined stream and the connection state.
 */
export const Events = service(4, 'Events', {
  subscribeTask: stream(1, SubscribeAgentEventsRequest, TaskEvent),
  subscribeChat: stream(2, SubscribeAgentEventsRequest, ChatEvent),
  subscribeListening: stream(3, SubscribeAgentEventsRequest, ListeningEvent),
  subscribeEditor: stream(4, SubscribeAgentEventsRequest, EditorEvent),
  subscribeTodo: stream(5, SubscribeAgentEventsRequest, TodoEvent),
  subscribeTopic: stream(6, SubscribeAgentEventsRequest, TopicEvent),
  subscribeResource: stream(7, SubscribeAgentEventsRequest, ResourceEvent),
  subscribeCard: stream(8, SubscribeAgentEventsRequest, CardEvent),
  subscribeCapture: stream(9, SubscribeAgentEventsRequest, CaptureEvent),
  subscribeConnector: stream(10, SubscribeAgentEventsRequest, ConnectorEvent),
  subscribeProactive: stream(11, SubscribeAgentEventsRequest, ProactiveEvent),
  subscribeSidekick: stream(12, SubscribeAgentEventsRequest, SidekickEvent),
  subscribeInsight: stream(13, SubscribeAgentEventsRequest, InsightEvent),
  subscribePresence: stream(14, SubscribeAgentEventsRequest, PresenceEvent),
  subscribeSystem: stream(15, SubscribeAgentEventsRequest, SystemEvent),
  subscribePush: stream(16, SubscribeAgentEventsRequest, PushEvent),
  subscribeEvents: stream(17, SubscribeAgentEventsRequest, AgentEvent),
  subscribeConnectionState: stream(18, SubscribeAgentEventsRequest, AgentEventsConnectionState),
  /** The pushes of one account; ends when the sign-in state changes. */
  subscribeSessionPush: stream(19, SubscribeSessionPushRequest, PushEvent),
});
/**
 * Derived from the service, so a renamed stream or a changed message type shows up as a type error
 * wherever the proxy is used.
 */
export type EventsProxy = ProxyOf<typeof Events>;
