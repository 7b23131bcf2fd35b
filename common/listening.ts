import type { BridgeFailure } from './bridge-result.ts';
import { type CapturePhase, type CaptureStatus, idleCaptureStatus, type LinkHealth } from './capture.ts';
import type { ListeningEffort, ListeningEffortStateEvent } from './services/listening.ts';

/** The account's listening session, as the main process and the pages know it. Times are milliseconds since 1970. */

/**
 * What the control offers: a new session, this device's own that broke off, the one of
 * another device, the end of the running one, or nothing while a change is under way.
 */
export type ListeningControl = 'start' | 'recover' | 'switchHere' | 'stop' | 'busy';

/** How the device that holds the session is connected. */
export type ListeningOwnerLink = 'online' | 'weak' | 'syncing' | 'offline_paused' | 'ended';

/** The session as the native service reports it. */
export interface ListeningHostSnapshot {
  readonly phase: CapturePhase;
  /** Whether this device holds the session and its capture helper delivers sound. */
  readonly captureReady: boolean;
  readonly chatId: number | null;
  /** Texts are empty where there is nothing to say. */
  readonly listeningId: string;
  readonly isThisDevice: boolean;
  readonly ownerDeviceId: string;
  readonly ownerDeviceType: string;
  readonly ownerDeviceName: string;
  readonly controlKind: ListeningControl;
  readonly ownerLinkStage: ListeningOwnerLink | null;
  readonly audioMilliseconds: number;
  readonly committedAudioMilliseconds: number;
  readonly pendingSegmentCount: number;
  readonly linkHealth: LinkHealth;
}

export const idleListeningHostSnapshot: ListeningHostSnapshot = {
  phase: 'idle',
  captureReady: false,
  chatId: null,
  listeningId: '',
  isThisDevice: false,
  ownerDeviceId: '',
  ownerDeviceType: '',
  ownerDeviceName: '',
  controlKind: 'start',
  ownerLinkStage: null,
  audioMilliseconds: 0,
  committedAudioMilliseconds: 0,
  pendingSegmentCount: 0,
  linkHealth: 'live',
};

/** The session in the servers' own words. */
export interface ListeningSessionInfo {
  readonly chat_id: number;
  /** Absent when it is no safe integer. */
  readonly listening_id?: number;
  readonly status: 'recording' | 'closed';
  readonly chat_status: 'active' | 'closed';
  readonly next_upload_seq: number;
  readonly started_at: number;
  readonly updated_at: number;
  readonly accumulated_ms: number;
  readonly last_seq: number;
  readonly owner_device_id: string | null;
  readonly owner_device_type: string | null;
  readonly owner_device_name: string | null;
  readonly link_stage: Exclude<ListeningOwnerLink, 'ended'> | null;
}

/** What every window knows of the account's session. */
export interface ListeningState {
  readonly phase: CapturePhase;
  readonly captureReady: boolean;
  readonly session: ListeningSessionInfo | null;
  readonly ownerDeviceId: string | null;
  readonly isThisDevice: boolean;
  readonly controlKind: ListeningControl;
  readonly ownerLinkStage: ListeningOwnerLink | null;
  readonly ownerLinkPreviousStage: ListeningOwnerLink | null;
}

/** Also the state while nobody is signed in. */
export const idleListeningState: ListeningState = {
  phase: 'idle',
  captureReady: false,
  session: null,
  ownerDeviceId: null,
  isThisDevice: false,
  controlKind: 'start',
  ownerLinkStage: null,
  ownerLinkPreviousStage: null,
};

export interface ListeningStateDiagnostics {
  /** This installation's own. */
  readonly deviceId: string;
  readonly state: ListeningState;
  readonly captureStatus: CaptureStatus;
  readonly updatedAt: number;
}

export const idleListeningStateDiagnostics: ListeningStateDiagnostics = {
  deviceId: '',
  state: idleListeningState,
  captureStatus: idleCaptureStatus,
  updatedAt: 0,
};

/** What is being said, as far as it may still change. Empty once it is final. */
export interface TranscriptDrafts {
  readonly primary: string;
  /** Null where the computer's own sound isn't recognised by itself. */
  readonly system: string | null;
}

/** The effort of the running session, or without one what new sessions begin with; then `listeningId` is empty. */
export interface EffortState extends Omit<ListeningEffortStateEvent, 'effort'> {
  readonly effort: ListeningEffort | null;
}

/** A refusal, too, says what is in force, where that is known. */
export type EffortAnswer =
  { readonly ok: true; readonly effort: ListeningEffort } | (BridgeFailure & { readonly effort: ListeningEffort | null });
