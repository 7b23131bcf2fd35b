import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { ChatComposer, type ChatComposerProps } from '../composer/chat-composer.tsx';
import type { SessionView } from '../session/session-view.ts';
import { ChatFeed, type ChatFeedFrame } from './chat-feed.tsx';
import styles from './chat-surface.module.css';

export interface ChatSurfaceProps extends Omit<ChatFeedFrame, 'chatId' | 'scrollToBottomHost' | 'skills' | 'onOpenSkill'> {
  /** Its messages are needed only where `renderFeed` doesn't bring them. */
  state: Omit<SessionView, 'messages'> & Partial<Pick<SessionView, 'messages'>>;
  messageCount?: number;
  chatId?: number | null;
  /** Nothing was sent in this conversation yet. */
  freshSession?: boolean;
  landingWhenEmpty?: boolean;
  /** Stands over the composer of a new conversation, or in an empty feed. Null leaves the place empty. */
  emptyTitle?: string | null;
  renderFeed?: (frame: ChatFeedFrame) => ReactNode;
  composer: Omit<ChatComposerProps, 'landing'>;
  floatingPanel?: ReactNode;
  /** The host draws what is behind it. */
  transparentBackground?: boolean;
}

/** A conversation with the composer below it. A new one begins with the composer in the middle, under a title. */
export function ChatSurface({
  state,
  messageCount = state.messages?.length ?? 0,
  chatId,
  freshSession = false,
  landingWhenEmpty = true,
  emptyTitle,
  renderFeed,
  composer,
  floatingPanel,
  transparentBackground = false,
  emptyContent = emptyTitle && <p className={styles.empty}>{emptyTitle}</p>,
  ...frame
}: ChatSurfaceProps) {
  const { t } = useTranslation();
  const [scrollToBottomHost, setScrollToBottomHost] = useState<Element | null>(null);
  const { hydrated, status, error } = state;
  const hasNoMessages = hydrated && messageCount === 0 && status !== 'loading' && !error;
  const isEmpty = landingWhenEmpty && (freshSession || hasNoMessages);
  const slot = useComposerSizes(!isEmpty, transparentBackground);
  const feed: ChatFeedFrame = {
    ...frame,
    chatId: chatId ?? undefined,
    scrollToBottomHost,
    emptyContent,
    skills: composer.skills?.messageItems,
    onOpenSkill: composer.skills?.onOpen,
  };
  return (
    <div
      className={styles.surface}
      data-empty-session={isEmpty}
      data-has-messages={messageCount > 0 || undefined}
      data-transparent-background={transparentBackground}
    >
      {isEmpty ? (
        <div className={styles.landing}>
          {emptyTitle !== null && <h1 data-custom-intro={Boolean(emptyTitle) || undefined}>{emptyTitle || t('chat.session.prompt')}</h1>}
        </div>
      ) : (
        <div className={styles.feed} data-chat-feed-frame="true">
          {renderFeed ? renderFeed(feed) : <ChatFeed {...feed} state={{ ...state, messages: state.messages ?? [] }} />}
        </div>
      )}
      {floatingPanel && (
        <div className={styles.floatingPanel} data-chat-floating-panel-slot="true">
          {floatingPanel}
        </div>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hands keys of the field on */}
      <div key="chat-composer-slot" ref={slot} className={styles.composer} data-empty={isEmpty} onKeyDown={scrollByPage}>
        {!isEmpty && <div key="scroll-to-bottom" ref={setScrollToBottomHost} className={styles.scrollToBottom} />}
        <div key="composer" data-chat-composer-shell="true">
          <ChatComposer {...composer} landing={isEmpty} />
        </div>
        {isEmpty && <div key="recommendations" data-chat-recommendations="empty" aria-hidden />}
      </div>
    </div>
  );
}

const PAGES = { PageUp: -1, PageDown: 1 };
/** As far as the browser scrolls for these keys. */
const PAGE_SHARE = 0.875;

/** A field whose whole text is in sight has no pages of its own: the user means the conversation. */
function scrollByPage(event: KeyboardEvent): void {
  const { key, target, currentTarget } = event;
  const isScrollable = target instanceof Element && target.scrollHeight > target.clientHeight;
  const feed = currentTarget.parentElement?.querySelector('[data-chat-feed]');
  if (!(key in PAGES) || isScrollable || !feed) return;
  event.preventDefault();
  const top = PAGES[key as keyof typeof PAGES] * PAGE_SHARE * feed.clientHeight;
  feed.scrollBy({ top, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
}

/** Tells the style sheet how much of the feed the composer covers. While it grows, nothing but the styles changes. */
function useComposerSizes(hasFeed: boolean, isTransparent: boolean) {
  const slot = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = slot.current;
    const shell = element?.querySelector('[data-chat-composer-shell]');
    const surface = element?.parentElement;
    if (!hasFeed || !shell || !surface) return;
    const measure = () => {
      const { bottom, height } = element.getBoundingClientRect();
      if (height === 0) return;
      const edge = bottom - shell.getBoundingClientRect().top;
      surface.style.setProperty('--chat-composer-height', `${height}px`);
      if (!isTransparent) surface.style.setProperty('--chat-composer-edge-offset', `${edge}px`);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    observer.observe(shell);
    return () => {
      observer.disconnect();
      surface.removeAttribute('style');
    };
  }, [hasFeed, isTransparent]);
  return slot;
}
