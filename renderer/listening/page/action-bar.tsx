import type { ParseKeys } from 'i18next';
import Mic from 'lucide-react/icons/mic';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ListeningControl } from '../../../common/listening.ts';
import { LiquidGlass } from '../../glass/liquid-glass.tsx';
import { LiquidGlassContainer } from '../../glass/liquid-glass-container.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { ListeningEffortControl } from '../effort/effort-control.tsx';
import type { ActionBarEffort } from '../effort/use-listening-effort.ts';
import { useKeptFocus } from '../kept-focus.ts';
import styles from './action-bar.module.css';
import { ListeningCaptureMuteControl, type ListeningCaptureMuteControlProps } from './capture-mute-control.tsx';

const ENGAGE_LABEL_KEYS: Readonly<Record<Exclude<ListeningControl, 'stop'>, ParseKeys>> = {
  start: 'listening.workspace.start',
  recover: 'chat.listening.button.recover',
  switchHere: 'chat.listening.button.switchHere',
  busy: 'chat.listening.button.busy',
};

export interface ListeningActionBarProps extends Omit<ListeningCaptureMuteControlProps, 'disabled' | 'menuSuppressed'> {
  controlKind: ListeningControl;
  engagePending: boolean;
  stopPending: boolean;
  /** How much the assistant does. Nothing where there is no choice. */
  effort?: ActionBarEffort | undefined;
  onEngage: () => void;
  onStop: () => void;
  /** What can be added to the session. */
  capture: ReactNode;
  transcript: ReactNode;
}

/** What can be done with the session, at the foot of its page. The live words stand above it. */
export function ListeningActionBar({
  controlKind,
  engagePending,
  stopPending,
  effort,
  onEngage,
  onStop,
  capture,
  transcript,
  ...mute
}: ListeningActionBarProps) {
  const { t } = useTranslation();
  const focus = useKeptFocus(`${controlKind}:${engagePending}:${stopPending}`);
  const [effortOpen, setEffortOpen] = useState(false);
  const effortControl = effort && (
    <ListeningEffortControl
      {...effort}
      disabled={effort.disabled || engagePending || stopPending}
      triggerActivation={window.zelu?.app?.platform === 'darwin' ? 'click' : 'pointerDown'}
      onOpenChange={setEffortOpen}
    />
  );
  return (
    <div className={styles.bar} data-listening-action-bar="true">
      <LiquidGlassContainer className={styles.row} spacing={4}>
        <div {...focus}>
          {controlKind === 'stop' ? (
            <LiquidGlass
              role="group"
              className={styles.surface}
              contentClassName={styles.content}
              cornerSmoothing={0}
              interactive={!stopPending}
              aria-label={t('listening.workspace.actions')}
              data-pending={stopPending || undefined}
            >
              {effortControl}
              <ListeningCaptureMuteControl {...mute} disabled={stopPending} menuSuppressed={effortOpen} />
              <button type="button" className={styles.control} data-action="stop" disabled={stopPending} onClick={onStop}>
                <i className={styles.stop} aria-hidden />
                {t(stopPending ? 'listening.workspace.stopping' : 'listening.workspace.stop')}
              </button>
            </LiquidGlass>
          ) : (
            <LiquidGlass
              className={styles.surface}
              contentClassName={styles.content}
              cornerSmoothing={effortControl && controlKind === 'start' ? 0 : 1}
              interactive={!engagePending && controlKind !== 'busy'}
            >
              {controlKind === 'start' && effortControl}
              <Button
                variant="primary"
                shape="pill"
                className={styles.engage ?? ''}
                data-action="engage"
                data-listening-action={controlKind}
                disabled={controlKind === 'busy'}
                pending={engagePending}
                onClick={onEngage}
              >
                <Mic {...iconStroke(16)} aria-hidden />
                {t(ENGAGE_LABEL_KEYS[controlKind])}
              </Button>
            </LiquidGlass>
          )}
        </div>
        {capture}
      </LiquidGlassContainer>
      {transcript}
    </div>
  );
}
