import { isRecord, type JsonRecord } from '../../common/loose-values.ts';

/** What the local agent and the main process tell each other: one JSON object on each line. What breaks these rules ends the agent. */

export interface AgentFeatures {
  readonly distributedAgent: boolean;
  readonly meetingContext: boolean;
}

/** The first message to the agent. The keys travel in the order in which they stand. */
export interface AgentHello {
  readonly type: 'hello';
  readonly uid: string;
  readonly features: AgentFeatures;
  readonly modelAccess?: 'desktop-credentials';
  readonly meetingReadings?: 'sdk';
  readonly [field: string]: unknown;
}

/** What there is to observe. Without a `listeningId` there is nothing. */
export interface AgentListeningState {
  readonly listeningId: number | null;
  readonly recording: boolean;
  readonly isThisDevice: boolean;
  /** Everything is muted. */
  readonly paused: boolean;
  /** One more for each change. */
  readonly revision: number;
  readonly effectiveAtMs: number;
}

/** Times are seconds since 1970. */
export interface ModelCredential {
  readonly apiKey: string;
  readonly baseUrl: string;
  readonly userId: number;
  readonly expiresAt: number;
  readonly refreshAfter: number;
}

export interface AgentReady extends AgentFeaturesAnswer {
  readonly type: 'ready';
  readonly uid: string;
  readonly version: string;
}

interface AgentFeaturesAnswer {
  readonly capabilities: readonly string[];
  readonly features: AgentFeatures;
  readonly hostCapabilities?: readonly string[];
}

export interface MeetingReadingMessage {
  readonly type: 'meeting.reading';
  readonly listeningId: number;
  readonly reading: JsonRecord;
}

export interface ApprovalRequest {
  readonly type: 'job.needs_approval';
  readonly jobId: string;
  readonly kind: string;
  readonly summary: string;
  readonly detail?: JsonRecord;
}

export interface GatewayDebug {
  readonly type: 'gateway.debug';
  readonly event: string;
  readonly details: JsonRecord;
}

export type AgentMessage =
  | AgentReady
  | MeetingReadingMessage
  | ApprovalRequest
  | GatewayDebug
  | { readonly type: 'llm.credential.request'; readonly requestId: string }
  | { readonly type: 'bye' | 'status' | 'job.update' | 'event' };

const GATEWAY_EVENTS: readonly unknown[] = [
  'listener_ready',
  'listener_stopped',
  'access_revoked',
  'request_started',
  'request_finished',
  'request_rejected',
  'credential_requested',
  'credential_cached',
  'credential_refreshed',
  'authentication_retry',
];
const REASONS: readonly unknown[] = ['invalid_host_or_capability', 'browser_origin', 'unknown_route_or_method', 'body_too_large'];
const UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;
const REQUEST_ID = /^[A-Za-z\d-]{1,128}$/;

const isText = (value: unknown): value is string => typeof value === 'string';
const isTextList = (value: unknown): value is readonly string[] => Array.isArray(value) && value.every(isText);
const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';
const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 1_000_000_000;

/** The details that the log may show. */
const GATEWAY_DETAILS: Readonly<Record<string, (value: unknown) => boolean>> = {
  request_id: (value) => isText(value) && UUID.test(value),
  reason: (value) => REASONS.includes(value),
  ...Object.fromEntries(['status', 'cost_time_ms', 'active_requests', 'request_bytes', 'attempt', 'port'].map((name) => [name, isCount])),
  ...Object.fromEntries(['cancelled', 'streaming'].map((name) => [name, isBoolean])),
};

function check(isValid: unknown, violation: string): asserts isValid {
  if (!isValid) throw new Error(violation);
}

/** Reads one line of the agent. */
export function parseAgentMessage(line: string): AgentMessage {
  const message: unknown = JSON.parse(line);
  check(isRecord(message) && 'type' in message, 'agent_message_invalid');
  const { type } = message;
  switch (type) {
    case 'ready':
      return parseReady(message);
    case 'llm.credential.request': {
      const { requestId } = message;
      check(isText(requestId) && REQUEST_ID.test(requestId), 'agent_credential_request_invalid');
      return { type, requestId };
    }
    case 'meeting.reading':
      check(validMeetingReading(message), 'agent_meeting_reading_invalid');
      return message;
    case 'gateway.debug':
      return parseGatewayDebug(message);
    case 'job.needs_approval': {
      const { jobId, kind, summary, detail } = message;
      const isValid = isText(jobId) && isText(kind) && isText(summary) && (detail === undefined || isRecord(detail));
      check(isValid, 'agent_approval_invalid');
      return { type, jobId, kind, summary, ...(detail && { detail }) };
    }
    case 'bye':
    case 'status':
    case 'job.update':
    case 'event':
      return { type };
    default:
      throw new Error('agent_message_unknown');
  }
}

function parseReady({ uid, version, capabilities, features, hostCapabilities }: JsonRecord): AgentReady {
  check(isText(uid) && isText(version) && isTextList(capabilities), 'agent_ready_invalid');
  check(isRecord(features), 'agent_features_invalid');
  const { distributedAgent, meetingContext } = features;
  check(isBoolean(distributedAgent) && isBoolean(meetingContext), 'agent_features_invalid');
  check(hostCapabilities === undefined || isTextList(hostCapabilities), 'agent_host_capabilities_invalid');
  return {
    type: 'ready',
    uid,
    version,
    capabilities,
    features: { distributedAgent, meetingContext },
    ...(hostCapabilities && { hostCapabilities }),
  };
}

export const validMeetingReading = (message: JsonRecord): message is JsonRecord & MeetingReadingMessage =>
  Number.isSafeInteger(message.listeningId) && Number(message.listeningId) >= 1 && isRecord(message.reading);

/** Keeps only what the log may show. */
export function parseGatewayDebug({ event, details }: JsonRecord): GatewayDebug {
  check(isText(event) && GATEWAY_EVENTS.includes(event) && isRecord(details), 'agent_debug_invalid');
  const kept = Object.entries(GATEWAY_DETAILS).filter(([name, isWellFormed]) => isWellFormed(details[name]));
  return { type: 'gateway.debug', event, details: Object.fromEntries(kept.map(([name]) => [name, details[name]])) };
}
