import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ZeluLogo } from '../ui/zelu-logo.tsx';
import { ChatGptIcon, ClaudeIcon, CursorIcon, GrokIcon } from './agent-logo.tsx';
import styles from './agents.module.css';

/** What other tools could do with the memory, for whoever has given none of them a key. */
export function McpIntro({ action }: { action: ReactNode }) {
  const { t } = useTranslation();
  return (
    <div className={styles.intro}>
      <Artwork />
      <h4>{t('settings.mcp.promo.title')}</h4>
      <ul className={styles.abilities}>
        <li>{t('settings.mcp.promo.catchUp.title')}</li>
        <li>{t('settings.mcp.promo.update.title')}</li>
        <li>{t('settings.mcp.promo.reflect.title')}</li>
      </ul>
      {action}
    </div>
  );
}

/** Zelu, and an arrow to those who could read what it knows. */
const Artwork = () => (
  <div className={styles.artwork} aria-hidden>
    <span className={styles.logo}>
      <ZeluLogo />
    </span>
    <svg aria-hidden viewBox="0 0 64 24" width={64} height={24} fill="none" stroke="currentColor" strokeWidth={1.5} strokeLinecap="round">
      <path d="M3 18C18 5 40 3 59 11" />
      <path d="m52 6 7.5 5.2-8.6 3" strokeLinejoin="round" />
    </svg>
    {[ChatGptIcon, ClaudeIcon, CursorIcon, GrokIcon].map((Icon, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: these are always the same four
      <span key={index} className={styles.logo}>
        <Icon />
      </span>
    ))}
  </div>
);
