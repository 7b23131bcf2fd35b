import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChatControlView } from '../runtime/chat-runtime.ts';
import { ChatComposer, type ChatComposerProps } from './chat-composer.tsx';
import styles from './chat-surface.module.css';

export interface ChatSurfaceProps {
  state: ChatControlView['state'];
  messageCount: number;
  /** Nothing was sent in this conversation yet. */
  freshSession?: boolean;
  renderFeed: () => ReactNode;
  composer: ChatComposerProps;
}

/** A conversation with the composer below it. A new one begins with the composer in the middle, under a title. */
export function ChatSurface({ state, messageCount, freshSession = false, renderFeed, composer }: ChatSurfaceProps) {
  const { t } = useTranslation();
  const { hydrated, status, error } = state;
  const isEmpty = freshSession || (hydrated && messageCount === 0 && status !== 'loading' && !error);
  return (
    <div className={styles.surface} data-empty-session={isEmpty}>
      {isEmpty ? <h1 className={styles.landing}>{t('chat.session.prompt')}</h1> : <div className={styles.feed}>{renderFeed()}</div>}
      <div key="chat-composer-slot" className={styles.composer}>
        <ChatComposer {...composer} landing={isEmpty} />
      </div>
    </div>
  );
}
