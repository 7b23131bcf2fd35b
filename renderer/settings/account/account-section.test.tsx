// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { DeviceSession } from '../../../common/server/api/user.ts';
import { startI18n } from '../../i18n/language.ts';
import type { DeviceControls, ProfileControls } from '../controls.ts';
import { AvatarControl } from './avatar-control.tsx';
import { DevicesTable } from './devices-table.tsx';
import { NameField } from './name-field.tsx';

beforeAll(startI18n);
afterEach(cleanup);

function showName(onSaveNickname?: ProfileControls['onSaveNickname']) {
  const field = (nickname: string) => <NameField nickname={nickname} profile={{ busy: null, onSaveNickname }} />;
  const { rerender } = render(field('Mara'));
  const input = screen.getByRole<HTMLInputElement>('textbox');
  return {
    input,
    type: (value: string) => fireEvent.change(input, { target: { value } }),
    leave: () => act(async () => fireEvent.blur(input)),
    changeElsewhere: (nickname: string) => rerender(field(nickname)),
  };
}

it.each([
  ['   ', 'Mara', []],
  [' Mara ', 'Mara', []],
  [' Captain ', 'Captain', [['Captain']]],
  ['refused', 'Mara', [['refused']]],
  ['broken', 'Mara', [['broken']]],
])('leaves the name field with “%s”', async (typed, shown, saved) => {
  const save = vi.fn(async (name: string) => {
    if (name === 'broken') throw new Error('No bridge');
    return name !== 'refused';
  });
  const { input, type, leave, changeElsewhere } = showName(save);
  type(typed);
  await leave();
  if (shown === 'Captain') changeElsewhere(shown);
  expect([input.value, save.mock.calls]).toEqual([shown, saved]);
  // Nothing is left unsaved, so that the field follows the account again.
  changeElsewhere('Ada');
  expect(input.value).toBe('Ada');
});

it('keeps what is being typed when the name changes elsewhere, until Escape takes it back', async () => {
  const save = vi.fn(async () => true);
  const { input, type, leave, changeElsewhere } = showName(save);
  changeElsewhere('Ada');
  expect(input.value).toBe('Ada');
  type('Cap');
  changeElsewhere('Grace');
  expect(input.value).toBe('Cap');
  fireEvent.keyDown(input, { key: 'Escape' });
  await leave();
  expect([input.value, save.mock.calls]).toEqual(['Grace', []]);
});

it('hands on a picture, also when it is picked twice', () => {
  const onPickAvatar = vi.fn();
  const { container } = render(<AvatarControl userInfo={undefined} profile={{ busy: null, onPickAvatar }} />);
  const picker = container.querySelector('input') as HTMLInputElement;
  const file = new File([''], 'me.png', { type: 'image/png' });
  for (const files of [[file], [], [file]]) fireEvent.change(picker, { target: { files } });
  expect([onPickAvatar.mock.calls, picker.value]).toEqual([[[file], [file]], '']);
});

const device = (session_id: string, fields: Partial<DeviceSession> = {}) =>
  ({
    session_id,
    device_type: 'ios_app',
    device_name: '',
    device_model: '',
    os_version: '',
    last_active_time: 0,
    ...fields,
  }) as DeviceSession;
const rows = () => screen.getAllByRole('row').map((row) => [...row.children].map(({ textContent }) => textContent));

it('names each device by what is known of it, and locks the others while one is signed out', () => {
  const sessions = [
    device('own', { is_current: true, device_name: 'Laptop', os_version: 'Linux 6' }),
    device('phone', { last_active_time: 1_767_139_200 }),
    device('tablet', { device_model: 'Tablet 4', last_active_time: 1_767_139_200 }),
  ];
  const controls: DeviceControls = { busySessionId: 'phone', loggingOutOthers: false, onLogoutDevice: () => {} };
  render(<DevicesTable devices={{ sessions, total: 3, max_devices: 0 }} controls={controls} />);
  expect(rows().slice(1)).toEqual([
    ['Laptop', 'Linux 6', 'Now', 'Current device'],
    ['ios_app', 'Not set', 'Dec 31, 2025', 'Log out'],
    ['Tablet 4', 'Not set', 'Dec 31, 2025', 'Log out'],
  ]);
  const buttons = screen.getAllByRole<HTMLButtonElement>('button');
  expect(buttons.map(({ disabled, ariaBusy }) => [disabled, ariaBusy])).toEqual([
    [true, 'true'],
    [true, null],
  ]);
});
