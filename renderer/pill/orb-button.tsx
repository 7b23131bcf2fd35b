import { useTranslation } from 'react-i18next';
import styles from './floating-window.module.css';
import { ZeluInitial } from './marks.tsx';
import { focusMainWindowFromFloatingWindow } from './requests.ts';

/** Leads back to Zelu. */
export function OrbButton() {
  const { t } = useTranslation();
  const label = t('floatingWindow.tooltip.openZelu');
  return (
    <button
      type="button"
      className={styles.orb}
      data-action="open"
      aria-label={label}
      title={label}
      onClick={focusMainWindowFromFloatingWindow}
    >
      <ZeluInitial />
    </button>
  );
}
