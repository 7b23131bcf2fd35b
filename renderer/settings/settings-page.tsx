import { Dialog } from 'radix-ui';
import { type ComponentType, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogCloseButton } from '../ui/dialogs/dialog-chrome.tsx';
import { AccountSection } from './account-section.tsx';
import { DictionarySection } from './dictionary-section.tsx';
import { GeneralSection } from './general-section.tsx';
import { SECTION_LABEL_KEY, type SettingsSectionId, settingsNavigation } from './sections.ts';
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

const VIEWS: Partial<Record<SettingsSectionId, ComponentType>> = {
  general: GeneralSection,
  account: AccountSection,
  dictionary: DictionarySection,
};

/** Sections without a view are still to come. */
const HIDDEN_SECTIONS = (Object.keys(SECTION_LABEL_KEY) as SettingsSectionId[]).filter((id) => !VIEWS[id]);

export function SettingsPage({ onClose, requestedSection }: SettingsPageProps) {
  const { t } = useTranslation();
  const [active, setActive] = useState<SettingsSectionId>('general');
  const [followed, setFollowed] = useState(0);
  if (requestedSection && requestedSection.sequence !== followed) {
    setFollowed(requestedSection.sequence);
    if (!HIDDEN_SECTIONS.includes(requestedSection.id)) setActive(requestedSection.id);
  }
  const View = VIEWS[active];
  return (
    <div className={styles.page}>
      <nav className={styles.sections} aria-label={t('settings.sections.aria')}>
        {settingsNavigation(HIDDEN_SECTIONS).map((group) => (
          <div key={group[0]?.id}>
            {group.map(({ id, icon: Icon }) => (
              <button
                key={id}
                type="button"
                data-active={id === active}
                aria-current={id === active || undefined}
                onClick={() => setActive(id)}
              >
                <Icon {...iconStroke(16)} aria-hidden />
                {t(SECTION_LABEL_KEY[id])}
              </button>
            ))}
          </div>
        ))}
      </nav>
      <header className={styles.bar}>
        <Dialog.Title className={styles.title}>{t(SECTION_LABEL_KEY[active])}</Dialog.Title>
        <DialogCloseButton label={t('common.close', { label: t('navigation.settings.label') })} onClick={onClose} />
      </header>
      <div className={styles.body} data-section={active}>
        {View && <View />}
      </div>
    </div>
  );
}
