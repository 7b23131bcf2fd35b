import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentScope } from '../../common/outside-agents.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import styles from './agents.module.css';

/** What an agent asks for. */
export function AgentAbilities({ scopes }: { scopes: readonly AgentScope[] }) {
  const { t } = useTranslation();
  if (scopes.length === 0) return null;
  return (
    <div>
      {t('settings.mcp.agents.enterCode.abilities')}
      <ul className={styles.abilities}>
        {scopes.map(({ scope, description }) => (
          <li key={scope}>{description}</li>
        ))}
      </ul>
    </div>
  );
}

/** What the user should know before they let somebody in or close the dialog. */
export const Warning = ({ children }: { children: ReactNode }) => (
  <p className={styles.warning}>
    <TriangleAlert {...iconStroke(16)} aria-hidden />
    <span>{children}</span>
  </p>
);

export function CodeWarning() {
  const { t } = useTranslation();
  return <Warning>{t('settings.mcp.agents.enterCode.warning')}</Warning>;
}
