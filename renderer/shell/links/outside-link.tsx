import { i18n } from '../../../common/i18n/i18n.ts';
import type { RoutineStatusChange } from '../../../common/routine-records.ts';
import { sidekickListData } from '../../routines/routine-data.ts';
import { connectToolkit } from '../../tasks/task-actions.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { type DeepLinkParams, type DeepLinkTarget, parseDeepLink } from '../../ui/links/deep-link.ts';
import { notify } from '../../ui/notices/notify.ts';
import { findChat } from './chat-handoff.ts';
import styles from './outside-link.module.css';
import { isDangerousVerb, taskActionText } from './task-link.ts';

/**
 * Any web page can open a link of Zelu. One that speaks or presses a button in the user's name acts only after the user
 * has seen everything that it would send.
 */

type Message = Extract<DeepLinkTarget, { kind: 'message' }>;
type CardAction = Extract<DeepLinkTarget, { kind: 'card-action' }>;

/** One text that would be sent, with a label that says what it is. The question shows it in full. */
type Part = readonly [label: string, text: string];

interface Question {
  readonly title: string;
  readonly confirmLabel: string;
  readonly parts: readonly Part[];
  readonly isDangerous?: boolean;
}

/** Whether the user is asked before the link is followed. */
export const asksFirst = (link: string): boolean => ['message', 'card-action', 'task-action'].includes(parseDeepLink(link)?.kind ?? '');

/**
 * Answers whether the link may be followed. A message that names no chat goes to the one that `resumedChat` answers, or begins a
 * new one. `isCurrent` turns false when the user has left meanwhile.
 */
export async function mayFollowOutsideLink(
  link: string,
  resumedChat: () => number | undefined,
  isCurrent: () => boolean,
): Promise<boolean> {
  const target = parseDeepLink(link);
  const resumedChatId = resumedChat();
  if (target?.kind !== 'message' && target?.kind !== 'card-action') return true;
  let question: Question;
  try {
    question = await (target.kind === 'message' ? messageQuestion(target, resumedChatId) : buttonQuestion(target, resumedChatId));
  } catch {
    if (isCurrent()) notify.error(i18n.t('chat.card.actionError'));
    return false;
  }
  if (!isCurrent()) return false;
  const { title, confirmLabel, parts, isDangerous } = question;
  const isWanted = await confirm({
    title,
    confirmLabel,
    cancelLabel: i18n.t('common.cancel'),
    layout: 'spacious',
    tone: isDangerous ? 'danger' : 'default',
    description: (
      <>
        {i18n.t('link.outside.description')}
        {parts.map(([label, text]) => (
          <span key={label} className={styles.part}>
            <strong>{label}</strong>
            <span className={styles.text} dir="auto">
              {text}
            </span>
          </span>
        ))}
      </>
    ),
  });
  const isForShownChat = (target.kind === 'message' && target.chatId !== undefined) || resumedChat() === resumedChatId;
  // The user has agreed to a message to the chat that was named, and to no other.
  return isWanted && (isForShownChat || mayFollowOutsideLink(link, resumedChat, isCurrent));
}

const messageQuestion = async (message: Message, resumedChatId: number | undefined): Promise<Question> => ({
  title: i18n.t('link.outside.message.title'),
  confirmLabel: i18n.t('link.outside.message.confirm'),
  parts: await messageParts(message, resumedChatId),
});

async function buttonQuestion({ chatId, button, selection }: CardAction, resumedChatId: number | undefined): Promise<Question> {
  const [title, { isDangerous, parts }] = await Promise.all([chatTitle(chatId), effectOf(button, resumedChatId)]);
  const choice: Part[] = selection.length > 0 ? [[i18n.t('link.outside.button.selection'), selection.join(', ')]] : [];
  return {
    title: i18n.t('link.outside.button.title'),
    confirmLabel: i18n.t('link.outside.button.confirm'),
    isDangerous,
    parts: [[i18n.t('link.outside.button.card'), title], ...parts, ...choice],
  };
}

async function messageParts({ text, hiddenText, chatId }: Message, resumedChatId: number | undefined): Promise<Part[]> {
  const parts: Part[] = [
    [i18n.t('link.outside.message.chat'), await chatTitle(chatId ?? resumedChatId)],
    [i18n.t('link.outside.message.text'), text],
  ];
  if (hiddenText) parts.push([i18n.t('link.outside.message.hiddenText'), hiddenText]);
  return parts;
}

async function chatTitle(chatId: number | undefined): Promise<string> {
  if (chatId === undefined) return i18n.t('link.outside.message.newChat');
  const chat = await findChat(chatId);
  if (!chat) throw new Error('The user has no such chat');
  return chat.title.trim() || i18n.t('chat.session.untitled');
}

interface Effect {
  readonly parts: readonly Part[];
  readonly isDangerous: boolean;
}

/** Finds out what a card's button does. The button may itself be a link, which does something else than the card says. */
async function effectOf(button: string, resumedChatId: number | undefined): Promise<Effect> {
  const link = parseDeepLink(button);
  const effect = (text: string, isDangerous = false): Effect => ({
    parts: [[i18n.t('link.outside.button.effect'), text]],
    isDangerous,
  });
  const toolkit = connectToolkit(link);
  if (toolkit !== undefined) return effect(i18n.t('link.outside.button.connect', { name: toolkit }));
  if (link?.kind === 'message') return { parts: await messageParts(link, resumedChatId), isDangerous: false };
  if (link?.kind === 'task-action') return effect(taskActionText(link.idStr, link.action), isDangerousVerb(link.action));
  if (link?.kind === 'action' && link.name === 'sidekick-update-status') {
    return effect(await routineText(link.params), link.params.get('status')?.trim().toLowerCase() === 'closed');
  }
  return effect(button);
}

const ROUTINE_TEXTS = {
  active: 'link.outside.button.runRoutine',
  paused: 'link.outside.button.pauseRoutine',
  closed: 'link.outside.button.deleteRoutine',
} as const satisfies Record<RoutineStatusChange, string>;

async function routineText(params: DeepLinkParams): Promise<string> {
  const id = params.get('id')?.trim() ?? '';
  const status = params.get('status')?.trim().toLowerCase() ?? '';
  if (!(status in ROUTINE_TEXTS)) throw new Error('Invalid Routine status action');
  const { sidekicks } = await sidekickListData();
  const name = sidekicks.find((each) => each.id === id)?.name ?? id;
  return i18n.t(ROUTINE_TEXTS[status as RoutineStatusChange], { name });
}
