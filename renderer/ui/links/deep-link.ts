import { DEEP_LINK_PREFIX, decodeWord, toKey } from '../../../common/deep-links.ts';

/**
 * The grammar of application links ("zelu://…"): a link becomes a target, or nothing.
 * Links come from anywhere, so this only reads; what a target does is decided where links are routed.
 */

export type DeepLinkRoute =
  'for-you' | 'sidekick' | 'memory' | 'memory.topic' | 'memory.file' | 'memory.people' | 'memory.skill' | 'memory.about-you';

export type DetailType = 'resource' | 'capture' | 'topic' | 'task' | 'sidekick' | 'file' | 'people' | 'skill';

export const TASK_SCHEME_ACTIONS = ['accept', 'cancel', 'dismiss', 'pause', 'resume', 'retry', 'respond', 'done', 'failed'] as const;
export type TaskSchemeAction = (typeof TASK_SCHEME_ACTIONS)[number];

export const SETTINGS_SECTIONS = ['account', 'general', 'connectors'] as const;
export type SettingsSection = (typeof SETTINGS_SECTIONS)[number];

export type DeepLinkParams = ReadonlyMap<string, string>;

export type DeepLinkTarget =
  | { readonly kind: 'route'; readonly route: DeepLinkRoute }
  | { readonly kind: 'detail'; readonly detail: { readonly type: DetailType; readonly id: string; readonly title?: string } }
  | { readonly kind: 'task-action'; readonly action: TaskSchemeAction; readonly idStr: string }
  | { readonly kind: 'message'; readonly text: string; readonly chatId?: number; readonly hiddenText?: string }
  | {
      readonly kind: 'card-action';
      readonly chatId: number;
      readonly cardId: string;
      readonly button: string;
      readonly selection: readonly string[];
    }
  | { readonly kind: 'action'; readonly name: string; readonly params: DeepLinkParams }
  | { readonly kind: 'listening-recap'; readonly chatId: number; readonly recapId?: string }
  | { readonly kind: 'routine-share'; readonly token: string }
  | { readonly kind: 'agent-connect'; readonly handoff: string }
  | { readonly kind: 'settings'; readonly section?: SettingsSection };

export function isZeluDeepLink(href: string | null | undefined): boolean {
  return !!href && href.trim().toLowerCase().startsWith(DEEP_LINK_PREFIX);
}

export function parseDeepLink(url: unknown): DeepLinkTarget | null {
  if (typeof url !== 'string' || !isZeluDeepLink(url)) return null;
  const [link = ''] = url.trim().slice(DEEP_LINK_PREFIX.length).split('#', 1);
  const queryStart = link.indexOf('?');
  const path = queryStart < 0 ? link : link.slice(0, queryStart);
  const params = parseQuery(queryStart < 0 ? '' : link.slice(queryStart + 1));
  // Split before decoding: an escaped slash belongs to its segment.
  const [page, ...segments] = path
    .split('/')
    .map((segment) => decodeWord(segment).trim())
    .filter(Boolean);
  return PAGES.get(toKey(page))?.(segments, params) ?? null;
}

/** Whether following a link only shows something that the user has. */
export function isOpeningLink(url: string): boolean {
  const kind = parseDeepLink(url)?.kind;
  return kind === 'route' || kind === 'detail' || kind === 'listening-recap';
}

/** One line for logs, without the words of a message and without tokens. */
export function describeDeepLink(target: DeepLinkTarget | null): string {
  return target ? toOneLine(describe(target)) : 'unrecognized';
}

/** A link's words must not pass for log entries of their own. */
export const toOneLine = (text: string): string => text.replace(/[\r\n\u2028\u2029]+/g, ' ');

function describe(target: DeepLinkTarget): string {
  switch (target.kind) {
    case 'route':
      return `route:${target.route}`;
    case 'detail':
      return `detail:${target.detail.type}#${target.detail.id}`;
    case 'task-action':
      return `task-action:${target.action} id_str=${target.idStr}`;
    case 'message':
      return `message:len=${target.text.length}${target.hiddenText ? '+hidden' : ''}`;
    case 'card-action': {
      // It can be a link that sends a message.
      const button = isZeluDeepLink(target.button) ? describeDeepLink(parseDeepLink(target.button)) : target.button;
      return `card-action:${button} card=${target.cardId} chat=${target.chatId}`;
    }
    case 'action':
      return `action:${target.name}`;
    case 'settings':
      return `settings:${target.section ?? 'default'}`;
    default:
      return target.kind;
  }
}

// Pages

/** Reads what follows the page's name. */
type Page = (segments: readonly string[], params: DeepLinkParams) => DeepLinkTarget | null;

const route =
  (name: DeepLinkRoute): Page =>
  () => ({ kind: 'route', route: name });

/** A page that shows one entity. The parameters name it, or else the path; without a name `list` opens. */
const entity =
  (type: DetailType, idParams: readonly string[], list: DeepLinkRoute): Page =>
  (segments, params) => {
    const id = firstParam(params, idParams) ?? pathId(segments);
    return id ? detail(type, id, params) : { kind: 'route', route: list };
  };

/** An entity that only the parameters can name. */
const queriedEntity =
  (type: DetailType, idParams: readonly string[]): Page =>
  (_, params) => {
    const id = firstParam(params, idParams);
    return id ? detail(type, id, params) : null;
  };

const memoryTopic = entity('topic', ['topic_id', 'topicId', 'id'], 'memory.topic');
const memoryFile = entity('file', ['file_id', 'fileId', 'id'], 'memory.file');
const memorySkill = entity('skill', ['skill_id', 'skillId', 'id'], 'memory.skill');

const MEMORY_PAGES: ReadonlyMap<string, Page> = new Map([
  ['topic', memoryTopic],
  ['topics', memoryTopic],
  ['file', memoryFile],
  ['files', memoryFile],
  ['people', entity('people', ['person_id', 'personId', 'id'], 'memory.people')],
  ['skill', memorySkill],
  ['skills', memorySkill],
  ['about', route('memory.about-you')],
  ['about-you', route('memory.about-you')],
]);

const memory: Page = ([module, ...segments], params) => (MEMORY_PAGES.get(toKey(module)) ?? route('memory'))(segments, params);

/**
 * Tokens and handoffs are put into server paths, so only this form passes.
 * They are taken from the query alone, because the paths of received links are logged.
 */
const OPAQUE_TOKEN = /^[\w-]{1,128}$/;

function opaqueToken(params: DeepLinkParams, names: readonly string[]): string | null {
  const token = firstParam(params, names);
  return token && OPAQUE_TOKEN.test(token) ? token : null;
}

const routineShare: Page = (_, params) => {
  const token = opaqueToken(params, ['k', 'token']);
  return token ? { kind: 'routine-share', token } : null;
};

const agentConnect: Page = (_, params) => {
  const handoff = opaqueToken(params, ['request']);
  return handoff ? { kind: 'agent-connect', handoff } : null;
};

const settings: Page = ([module]) => {
  const section = SETTINGS_SECTIONS.find((name) => name === toKey(module));
  return { kind: 'settings', ...(section && { section }) };
};

const listening: Page = ([module], params) => {
  const chatId = toChatId(firstParam(params, ['listening_chat_id']));
  if (toKey(module) !== 'recap' || !chatId) return null;
  const recapId = firstParam(params, ['recap_id']);
  return { kind: 'listening-recap', chatId, ...(recapId && { recapId }) };
};

const topic = entity('topic', ['id', 'topic_id', 'topicId'], 'memory.topic');
const task = entity('task', ['id', 'task_id', 'taskId', 'id_str', 'idStr'], 'for-you');

const PAGES: ReadonlyMap<string, Page> = new Map([
  ['action', action],
  ['resource', queriedEntity('resource', ['id', 'resource_id', 'resourceId'])],
  ['capture', queriedEntity('capture', ['id', 'capture_id', 'captureId'])],
  ['topic', topic],
  ['topics', topic],
  ['task', task],
  ['tasks', task],
  ['sidekick', entity('sidekick', ['id', 'sidekick_id', 'sidekickId'], 'sidekick')],
  ['memory', memory],
  ['todo', route('for-you')],
  ['for-you', route('for-you')],
  ['foryou', route('for-you')],
  ['home', route('for-you')],
  ['listening', listening],
  ['listening-chat', (_, params) => ({ kind: 'action', name: 'listening-chat', params })],
  ['routine-share', routineShare],
  ['agent-connect', agentConnect],
  ['settings', settings],
  ['profile', () => ({ kind: 'settings', section: 'account' })],
]);

// Actions

function action([segment]: readonly string[], params: DeepLinkParams): DeepLinkTarget | null {
  const name = toKey(segment);
  if (!name) return null;
  if (name === 'message') return message(params);
  return taskAction(name, params) ?? cardAction(name, params) ?? { kind: 'action', name, params };
}

function message(params: DeepLinkParams): DeepLinkTarget | null {
  const text = firstParam(params, ['text', 'message', 'q']);
  const chat = firstParam(params, ['chat_id', 'chatId']);
  const chatId = toChatId(chat);
  // A chat that can't be read must not turn into a message to another one.
  if (!text || (chat && !chatId)) return null;
  const hiddenText = firstParam(params, ['hidden_text', 'hiddenText']);
  return { kind: 'message', text, ...(chatId && { chatId }), ...(hiddenText && { hiddenText }) };
}

function taskAction(name: string, params: DeepLinkParams): DeepLinkTarget | null {
  const idStr = firstParam(params, ['id_str', 'idStr', 'id']);
  if (!idStr) return null;
  if (name === 'task-view') return { kind: 'detail', detail: { type: 'task', id: idStr } };
  const verb = TASK_SCHEME_ACTIONS.find((each) => name === `task-${each}`);
  return verb ? { kind: 'task-action', action: verb, idStr } : null;
}

function cardAction(name: string, params: DeepLinkParams): DeepLinkTarget | null {
  const chatId = Number(firstParam(params, ['chat_id', 'chatId']));
  const cardId = firstParam(params, ['card_id', 'cardId']);
  const unnamed = name === 'card-action' || name === 'card';
  const button = firstParam(params, ['button', 'action', 'cta', 'value']) ?? (unnamed ? undefined : name);
  if (!Number.isFinite(chatId) || !cardId || !button) return null;
  const selection = (firstParam(params, ['selection', 'selected', 'option', 'options']) ?? '')
    .split(',')
    .map((each) => each.trim())
    .filter(Boolean);
  return { kind: 'card-action', chatId, cardId, button, selection };
}

// Words

function parseQuery(query: string): DeepLinkParams {
  const params = new Map<string, string>();
  for (const piece of query.split('&')) {
    const [key = ''] = piece.split('=', 1);
    const name = decodeWord(key).trim();
    if (name) params.set(name, decodeWord(piece.slice(key.length + 1)));
  }
  return params;
}

/** The first of these parameters that isn't blank. */
function firstParam(params: DeepLinkParams, names: readonly string[]): string | undefined {
  for (const name of names) {
    const value = params.get(name)?.trim();
    if (value) return value;
  }
  return undefined;
}

/** "t1" of both "task/t1" and "task/detail/t1". Ids in paths arrive escaped twice. */
function pathId([first = '', second = '']: readonly string[]): string {
  const named = ['detail', 'preview'].includes(toKey(first));
  return decodeWord(named ? second : first).trim();
}

function toChatId(text: string | undefined): number | undefined {
  const number = Number(text);
  return Number.isSafeInteger(number) && number > 0 ? number : undefined;
}

function detail(type: DetailType, id: string, params: DeepLinkParams): DeepLinkTarget {
  const title = firstParam(params, ['title', 'name']);
  return { kind: 'detail', detail: { type, id, ...(title && { title }) } };
}
