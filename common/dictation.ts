/** What main process and pages tell each other about dictation. */

/** Where the sound comes from: a microphone opened for it, or the listening session that records one already. */
export type DictationAudioSource = 'microphone' | 'listening-tap';

/** The whole text of the dictation so far; each takes the place of the one before. */
export interface DictationTranscript {
  readonly committedText: string;
  /** What follows the committed text and may still change. */
  readonly partialText: string;
}

export interface DictationDiagnostics {
  readonly endpoint: string;
  readonly audioSource: DictationAudioSource;
  readonly connection: 'connecting' | 'open' | 'stopping';
  readonly framesSent: number;
  readonly bytesSent: number;
  readonly streamedMs: number;
  readonly finalizedMs: number;
  readonly lastError: string | null;
}

export interface DictationFailure {
  readonly reason: string;
  readonly message: string;
}
