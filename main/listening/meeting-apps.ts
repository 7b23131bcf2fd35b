import { platform } from '../../platform/desktop/system.ts';
import type { ApplicationEntry } from '../../platform/meetings/sdk.ts';

/** The programs in which people meet, and what they are called. */

interface MeetingApp {
  /** What to look for in the name of a running program, in small letters. */
  readonly keyword: string;
  readonly displayName: string;
  /** The keyword counts only as a whole word of the name. */
  readonly match?: 'token';
  /** The name in simplified Chinese, where it is another one. */
  readonly localized?: { readonly zh: string };
  /** A browser: its meetings are held by web pages, so its name doesn't name the meeting's product. */
  readonly browser?: true;
}

const TENCENT_MEETING = { displayName: 'Tencent Meeting', localized: { zh: '腾讯会议' } };
const FEISHU = { displayName: 'Feishu', localized: { zh: '飞书' } };

/** The first that fits a name decides, so the order matters: an identifier may hold the name of another program. */
const meetingAppKeywords: readonly MeetingApp[] = [
  { keyword: 'zoom', displayName: 'Zoom' },
  { keyword: 'webex', displayName: 'Webex' },
  { keyword: 'meet', match: 'token', displayName: 'Google Meet' },
  { keyword: 'skype', displayName: 'Skype' },
  { keyword: '腾讯会议', ...TENCENT_MEETING },
  { keyword: 'tencentmeeting', ...TENCENT_MEETING },
  { keyword: 'com.tencent.meeting', ...TENCENT_MEETING },
  { keyword: 'wemeet', ...TENCENT_MEETING },
  { keyword: 'voov', displayName: 'VooV Meeting' },
  { keyword: 'facetime', displayName: 'FaceTime' },
  { keyword: 'teams', displayName: 'Microsoft Teams' },

  { keyword: '飞书', ...FEISHU },
  { keyword: 'feishu', ...FEISHU },
  { keyword: 'com.electron.lark', ...FEISHU },
  { keyword: 'lark', displayName: 'Lark' },
  { keyword: 'dingtalk', displayName: 'DingTalk', localized: { zh: '钉钉' } },
  { keyword: 'wechat', displayName: 'WeChat', localized: { zh: '微信' } },
  { keyword: 'qq', match: 'token', displayName: 'QQ' },
  { keyword: 'tim', match: 'token', displayName: 'TIM' },
  { keyword: 'slack', displayName: 'Slack' },
  { keyword: 'discord', displayName: 'Discord' },
  { keyword: 'telegram', displayName: 'Telegram' },
  { keyword: 'whatsapp', displayName: 'WhatsApp' },
  { keyword: 'messenger', displayName: 'Messenger' },
  { keyword: 'wire', displayName: 'Wire' },
  { keyword: 'classin', displayName: 'ClassIn' },
  { keyword: 'boardmix', displayName: 'boardmix' },
  { keyword: 'figma', displayName: 'Figma' },

  { keyword: 'chrome', displayName: 'Google Chrome', browser: true },
  { keyword: 'chromium', displayName: 'Chromium', browser: true },
  { keyword: 'safari', displayName: 'Safari', browser: true },
  { keyword: 'firefox', displayName: 'Firefox', browser: true },
  { keyword: 'edge', displayName: 'Microsoft Edge', browser: true },
  { keyword: 'arc', match: 'token', displayName: 'Arc', browser: true },
  { keyword: 'brave', displayName: 'Brave', browser: true },
  { keyword: 'opera', displayName: 'Opera', browser: true },
  { keyword: 'vivaldi', displayName: 'Vivaldi', browser: true },
  { keyword: 'dia', match: 'token', displayName: 'Dia', browser: true },
  { keyword: 'company.thebrowser', displayName: 'Dia', browser: true },
  { keyword: 'zen', match: 'token', displayName: 'Zen', browser: true },
];

function matchMeetingApp(name: string): MeetingApp | undefined {
  const lower = name.toLowerCase();
  const tokens = lower.split(/[^a-z0-9]+/);
  return meetingAppKeywords.find(({ keyword, match }) => (match === 'token' ? tokens.includes(keyword) : lower.includes(keyword)));
}

export const isMeetingAppName = (name: string): boolean => matchMeetingApp(name) !== undefined;

/** Where traditional characters are read, the English names are usual. */
const isSimplifiedChinese = (language: string) => /^zh/i.test(language) && !/-(hant|tw|hk|mo)\b/i.test(language);

const localizedDisplayName = ({ displayName, localized }: MeetingApp, language: string): string =>
  (isSimplifiedChinese(language) && localized?.zh) || displayName;

/** The name of a meeting's application in reports. */
export function meetingAppAnalyticsToken(name: string): string {
  const app = matchMeetingApp(name) ?? meetingAppKeywords.find((each) => each.displayName === name || each.localized?.zh === name);
  return app ? app.displayName.toLowerCase().replace(/[^a-z0-9]+/g, '_') : 'other';
}

/** The first of the names that is known decides, also when it is a browser's and so names no product. */
function meetingPromptAppName(names: readonly string[], language: string): string | undefined {
  const app = names.map(matchMeetingApp).find((each) => each !== undefined);
  return app && !app.browser ? localizedDisplayName(app, language) : undefined;
}

/** Without the ending of a program's file; a name that is nothing else stays. */
const cleanProcessName = (name: string): string => name.replace(/\.exe$/i, '').trim() || name;

/** The application that a program belongs to, by their identifiers. */
function bundleParentName(applications: readonly ApplicationEntry[], bundleIdentifier: string): string | undefined {
  const isParent = (entry: ApplicationEntry) =>
    entry.name !== '' && entry.bundleIdentifier !== '' && bundleIdentifier.startsWith(`${entry.bundleIdentifier}.`);
  return applications.find(isParent)?.name;
}

/** What a running program is called. */
export function resolveDisplayName(
  applications: readonly ApplicationEntry[],
  { name, bundleIdentifier }: ApplicationEntry,
  language: string,
): string {
  if (name !== '') return cleanProcessName(name);
  const app = matchMeetingApp(bundleIdentifier);
  return bundleParentName(applications, bundleIdentifier) ?? (app ? localizedDisplayName(app, language) : bundleIdentifier);
}

/** The product to name when asking about a meeting. On macOS it is what the system calls the application. */
export function resolveMeetingPromptName(
  applications: readonly ApplicationEntry[],
  { name, bundleIdentifier }: ApplicationEntry,
  language: string,
): string | undefined {
  const product = meetingPromptAppName([name, bundleIdentifier], language);
  if (product === undefined || platform() !== 'darwin') return product;
  return bundleParentName(applications, bundleIdentifier) ?? (name || product);
}
