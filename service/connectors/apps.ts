import { ConnectorAuthType } from '../../common/native-enumerations.ts';
import type { ArchiveKind } from '../correspondence/message.ts';
import { type ServiceText, say } from '../i18n/texts.ts';

/** The apps that can be connected, and bundles that connect several at once. */

const { CONNECTOR_AUTH_TYPE_OAUTH2, CONNECTOR_AUTH_TYPE_API_KEY, CONNECTOR_AUTH_TYPE_NO_AUTH, CONNECTOR_AUTH_TYPE_NATIVE } =
  ConnectorAuthType;

export interface App {
  readonly name: string;
  readonly displayName: string;
  /** What it holds, for the list of apps. That of apps on trial stands here as it is. */
  readonly holds: ServiceText | { readonly inEnglish: string };
  readonly category: string;
  readonly authType: number;
  /** Only for apps that are connected by a key. */
  readonly key?: { readonly form: RegExp; readonly description: string };
  /** What the user allows in the browser, one after the other; the last of them connects the app. */
  readonly steps?: readonly string[];
  /** Only for apps that the user writes to. */
  readonly messaging?: { readonly platform: string; readonly recipient: string };
  /** Whether it holds meetings. Its user can choose a calendar file for it. */
  readonly hasCalendar?: boolean;
  /** Only for apps that hold mails or messages: the archive of them that its user can choose. */
  readonly archive?: ArchiveKind;
  /** What can be asked once it is connected. */
  readonly example?: string;
  /** Where its users get such files. */
  readonly source?: { readonly label: string; readonly url: string };
  /** Only for bundles. */
  readonly connects?: readonly string[];
}

/** The step in which the user allows Zelu to use an app. */
export const AUTH_STEP = 'auth';

const MEETINGS_EXAMPLE = 'When do I meet Anna?';
const TAKEOUT = { label: 'Google Takeout', url: 'https://takeout.google.com/' };

const browser = { authType: CONNECTOR_AUTH_TYPE_OAUTH2, steps: [AUTH_STEP] };

/** Offered to every account, in this order. */
export const APPS: readonly App[] = [
  {
    ...browser,
    name: 'outlook',
    displayName: 'Outlook',
    holds: 'app.holds.mailAndCalendar',
    category: 'email',
    hasCalendar: true,
    example: MEETINGS_EXAMPLE,
  },
  {
    ...browser,
    name: 'gmail',
    displayName: 'Gmail',
    holds: 'app.holds.mail',
    category: 'email',
    archive: 'mailbox',
    example: 'What did the caterer write about the price?',
    source: TAKEOUT,
  },
  {
    ...browser,
    name: 'googlecalendar',
    displayName: 'Google Calendar',
    holds: 'app.holds.calendar',
    category: 'calendar',
    hasCalendar: true,
    example: MEETINGS_EXAMPLE,
    source: TAKEOUT,
  },
  {
    ...browser,
    name: 'slack',
    displayName: 'Slack',
    holds: 'app.holds.messages',
    category: 'messaging',
    archive: 'workspace',
    example: 'What did Ben write about the launch?',
  },
];

/** One of each further kind. They stand for nothing real, so only operators offer them, to single accounts. */
export const TRIAL_APPS: readonly App[] = [
  {
    name: 'trialkey',
    displayName: 'Trial by key',
    holds: { inEnglish: 'Connected by a key' },
    category: 'trial',
    authType: CONNECTOR_AUTH_TYPE_API_KEY,
    key: { form: /^trial_[a-z0-9]{16}$/i, description: 'It begins with "trial_", and 16 letters or digits follow.' },
  },
  {
    name: 'trialopen',
    displayName: 'Trial without a key',
    holds: { inEnglish: 'Connected by one press' },
    category: 'trial',
    authType: CONNECTOR_AUTH_TYPE_NO_AUTH,
  },
  {
    name: 'trialsteps',
    displayName: 'Trial in two steps',
    holds: { inEnglish: 'Connected step by step' },
    category: 'trial',
    authType: CONNECTOR_AUTH_TYPE_NATIVE,
    steps: ['terms', AUTH_STEP],
  },
  {
    name: 'trialmessages',
    displayName: 'Trial by message',
    holds: { inEnglish: 'Connected by a message' },
    category: 'trial',
    authType: ConnectorAuthType.CONNECTOR_AUTH_TYPE_MESSAGING,
    messaging: { platform: 'sms', recipient: '+15550100' },
  },
];

/** Stands for the many that a longer list would hold. */
export const OTHER_APP: App = { ...browser, name: 'other', displayName: 'App', holds: { inEnglish: 'One of many' }, category: 'trial' };

export const TRIAL_BUNDLES: readonly App[] = [
  {
    ...browser,
    name: 'google',
    displayName: 'Google',
    holds: 'app.holds.mailAndCalendar',
    category: 'bundle',
    connects: ['gmail', 'googlecalendar'],
  },
];

export const findApp = (name: string): App | undefined => [...APPS, ...TRIAL_APPS, ...TRIAL_BUNDLES].find((app) => app.name === name);

export const describeApp = ({ holds }: App): string => (typeof holds === 'string' ? say(holds) : holds.inEnglish);

/** What is connected along with the app: itself, or the apps of a bundle. */
export const partsOf = (app: App): readonly App[] => app.connects?.flatMap((name) => findApp(name) ?? []) ?? [app];

/** The one among them that holds meetings. */
export const calendarOf = (app: App): App | undefined => partsOf(app).find(({ hasCalendar }) => hasCalendar);

/** The one among them that holds mails or messages. */
export const archivedOf = (app: App): App | undefined => partsOf(app).find(({ archive }) => archive);
