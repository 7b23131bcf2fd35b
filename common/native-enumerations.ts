import { type Enumeration, enumeration } from './messages.ts';

/**
 * Names for the numbers that records of the native services carry. Pages compare with these members.
 * A number without a name stays as it came, so every reader has an "other" case.
 */

type Members<P extends string, S extends string> = { readonly [K in S as `${P}_${K}`]: number };

/** Numbers the members in their order, from `…_UNSPECIFIED` with 0. */
export function numbered<const P extends string, const S extends string>(
  prefix: P,
  ...suffixes: S[]
): Enumeration<Members<P, S | 'UNSPECIFIED'>> {
  const members = ['UNSPECIFIED', ...suffixes].map((suffix, number) => [`${prefix}_${suffix}`, number]);
  return enumeration(Object.fromEntries(members) as Members<P, S | 'UNSPECIFIED'>);
}

// Chats and timeline

export const ChatSessionStatus = numbered('CHAT_SESSION_STATUS', 'READY', 'INVALID_CHAT_ID', 'UNAVAILABLE', 'NOT_FOUND');
export const ChatSendPhase = numbered('CHAT_SEND_PHASE', 'SENDING', 'COMPLETED', 'FAILED');
export const ChatMessageSourceKind = numbered(
  'CHAT_MESSAGE_SOURCE_KIND',
  'ASKED',
  'RUN_REQUESTED',
  'TRIGGERED',
  'INSTRUCTIONS_EDITED',
  'MANUAL',
  'LISTENING',
);
export const ChatReplyState = numbered('CHAT_REPLY_STATE', 'RESPONDING', 'UNREAD', 'READ');
export const TimelineStatus = numbered('TIMELINE_STATUS', 'READY', 'INVALID_LISTENING_ID', 'UNAVAILABLE');

// Profile

export const RefreshProfileError = numbered('REFRESH_PROFILE_ERROR', 'OK', 'SIGNED_OUT', 'REJECTED', 'UNAVAILABLE', 'SUPERSEDED');
export const EditProfileError = numbered('EDIT_PROFILE_ERROR', 'OK', 'SIGNED_OUT', 'INVALID_INPUT', 'REJECTED', 'UNAVAILABLE');

// Connectors

export const ConnectorStatus = numbered('CONNECTOR_STATUS', 'ACTIVE', 'DISCONNECTED', 'EXPIRED', 'ERROR');
export const ConnectorAuthType = numbered('CONNECTOR_AUTH_TYPE', 'OAUTH2', 'API_KEY', 'NO_AUTH', 'NATIVE', 'MESSAGING');

/** Reads of the whole account take no input that could be invalid. */
const READ_OUTCOMES = ['OK', 'SIGNED_OUT', 'REJECTED', 'UNAVAILABLE'] as const;
const OUTCOMES = ['OK', 'SIGNED_OUT', 'INVALID_INPUT', 'REJECTED', 'UNAVAILABLE'] as const;

export const RefreshConnectorsError = numbered('REFRESH_CONNECTORS_ERROR', ...READ_OUTCOMES);
export const ListConnectorBundlesError = numbered('LIST_CONNECTOR_BUNDLES_ERROR', ...READ_OUTCOMES);
export const GetConnectorError = numbered('GET_CONNECTOR_ERROR', ...OUTCOMES);
export const FetchConnectorCardError = numbered('FETCH_CONNECTOR_CARD_ERROR', ...OUTCOMES);
export const StartConnectorOAuthError = numbered('START_CONNECTOR_O_AUTH_ERROR', ...OUTCOMES);
export const StartNativeAuthorizationError = numbered('START_NATIVE_AUTHORIZATION_ERROR', ...OUTCOMES);
export const ConnectConnectorError = numbered('CONNECT_CONNECTOR_ERROR', ...OUTCOMES);
export const DisconnectConnectorError = numbered('DISCONNECT_CONNECTOR_ERROR', ...OUTCOMES);

// Routines and onboarding

export const RoutineActivityMode = numbered('ROUTINE_ACTIVITY_MODE', 'FLAT', 'DAILY');
export const OnboardingError = numbered('ONBOARDING_ERROR', 'OK', 'INVALID_INPUT', 'REJECTED', 'UNAVAILABLE', 'INVALID_RESPONSE');
export const OnboardingRecommendationStatus = numbered('ONBOARDING_RECOMMENDATION_STATUS', 'PENDING', 'READY', 'FAILED');
