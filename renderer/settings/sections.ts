import type { ParseKeys } from 'i18next';
import type { LucideProps } from 'lucide-react';
import CircleUserRound from 'lucide-react/icons/circle-user-round';
import Settings from 'lucide-react/icons/settings';
import type { ComponentType } from 'react';

/** The sections of the settings dialog. */
export const SECTIONS = [
  { id: 'general', labelKey: 'settings.section.general.label', icon: Settings },
  { id: 'account', labelKey: 'settings.section.account.label', icon: CircleUserRound },
] as const satisfies readonly { id: string; labelKey: ParseKeys; icon: ComponentType<LucideProps> }[];

export type SettingsSectionId = (typeof SECTIONS)[number]['id'];
