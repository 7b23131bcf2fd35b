import { expect, it } from 'vitest';
import * as named from './native-enumerations.ts';

const enumerations: Readonly<Record<string, unknown>> = { ...named };

it.each([
  ['RefreshProfileError', 3, 'REFRESH_PROFILE_ERROR_REJECTED'],
  ['EditProfileError', 3, 'EDIT_PROFILE_ERROR_INVALID_INPUT'],
  ['StartConnectorOAuthError', 5, 'START_CONNECTOR_O_AUTH_ERROR_UNAVAILABLE'],
  ['ConnectorAuthType', 5, 'CONNECTOR_AUTH_TYPE_MESSAGING'],
  ['OnboardingError', 5, 'ONBOARDING_ERROR_INVALID_RESPONSE'],
  ['ChatMessageSourceKind', 6, 'CHAT_MESSAGE_SOURCE_KIND_LISTENING'],
  ['TimelineStatus', 0, 'TIMELINE_STATUS_UNSPECIFIED'],
  ['ChatReplyState', -1, 'UNRECOGNIZED'],
])('%s calls %i "%s"', (name, value, member) => {
  const enumeration = enumerations[name] as Record<string | number, unknown>;
  expect([enumeration[value], enumeration[member]]).toEqual([member, value]);
});
