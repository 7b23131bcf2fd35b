import { useTranslation } from 'react-i18next';
import { Modal } from '../ui/dialogs/modal.tsx';
import { onDemand } from '../workspace/page-state/on-demand.tsx';
import styles from './settings-modal.module.css';
import type { SettingsPageProps } from './settings-page.tsx';

const SettingsPage = onDemand(async () => (await import('./settings-page.tsx')).SettingsPage);

export interface SettingsModalProps extends SettingsPageProps {
  open: boolean;
}

/** The settings, in a dialog over the workspace. What was open in it is forgotten when it closes. */
export function SettingsModal({ open, onClose, requestedSection }: SettingsModalProps) {
  const { t } = useTranslation();
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible
      className={styles.panel}
      // The dialog itself takes the focus, so that the first key presses no button in it.
      onOpenAutoFocus={(event) => {
        event.preventDefault();
        (event.currentTarget as HTMLElement).focus();
      }}
      aria-label={t('navigation.settings.label')}
      aria-labelledby={undefined}
      aria-describedby={undefined}
    >
      <SettingsPage onClose={onClose} requestedSection={requestedSection} />
    </Modal>
  );
}
