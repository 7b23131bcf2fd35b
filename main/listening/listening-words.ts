import type { CaptureFailureCode, CapturePhase, LinkHealth } from '../../common/capture.ts';
import type { ListeningControl, ListeningOwnerLink } from '../../common/listening.ts';
import {
  ListeningControlKind as Control,
  ListeningLinkHealth as Health,
  ListeningIssueCode as Issue,
  ListeningError,
  type ListeningResponse,
  ListeningPhase as Phase,
  ListeningLinkStage as Stage,
} from '../../common/services/listening.ts';

/** The application's words for what the native services answer in numbers. Each function has one for every number. */

type Words<T> = Readonly<Record<number, T>>;

const PHASES: Words<CapturePhase> = {
  [Phase.LISTENING_PHASE_STARTING]: 'starting',
  [Phase.LISTENING_PHASE_RECORDING]: 'recording',
  [Phase.LISTENING_PHASE_STOPPING]: 'stopping',
  [Phase.LISTENING_PHASE_ERROR]: 'error',
};
const CONTROLS: Words<ListeningControl> = {
  [Control.LISTENING_CONTROL_KIND_RECOVER]: 'recover',
  [Control.LISTENING_CONTROL_KIND_SWITCH_HERE]: 'switchHere',
  [Control.LISTENING_CONTROL_KIND_STOP]: 'stop',
  [Control.LISTENING_CONTROL_KIND_BUSY]: 'busy',
};
const STAGES: Words<ListeningOwnerLink> = {
  [Stage.LISTENING_LINK_STAGE_ONLINE]: 'online',
  [Stage.LISTENING_LINK_STAGE_WEAK]: 'weak',
  [Stage.LISTENING_LINK_STAGE_SYNCING]: 'syncing',
  [Stage.LISTENING_LINK_STAGE_OFFLINE_PAUSED]: 'offline_paused',
  [Stage.LISTENING_LINK_STAGE_ENDED]: 'ended',
};
const HEALTHS: Words<LinkHealth> = {
  [Health.LISTENING_LINK_HEALTH_UNSTABLE]: 'unstable',
  [Health.LISTENING_LINK_HEALTH_OFFLINE]: 'offline',
};
const ISSUES: Words<CaptureFailureCode> = {
  [Issue.LISTENING_ISSUE_CODE_NOT_OWNER]: 'not_owner',
  [Issue.LISTENING_ISSUE_CODE_SESSION_PAUSED]: 'session_paused',
  [Issue.LISTENING_ISSUE_CODE_SESSION_CLOSED]: 'session_closed',
  [Issue.LISTENING_ISSUE_CODE_ASR_PROVIDER_FAILED]: 'asr_provider_failed',
  [Issue.LISTENING_ISSUE_CODE_UPLOAD_HTTP_4XX]: 'http_4xx',
  [Issue.LISTENING_ISSUE_CODE_UPLOAD_HTTP_5XX]: 'http_5xx',
  [Issue.LISTENING_ISSUE_CODE_UPLOAD_NETWORK]: 'network',
  [Issue.LISTENING_ISSUE_CODE_UPLOAD_TIMEOUT]: 'timeout',
  [Issue.LISTENING_ISSUE_CODE_TIMED_OUT]: 'timeout',
};
const CAPTURE_ERRORS: Readonly<Record<string, CaptureFailureCode>> = {
  permission_denied: 'capture_source_permission_denied',
  start_failed: 'capture_source_start_failed',
  capture_failed: 'capture_source_runtime_failed',
  system_audio_unavailable: 'capture_source_system_audio_unavailable',
};

export const sdkPhaseToPipeline = (phase: number): CapturePhase => PHASES[phase] ?? 'idle';
export const sdkControlKind = (kind: number): ListeningControl => CONTROLS[kind] ?? 'start';
export const sdkLinkStage = (stage: number): ListeningOwnerLink | null => STAGES[stage] ?? null;
export const sdkLinkHealthToProduct = (health: number): LinkHealth => HEALTHS[health] ?? 'live';
export const issueCodeToFailureCode = (code: number): CaptureFailureCode => ISSUES[code] ?? 'unknown';
export const captureErrorCodeToFailureCode = (code: string): CaptureFailureCode => CAPTURE_ERRORS[code] ?? 'capture_source_failed';

export const isListeningIssue = (code: number): boolean =>
  code !== Issue.LISTENING_ISSUE_CODE_UNSPECIFIED && code !== Issue.LISTENING_ISSUE_CODE_OK;

/** An empty answer is one of success. */
export const listeningSucceeded = ({ error }: ListeningResponse): boolean =>
  error === ListeningError.LISTENING_ERROR_OK || error === ListeningError.LISTENING_ERROR_UNSPECIFIED;
