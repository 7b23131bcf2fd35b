import Check from 'lucide-react/icons/check';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type ConnectorView, connectorLabel } from '../connectors/connectors.ts';
import type { ConnectorControls } from '../connectors/use-connector-controls.ts';
import { useKeptFocus } from '../listening/kept-focus.ts';
import { SettingsFallbackImage } from '../settings/fallback-image.tsx';
import { connectorBrandIcon } from '../ui/brands/connector-icons.tsx';
import { isConnectedConnectorStatus } from '../ui/brands/connector-order.ts';
import { Button } from '../ui/controls/button.tsx';
import { Spinner } from '../ui/controls/spinner.tsx';
import { ZeluLogo } from '../ui/zelu-logo.tsx';
import styles from './connectors.module.css';

export interface ConnectorOnboardingRowProps {
  connector: ConnectorView;
  controls: ConnectorControls;
  /** Something else is going on. */
  locked: boolean;
  readOnly?: boolean;
  size?: 'page' | 'dialog';
}

export function ConnectorOnboardingRow({ connector, controls, locked, readOnly = false, size = 'page' }: ConnectorOnboardingRowProps) {
  const { busyName, authorizingName } = controls;
  const focus = useKeptFocus<HTMLLIElement>(`${busyName}:${authorizingName}`);
  return (
    <ConnectorRowFrame
      {...focus}
      name={connector.name}
      label={connectorLabel(connector)}
      description={connector.description}
      logo={<ConnectorLogo connector={connector} />}
    >
      <ConnectorAction {...{ connector, controls, locked, readOnly, size }} />
    </ConnectorRowFrame>
  );
}

export interface ConnectorRowFrameProps extends ComponentProps<'li'> {
  name: string;
  label: string;
  description: string;
  logo: ReactNode;
}

/** How an app stands in a list, with what can be done about it at the end. */
export function ConnectorRowFrame({ name, label, description, logo, children, ...item }: ConnectorRowFrameProps) {
  return (
    <li {...item} className={styles.row} data-connector={name}>
      <span className={styles.logo} aria-hidden>
        {logo}
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>{label}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      {children}
    </li>
  );
}

function ConnectorAction({ connector, controls, locked, readOnly, size }: Required<ConnectorOnboardingRowProps>) {
  const { t } = useTranslation();
  const { busyName, authorizingName, onStartAuthorization, onCancelAuthorization } = controls;
  const label = connectorLabel(connector);
  if (isConnectedConnectorStatus(connector.status))
    return (
      <span className={styles.connected}>
        <Check size={14} strokeWidth={2.25} aria-hidden />
        {t('chat.card.connector.connected')}
      </span>
    );
  if (authorizingName === connector.name && !readOnly)
    return (
      <Button size="field" className={styles.action} aria-label={`${t('common.cancel')} — ${label}`} onClick={onCancelAuthorization}>
        <span className={styles.waiting}>
          <Spinner size={14} label={t('settings.connectors.authorizing')} />
        </span>
        <span className={styles.cancel}>{t('common.cancel')}</span>
      </Button>
    );
  const isOtherRunning = (busyName ?? authorizingName ?? connector.name) !== connector.name;
  return (
    <Button
      size="field"
      variant={size === 'page' ? 'primary' : 'ghost'}
      className={styles.action}
      aria-label={`${t('settings.connectors.connect')} — ${label}`}
      pending={busyName === connector.name && !readOnly}
      disabled={readOnly || locked || isOtherRunning || !onStartAuthorization}
      onClick={() => onStartAuthorization?.(connector)}
    >
      {t('settings.connectors.connect')}
    </Button>
  );
}

function ConnectorLogo({ connector }: { connector: ConnectorView }) {
  const { name, display_name, logo_url, bundle } = connector;
  const fallback = () => {
    if (bundle) return <ZeluLogo />;
    const Glyph = connectorBrandIcon(name, display_name);
    return Glyph ? <Glyph /> : [...connectorLabel(connector)].slice(0, 2).join('');
  };
  return <SettingsFallbackImage src={logo_url} fallback={fallback} />;
}
