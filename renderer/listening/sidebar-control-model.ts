import { type CaptureStatus, holdsCapture } from '../../common/capture.ts';
import type { ListeningOwnerLink, ListeningState } from '../../common/listening.ts';

/** Which face the listening control shows. */

/** What the user has pressed, until it has been answered. */
export type PendingAction = 'start' | 'switch' | 'stop';

export type SidebarListeningLink = 'online' | 'unstable' | 'lost';
export type RemoteDeviceKind = 'watch' | 'laptop' | 'phone';

export interface SwitchModel {
  readonly type: 'switch';
  readonly loading: boolean;
  readonly switching: boolean;
  readonly link: SidebarListeningLink;
  readonly ownerDeviceType: string | null;
  readonly listeningChatId: number | undefined;
}

export type SidebarListeningControlModel =
  /** `resume` offers to go on with a session that broke off. */
  | { readonly type: 'start'; readonly loading: boolean; readonly resume: boolean }
  | { readonly type: 'listening'; readonly loading: boolean; readonly listeningChatId: number | undefined }
  /** Another device listens. */
  | SwitchModel;

export const validListeningChatId = (value: unknown): number | undefined =>
  Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : undefined;

export function sidebarListeningLink(stage: ListeningOwnerLink | null): SidebarListeningLink {
  if (stage === 'weak') return 'unstable';
  return stage === 'offline_paused' ? 'lost' : 'online';
}

export function remoteListeningDeviceKind(deviceType: string | null): RemoteDeviceKind {
  const type = (deviceType ?? '').toLowerCase();
  if (/watch|wear/.test(type)) return 'watch';
  return /mac|web|desktop/.test(type) ? 'laptop' : 'phone';
}

export const REMOTE_LISTENING_DEVICE_LABEL_KEY = {
  watch: 'chat.listening.takeover.deviceWatch',
  laptop: 'chat.listening.takeover.deviceLaptop',
  phone: 'chat.listening.takeover.devicePhone',
} as const satisfies Record<RemoteDeviceKind, string>;

/** What is said of the other device, which the text names. */
export const REMOTE_LISTENING_STATUS_KEY = {
  online: 'chat.listening.takeover.from',
  unstable: 'listening.control.connectionUnstable',
  lost: 'listening.control.connectionLost',
} as const satisfies Record<SidebarListeningLink, string>;

export function deriveSidebarListeningControlModel(
  { phase, controlKind, session, isThisDevice, ownerLinkStage }: ListeningState,
  status: CaptureStatus,
  pending: PendingAction | undefined,
): SidebarListeningControlModel {
  const listeningChatId = validListeningChatId(session?.chat_id);
  const isBusy = controlKind === 'busy';
  if (phase === 'recording' || phase === 'stopping' || controlKind === 'stop') {
    const loading = pending === 'stop' || phase === 'stopping';
    return { type: 'listening', loading, listeningChatId: holdsCapture(status) ? status.chatId : listeningChatId };
  }
  if (session && !isThisDevice) {
    const switching = pending === 'switch';
    return {
      type: 'switch',
      loading: switching || isBusy || phase === 'starting',
      switching,
      link: sidebarListeningLink(ownerLinkStage),
      ownerDeviceType: session.owner_device_type,
      listeningChatId,
    };
  }
  if (session && isBusy) return { type: 'listening', loading: true, listeningChatId };
  return { type: 'start', loading: pending === 'start' || phase === 'starting' || isBusy, resume: controlKind === 'recover' };
}
