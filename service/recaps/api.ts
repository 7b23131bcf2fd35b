import * as v from 'valibot';
import type { Implementation } from '../../common/service-host.ts';
import {
  EditRecapResponse,
  FetchRecapCardsResponse,
  FetchRecapFishboneResponse,
  FetchRecapListResponse,
  MarkRecapsReadResponse,
  Recap,
  RecapNowResponse,
} from '../../common/services/recap.ts';
import { sleep } from '../../common/time.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, optionalText, sessionName, text } from '../input.ts';
import { NO_SUCH_LISTENING, type Session } from '../listening/sessions.ts';
import { listeningRoutines } from './listening-routines.ts';
import { followMeetingNames } from './meeting-names.ts';
import { nativeArtifact } from './native-artifact.ts';
import { RecapCards, toCardMessage } from './recap-cards.ts';
import { toRow, toTree } from './recaps.ts';
import { nativeSharing } from './share.ts';
import { markChatRead, RecapWriter } from './writer.ts';

const CHANGED = 40902;

const Reference = v.object({ listening_chat_id: integer, recap_id: optionalText });
const CardsRequest = v.object({ recap_refs: v.optional(v.array(Reference)), listening_chat_ids: v.optional(v.array(integer)) });
const RetryRequest = v.object({ ...sessionName, recap_id: optionalText });
/** The home page names the recap as it was told of it. */
const HomeRecap = v.object({
  recording: v.object({ listening_id: sessionName.listening_id, listening_chat_id: sessionName.chat_id }),
  ...{ recap_id: optionalText, display_revision: v.union([text, integer]) },
});
const ViewedRequest = v.union([v.object({ recap: HomeRecap }), v.object({ ...Reference.entries, content_version: integer })]);

const REFUSALS = {
  not_found: 'There is no such recap.',
  not_ready: 'The recap is still being written.',
  conflict: 'The recap has changed meanwhile.',
};

const HOLD_CHECK_MS = 100;

/** The recaps of listening sessions. */
export function recaps(context: ServiceContext): void {
  const { agent, broker, native, chats, listenings, recaps, control, accountOf } = context;
  const cards = new RecapCards(context);
  const release = async () => {
    while (control.get('holdRecaps')) await sleep(HOLD_CHECK_MS);
  };
  const writer = new RecapWriter({ ...context, takeFailure: () => control.take('failRecap') === true, release });
  followMeetingNames(context);

  /** For native methods, which name a session by its id or by its chat. */
  const withSession = <T>(
    named: { readonly listeningId: string; readonly chatId: string },
    { accessToken }: Caller,
    answer: { create(fields: object): T },
    run: (session: Session) => object,
  ): T => {
    const session = listenings.find(accountOf(accessToken), named);
    return answer.create(session ? run(session) : { error: NO_SUCH_LISTENING });
  };

  const fromHome = (account: number, { recording, recap_id, display_revision }: v.InferOutput<typeof HomeRecap>) => {
    const { listening_id: listeningId, listening_chat_id: chatId } = recording;
    return { chat: listenings.require(account, { listeningId, chatId }).chat, recap_id, content_version: Number(display_revision) };
  };

  const markRead = (account: number, id: number, ids: readonly string[]): string[] =>
    broker.commit(() => {
      const chat = chats.find(account, id);
      if (chat && ids.includes('')) markChatRead(chats, chat);
      return recaps.markRead(account, id, ids);
    });

  const methods: Implementation<typeof Recap, Caller> = {
    recapNow: (named, caller) =>
      withSession(named, caller, RecapNowResponse, (session) => {
        const begun = writer.writeNow(session);
        if ('error' in begun) return begun;
        return { status: begun.status, recapId: begun.id, startedAt: begun.started_at, endAt: begun.end_at, row: toRow(begun) };
      }),
    fetchRecapList: (named, caller) =>
      withSession(named, caller, FetchRecapListResponse, ({ account, chat }) => ({ items: recaps.list(account, chat).map(toRow) })),
    fetchRecapCards: ({ recapIds, ...named }, caller) =>
      withSession(named, caller, FetchRecapCardsResponse, ({ account, chat }) => {
        const ids = recapIds.length > 0 ? recapIds : [''];
        return { cards: ids.flatMap((id) => cards.find(account, { chat, id }) ?? []).map(toCardMessage) };
      }),
    markRecapsRead: ({ recapIds, ...named }, caller) =>
      withSession(named, caller, MarkRecapsReadResponse, ({ account, chat }) => ({
        readRecapIds: markRead(account, chat, recapIds),
      })),
    fetchRecapFishbone: ({ recapId: id, ...named }, caller) =>
      withSession(named, caller, FetchRecapFishboneResponse, ({ account, chat }) => {
        const recap = recaps.find(account, { chat, id });
        return { fishbone: recap && { chatId: String(chat), updatedAt: recap.updated_at, tree: toTree(recap) } };
      }),
    editRecap: ({ recapId: id, expectedUpdatedAt, title, summary, body, ...named }, caller) =>
      withSession(named, caller, EditRecapResponse, ({ account, chat }) => {
        const edited = recaps.edit(account, { chat, id }, expectedUpdatedAt, { title, summary, body });
        if (typeof edited === 'string') return { reason: edited, error: REFUSALS[edited] };
        const session = id ? undefined : chats.find(account, chat);
        if (session && edited.title && session.title !== edited.title) chats.rename(session, edited.title);
        return { ...edited, updatedAt: edited.updated_at, contentVersion: edited.content_version };
      }),
  };
  native.add(Recap, { ...methods, ...listeningRoutines(context), ...nativeSharing(context), ...nativeArtifact(context) });

  agent
    .on('POST /agent/chat-listening-recap', CardsRequest, ({ account, body }) => {
      const refs = body.recap_refs ?? (body.listening_chat_ids ?? []).map((id) => ({ listening_chat_id: id, recap_id: undefined }));
      return { items: refs.map(({ listening_chat_id: chat, recap_id: id }) => cards.find(account, { chat, id }) ?? null) };
    })
    .on('POST /agent/chat-listening-recap-retry', RetryRequest, ({ account, body }) => {
      const { chat } = listenings.require(account, { listeningId: body.listening_id, chatId: body.chat_id });
      const recap = writer.retry(account, { chat, id: body.recap_id });
      if (!recap) throw new ApiFailure(NOT_FOUND, REFUSALS.not_found);
      return { status: recap.status };
    })
    .on('POST /agent/chat-listening-recap-viewed', ViewedRequest, ({ account, body }) => {
      const { chat, recap_id, content_version } =
        'recap' in body ? fromHome(account, body.recap) : { ...body, chat: body.listening_chat_id };
      const recap = recaps.find(account, { chat, id: recap_id });
      if (!recap) throw new ApiFailure(NOT_FOUND, REFUSALS.not_found);
      const current_content_version = recap.content_version;
      if (content_version !== current_content_version) {
        throw new ApiFailure(CHANGED, REFUSALS.conflict, { data: { current_content_version, reason: 'stale_target' } });
      }
      markRead(account, chat, [recap.id]);
      return { content_version };
    });
}
