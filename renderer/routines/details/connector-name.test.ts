import { expect, it } from 'vitest';
import { connectorName } from './connector-name.ts';

it.each([
  ['google_calendar', 'Google Calendar'],
  ['googledrive', 'Google Drive'],
  ['google', 'Google'],
  ['microsoft-teams', 'Microsoft Teams'],
  ['__notion ', 'Notion'],
])('calls "%s" "%s"', (slug, name) => {
  expect(connectorName(slug)).toBe(name);
});
