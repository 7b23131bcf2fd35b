import PanelRight from 'lucide-react/icons/panel-right';
import { type ReactNode, type RefObject, type TransitionEventHandler, useId } from 'react';
import { useTranslation } from 'react-i18next';
import sideChat from '../../chat/feed/side-chat.module.css';
import { classNames } from '../../ui/class-names.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { PresenceState } from '../../ui/transitions/presence.ts';
import { Separator } from '../../workspace/separator.tsx';
import styles from './ask-panel.module.css';
import { LISTENING_ASK_PANEL_MIN_WIDTH } from './ask-panel-width.ts';

export interface ListeningAskPanelProps {
  state: PresenceState;
  resizeHandle?: ReactNode;
  onTransitionEnd: TransitionEventHandler;
  onClose: () => void;
  children: ReactNode;
}

/** The frame of the chat at the right edge of the listening page. It stands directly in the page, which tells it its width. */
export function ListeningAskPanel({ state, resizeHandle, onTransitionEnd, onClose, children }: ListeningAskPanelProps) {
  const { t } = useTranslation();
  const titleId = useId();
  return (
    <aside className={styles.frame} aria-labelledby={titleId} data-state={state} onTransitionEnd={onTransitionEnd}>
      {resizeHandle}
      <div className={styles.panel}>
        <header className={styles.header}>
          <h2 id={titleId}>{t('listening.workspace.askPanel')}</h2>
          <IconButton label={t('common.closePlain')} variant="ghost" size="sm" onClick={onClose}>
            <PanelRight {...iconStroke(16)} aria-hidden />
          </IconButton>
        </header>
        <div className={classNames(styles.body, sideChat.chat)}>{children}</div>
      </div>
    </aside>
  );
}

export interface ListeningAskResizeHandleProps {
  pageRef: RefObject<HTMLElement | null>;
  width: number;
  /** Infinite until the page is measured. */
  maxWidth: number;
  resizing: boolean;
  onResizingChange: (resizing: boolean) => void;
  onResize: (requestedWidth: number) => void;
  onReset: () => void;
}

export function ListeningAskResizeHandle({ pageRef, resizing, onResize, ...separator }: ListeningAskResizeHandleProps) {
  const { t } = useTranslation();
  const { width } = separator;
  return (
    <Separator
      {...separator}
      className={styles.handle}
      label={t('listening.workspace.resizeAsk')}
      column="right"
      minWidth={LISTENING_ASK_PANEL_MIN_WIDTH}
      data-resizing={resizing || undefined}
      widthFrom={(startX) => (clientX) => width + startX - clientX}
      onResize={(requestedWidth) => pageRef.current && onResize(requestedWidth)}
    />
  );
}
