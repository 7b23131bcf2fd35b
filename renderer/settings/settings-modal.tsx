import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { Modal } from '../ui/dialogs/modal.tsx';
import { onDemand } from '../workspace/page-state/on-demand.tsx';
import { useSettingsTone } from './general/use-settings-tone.ts';
import styles from './settings-modal.module.css';
import type { SettingsSectionRequest } from './settings-page.tsx';

const SettingsRoute = onDemand(async () => (await import('./settings-route.tsx')).SettingsRoute);

export interface SettingsModalProps {
  open: boolean;
  onClose(): void;
  requestedSection: SettingsSectionRequest | undefined;
}

/** The settings, in a dialog over the workspace. What was open in it is forgotten when it closes; what was typed is saved first. */
export function SettingsModal({ open, onClose, requestedSection }: SettingsModalProps) {
  const { t } = useTranslation();
  const { controls: tone, flush } = useSettingsTone(open);
  const [closing] = useState(() => new SingleFlight<void>());
  const close = () =>
    void closing.run(async () => {
      if (await flush()) onClose();
    });
  return (
    <Modal
      open={open}
      onClose={close}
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
      <SettingsRoute requestedSection={requestedSection} onClose={close} tone={tone} beforeSectionChange={flush} />
    </Modal>
  );
}
