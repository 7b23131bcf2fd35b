import Maximize2 from 'lucide-react/icons/maximize-2';
import { type MouseEvent, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { CloseButton, IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { isSafeImageSrc } from '../../ui/links/url-safety.ts';
import askPanel from './ask-zelu-panel.module.css';
import { AskZeluPanel, type AskZeluPanelProps, chatTypeOf } from './ask-zelu-panel.tsx';
import styles from './home-chat-popover.module.css';
import { popoverPlace } from './popover-place.ts';

/** The chat about an item of the home page, in a small dialog above that item. It can be made large. */
export function HomeChatPopover(props: Omit<AskZeluPanelProps, 'homeHeader'>) {
  const { t } = useTranslation();
  const { target, onClose } = props;
  const [isExpanded, setExpanded] = useState(false);
  const viewport = useViewport();

  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
    event.preventDefault();
    onClose();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);

  const expand = ({ currentTarget }: MouseEvent) => {
    setExpanded(true);
    // The button goes, and the user goes on writing.
    currentTarget.closest('[role=dialog]')?.querySelector('textarea')?.focus();
  };
  const { home } = target ?? {};
  const isRoutine = chatTypeOf(target) === 'routine_chat';
  const header = (
    <header className={askPanel.header}>
      {isRoutine && <SidekickIcon icon={home?.icon ?? 'sparkles'} iconUrl={isSafeImageSrc(home?.iconUrl) ? home?.iconUrl : ''} size={22} />}
      <h2>{isRoutine ? home?.title : t('home.chat.new')}</h2>
      {!isExpanded && (
        <IconButton label={t('home.chat.expand')} variant="ghost" size="sm" data-chat-action="expand-home-chat" onClick={expand}>
          <Maximize2 {...iconStroke(16)} aria-hidden />
        </IconButton>
      )}
      <CloseButton label={t('common.closePlain')} data-chat-action="close-ask-panel" onClick={onClose} />
    </header>
  );
  return createPortal(
    <div
      className={styles.popover}
      role="dialog"
      aria-modal="false"
      aria-label={t('common.askZelu')}
      data-home-chat-popover="true"
      data-expanded={isExpanded}
      style={isExpanded ? undefined : popoverPlace(home?.anchor, viewport)}
    >
      <AskZeluPanel {...props} homeHeader={header} />
    </div>,
    document.body,
  );
}

const readViewport = () => ({ width: window.innerWidth, height: window.innerHeight });

function useViewport() {
  const [viewport, setViewport] = useState(readViewport);
  useEffect(() => {
    const follow = () => setViewport(readViewport());
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, []);
  return viewport;
}
