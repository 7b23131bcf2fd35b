// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { ConnectorEntry } from '../../../common/services/connector.ts';
import type { ConnectorApiKeyDrafts } from '../../connectors/api-key-drafts.ts';
import { type ConnectorView, connectorForView } from '../../connectors/connectors.ts';
import type { ConnectorControls } from '../../connectors/use-connector-controls.ts';
import { startI18n } from '../../i18n/language.ts';
import { ConnectorsSection } from './connectors-section.tsx';
import type { DeviceCalendarControls } from './use-device-calendar.ts';

beforeAll(startI18n);
afterEach(cleanup);

const app = (name: string, status: string, more: Partial<ConnectorView> = {}): ConnectorView => ({
  ...connectorForView(ConnectorEntry.create({ name })),
  status,
  ...more,
});
const calendar = (status: DeviceCalendarControls['status']) => ({ status, requesting: false, onConnect: vi.fn(), onDisconnect: vi.fn() });
const NO_DRAFTS: ConnectorApiKeyDrafts = { openName: null, values: {}, onOpen: vi.fn(), onClose: vi.fn(), onChange: vi.fn() };

interface Shown {
  connectors: ConnectorView[];
  controls?: Partial<ConnectorControls>;
  drafts?: Partial<ConnectorApiKeyDrafts>;
  deviceCalendar?: DeviceCalendarControls;
}

function show({ connectors, controls, drafts, deviceCalendar }: Shown) {
  render(
    <ConnectorsSection
      connectors={connectors}
      controls={{ busyName: null, authorizingName: null, ...controls }}
      apiKeyDrafts={{ ...NO_DRAFTS, ...drafts }}
      deviceCalendar={deviceCalendar}
    />,
  );
}

it.each([
  ['connected', ['active', 'apple_calendar', 'error', 'expired', 'disconnected', 'unknown']],
  ['denied', ['active', 'error', 'expired', 'disconnected', 'unknown', 'apple_calendar']],
] as const)('lists what is connected first, then what needs the user, with a calendar that is %s', (status, names) => {
  const connectors = ['disconnected', 'error', 'active', 'unknown', 'expired'].map((each) => app(each, each));
  show({ connectors, deviceCalendar: calendar(status) });
  expect(screen.getAllByRole('listitem').map((row) => row.dataset.connector)).toEqual(names);
  expect([screen.getByText('Reauthorize'), screen.getByText('Connection error')]).toHaveLength(2);
});

it('holds still while another app is connected, but for the calendar of this computer', () => {
  const onConnectApiKey = vi.fn();
  const onStartAuthorization = vi.fn();
  show({
    connectors: [app('notes', 'disconnected'), app('slack', 'disconnected')],
    controls: { busyName: 'slack', onStartAuthorization, onConnectApiKey },
    drafts: { openName: 'notes', values: { notes: 'k' } },
    deviceCalendar: calendar('notConnected'),
  });
  fireEvent.submit(screen.getByLabelText('API key'));
  fireEvent.keyDown(screen.getByLabelText('API key'), { key: 'Escape' });
  expect([onConnectApiKey.mock.calls, vi.mocked(NO_DRAFTS.onClose).mock.calls]).toEqual([[], []]);
  const free = screen.getAllByRole<HTMLButtonElement>('button').filter(({ disabled, dataset }) => !disabled && dataset.size);
  expect(free.map((button) => button.getAttribute('aria-label'))).toEqual(['Connect — Apple Calendar']);
});

it('tells at length what an app is for, and lets no link lead but to the web', async () => {
  const detail = app('mail', 'unknown', {
    long_description: 'Reads your mail.',
    key_features: [
      { title: 'Answers', description: 'from your mail' },
      { title: '', description: '' },
    ],
    tools: ['Search', '', 'Read'],
    author: { name: 'Ana', url: 'javascript:alert(1)' },
    connector_url: 'file:///etc/passwd',
    links: [
      { label: 'More', url: 'https://a.example' },
      { label: 'Less', url: 'sms:1' },
    ],
  });
  const onLoadDetail = vi.fn().mockRejectedValueOnce(new Error('away')).mockResolvedValue(detail);
  const onOpenDetailLink = vi.fn();
  show({ connectors: [app('mail', 'active', { account_email: 'a@a.example' })], controls: { onLoadDetail, onOpenDetailLink } });
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'mail' })));
  const dialog = within(screen.getByRole('dialog', { name: 'mail' }));
  dialog.getByText('Couldn’t load connector details.');
  await act(async () => fireEvent.click(dialog.getByRole('button', { name: 'Retry' })));
  for (const text of ['a@a.example', 'Reads your mail.', 'Tools (2)', 'Search; Read', 'Ana']) dialog.getByText(text);
  const links = dialog.getAllByRole<HTMLAnchorElement>('link');
  expect(links.map(({ href }) => href)).toEqual(['https://a.example/']);
  fireEvent.click(links[0] as HTMLElement);
  expect(onOpenDetailLink).toHaveBeenCalledExactlyOnceWith('https://a.example/');
});
