import { expect, it } from 'vitest';
import type { Message } from '../../common/messages.ts';
import * as Messages from './messages.ts';

const { AuthPhase, Outcome } = Messages;

/** A message, a record of it, and the bytes that the native runtime exchanges for it. */
function example<T>(type: Message<T>, record: Partial<T>, bytes: string): [string, Message<unknown>, object, string] {
  return [`${type.name} ${JSON.stringify(record)}`, type as Message<unknown>, record, bytes.replaceAll(' ', '')];
}

it.each([
  example(Messages.AuthState, { phase: AuthPhase.AUTH_PHASE_SIGNED_OUT }, '08 02'),
  example(Messages.AuthState, { phase: AuthPhase.AUTH_PHASE_SIGNED_IN, userId: 42, analyticsUserId: 'a' }, '08 03 10 2a 1a 01 61'),
  example(Messages.AuthState, { userId: -1 }, '10 ff ff ff ff ff ff ff ff ff 01'),
  example(Messages.RestoreSessionRequest, {}, ''),
  example(Messages.RestoreSessionRequest, { imported: { refreshToken: 'r', sessionId: 's', userId: 0 } }, '0a 06 0a 01 72 12 01 73'),
  example(Messages.LoginGoogleRequest, { idToken: 't' }, '0a 01 74'),
  example(Messages.LoginGoogleRequest, { idToken: 't', googleGrantId: '' }, '0a 01 74 22 00'),
  example(
    Messages.LoginAppleRequest,
    { idToken: 't', userInfo: { name: { firstName: '', lastName: '' }, email: '' } },
    '0a 01 74 12 02 0a 00',
  ),
  example(Messages.LoginEmailResponse, { error: 42 }, '08 2a'),
  example(Messages.EditProfileRequest, { privacy: { contentReview: { enabled: false } } }, '22 04 0a 02 08 00'),
  example(
    Messages.EditProfileRequest,
    { privacy: { contentReview: { enabled: true, copyLanguage: 'en' } } },
    '22 08 0a 06 08 01 1a 02 65 6e',
  ),
  example(Messages.ContentReviewConsent, { updatedAt: 0 }, '10 00'),
  example(
    Messages.TelemetryEvent,
    { name: 'x', properties: new Map([['k', { value: { $case: 'flag', flag: true } }]]) },
    '0a 01 78 12 07 0a 01 6b 12 02 10 01',
  ),
  example(Messages.TelemetryValue, { value: { $case: 'flag', flag: false } }, '10 00'),
  example(Messages.TelemetryValue, { value: { $case: 'number', number: 1.5 } }, '21 00 00 00 00 00 00 f8 3f'),
  example(Messages.TelemetryValue, { value: { $case: 'integer', integer: -1 } }, '18 ff ff ff ff ff ff ff ff ff 01'),
  example(Messages.UpdateDeviceRequest, { enabled: false }, '10 00'),
  example(Messages.ListDevicesResponse, { error: Outcome.OUTCOME_OK }, '10 01'),
  example(Messages.FileSyncResponse, {}, ''),
])('%s', (_, type, record, bytes) => {
  expect(Buffer.from(type.encode(type.create(record)).finish()).toString('hex')).toBe(bytes);
  expect(type.decode(Buffer.from(bytes, 'hex'))).toEqual(type.create(record));
});
