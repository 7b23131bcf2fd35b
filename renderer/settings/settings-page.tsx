import { Dialog } from 'radix-ui';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogCloseButton } from '../ui/dialogs/dialog-chrome.tsx';
import { AccountSection } from './account-section.tsx';
import { GeneralSection } from './general-section.tsx';
import { SECTIONS, type SettingsSectionId } from './sections.ts';
import styles from './settings-page.module.css';

export interface SettingsSectionRequest {
  readonly id: SettingsSectionId;
  /** Grows with each request, so that the same section can be asked for again. */
  readonly sequence: number;
}

export interface SettingsPageProps {
  onClose(): void;
  requestedSection: SettingsSectionRequest | undefined;
}

const VIEWS = { general: GeneralSection, account: AccountSection };

export function SettingsPage({ onClose, requestedSection }: SettingsPageProps) {
  const { t } = useTranslation();
  const [active, setActive] = useState<SettingsSectionId>(requestedSection?.id ?? 'general');
  const [followed, setFollowed] = useState(requestedSection?.sequence);
  if (requestedSection && requestedSection.sequence !== followed) {
    setFollowed(requestedSection.sequence);
    setActive(requestedSection.id);
  }
  const View = VIEWS[active];
  return (
    <div className={styles.page}>
      <nav className={styles.sections} aria-label={t('settings.sections.aria')}>
        {SECTIONS.map(({ id, labelKey, icon: Icon }) => (
          <button
            key={id}
            type="button"
            data-active={id === active}
            aria-current={id === active || undefined}
            onClick={() => setActive(id)}
          >
            <Icon {...iconStroke(16)} aria-hidden />
            {t(labelKey)}
          </button>
        ))}
      </nav>
      <header className={styles.bar}>
        <Dialog.Title className={styles.title}>
          {t(SECTIONS.find(({ id }) => id === active)?.labelKey ?? 'navigation.settings.label')}
        </Dialog.Title>
        <DialogCloseButton label={t('common.close', { label: t('navigation.settings.label') })} onClick={onClose} />
      </header>
      <div className={styles.body} data-section={active}>
        <View />
      </div>
    </div>
  );
}
