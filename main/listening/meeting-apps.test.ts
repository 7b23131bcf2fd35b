import { afterEach, expect, it, vi } from 'vitest';
import { isMeetingAppName, meetingAppAnalyticsToken, resolveDisplayName, resolveMeetingPromptName } from './meeting-apps.ts';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['Lark Meetings', 'lark'],
  ['Google Meet', 'google_meet'],
  ['com.tencent.meeting', 'tencent_meeting'],
  ['com.electron.lark', 'feishu'],
  ['company.thebrowser.browser', 'dia'],
  ['Google Chrome', 'google_chrome'],
  // Found by the names that are shown, which hold no keyword.
  ['Tencent Meeting', 'tencent_meeting'],
  ['腾讯会议', 'tencent_meeting'],
  ['Search', 'other'],
  ['', 'other'],
])('reports "%s" as "%s"', (name, token) => {
  expect(meetingAppAnalyticsToken(name)).toBe(token);
});

it('takes words for programs only as a whole', () => {
  expect(['Arc', 'Research', 'QQ.exe', 'qqmusic', 'Tim', 'Time Tracker', 'ZoomOpener'].map(isMeetingAppName)).toEqual([
    true,
    false,
    true,
    false,
    true,
    false,
    true,
  ]);
});

const entry = (name: string, bundleIdentifier = '') => ({ name, bundleIdentifier, processId: 1 });
const TENCENT = entry('腾讯会议', 'com.tencent.meeting');

it.each([
  ['win32', entry('WeMeetApp.exe'), 'en-US', 'WeMeetApp', 'Tencent Meeting'],
  ['win32', entry('WeMeetApp.exe'), 'zh-CN', 'WeMeetApp', '腾讯会议'],
  ['win32', entry('WeMeetApp.exe'), 'zh-Hans-HK', 'WeMeetApp', 'Tencent Meeting'],
  ['linux', entry('.exe', 'zoom'), 'en', '.exe', 'Zoom'],
  ['linux', entry('', 'teams-for-linux'), 'en', 'Microsoft Teams', 'Microsoft Teams'],
  ['linux', entry('Firefox', 'firefox'), 'en', 'Firefox', undefined],
  ['darwin', entry('Microsoft Teams classic', 'com.microsoft.teams'), 'en', 'Microsoft Teams classic', 'Microsoft Teams classic'],
  // A subsidiary process has no name of its own.
  ['darwin', entry('', 'com.tencent.meeting.audio'), 'en', '腾讯会议', '腾讯会议'],
])('on %s, calls %o in "%s" "%s", and asks about "%s"', (platform, running, language, shown, asked) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  const applications = [entry('Files'), TENCENT, entry('Sound', 'com.tencent.meeting.audio'), running];
  expect([resolveDisplayName(applications, running, language), resolveMeetingPromptName(applications, running, language)]).toEqual([
    shown,
    asked,
  ]);
});
