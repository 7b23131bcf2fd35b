/*
 * Turns a press on a card into either a change of place or a request to the server. `onAction`
 * asks `placeOf` first; if the action opens nothing, `runForCard` marks the card busy, runs
 * `submit`, reports a failure and frees the card. The set of busy cards belongs to the module, and
 * `chromeFor` reads it for the drawing. What follows a wait asks `isCurrent` first, since the user
 * may have left meanwhile.
 */
import { useCallback, useMemo } from 'react';
import { i18n } from '../../../../common/i18n/i18n.ts';
import { cleanText } from '../../../../common/loose-values.ts';
import { fetchResourceImageUrl, fetchResourceScreenshotUrl } from '../../../files/resource-pictures.ts';
import { markListeningRecapGenerating, noteRecapAction, retryListeningRecap } from '../../../recaps/cards/recap-actions.ts';
import { invalidationKey } from '../../../server/invalidation.ts';
import { notifyZeluQueryInvalidations } from '../../../server/revalidation.ts';
import { AccountStore, useStore } from '../../../store.ts';
import { parseDeepLink } from '../../../ui/links/deep-link.ts';
import { openCardReference } from '../../../ui/links/open-link.ts';
import { notify } from '../../../ui/notices/notify.ts';
import { listeningRecapTarget, type WorkspaceOpenTarget, workspaceEntityTarget } from '../../../workspace/navigation/targets.ts';
import { type CardSubmissionHandlers, submitCardAction } from '../actions/submit-card-action.ts';
import type { CardAction, CardNavigationTarget } from '../card-context.ts';
import { GENERIC_CARD_PAYLOAD_TYPE } from '../card-width.ts';
import type { LocalCard } from '../model/local-card.ts';
import type { ChatCardHost } from './card-host-context.ts';

/** What the buttons and links of a chat's cards do. */

type OpenRoute = (target: WorkspaceOpenTarget) => void;

/** The cards of which an action runs. It may outlast the page that the card stands on. */
const busyCards = new AccountStore<ReadonlySet<string>>(new Set());

/**
 * Makes a new set instead of changing the old one. The memo of `chromeFor` goes by the identity of
 * the set, so a change in place would leave the cards drawn as before.
 */
function setBusy(cardId: string, isBusy: boolean): void {
  const others = [...busyCards.getSnapshot()].filter((each) => each !== cardId);
  busyCards.set(new Set(isBusy ? [...others, cardId] : others));
}

/**
 * One id for the failures of all cards, so a later one replaces the notice on show. The host
 * controllers write the same text for failed to-do changes and have to be kept in step.
 */
const CARD_FAILURE = 'card-action';

/** Runs an action of a card. `isCurrent` turns false when the user who started it has left. */
async function runForCard(
  { cardId }: LocalCard,
  errorMessage: string,
  action: (isCurrent: () => boolean) => Promise<unknown>,
): Promise<void> {
  // Must be read before the first wait, so that it speaks of the user who pressed the button.
  const { isCurrent } = busyCards;
  setBusy(cardId, true);
  // What an earlier press has met no longer holds. Should this one fail, too, its notice comes on top.
  notify.dismiss(CARD_FAILURE);
  // A failed action ends here as a notice, so the promise is fulfilled either way and a caller may
  // drop it.
  try {
    await action(isCurrent);
  } catch {
    if (isCurrent()) notify.error(errorMessage, { id: CARD_FAILURE });
  } finally {
    // After the user has left, the store is no longer theirs, and a late answer must not write
    // into it.
    if (isCurrent()) setBusy(cardId, false);
  }
}

/**
 * Gives undefined where nothing can be opened, and `onNavigate` then does nothing. That happens
 * for a kind without a case of its own when the id is missing.
 */
export function toOpenTarget({ kind, id, recapId }: CardNavigationTarget): WorkspaceOpenTarget | undefined {
  switch (kind) {
    case 'topic':
      return id ? workspaceEntityTarget('topic', id) : 'memory.topic';
    case 'chronicle':
      return 'memory';
    case 'recap': {
      // A missing id becomes NaN and an empty one 0. Both fail the check below, as does `1.5`, and
      // lead to the general recap place; `12` passes and opens that recap.
      const listeningChatId = Number(id);
      if (!Number.isSafeInteger(listeningChatId) || listeningChatId <= 0) return 'memory.listening-recap';
      return listeningRecapTarget(listeningChatId, recapId);
    }
    default:
      return id ? workspaceEntityTarget(kind, id) : undefined;
  }
}

/** A link to the page of a task. It may leave out which one: then it is the card's own. */
const TASK_VIEW = /^zelu:\/\/(?:tasks?|action\/task[-_]view)(?![\w-])/i;

/** The place that an action opens. Undefined for one that does something else. */
function placeOf({ action }: CardAction, { payload }: LocalCard): WorkspaceOpenTarget | null | undefined {
  const link = parseDeepLink(action);
  if (link?.kind === 'detail') return workspaceEntityTarget(link.detail.type, link.detail.id);
  if (TASK_VIEW.test(action.trim())) {
    const taskId = cleanText(payload?.props?.id_str);
    // Null differs from undefined: the action is a link to a task, but no task is known.
    // `onAction` then neither opens nor submits anything.
    return taskId ? workspaceEntityTarget('task', taskId) : null;
  }
  return link?.kind === 'route' ? link.route : undefined;
}

/** Whether the user has to be told that an answer has arrived. Other cards show it themselves. */
export function shouldShowRecordedToast(type: string | undefined, { action, form }: Pick<CardAction, 'action' | 'form'>): boolean {
  // The notice is for generic cards with a form. A form that carries `episode_recap_action` is
  // left out, even if that value is null.
  if (type !== GENERIC_CARD_PAYLOAD_TYPE || !form || form.episode_recap_action !== undefined) return false;
  const link = parseDeepLink(action);
  // A plain word such as `ok` counts as an answer. Of the links, only an action named
  // `form-submit` does.
  return !link || (link.kind === 'action' && link.name === 'form-submit');
}

async function submit(
  card: LocalCard,
  action: CardAction,
  chatId: number | undefined,
  handlers: CardSubmissionHandlers,
  isCurrent: () => boolean,
) {
  const { cardId, type } = card;
  const { action: button, selection = [], form } = action;
  const result = await submitCardAction({ chatId, cardId, button, selection, form }, handlers);
  // For a user who has left there is neither a refresh nor a notice, although the server has
  // accepted the action.
  if (!isCurrent()) return;
  // The refresh isn't waited for and its failure is swallowed: the action itself has succeeded,
  // and an error here would make `runForCard` report the opposite.
  if (result) {
    void notifyZeluQueryInvalidations(new Set([invalidationKey.sidekickList, invalidationKey.sidekick(result.queryId)])).catch(() => {});
    const link = parseDeepLink(button);
    if (link?.kind === 'action' && link.params.get('status') === 'active') notify.success(i18n.t('chat.card.sidekick.confirmed'));
  }
  // The card's id is part of the notice id, so a second answer in one card replaces its notice,
  // while another card gets its own.
  if (shouldShowRecordedToast(type, action)) notify.success(i18n.t('chat.card.form.recorded'), { id: `card-form-recorded:${cardId}` });
}

type CardActionHandlers = Pick<ChatCardHost, 'loadResourceImageUrl' | 'loadResourceScreenshotUrl'> &
  Required<Pick<ChatCardHost, 'onAction' | 'onRetryListeningRecap' | 'onNavigate' | 'onOpenReference' | 'chromeFor'>>;

export function useChatCardActions(
  errorMessage: string,
  onOpenRoute: OpenRoute,
  onSendMessage: CardSubmissionHandlers['onSendMessage'],
  mainChatId: number | undefined,
): CardActionHandlers {
  // Subscribes to the set, so the hook runs again when a card becomes busy or free, even if
  // another page started the action.
  const busy = useStore(busyCards);
  // The owner chat falls back to `mainChatId` only when it is left out: in a host for chat 3, a
  // card taken over from chat 5 is submitted to chat 5.
  const onAction = useCallback(
    (card: LocalCard, action: CardAction, ownerChatId = mainChatId) => {
      const place = placeOf(action, card);
      if (place) return onOpenRoute(place);
      if (place === null) return undefined;
      // Runs at the press, before the request goes out. Its result is kept to mark the recap after
      // the server has agreed.
      const recap = noteRecapAction(card, action);
      return runForCard(card, errorMessage, async (isCurrent) => {
        // The message may be due only after a wait, so the check is made at the moment of sending
        // and not at the press.
        const handlers: CardSubmissionHandlers = { onSendMessage: (...message) => isCurrent() && onSendMessage(...message) };
        await submit(card, action, ownerChatId, handlers, isCurrent);
        // A rejected `submit` skips this line, so the recap keeps its former state when the
        // request fails.
        if (recap && isCurrent()) markListeningRecapGenerating(recap);
      });
    },
    [errorMessage, mainChatId, onOpenRoute, onSendMessage],
  );
  const onRetryListeningRecap = useCallback(
    (card: LocalCard, listeningChatId: number, recapId?: string) =>
      runForCard(card, errorMessage, async (isCurrent) => {
        // An empty or missing recap id is left out altogether. The same object serves the request
        // and the mark, so both mean the same recap.
        const recap = { listeningChatId, ...(recapId && { recapId }) };
        await retryListeningRecap(recap);
        if (isCurrent()) markListeningRecapGenerating(recap);
      }),
    [errorMessage],
  );
  // Kept apart from `chromeFor`, which changes with the busy set. These functions stay the same
  // objects while a card is busy, and what is built on them needn't be renewed.
  const handlers = useMemo(
    () => ({
      onAction,
      onRetryListeningRecap,
      onNavigate: (target: CardNavigationTarget) => {
        const place = toOpenTarget(target);
        if (place) onOpenRoute(place);
      },
      onOpenReference: openCardReference,
      loadResourceImageUrl: fetchResourceImageUrl,
      loadResourceScreenshotUrl: fetchResourceScreenshotUrl,
    }),
    [onAction, onRetryListeningRecap, onOpenRoute],
  );
  // Only `chromeFor` is renewed here when the busy set changes; the other members are carried over
  // as they are.
  return useMemo(() => ({ ...handlers, chromeFor: ({ cardId }) => (busy.has(cardId) ? { busy: true } : {}) }), [handlers, busy]);
}
