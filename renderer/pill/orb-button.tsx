import { useTranslation } from 'react-i18next';
import styles from './floating-window.module.css';
import { ZeluInitial } from './marks.tsx';
import { PillButton } from './pill-button.tsx';
import { focusMainWindowFromFloatingWindow } from './requests.ts';

/** Leads back to Zelu. */
export function OrbButton() {
  const { t } = useTranslation();
  return (
    <PillButton
      label={t('floatingWindow.tooltip.openZelu')}
      action="open"
      className={styles.orb}
      onClick={focusMainWindowFromFloatingWindow}
    >
      <ZeluInitial />
    </PillButton>
  );
}
