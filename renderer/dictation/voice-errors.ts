import { i18n } from '../../common/i18n/i18n.ts';
import { RealtimeAsrError } from './realtime-asr.ts';

const DESCRIPTIONS = {
  'already-active': 'chat.voice.error.alreadyActive',
  'auth-required': 'chat.voice.error.authRequired',
  'auth-unavailable': 'chat.voice.error.authUnavailable',
  'capture-failed': 'chat.voice.error.captureFailed',
  'capture-unavailable': 'chat.voice.error.captureUnavailable',
  'recognition-failed': 'chat.voice.error.recognitionFailed',
  'speech-service-unavailable': 'chat.voice.error.speechServiceUnavailable',
  'microphone-permission-denied': 'permissions.microphone.title',
} as const;

/** What the user reads when a dictation fails. */
export function voiceErrorDescription(error: unknown): string {
  const key = error instanceof RealtimeAsrError ? DESCRIPTIONS[error.reason as keyof typeof DESCRIPTIONS] : undefined;
  return i18n.t(key ?? 'chat.voice.error.generic');
}
