import { Dialog } from 'radix-ui';
import { memo, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Generation } from '../../common/concurrency/generation.ts';
import { type ConnectorApiKeyDrafts, useApiKeyDrafts } from '../connectors/api-key-drafts.ts';
import { McpSection } from '../outside-agents/mcp-section.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogCloseButton } from '../ui/dialogs/dialog-chrome.tsx';
import { AccountSection } from './account/account-section.tsx';
import { ConnectorsSection } from './connectors/connectors-section.tsx';
import type { SettingsControls, SettingsData, SettingsStatus } from './controls.ts';
import { DistributedDevicesSection } from './devices/distributed-devices-section.tsx';
import { DiagnosticsSection } from './diagnostics/diagnostics-section.tsx';
import { DictionarySection } from './dictionary/dictionary-section.tsx';
import { GeneralSection } from './general/general-section.tsx';
import { PrivacySupportSection } from './privacy/privacy-section.tsx';
import { SectionSkeleton } from './section-skeleton.tsx';
import {
  DIAGNOSTICS_REVEAL_TAPS,
  hasLoadedSectionData,
  NO_HIDDEN_SECTIONS,
  SECTION_LABEL_KEY,
  type SettingsSectionId,
  SKELETON,
  settingsNavigation,
  visibleSection,
} from './sections.ts';
import styles from './settings-page.module.css';
import { useMultiTap } from './use-multi-tap.ts';

export interface SettingsSectionRequest {
  readonly id: SettingsSectionId;
  /** Grows with each request, so that the same section can be asked for again. */
  readonly sequence: number;
}

interface SectionProps {
  data: SettingsData;
  status: SettingsStatus;
  controls: SettingsControls;
  /** Outlive the section in which they are typed. */
  connectorApiKeyDrafts: ConnectorApiKeyDrafts;
  onLogout(): void;
}

export interface SettingsPageProps extends Omit<SectionProps, 'connectorApiKeyDrafts'> {
  requestedSection: SettingsSectionRequest | undefined;
  hiddenSections?: readonly SettingsSectionId[];
  /** Without it there is no button to close them. */
  onClose?: () => void;
  /** Answers whether the shown section may be left. */
  beforeSectionChange?: () => Promise<boolean>;
}

const VIEWS: Readonly<Record<SettingsSectionId, (props: SectionProps) => ReactNode>> = {
  general: ({ data, controls: { system, permissions, tone } }) => (
    <GeneralSection data={data} system={system} permissions={permissions} tone={tone} />
  ),
  account: ({ data, status, controls, onLogout }) => (
    <AccountSection
      userInfo={data.userInfo}
      devices={data.devices}
      profile={controls.profile}
      deviceControls={controls.devices}
      status={status}
      onLogout={onLogout}
    />
  ),
  dictionary: ({ data, controls }) => <DictionarySection data={data.dictionary} controls={controls.dictionary} />,
  connectors: ({ data, controls, connectorApiKeyDrafts }) => (
    <ConnectorsSection
      connectors={data.connectors}
      controls={controls.connectors}
      apiKeyDrafts={connectorApiKeyDrafts}
      deviceCalendar={controls.deviceCalendar}
    />
  ),
  mcp: ({ data, controls }) => <McpSection mcp={data.mcp} controls={controls.mcp} />,
  privacy: ({ controls }) => <PrivacySupportSection privacy={controls.privacy} support={controls.support} />,
  diagnostics: ({ data, status, controls }) => (
    <DiagnosticsSection
      buildInfo={data.buildInfo}
      diagnosticsData={data.diagnostics}
      status={status}
      diagnostics={controls.diagnostics}
      release={data.release}
    />
  ),
  devices: ({ data, controls }) => <DistributedDevicesSection data={data.distributedDevices} controls={controls.distributedDevices} />,
};

export function SettingsPage({
  requestedSection,
  hiddenSections = NO_HIDDEN_SECTIONS,
  onClose,
  beforeSectionChange,
  ...section
}: SettingsPageProps) {
  const { t } = useTranslation();
  const connectorApiKeyDrafts = useApiKeyDrafts();
  const { active, choose, isDiagnosticsRevealed } = useActiveSection(requestedSection, hiddenSections, beforeSectionChange);
  const tapGeneral = useMultiTap(DIAGNOSTICS_REVEAL_TAPS, () => void choose('diagnostics'));
  const sections = useRef<HTMLElement>(null);
  // In a narrow window the sections stand in a row that scrolls, and nothing else names the one that shows.
  useEffect(() => {
    sections.current?.querySelector(`[data-section-link=${active}]`)?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  const press = async (id: SettingsSectionId) => {
    if ((await choose(id)) && id === 'general') tapGeneral();
  };
  return (
    <div className={styles.page}>
      <nav ref={sections} className={styles.sections} aria-label={t('settings.sections.aria')}>
        {settingsNavigation(hiddenSections, isDiagnosticsRevealed).map((group) => (
          <div key={group[0]?.id}>
            {group.map(({ id, icon: Icon }) => (
              <button
                key={id}
                type="button"
                data-section-link={id}
                data-active={id === active}
                aria-current={id === active || undefined}
                onClick={() => void press(id)}
              >
                <Icon {...iconStroke(16)} aria-hidden />
                {t(SECTION_LABEL_KEY[id])}
              </button>
            ))}
          </div>
        ))}
      </nav>
      <header className={styles.bar}>
        <Dialog.Title className={styles.title}>{t(active === 'mcp' ? 'settings.mcp.title' : SECTION_LABEL_KEY[active])}</Dialog.Title>
        {onClose && <DialogCloseButton label={t('common.close', { label: t('navigation.settings.label') })} onClick={onClose} />}
      </header>
      <div key={active} className={styles.body} data-section={active}>
        <SectionBody activeSection={active} connectorApiKeyDrafts={connectorApiKeyDrafts} {...section} />
        {active === 'connectors' && <p className={styles.notice}>{t('settings.connectors.authorizationNotice')}</p>}
      </div>
    </div>
  );
}

/**
 * The shown section. The last wish counts, whether it is a press or a request from elsewhere. A request for a hidden section waits
 * until that one shows, or until the user has chosen another.
 */
function useActiveSection(
  request: SettingsSectionRequest | undefined,
  hidden: readonly SettingsSectionId[],
  beforeChange: SettingsPageProps['beforeSectionChange'],
) {
  const isOpen = (id: SettingsSectionId | undefined) => id !== undefined && !hidden.includes(id);
  const [active, setActive] = useState<SettingsSectionId>(request && isOpen(request.id) ? request.id : 'general');
  const followed = useRef(isOpen(request?.id) ? request?.sequence : undefined);
  const wishes = useRef(new Generation());

  const [isDiagnosticsRevealed, setDiagnosticsRevealed] = useState(false);
  if (active === 'diagnostics' && !isDiagnosticsRevealed) setDiagnosticsRevealed(true);

  const visible = visibleSection(active, hidden);
  if (visible !== active) setActive(visible);

  /** Answers whether the shown section could be left. */
  const choose = async (id: SettingsSectionId) => {
    const isLast = wishes.current.next();
    if (id !== active && beforeChange && !(await beforeChange())) return false;
    if (isLast()) {
      followed.current = request?.sequence;
      setActive(id);
    }
    return true;
  };

  const follow = useEffectEvent(({ id, sequence }: SettingsSectionRequest) => {
    if (sequence === followed.current) return;
    followed.current = sequence;
    void choose(id);
  });
  const isRequestOpen = isOpen(request?.id);
  useEffect(() => {
    if (request && isRequestOpen) follow(request);
  }, [request, isRequestOpen]);
  return { active: visible, choose, isDiagnosticsRevealed };
}

/** Drawn anew only when something in its records changes. */
const SectionBody = memo(function SectionBody({ activeSection, ...section }: SectionProps & { activeSection: SettingsSectionId }) {
  if (section.status.loading && !hasLoadedSectionData(activeSection, section.data)) return <SectionSkeleton {...SKELETON[activeSection]} />;
  const View = VIEWS[activeSection];
  return <View {...section} />;
});
