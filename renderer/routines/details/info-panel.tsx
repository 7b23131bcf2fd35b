import AudioLines from 'lucide-react/icons/audio-lines';
import Clock from 'lucide-react/icons/clock';
import Pause from 'lucide-react/icons/pause';
import Share from 'lucide-react/icons/share';
import X from 'lucide-react/icons/x';
import Zap from 'lucide-react/icons/zap';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { triggerKindOfText } from '../../chat/feed/routine-anchors.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { SidekickEntry } from '../models.ts';
import { SidekickIcon } from '../sidekick-icon.tsx';
import styles from './info-panel.module.css';
import { RoutineInstructions, type RoutineInstructionsView } from './instructions.tsx';

export interface RoutineInfoPanelProps {
  sidekick: SidekickEntry;
  /** Shown below the name. Most callers place them among the groups instead. */
  instructions?: RoutineInstructionsView;
  controls: {
    readonly onClose: () => void;
    readonly onShare?: (sidekick: SidekickEntry) => void;
  };
  /** The groups with what there is to know and to set. */
  children?: ReactNode;
}

/** A routine beside its chat. */
export function RoutineInfoPanel({ sidekick, instructions, controls: { onClose, onShare }, children }: RoutineInfoPanelProps) {
  const { t } = useTranslation();
  const { name, icon, iconUrl, status, isBuiltin, triggerText } = sidekick;
  const isPaused = status === 'paused';
  return (
    <aside className={styles.panel} aria-label={name} data-routine-info-panel>
      <div className={styles.titlebar} data-workspace-panel-titlebar="true">
        {onShare && !isBuiltin && <SidekickShareAction sidekick={sidekick} onShare={onShare} />}
        <IconButton label={t('common.closePlain')} variant="ghost" size="sm" data-toolbar onClick={onClose}>
          <X {...iconStroke(16)} aria-hidden />
        </IconButton>
      </div>
      <div className={styles.body} data-app-region-viewport="true">
        <header className={styles.profile}>
          <SidekickIcon icon={icon} iconUrl={iconUrl} size={48} paused={isPaused} />
          <h2>{name}</h2>
          {isPaused && (
            <p>
              <Pause {...iconStroke(16)} aria-hidden />
              {t('sidekick.info.statusPaused')}
            </p>
          )}
          {triggerText && (
            <p>
              <TriggerGlyph sidekick={sidekick} />
              {triggerText}
            </p>
          )}
        </header>
        {instructions && <RoutineInstructions view={instructions} />}
        {children}
      </div>
    </aside>
  );
}

export interface SidekickShareActionProps {
  sidekick: SidekickEntry;
  onShare: (sidekick: SidekickEntry) => void;
}

export function SidekickShareAction({ sidekick, onShare }: SidekickShareActionProps) {
  const { t } = useTranslation();
  return (
    <IconButton label={t('common.share')} variant="ghost" size="sm" data-toolbar onClick={() => onShare(sidekick)}>
      <Share {...iconStroke(16)} aria-hidden />
    </IconButton>
  );
}

const TRIGGER_GLYPH = { listening: AudioLines, schedule: Clock, event: Zap } as const;

/** Tells at a glance what makes a routine run. */
export function TriggerGlyph({ sidekick }: { sidekick: Pick<SidekickEntry, 'triggerText' | 'nextRunAt'> }) {
  const Glyph = TRIGGER_GLYPH[triggerKindOfText(sidekick.triggerText, sidekick.nextRunAt)];
  return <Glyph {...iconStroke(16)} aria-hidden />;
}
