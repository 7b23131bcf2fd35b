import { bool, bytes, int64, message, type Of, plain, repeated, string, uint32 } from './messages.ts';
import { call, service, stream } from './service.ts';
import { ListeningLinkStage } from './services/listening.ts';

/**
 * How a device that listens and the service talk with each other. Pages and main process see none of this.
 *
 * A run is one uninterrupted recording of a device, which names it before the service knows of it. So it may
 * record first and deliver later. Each request names the account that it is meant for.
 */

/** The account's open session; without one, all is at its default. */
export const OpenListening = message('OpenListening', {
  listeningId: plain(1, string),
  chatId: plain(2, string),
  /** The run that holds the session. */
  run: plain(3, string),
  ownerDeviceId: plain(4, string),
  ownerDeviceType: plain(5, string),
  ownerDeviceName: plain(6, string),
  linkStage: plain(7, ListeningLinkStage),
  storedMilliseconds: plain(8, int64),
  /** The service has no speech recogniser installed. It recognises the recording once it has one. */
  lacksRecogniser: plain(9, bool),
  /** The account was deleted, and nothing of it is to stay on the device either. Nothing follows. */
  isAccountDeleted: plain(10, bool),
});
export type OpenListening = Of<typeof OpenListening>;

export const FollowListeningRequest = message('FollowListeningRequest', {
  account: plain(1, int64),
  /** The run that goes on here, if any. The service opens its session again if it was closed only because the connection was lost. */
  run: plain(2, string),
});
export type FollowListeningRequest = Of<typeof FollowListeningRequest>;

export const BeginListeningRequest = message('BeginListeningRequest', {
  account: plain(1, int64),
  run: plain(2, string),
  /** Runs that the user has ended here, while the service may not know it yet. */
  endedRuns: repeated(3, string),
  proactiveVariant: plain(4, string),
  meetingOccurrenceId: plain(5, string),
});
export type BeginListeningRequest = Of<typeof BeginListeningRequest>;

/** Whoever goes on so long after the last sound of a session begins another one. */
export const SESSION_BREAK_MS = 15 * 60 * 1000;

/** The loudness of microphone and system audio is noted for so many bytes of sound each: as two 16-bit numbers, the lower byte first. */
export const LOUDNESS_SPAN_BYTES = 3840;
export const LOUDNESS_NOTE_BYTES = 4;

/** Who speaks in a meeting from a moment on, as its program says it. Names are empty where it says nothing. */
export const SpeakerNote = message('SpeakerNote', {
  /** In milliseconds since 1970. */
  at: plain(1, int64),
  speaker: plain(2, string),
  /** What the user is called there. */
  self: plain(3, string),
});
export type SpeakerNote = Of<typeof SpeakerNote>;

/** Sound is cut into segments, which are sent while they grow. */
export const StoreSoundRequest = message('StoreSoundRequest', {
  account: plain(1, int64),
  run: plain(2, string),
  /** Of the segment. */
  number: plain(3, uint32),
  /** When the segment began, in milliseconds since 1970. */
  startedAt: plain(4, int64),
  /** 16-bit samples, mono, 16,000 a second. */
  pcm: plain(5, bytes),
  /** How many more segments wait behind this one. */
  waiting: plain(6, uint32),
  /** Where in the segment this begins, in bytes. */
  offset: plain(7, uint32),
  /** The loudness of this sound; empty when it wasn't measured. */
  loudness: plain(8, bytes),
  /** The segment ends with this. */
  isLast: plain(9, bool),
  /** All of the segment so far, since some come later than their sound. */
  speakers: repeated(10, SpeakerNote),
});
export type StoreSoundRequest = Of<typeof StoreSoundRequest>;

export const StoreSoundResponse = message('StoreSoundResponse', {
  /** False when the recording was deleted, or never began. */
  isWanted: plain(1, bool),
  /** How much of the segment the service holds now, in bytes. What follows is still to be sent. */
  held: plain(2, uint32),
});

export const EndListeningRequest = message('EndListeningRequest', {
  account: plain(1, int64),
  /** Empty for the run that holds the session now. */
  run: plain(2, string),
  /** The run has recorded nothing: a session that was made for it alone is deleted. */
  isCancelled: plain(3, bool),
});

const Nothing = message('Nothing', {});

export const ListeningLine = service(1004, 'ListeningLine', {
  /** Begins with the present session. The device counts as connected while this is open. */
  follow: stream(1, FollowListeningRequest, OpenListening),
  /** Makes a session for the run, or hands it the open one. */
  begin: call(2, BeginListeningRequest, OpenListening),
  store: call(3, StoreSoundRequest, StoreSoundResponse),
  end: call(4, EndListeningRequest, Nothing),
});
