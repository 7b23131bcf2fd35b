import type { LucideProps } from 'lucide-react';
import Activity from 'lucide-react/icons/activity';
import Blocks from 'lucide-react/icons/blocks';
import BookA from 'lucide-react/icons/book-a';
import CircleUserRound from 'lucide-react/icons/circle-user-round';
import Key from 'lucide-react/icons/key-round';
import Monitor from 'lucide-react/icons/monitor';
import Settings from 'lucide-react/icons/settings';
import ShieldCheck from 'lucide-react/icons/shield-check';
import type { ComponentType } from 'react';
import type { SettingsData } from './controls.ts';

/** The sections of the settings: their names, their places in the navigation, and what stands there while they load. */

export type SettingsSectionId = 'general' | 'account' | 'dictionary' | 'devices' | 'connectors' | 'mcp' | 'privacy' | 'diagnostics';

/** In the navigation and above the section's body, where "mcp" has a sentence of its own. */
export const SECTION_LABEL_KEY = {
  general: 'settings.section.general.label',
  account: 'settings.section.account.label',
  dictionary: 'settings.section.dictionary.label',
  devices: 'settings.section.devices.label',
  connectors: 'settings.section.connectors.label',
  mcp: 'settings.section.mcp.label',
  privacy: 'settings.section.privacy.label',
  diagnostics: 'settings.section.diagnostics.label',
} as const satisfies Record<SettingsSectionId, string>;

export type SettingsSkeleton =
  { readonly variant: 'rows'; readonly rows: number } | { readonly variant: 'general' | 'account' | 'dictionary' | 'diagnostics' };

export const SKELETON: Readonly<Record<SettingsSectionId, SettingsSkeleton>> = {
  general: { variant: 'general' },
  account: { variant: 'account' },
  dictionary: { variant: 'dictionary' },
  devices: { variant: 'rows', rows: 3 },
  connectors: { variant: 'rows', rows: 5 },
  mcp: { variant: 'rows', rows: 3 },
  privacy: { variant: 'rows', rows: 5 },
  diagnostics: { variant: 'diagnostics' },
};

/** What a section can't be drawn without. */
const NEEDED: Partial<Record<SettingsSectionId, keyof SettingsData>> = {
  account: 'userInfo',
  dictionary: 'dictionary',
  connectors: 'connectors',
};

export function hasLoadedSectionData(section: SettingsSectionId, data: SettingsData): boolean {
  const needed = NEEDED[section];
  return needed === undefined || data[needed] !== undefined;
}

export interface SettingsEntry {
  readonly id: SettingsSectionId;
  readonly icon: ComponentType<LucideProps>;
}

export const NAV_GROUPS: readonly (readonly SettingsEntry[])[] = [
  [
    { id: 'general', icon: Settings },
    { id: 'account', icon: CircleUserRound },
  ],
  [{ id: 'dictionary', icon: BookA }],
  [
    { id: 'devices', icon: Monitor },
    { id: 'connectors', icon: Blocks },
    { id: 'mcp', icon: Key },
  ],
  [{ id: 'privacy', icon: ShieldCheck }],
];

/** So many quick presses on "general" reveal the diagnostics. */
export const DIAGNOSTICS_REVEAL_TAPS = 10;
export const DIAGNOSTICS_GROUP_INDEX = 2;
export const DIAGNOSTICS_ENTRY: SettingsEntry = { id: 'diagnostics', icon: Activity };

export const NO_HIDDEN_SECTIONS: readonly SettingsSectionId[] = [];

/** What the navigation shows: no hidden section, and no group without one. */
export function settingsNavigation(
  hidden: readonly SettingsSectionId[] = NO_HIDDEN_SECTIONS,
  withDiagnostics = false,
): readonly (readonly SettingsEntry[])[] {
  return NAV_GROUPS.map((group, index) => (withDiagnostics && index === DIAGNOSTICS_GROUP_INDEX ? [...group, DIAGNOSTICS_ENTRY] : group))
    .map((group) => group.filter(({ id }) => !hidden.includes(id)))
    .filter(({ length }) => length > 0);
}

/** The section that is shown in place of a hidden one. */
export const visibleSection = (wanted: SettingsSectionId, hidden: readonly SettingsSectionId[]): SettingsSectionId =>
  hidden.includes(wanted) ? 'general' : wanted;
