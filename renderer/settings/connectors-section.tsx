import { useTranslation } from 'react-i18next';
import type { ConnectorView } from '../connectors/connectors.ts';
import type { ConnectorControls } from '../connectors/use-connector-controls.ts';
import { ConnectorOnboardingRow, ConnectorRowFrame } from '../onboarding/connector-row.tsx';
import styles from '../onboarding/connectors.module.css';
import { compareConnectors, isConnectedConnectorStatus } from '../ui/brands/connector-order.ts';
import { AppleCalendarIcon } from '../ui/brands/drawn-glyphs.tsx';
import { classNames } from '../ui/class-names.ts';
import { Button } from '../ui/controls/button.tsx';
import { SettingsEmptyNote } from './rows.tsx';
import { SectionSkeleton } from './section-skeleton.tsx';
import { SKELETON } from './sections.ts';
import type { DeviceCalendarControls } from './use-device-calendar.ts';

export interface ConnectorsSectionProps {
  connectors: readonly ConnectorView[] | undefined;
  controls: ConnectorControls;
  deviceCalendar: DeviceCalendarControls | undefined;
}

/** The apps that can be connected, those that are first, and this computer's own calendar. */
export function ConnectorsSection({ connectors, controls, deviceCalendar }: ConnectorsSectionProps) {
  const { t } = useTranslation();
  if (!connectors) return <SectionSkeleton {...SKELETON.connectors} />;
  if (connectors.length === 0 && !deviceCalendar) return <SettingsEmptyNote text={t('settings.connectors.empty')} />;
  const sorted = connectors.toSorted(compareConnectors);
  const connectedCount = sorted.filter(({ status }) => isConnectedConnectorStatus(status)).length;
  const rows = sorted.map((connector) => (
    <ConnectorOnboardingRow key={connector.name} connector={connector} controls={controls} locked={false} size="dialog" />
  ));
  if (deviceCalendar) {
    const place = deviceCalendar.status === 'connected' ? connectedCount : rows.length;
    rows.splice(place, 0, <DeviceCalendarRow key="__device_apple_calendar__" calendar={deviceCalendar} />);
  }
  return (
    <ul className={classNames(styles.card, styles.wrapping)} data-surface>
      {rows}
    </ul>
  );
}

function DeviceCalendarRow({ calendar: { status, requesting, onConnect, onDisconnect } }: { calendar: DeviceCalendarControls }) {
  const { t } = useTranslation();
  const isConnected = status === 'connected';
  const name = t('settings.connectors.appleCalendar');
  const label = t(isConnected ? 'settings.connectors.disconnect' : 'settings.connectors.connect');
  return (
    <ConnectorRowFrame
      name="apple_calendar"
      label={name}
      description={t(status === 'denied' ? 'settings.connectors.calendarDenied' : 'settings.connectors.appleCalendarDescription')}
      logo={<AppleCalendarIcon />}
    >
      <Button
        size="field"
        variant="ghost"
        className={styles.action}
        aria-label={`${label} — ${name}`}
        pending={requesting}
        onClick={isConnected ? onDisconnect : onConnect}
      >
        {label}
      </Button>
    </ConnectorRowFrame>
  );
}
