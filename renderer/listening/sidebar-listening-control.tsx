import Laptop from 'lucide-react/icons/laptop-minimal';
import Mic from 'lucide-react/icons/mic';
import MicOff from 'lucide-react/icons/mic-off';
import Smartphone from 'lucide-react/icons/smartphone';
import Square from 'lucide-react/icons/square';
import Watch from 'lucide-react/icons/watch';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { LiquidGlass } from '../glass/liquid-glass.tsx';
import plainGround from '../glass/on-plain-ground.module.css';
import { classNames } from '../ui/class-names.ts';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import { useKeptFocus } from './kept-focus.ts';
import { ListeningWave, PlayMark } from './listening-marks.tsx';
import {
  REMOTE_LISTENING_DEVICE_LABEL_KEY,
  REMOTE_LISTENING_STATUS_KEY,
  remoteListeningDeviceKind,
  type SwitchModel,
} from './sidebar-control-model.ts';
import styles from './sidebar-listening-control.module.css';
import {
  type SidebarListeningControl as Control,
  type OpenListening,
  useSidebarListeningControl,
} from './use-sidebar-listening-control.ts';

/** Starts, shows and ends listening, wherever in the workspace the user is. */
export function SidebarListeningControl({ onOpenListening }: { onOpenListening: OpenListening }) {
  return <SidebarListeningPill control={useSidebarListeningControl(onOpenListening)} />;
}

export function SidebarListeningPill({ control }: { control: Control }) {
  const { model, waitingForCapture } = control;
  const focus = useKeptFocus(`${model.type}:${model.loading}:${waitingForCapture}`);
  return (
    <div {...focus} className={styles.control} data-shell-part="sidebar-listening-control">
      {model.type === 'start' && <StartFace control={control} {...model} />}
      {model.type === 'listening' && <ListeningFace control={control} loading={model.loading} />}
      {model.type === 'switch' && (
        <SidebarListeningSwitchStatus model={model} presentation="sidebar" onSwitch={control.switchHere} onOpen={control.openListening} />
      )}
    </div>
  );
}

function StartFace({ control, loading, resume }: { control: Control; loading: boolean; resume: boolean }) {
  const { t } = useTranslation();
  const label = resume ? t('chat.listening.button.recover') : t('chat.listening.button.start');
  return (
    <SidebarPillSurface busy={loading}>
      <button type="button" className={styles.status} data-action="status" disabled={loading} onClick={() => control.start()}>
        <Glyph>{loading ? <Spinner size={14} /> : <PlayMark />}</Glyph>
        <span className={styles.text}>{loading ? t('listening.workspace.status.starting') : label}</span>
      </button>
    </SidebarPillSurface>
  );
}

function ListeningFace({ control, loading }: { control: Control; loading: boolean }) {
  const { t } = useTranslation();
  const { waitingForCapture, microphoneMissing, microphoneAvailable, microphoneMuted } = control;
  const microphoneLabel = t(microphoneMuted ? 'meeting.capsule.live.micUnmute' : 'meeting.capsule.live.micMute');
  const status = () => {
    if (microphoneMissing) return { glyph: <MicOff {...iconStroke(14)} aria-hidden />, text: t('settings.audioDevice.activeNone') };
    if (waitingForCapture) return { glyph: <Spinner size={14} />, text: t('listening.workspace.status.starting') };
    return { glyph: <ListeningWave loading={loading} />, text: t('listening.control.listening') };
  };
  const { glyph, text } = status();
  return (
    <SidebarPillSurface busy={loading || waitingForCapture} role="group" aria-label={t('listening.workspace.actions')}>
      <button
        type="button"
        className={styles.status}
        data-action="status"
        aria-label={t('listening.workspace.open')}
        disabled={loading || waitingForCapture}
        onClick={control.openListening}
      >
        <Glyph>{glyph}</Glyph>
        <span className={styles.text} data-tooltip={text}>
          {text}
        </span>
      </button>
      <IconButton
        label={microphoneLabel}
        variant="ghost"
        size="xs"
        className="zelu-tooltip"
        data-action="microphone"
        aria-pressed={microphoneMuted}
        disabled={loading || !microphoneAvailable}
        onClick={control.toggleMicrophone}
      >
        {microphoneMuted ? <MicOff {...iconStroke(16)} aria-hidden /> : <Mic {...iconStroke(16)} aria-hidden />}
        <Tooltip label={microphoneLabel} />
      </IconButton>
      <span className={styles.divider} />
      <IconButton
        label={t('chat.listening.button.stop')}
        variant="ghost"
        size="xs"
        className="zelu-tooltip"
        data-action="stop"
        disabled={loading}
        onClick={control.stop}
      >
        <Square {...iconStroke(12)} fill="currentColor" aria-hidden />
        <Tooltip label={t('chat.listening.button.stop')} />
      </IconButton>
    </SidebarPillSurface>
  );
}

const DEVICE_ICONS = { watch: Watch, laptop: Laptop, phone: Smartphone };

const REMOTE_DEVICE_STROKE_WIDTH = 2;

const STATUS_KEYS = {
  sidebar: REMOTE_LISTENING_STATUS_KEY,
  floating: {
    online: 'chat.listening.takeover.from',
    unstable: 'floatingWindow.status.connectionUnstable',
    lost: 'floatingWindow.status.connectionLost',
  },
} as const;

export interface SidebarListeningSwitchStatusProps {
  model: SwitchModel;
  /** The floating window draws a surface of its own. */
  presentation: 'sidebar' | 'floating';
  onSwitch: () => void;
  onOpen: () => void;
}

/** Tells which device listens, and offers to listen here instead. */
export function SidebarListeningSwitchStatus({ model, presentation, onSwitch, onOpen }: SidebarListeningSwitchStatusProps) {
  const { t } = useTranslation();
  const { switching, loading, link, ownerDeviceType } = model;
  const device = remoteListeningDeviceKind(ownerDeviceType);
  const Icon = DEVICE_ICONS[device];
  const isInSidebar = presentation === 'sidebar';
  const text = switching
    ? t('listening.control.switching')
    : t(STATUS_KEYS[presentation][link], { device: t(REMOTE_LISTENING_DEVICE_LABEL_KEY[device]) });
  const status = (
    <>
      <Glyph tinted={isInSidebar && !switching}>
        {switching ? (
          <Spinner size={isInSidebar ? 14 : 12} />
        ) : (
          <Icon size={isInSidebar ? 10 : 12} strokeWidth={REMOTE_DEVICE_STROKE_WIDTH} aria-hidden />
        )}
      </Glyph>
      <span className={styles.text} data-tooltip={text}>
        {text}
      </span>
    </>
  );
  const change = !switching && (
    <button type="button" className={styles.switch} data-action="switch" disabled={loading} onClick={onSwitch}>
      {t('listening.control.switch')}
    </button>
  );
  if (!isInSidebar)
    return (
      // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms.
      <div role="group" aria-label={t('listening.workspace.actions')} className={styles.bare}>
        <span className={styles.status}>{status}</span>
        {change}
      </div>
    );
  return (
    <SidebarPillSurface busy={loading || switching} role="group" aria-label={t('listening.workspace.actions')}>
      <button
        type="button"
        className={styles.status}
        data-action="status"
        aria-label={t('listening.workspace.open')}
        disabled={loading}
        onClick={onOpen}
      >
        {status}
      </button>
      {change}
    </SidebarPillSurface>
  );
}

/** Tells in the floating window that this device listens, but not to the user. */
export function MissingMicrophoneStatus() {
  const { t } = useTranslation();
  return (
    <div role="status" className={styles.bare}>
      <span className={styles.status}>
        <Glyph>
          <MicOff {...iconStroke(12)} aria-hidden />
        </Glyph>
        <span className={styles.text}>{t('settings.audioDevice.activeNone')}</span>
      </span>
    </div>
  );
}

function SidebarPillSurface({ busy, ...attributes }: ComponentProps<'div'> & { busy: boolean }) {
  if (busy) return <div {...attributes} className={classNames(styles.pill, styles.flat)} data-surface />;
  const className = classNames(styles.pill, plainGround.onPlainGround);
  return <LiquidGlass {...attributes} className={className} contentClassName={styles.content} radius="xl" interactive />;
}

/** All glyphs of the sidebar share one axis. */
function Glyph({ tinted = false, children }: { tinted?: boolean; children: ReactNode }) {
  return (
    <span className={styles.glyph} data-tinted={tinted || undefined}>
      {children}
    </span>
  );
}
