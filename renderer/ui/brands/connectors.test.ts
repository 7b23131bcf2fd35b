/*
 * Checks how a service's name leads to its glyph and how connectors are ordered in a list. Names
 * are normalised, looked up among the aliases and turned into a key for the glyph, with the
 * display name as second choice. The ordering cases sort by connection first, then by the tone of
 * the status.
 */
import { expect, it } from 'vitest';
import { CONNECTOR_ICONS, connectorBrandIcon, ICON_ALIASES, normalizeSettingsKey } from './connector-icons.tsx';
import { compareConnectors, isConnectedConnectorStatus } from './connector-order.ts';

it.each([
  ['Google Calendar', 'google_calendar'],
  [' Microsoft  Teams ', 'microsoft_teams'],
  ['X (Twitter)', 'x_twitter'],
  ['Notion+', 'notionplus'],
  ['Café', 'caf'],
  ['***', ''],
])('reads the name "%s" as "%s"', (name, key) => expect(normalizeSettingsKey(name)).toBe(key));

// `***` normalises to nothing that is an alias, so the display name decides. `constructor` finds
// nothing because the aliases are a Map, not an object with inherited properties.
it.each([
  ['calendar', undefined, 'googlecalendar'],
  ['apple_calendar', undefined, 'applecalendar'],
  ['custom_tool', 'Slack', 'slack'],
  ['***', 'Cal.com', 'cal'],
  ['Microsoft-OneDrive', undefined, 'onedrive'],
  ['zoom', 'Zoom', undefined],
  ['constructor', undefined, undefined],
])('gives %s (%s) the glyph %s', (name, displayName, key) => {
  expect(connectorBrandIcon(name, displayName)).toBe(key && CONNECTOR_ICONS.get(key));
});

// A name listed under two brands would overwrite the earlier entry and lower the second count.
it('knows 48 brands by 88 names', () => expect([CONNECTOR_ICONS.size, ICON_ALIASES.size]).toEqual([48, 88]));

it('lists connected services first, then those that need the user', () => {
  // `disconnected` contains `connected`, so the check has to rule it out first. `active` and
  // `ACTIVE` compare as equal and keep their order.
  const statuses = ['disconnected', 'active', 'Disconnected', 'error', 'expired', 'connected_pending', 'ACTIVE'];
  const sorted = statuses.map((status) => ({ status })).sort(compareConnectors);
  expect(sorted.map(({ status }) => status)).toEqual([
    'connected_pending',
    'active',
    'ACTIVE',
    'error',
    'expired',
    'disconnected',
    'Disconnected',
  ]);
  expect(statuses.filter(isConnectedConnectorStatus)).toEqual(['active', 'connected_pending', 'ACTIVE']);
});
