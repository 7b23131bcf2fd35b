// @vitest-environment jsdom
import Laptop from 'lucide-react/icons/laptop';
import Smartphone from 'lucide-react/icons/smartphone';
import Watch from 'lucide-react/icons/watch';
import { beforeAll, expect, it } from 'vitest';
import { connectorInitials, fallbackLogoColor } from '../connectors/app-row.tsx';
import { startI18n } from '../i18n/language.ts';
import {
  apiBaseUrlValue,
  checkSubtitle,
  emptyDiagnosticsData,
  formatDiagnosticValue,
  formatTime,
  serverEnvironmentLabel,
} from './diagnostics/diagnostics-values.ts';
import { deviceIcon, safeUrl } from './display.ts';
import { nativeMicrophoneRow } from './general/permission-status.ts';

beforeAll(startI18n);

const server = { ...emptyDiagnosticsData(), serverConfigured: true, apiBaseUrl: 'https://a.example' };

it.each<[what: string, shown: () => unknown, expected: unknown]>([
  ['an iPhone', () => deviceIcon('iPhone'), Smartphone],
  ['a watch with a phone’s system', () => deviceIcon('android_watch'), Watch],
  ['a computer', () => deviceIcon('Windows'), Laptop],
  ['a web address', () => safeUrl('HTTPS://A.example'), 'https://a.example/'],
  ['an address for letters', () => safeUrl('mailto:a@a.example'), undefined],
  ['a path', () => safeUrl('/a'), undefined],
  ['initials of a name with parts', () => connectorInitials({ display_name: '', name: 'google_calendar' }), 'GC'],
  ['initials of one word', () => connectorInitials({ display_name: 'Slack', name: 'x' }), 'S'],
  ['the colour of "slack"', () => fallbackLogoColor('slack'), 'var(--zelu-color-blue-500)'],
  ['the colour of "gmail"', () => fallbackLogoColor('gmail'), 'var(--zelu-color-emerald-500)'],
  ['the colour of "notion"', () => fallbackLogoColor('notion'), 'var(--zelu-color-purple-600)'],
  ['nothing', () => formatDiagnosticValue(''), 'Not set'],
  ['zero', () => formatDiagnosticValue(0), '0'],
  ['a server that is nobody’s business', () => apiBaseUrlValue(server, false), '•'.repeat(12)],
  ['a revealed server', () => apiBaseUrlValue(server, true), 'https://a.example'],
  ['no server', () => apiBaseUrlValue(emptyDiagnosticsData(), true), 'Server is not configured.'],
  ['a server of one’s own', () => serverEnvironmentLabel('mine'), 'Custom'],
  ['a check that hasn’t run', () => checkSubtitle({ detail: '', durationMs: null, checkedAt: null }), 'Not run yet'],
  ['a quick check', () => checkSubtitle({ detail: 'OK', durationMs: 0.2, checkedAt: 'soon' }), 'OK · 0 ms · soon'],
  ['what is no time', () => formatTime('soon'), 'soon'],
  ['a microphone that is blocked', () => nativeMicrophoneRow({ status: 'denied', canRequest: false }).blocked, true],
])('shows %s', (_, shown, expected) => expect(shown()).toBe(expected));
