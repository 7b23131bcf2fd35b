import type { LucideProps } from 'lucide-react';
import Laptop from 'lucide-react/icons/laptop';
import Smartphone from 'lucide-react/icons/smartphone';
import Watch from 'lucide-react/icons/watch';
import type { ComponentType } from 'react';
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

// Software and system

export const releaseChannelLabel = (channel: string): string => (channel === 'nightly' ? 'Nightly' : 'Production');

export const isSystemKeySaving = ({ savingKey, savingKeys = [] }: SystemControls, key: string): boolean =>
  savingKey === key || savingKeys.includes(key);
