import ChevronDown from 'lucide-react/icons/chevron-down';
import { useTranslation } from 'react-i18next';
import { LiquidGlass } from '../glass/liquid-glass.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import styles from './routine-chat-title.module.css';
import { SidekickIcon } from './sidekick-icon.tsx';

export interface RoutineChatTitleProps {
  name: string;
  icon?: string | undefined;
  iconUrl?: string | undefined;
  /** The routine is writing in the chat. */
  working: boolean;
  paused?: boolean;
  /** A capsule, for title bars. */
  glass?: boolean;
  detailsOpen?: boolean;
  /** Makes a button of it. */
  onToggleDetails?: (() => void) | undefined;
}

/** Whose chat this is. */
export function RoutineChatTitle({
  name,
  icon = '',
  iconUrl,
  working,
  paused = false,
  glass = false,
  detailsOpen = false,
  onToggleDetails,
}: RoutineChatTitleProps) {
  const { t } = useTranslation();
  const size = glass ? 24 : 32;
  const pausedText = t('chat.routine.paused');
  const look = { className: styles.title, title: name };
  const content = (
    <>
      <span className={styles.mark}>
        <SidekickIcon icon={icon} iconUrl={iconUrl} size={size} paused={paused} />
        {working && (
          <span className={styles.working}>
            <Spinner size={size + 6} strokeWidth={1} label={t('chat.routine.working')} />
          </span>
        )}
      </span>
      <span className={styles.name}>{name}</span>
      {paused && <span className={styles.status}>{pausedText}</span>}
      {glass && onToggleDetails && <ChevronDown {...iconStroke(14)} aria-hidden />}
    </>
  );
  const title = onToggleDetails ? (
    <button
      type="button"
      {...look}
      aria-expanded={detailsOpen}
      aria-label={paused ? `${name} ${pausedText}` : name}
      onClick={onToggleDetails}
    >
      {content}
    </button>
  ) : (
    <span {...look}>{content}</span>
  );
  if (!glass) return title;
  return (
    <LiquidGlass className={styles.glass} interactive={onToggleDetails !== undefined}>
      {title}
    </LiquidGlass>
  );
}
