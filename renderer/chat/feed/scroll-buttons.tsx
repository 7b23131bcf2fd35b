import ArrowDown from 'lucide-react/icons/arrow-down';
import X from 'lucide-react/icons/x';
import { useTranslation } from 'react-i18next';
import { LiquidGlass } from '../../glass/liquid-glass.tsx';
import { classNames } from '../../ui/class-names.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { type Presence, usePresence } from '../../ui/transitions/presence.ts';
import styles from './scroll-buttons.module.css';

export const useScrollToBottomPresence = (visible: boolean): Presence => usePresence(visible, 'chatObject');

export interface ScrollToBottomButtonProps {
  presence: Presence;
  label: string;
  className?: string;
  onClick: () => void;
}

/** Leads back to the end of a view that grows there. */
export function ScrollToBottomButton({
  presence: { mounted, state, onTransitionEnd },
  label,
  className,
  onClick,
}: ScrollToBottomButtonProps) {
  if (!mounted) return null;
  return (
    <div className={classNames(styles.jump, className)} data-state={state} onTransitionEnd={onTransitionEnd}>
      <LiquidGlass className={styles.round} interactive>
        <button type="button" aria-label={label} data-state={state} onClick={onClick}>
          <ArrowDown {...iconStroke(14)} aria-hidden />
        </button>
      </LiquidGlass>
    </div>
  );
}

export interface ChatNewRepliesButtonProps {
  count: number;
  onJump: () => void;
  onDismiss: () => void;
}

export function ChatNewRepliesButton({ count, onJump, onDismiss }: ChatNewRepliesButtonProps) {
  const { t } = useTranslation();
  return (
    <LiquidGlass className={styles.replies} contentClassName={styles.repliesContent} interactive data-count={count}>
      <button type="button" onClick={onJump}>
        <ArrowDown {...iconStroke(14)} aria-hidden />
        {t('chat.newReplies', { count })}
      </button>
      <button type="button" aria-label={t('chat.dismissNewReplies')} onClick={onDismiss}>
        <X {...iconStroke(14)} aria-hidden />
      </button>
    </LiquidGlass>
  );
}
