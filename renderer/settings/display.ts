import type { LucideProps } from 'lucide-react';
import Laptop from 'lucide-react/icons/laptop';
import Smartphone from 'lucide-react/icons/smartphone';
import Watch from 'lucide-react/icons/watch';
import type { ComponentType } from 'react';
import type { ConnectorView } from '../connectors/connectors.ts';
import type { SystemControls } from './controls.ts';

/** How the sections of the settings word and draw what they were given. */

export function deviceIcon(deviceType: string): ComponentType<LucideProps> {
  const type = deviceType.toLowerCase();
  if (type.includes('watch')) return Watch;
  return /ios|android|phone/.test(type) ? Smartphone : Laptop;
}

/** An address of the web as it may be opened; none for everything else. */
export function safeUrl(value: string | null | undefined): string | undefined {
  const url = URL.parse(value ?? '');
  return url && ['https:', 'http:'].includes(url.protocol) ? url.href : undefined;
}

// What stands for a connector without a logo

export const connectorInitials = ({ display_name, name }: Pick<ConnectorView, 'display_name' | 'name'>): string =>
  (display_name || name)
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

// Software and system

export const releaseChannelLabel = (channel: string): string => (channel === 'nightly' ? 'Nightly' : 'Production');

export const isSystemKeySaving = ({ savingKey, savingKeys = [] }: SystemControls, key: string): boolean =>
  savingKey === key || savingKeys.includes(key);
