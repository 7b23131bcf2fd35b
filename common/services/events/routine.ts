/*
 * Defines the events of six modules: sidekick, proactive, connector, card, capture and insight.
 * Each module's payloads are gathered by `moduleEvent`, which adds the header and the fallback
 * case, and the results become the members of AgentEvent. Fields whose names end in `Json` are
 * declared as strings, so their content has to be parsed and is not checked by the message types.
 */
import { bool, int32, int64, member, message, type Of, plain, repeated, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What routines and the agent's own work bring about: outputs, cards, captures, connectors, insights. */

export const SidekickCardUi = message('SidekickCardUi', {});

export const SidekickStatusChanged = message('SidekickStatusChanged', { fromStatus: plain(1, string), toStatus: plain(2, string) });

/**
 * Carries the three values without saying which one changed. `notifications` is a string and not a
 * flag, so a truth test would take any non-empty word as on.
 */
export const SidekickSettingsChanged = message('SidekickSettingsChanged', {
  listeningBound: plain(1, bool),
  showOnListeningTimeline: plain(2, bool),
  notifications: plain(3, string),
});

/**
 * Announces an output by its ids and type without its content, which has to be obtained
 * separately. The time of the trigger and that of the output are distinct fields.
 */
export const SidekickOutputReady = message('SidekickOutputReady', {
  runId: plain(1, string),
  outputId: plain(2, string),
  outputType: plain(3, string),
  triggeredAt: plain(4, int64),
  createdAt: plain(5, int64),
});

/**
 * SidekickCardUi has no fields, so for `cardUi` the presence of the case is the whole payload.
 */
export const SidekickEvent = moduleEvent('SidekickEvent', {
  cardUi: member(2, SidekickCardUi),
  statusChanged: member(3, SidekickStatusChanged),
  settingsChanged: member(4, SidekickSettingsChanged),
  outputReady: member(5, SidekickOutputReady),
});
export type SidekickEvent = Of<typeof SidekickEvent>;

export const ProactiveExecuted = message('ProactiveExecuted', {
  chatId: plain(1, string),
  chatType: plain(2, string),
  messageId: plain(3, string),
  title: plain(4, string),
  text: plain(5, string),
  summary: plain(6, string),
  push: plain(7, bool),
  sidekickId: plain(8, string),
  contentTitle: plain(9, string),
  outputRef: plain(10, string),
});

export const ProactiveEvent = moduleEvent('ProactiveEvent', { executed: member(2, ProactiveExecuted) });
export type ProactiveEvent = Of<typeof ProactiveEvent>;

export const ConnectorConnected = message('ConnectorConnected', { connector: plain(1, string), authType: plain(2, string) });

export const ConnectorDisconnected = message('ConnectorDisconnected', { connector: plain(1, string) });

/**
 * Names a schedule but no connector, unlike the other two connector events. The key `message` is a
 * field name and does not shadow the imported function that builds this type.
 */
export const ConnectorScheduleRun = message('ConnectorScheduleRun', {
  schedule: plain(1, string),
  outcome: plain(2, string),
  message: plain(3, string),
  summary: plain(4, string),
  toolsJson: plain(5, string),
  outputPath: plain(6, string),
  rawDataJson: plain(7, string),
});

export const ConnectorEvent = moduleEvent('ConnectorEvent', {
  connected: member(2, ConnectorConnected),
  disconnected: member(3, ConnectorDisconnected),
  scheduleRun: member(4, ConnectorScheduleRun),
});
export type ConnectorEvent = Of<typeof ConnectorEvent>;

export const CardEmitted = message('CardEmitted', { cardType: plain(1, string), dynamic: plain(2, bool) });

export const CardFormSubmitted = message('CardFormSubmitted', {
  chatId: plain(1, string),
  cardId: plain(2, string),
  formJson: plain(3, string),
});

/**
 * A submitted form names its chat and card, but an emitted card has neither id in its payload.
 */
export const CardEvent = moduleEvent('CardEvent', { emitted: member(2, CardEmitted), formSubmitted: member(3, CardFormSubmitted) });
export type CardEvent = Of<typeof CardEvent>;

export const CaptureCreated = message('CaptureCreated', {
  chatId: plain(1, string),
  captureId: plain(2, string),
  captureType: plain(3, string),
  messageId: plain(4, string),
  text: plain(5, string),
});

/** Field 4 is the session, where a new capture names its message. */
export const CaptureUpdated = message('CaptureUpdated', {
  chatId: plain(1, string),
  captureId: plain(2, string),
  captureType: plain(3, string),
  listeningId: plain(4, string),
});

/**
 * The case decides how field 4 is read. Both meanings are strings, so decoding an update as a
 * creation would give a session id in place of a message id without any error of type.
 */
export const CaptureEvent = moduleEvent('CaptureEvent', { created: member(2, CaptureCreated), updated: member(3, CaptureUpdated) });
export type CaptureEvent = Of<typeof CaptureEvent>;

/**
 * `count` is sent beside `ids` and not derived from it, and the split by type comes as JSON text.
 */
export const InsightGenerated = message('InsightGenerated', {
  count: plain(1, int32),
  byTypeJson: plain(2, string),
  ids: repeated(3, string),
});

/**
 * Even a module with a single case is wrapped, so that its events have the same shape as the
 * others and a second case can be added at 3.
 */
export const InsightEvent = moduleEvent('InsightEvent', { generated: member(2, InsightGenerated) });
export type InsightEvent = Of<typeof InsightEvent>;
