import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConnectorApiKeyDrafts } from '../../connectors/api-key-drafts.ts';
import rowStyles from '../../connectors/app-row.module.css';
import { AppRow } from '../../connectors/app-row.tsx';
import { ConnectorDetailDialog, ConnectorDetails } from '../../connectors/connector-details.tsx';
import { ConnectedMark, ConnectorRow } from '../../connectors/connector-row.tsx';
import { type ConnectorView, isConnected } from '../../connectors/connectors.ts';
import type { ConnectorControls } from '../../connectors/use-connector-controls.ts';
import { compareConnectors } from '../../ui/brands/connector-order.ts';
import { AppleCalendarIcon } from '../../ui/brands/drawn-glyphs.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { MovingRows } from '../../ui/transitions/moving-rows.tsx';
import { SettingsEmptyNote } from '../rows.tsx';
import { SectionSkeleton } from '../section-skeleton.tsx';
import { SKELETON } from '../sections.ts';
import styles from './connectors-section.module.css';
import type { DeviceCalendarControls } from './use-device-calendar.ts';

export interface ConnectorsSectionProps {
  connectors: readonly ConnectorView[] | undefined;
  controls: ConnectorControls;
  apiKeyDrafts: ConnectorApiKeyDrafts;
  deviceCalendar: DeviceCalendarControls | undefined;
}

/** The apps that can be connected, those that are first, and this computer's own calendar. */
export function ConnectorsSection({ connectors, controls, apiKeyDrafts, deviceCalendar }: ConnectorsSectionProps) {
  const { t } = useTranslation();
  const [openName, setOpenName] = useState<string | null>(null);
  const [isCalendarOpen, setCalendarOpen] = useState(false);
  if (!connectors) return <SectionSkeleton {...SKELETON.connectors} />;
  if (connectors.length === 0 && !deviceCalendar) return <SettingsEmptyNote text={t('settings.connectors.empty')} />;
  const sorted = connectors.toSorted(compareConnectors);
  const rows = sorted.map((connector) => (
    <ConnectorRow key={connector.name} {...{ connector, controls, apiKeyDrafts }} onOpen={setOpenName} />
  ));
  if (deviceCalendar) {
    const place = deviceCalendar.status === 'connected' ? sorted.filter(isConnected).length : rows.length;
    const openCalendar = () => setCalendarOpen(true);
    rows.splice(place, 0, <DeviceCalendarRow key="__device_apple_calendar__" calendar={deviceCalendar} onOpen={openCalendar} />);
  }
  return (
    <MovingRows order={[apiKeyDrafts.openName, ...rows.map(({ key }) => key)].join()}>
      <ul className={styles.card} data-surface>
        {rows}
      </ul>
      <ConnectorDetailDialog
        connector={connectors.find(({ name }) => name === openName)}
        controls={controls}
        apiKeyDrafts={apiKeyDrafts}
        onClose={() => setOpenName(null)}
      />
      <DeviceCalendarDetailDialog calendar={isCalendarOpen ? deviceCalendar : undefined} onClose={() => setCalendarOpen(false)} />
    </MovingRows>
  );
}

interface DeviceCalendarRowProps {
  calendar: DeviceCalendarControls;
  /** Absent in the calendar's own details. */
  onOpen?: () => void;
}

function DeviceCalendarRow({ calendar, onOpen }: DeviceCalendarRowProps) {
  const { t } = useTranslation();
  const isDenied = calendar.status === 'denied';
  return (
    <AppRow
      as={onOpen ? 'li' : 'div'}
      name="apple_calendar"
      label={t('settings.connectors.appleCalendar')}
      description={t(isDenied ? 'settings.connectors.calendarDenied' : 'settings.connectors.appleCalendarDescription')}
      logo={<AppleCalendarIcon />}
    >
      <DeviceCalendarAction calendar={calendar} onOpen={onOpen} />
    </AppRow>
  );
}

function DeviceCalendarAction({ calendar, onOpen }: DeviceCalendarRowProps) {
  const { t } = useTranslation();
  const { status, requesting, onConnect, onDisconnect } = calendar;
  const name = t('settings.connectors.appleCalendar');
  const isOn = status === 'connected';
  if (isOn && onOpen) return <ConnectedMark connector={{ name: 'apple_calendar', display_name: name }} onOpen={onOpen} />;
  const label = t(isOn ? 'settings.connectors.disconnect' : 'settings.connectors.connect');
  return (
    <Button
      size="compact"
      variant={onOpen ? 'ghost' : 'primary'}
      {...(isOn && { tone: 'danger' })}
      className={rowStyles.action}
      aria-label={`${label} — ${name}`}
      pending={requesting}
      onClick={isOn ? onDisconnect : onConnect}
    >
      {label}
    </Button>
  );
}

/** Nothing more is known of it than what its row says. */
function DeviceCalendarDetailDialog({ calendar, onClose }: { calendar: DeviceCalendarControls | undefined; onClose: () => void }) {
  const { t } = useTranslation();
  const connector = calendar && {
    name: 'apple_calendar',
    display_name: t('settings.connectors.appleCalendar'),
    description: t('settings.connectors.appleCalendarDescription'),
    bundle: false,
    calendar,
  };
  return (
    <ConnectorDetails
      connector={connector}
      controls={{}}
      onClose={onClose}
      renderHeader={({ calendar }) => <DeviceCalendarRow calendar={calendar} />}
    />
  );
}
