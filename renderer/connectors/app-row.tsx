import type { ComponentProps, ReactNode } from 'react';
import { SettingsFallbackImage } from '../settings/fallback-image.tsx';
import { connectorBrandIcon } from '../ui/brands/connector-icons.tsx';
import { ZeluLogo } from '../ui/zelu-logo.tsx';
import styles from './app-row.module.css';
import { type ConnectorView, connectorLabel } from './connectors.ts';

/** How an app stands in the settings, in the onboarding and on a card: its mark in a tile, its name, a line, and a control. */

export interface AppRowProps extends Omit<ComponentProps<'li'>, 'ref'> {
  as?: 'li' | 'div';
  name: string;
  label: string;
  /** A short word behind the name. */
  badge?: ReactNode;
  description?: string | undefined;
  logo: ReactNode;
  /** Stands under the row, from the name's edge on. */
  footer?: ReactNode;
  /** Makes the whole row open its details. */
  onOpen?: (() => void) | undefined;
}

export function AppRow({
  as: Element = 'li',
  name,
  label,
  badge,
  description,
  logo,
  footer,
  onOpen,
  children,
  ...attributes
}: AppRowProps) {
  return (
    <Element {...(attributes as object)} className={styles.row} data-connector={name} data-moving-row>
      {onOpen && <button type="button" className={styles.open} aria-label={label} onClick={onOpen} />}
      <span className={styles.logo} aria-hidden>
        {logo}
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>
          <span>{label}</span>
          {badge}
        </span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      {children}
      {footer && <div className={styles.footer}>{footer}</div>}
    </Element>
  );
}

type ShownApp = Pick<ConnectorView, 'name' | 'display_name' | 'logo_url'> & Partial<Pick<ConnectorView, 'icon_color' | 'bundle'>>;

/** The app's own picture, or else the mark that is known for it, or else its initials. */
export function ConnectorLogo({ connector }: { connector: ShownApp }) {
  return <SettingsFallbackImage src={connector.logo_url} fallback={() => <ConnectorLogoFallback connector={connector} />} />;
}

function ConnectorLogoFallback({ connector }: { connector: ShownApp }) {
  const { name, display_name, icon_color = '', bundle } = connector;
  if (bundle) return <ZeluLogo />;
  const Glyph = connectorBrandIcon(name, display_name);
  if (Glyph) return <Glyph />;
  return (
    <span className={styles.initials} style={{ background: icon_color.trim() || fallbackLogoColor(name) }}>
      {connectorInitials(connector) || '·'}
    </span>
  );
}

export const connectorInitials = (connector: Pick<ConnectorView, 'display_name' | 'name'>): string =>
  connectorLabel(connector)
    .split(/[\s_-]+/)
    .map(([first = '']) => first)
    .join('')
    .slice(0, 2)
    .toUpperCase();

const LOGO_FALLBACK_COLORS = ['blue-500', 'green-500', 'red-500', 'purple-600', 'sky-500', 'amber-500', 'emerald-500', 'rose-500'];

/** The same name always has the same colour. */
export function fallbackLogoColor(name: string): string {
  let hash = 0;
  for (let index = 0; index < name.length; index++) hash = (Math.imul(hash, 31) + name.charCodeAt(index)) | 0;
  return `var(--zelu-color-${LOGO_FALLBACK_COLORS[Math.abs(hash) % LOGO_FALLBACK_COLORS.length]})`;
}
