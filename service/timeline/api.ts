import { CaptureIntake } from '../../common/capture-intake.ts';
import { plainWords } from '../../common/plain-words.ts';
import {
  CreateQuickCaptureResponse,
  FetchQuickCaptureListResponse,
  FetchTimelineRowsResponse,
  type TimelineCapture,
  Timeline as TimelineService,
  TimelineStatus,
  UploadQuickCaptureResponse,
} from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { firstNounIn, thingsIn } from '../language/things.ts';
import { NO_SUCH_LISTENING, type Session } from '../listening/sessions.ts';
import { isWithin, WHOLE_SESSION } from '../listening/stretch.ts';
import { stretchOf } from '../recaps/stretches.ts';
import { toTaskCard } from '../tasks/task-card.ts';
import { CaptureRefusal, Captures } from './captures.ts';
import { Chapters } from './chapters.ts';
import { TimelineStreams, timelineStatus } from './timeline-streams.ts';
import { titleOfTopics } from './topics.ts';

/** More of them don't name a highlight better. */
const MOST_TOPICS = 2;

/** How a request names its listening. */
interface Named {
  readonly listeningId: string;
  readonly chatId?: string;
}

/** A capture, or the reason why there is none. */
async function answerOf(capture: () => TimelineCapture | Promise<TimelineCapture>) {
  try {
    return { capture: await capture() };
  } catch (failure) {
    if (failure instanceof CaptureRefusal) return { error: failure.message };
    throw failure;
  }
}

/** What a listening has brought forth, and what its user adds to it. */
export function timeline(context: ServiceContext): void {
  const {
    broker,
    native,
    chats,
    files,
    tasks,
    timelines,
    listenings,
    reader,
    recaps,
    recogniser,
    transcripts,
    control,
    identity,
    accountOf,
  } = context;
  const streams = new TimelineStreams(timelines);
  const captures = new Captures({
    broker,
    timelines,
    files,
    sentenceAt: (...moment) => transcripts.sentenceAt(...moment),
    topicOf: async (sentence) => {
      const [read = []] = await reader.read([plainWords(sentence)]);
      const things = thingsIn(read).slice(0, MOST_TOPICS);
      return titleOfTopics(things.length > 0 ? things : firstNounIn(read), [sentence]);
    },
    recognise: (account, pcm) => recogniser.recognise(account, pcm),
    delay: () => control.get<number>('captureDelay'),
  });
  new Chapters(context);
  tasks.writeAlso((task) => {
    const session = listenings.find(task.account, { chatId: task.chat });
    if (!session) return;
    const { id_str: objectId, shell } = toTaskCard(task, undefined);
    const detail = { $case: 'detailJson', detailJson: JSON.stringify({ id_str: objectId, shell }) } as const;
    const actor = { actorType: 'user', actorId: String(task.account) };
    timelines.put(session, { id: `task-${objectId}`, objectType: 'task', objectId, ...actor, title: shell.headline, detail });
  });
  tasks.clearAlso(({ account, id }) => timelines.removeObject(account, 'task', String(id)));
  /** A test switch limits the first read. Pages that ask for all rows have no older ones to load otherwise. */
  const firstRead = (pageSize: number) => control.get<number>('timelinePage') ?? pageSize;
  const find = (named: Named, { accessToken }: Caller) => listenings.find(accountOf(accessToken), named);
  const require = (session: Session | undefined): Session => {
    if (session) return session;
    throw new CaptureRefusal(NO_SUCH_LISTENING);
  };

  native.add(TimelineService, {
    subscribeTimeline: ({ pageSize, ...named }, emit, caller, end) => {
      const session = find(named, caller);
      if (session) return streams.open(session, firstRead(pageSize), identity.sessions.whileOpen(caller.accessToken, emit, end), end);
      emit({ events: [timelineStatus(TimelineStatus.TIMELINE_STATUS_INVALID_LISTENING_ID, NO_SUCH_LISTENING)] });
      end();
      return () => {};
    },
    loadOlderTimelineItems: (named, caller) => {
      const session = find(named, caller);
      if (session) streams.loadOlder(session);
      return {};
    },
    createQuickCapture: async (request, caller) =>
      CreateQuickCaptureResponse.create(await answerOf(() => captures.create(require(find(request, caller)), request))),
    fetchTimelineRows: ({ objectType, beforeSeq, limit, seqs, ...named }, caller) => {
      const session = find(named, caller);
      if (!session) return FetchTimelineRowsResponse.create({ error: NO_SUCH_LISTENING });
      const items = seqs.length > 0 ? timelines.rowsAt(session, seqs) : timelines.rows(session, { objectType, beforeSeq, limit });
      return FetchTimelineRowsResponse.create({ items, latestSeq: timelines.latestSeq(session), listeningId: String(session.id) });
    },
    fetchQuickCaptureList: ({ recapId, ...named }, caller) => {
      const session = find(named, caller);
      if (!session) return FetchQuickCaptureListResponse.create({ error: NO_SUCH_LISTENING });
      const recap = recapId === undefined ? undefined : recaps.find(session.account, { chat: session.chat, id: recapId });
      if (recapId !== undefined && !recap) return FetchQuickCaptureListResponse.create({ error: 'there is no such recap' });
      const stretch = recap ? stretchOf(session, recap) : WHOLE_SESSION;
      return FetchQuickCaptureListResponse.create({ items: captures.list(session).filter(({ markerMs }) => isWithin(stretch, markerMs)) });
    },
  });
  native.add(CaptureIntake, {
    store: async ({ capture, ...upload }, caller) => {
      if (control.get('refuseCaptures')) return UploadQuickCaptureResponse.create({ error: 'refused by the control interface' });
      const { captureType = '', fileName = '', ...named } = capture ?? { listeningId: '' };
      const store = () => captures.upload(require(find(named, caller)), { ...upload, captureType, fileName });
      return UploadQuickCaptureResponse.create(await answerOf(store));
    },
  });
  chats.clearAlso((chat) => captures.deleteFiles(chat));
  chats.onDeleted(({ id }) => streams.close(id, 'this chat was deleted'));
}
