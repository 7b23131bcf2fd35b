import type { HomeCalendarMeeting } from '../../common/calendar/home-calendar.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import {
  REMOTE_LISTENING_DEVICE_LABEL_KEY,
  REMOTE_LISTENING_STATUS_KEY,
  remoteListeningDeviceKind,
  type SwitchModel,
} from '../listening/sidebar-control-model.ts';
import type { SidebarListeningControl } from '../listening/use-sidebar-listening-control.ts';
import type { HomeListeningControlState } from './records.ts';

export type ShownListening = Pick<SidebarListeningControl, 'model' | 'waitingForCapture' | 'microphoneMuted' | 'microphoneAvailable'>;

type Face = Pick<HomeListeningControlState, 'phase' | 'title'> & Partial<HomeListeningControlState>;

type Meeting = Pick<HomeCalendarMeeting, 'title' | 'starts_at'>;

/** The listening control as the home page draws it. Where nothing is listened to, it names the meeting that is due. */
export function presentHomeListening(control: ShownListening, meeting?: Meeting, now = Date.now()): HomeListeningControlState {
  const { microphoneMuted: muted, microphoneAvailable } = control;
  return {
    ...{ muted, microphoneAvailable, detail: '' },
    muteLabel: i18n.t(muted ? 'forYou.feed.unmute' : 'forYou.feed.mute'),
    stopLabel: i18n.t('forYou.feed.stopListening'),
    actionTitle: i18n.t('listening.workspace.listeningNow'),
    ...faceOf(control, meeting, now),
  };
}

function faceOf({ model, waitingForCapture }: ShownListening, meeting: Meeting | undefined, now: number): Face {
  const starting = i18n.t('listening.workspace.status.starting');
  if (model.type === 'switch') return remoteFace(model);
  if (model.type === 'listening') {
    if (!model.loading && waitingForCapture) return { phase: 'listening', capturePending: true, title: starting };
    return { phase: model.loading ? 'stopping' : 'listening', title: i18n.t('listening.control.listening') };
  }
  if (model.loading) return { phase: 'starting', title: starting };
  const actionTitle = i18n.t(model.resume ? 'chat.listening.button.recover' : 'forYou.feed.startListening');
  if (!meeting) return { phase: 'idle', title: actionTitle, actionTitle };
  return {
    phase: 'idle',
    title: meeting.title || i18n.t('common.untitled'),
    actionTitle,
    reminder: true,
    detail: timeToStart(meeting, now),
  };
}

function timeToStart({ starts_at }: Meeting, now: number): string {
  const minutes = (starts_at * 1000 - now) / 60_000;
  return minutes > 0 ? i18n.t('forYou.feed.meetingStartsIn', { count: Math.ceil(minutes) }) : i18n.t('forYou.feed.happeningNow');
}

function remoteFace({ loading, link, ownerDeviceType }: SwitchModel): Face {
  const remoteDevice = remoteListeningDeviceKind(ownerDeviceType);
  const common = { remoteDevice, switchLabel: i18n.t('listening.control.switch') };
  if (loading) return { ...common, phase: 'switching', title: i18n.t('listening.control.switching') };
  const device = i18n.t(REMOTE_LISTENING_DEVICE_LABEL_KEY[remoteDevice]);
  const title = i18n.t(REMOTE_LISTENING_STATUS_KEY[link], { device });
  return { ...common, phase: 'remote', title, ...(link !== 'online' && { link }) };
}
