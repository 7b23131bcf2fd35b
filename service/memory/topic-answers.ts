/*
 * Turns topics and their moments into the cards, tabs and dated entries that are shown for them. A
 * detail or a card of one moment makes a single TopicQuotes and hands it on, so that the header
 * and the text below it draw on the same quotes. Lists go through toPage, which is given a way to
 * read rows, the position of a row and a conversion to what is shown. Chats, files and tasks are
 * looked up anew for each entry, and what is gone is dealt with there.
 */
import { fileCardFromMessage } from '../../common/memory-files.ts';
import type { TopicCard, TopicDetail, TopicFile, TopicMoment, TopicSection, TopicTab, TopicTask } from '../../common/server/api/topic.ts';
import { fileAddress } from '../assistant/links.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { toFileCard } from '../files/list.ts';
import { say, sayAsPages } from '../i18n/texts.ts';
import { inQuotes, plain } from '../language/write-markdown.ts';
import { addressOf } from '../recaps/recaps.ts';
import { type PageRequest, toPage } from '../row-pages.ts';
import type { Position } from '../store.ts';
import { titleOfTask } from '../tasks/tasks.ts';
import type { SourceStores } from './sources.ts';
import { TopicQuotes } from './topic-quotes.ts';
import type { Moment, MomentKind, Topic } from './topics.ts';

type Stores = SourceStores & Pick<ServiceContext, 'topics'>;

/** How pages and cards show topics. */
export class TopicAnswers {
  readonly #stores: Stores;

  constructor(stores: Stores) {
    this.#stores = stores;
  }

  list(account: number, text: string, request: PageRequest): { topics: readonly TopicCard[]; next_cursor: string | null } {
    // Topics are placed by their last activity and id, moments by when they were made and their
    // source, so a cursor of one list means nothing in the other.
    const { items, next_cursor } = toPage(
      request,
      (limit, after) => this.#stores.topics.list(account, limit, text, after),
      ({ active_at, id }) => ({ time: active_at, id }),
      (topic) => this.card(topic),
    );
    return { topics: items, next_cursor };
  }

  /**
   * The defaults are worked out from left to right, so the newest moment comes from the quotes
   * just made or handed in. Passing undefined as the moment also asks for the newest one; where
   * there is none, the summary stays empty.
   */
  card(topic: Topic, quotes = new TopicQuotes(topic, this.#stores), moment = quotes.newest()): TopicCard {
    return {
      topic_id: String(topic.id),
      title: topic.title,
      summary: moment ? quotes.of(moment).join(' ') : '',
      status: 'active',
      is_new: topic.is_new === 1,
      last_active_at: topic.active_at,
      source_count: topic.sources,
      task_count: topic.tasks,
      file_count: topic.files,
      artifact_count: topic.artifacts,
    };
  }

  detail(topic: Topic, tab: TopicTab, request: PageRequest): TopicDetail {
    const quotes = new TopicQuotes(topic, this.#stores);
    const newest = quotes.newest();
    // Header and tabs go with whichever tab is open, but only that tab's own content is read. A
    // tab other than task and files ends up with the summary.
    const page = { header: this.card(topic, quotes, newest), tabs: tabsOf(topic) };
    if (tab === 'task') return { ...page, tasks: this.#section(topic, 'task', request, (moment) => this.#toTask(moment)) };
    if (tab === 'files') return { ...page, files: this.#section(topic, 'file', request, (moment) => this.#toFile(moment)) };
    const progress_recap = toPage(
      request,
      (limit, after) => this.#telling(topic, quotes, limit, after),
      positionOf,
      (moment) => this.#toMoment(quotes, moment),
    );
    // A topic without moments still gets this block, with empty texts and the time of its last
    // activity.
    const recent_update = {
      title: newest ? this.#titleOf(newest) : '',
      summary: (newest ? quotes.of(newest) : []).map(plain).join('\n'),
      updated_at: newest?.made_at ?? topic.active_at,
    };
    return { ...page, summary: { recent_update, open_questions: this.#stores.topics.openQuestions(topic).map(plain), progress_recap } };
  }

  /** The topic as it was at one of its moments, or as it is now. */
  cardDetail(topic: Topic, momentId: string) {
    const quotes = new TopicQuotes(topic, this.#stores);
    // An id that matches no moment of this topic shows the newest one instead of failing.
    const moment = this.#stores.topics.moment(topic, momentId) ?? quotes.newest();
    const { topic_id, title, summary, is_new } = this.card(topic, quotes, moment);
    const updated_at = moment?.made_at ?? topic.active_at;
    return {
      card: {
        topic_id,
        title,
        summary,
        updated_at,
        event_type: is_new ? 'updated' : 'current',
      },
    };
  }

  /** Its moments without the notes that say nothing any more. All others lead to what they are of. */
  #telling(topic: Topic, quotes: TopicQuotes, limit: number, after?: Position): Moment[] {
    // Empty notes are dropped only after reading, so one read may not fill a page. With a limit of
    // 10 and 3 empty notes among the first 10, 7 are kept and the next 10 are read; up to 17 are
    // then cut back to 10.
    const found: Moment[] = [];
    let last = after;
    while (found.length < limit) {
      const next = this.#stores.topics.moments(topic, 'told', limit, last);
      found.push(...next.filter((moment) => moment.kind !== 'note' || quotes.of(moment).length > 0));
      const end = next.at(-1);
      // A short batch means that the store has no more. Without this stop, a topic with too few
      // moments would keep the loop running for ever.
      if (!end || next.length < limit) break;
      // Goes on from the last moment read, not the last one kept: a batch of nothing but empty
      // notes would otherwise be read again and again.
      last = positionOf(end);
    }
    return found.slice(0, limit);
  }

  #section<Item>(topic: Topic, kind: MomentKind, request: PageRequest, toItem: (moment: Moment) => Item): TopicSection<Item> {
    return toPage(request, (limit, after) => this.#stores.topics.moments(topic, kind, limit, after), positionOf, toItem);
  }

  #toMoment(quotes: TopicQuotes, moment: Moment): TopicMoment {
    const { source, kind, made_at } = moment;
    const id = String(source);
    const chat = this.#chatOf(moment);
    const address = this.#addressOf(moment, chat);
    // A task says no more than its title.
    const known = kind === 'task' ? [] : quotes.of(moment);
    // Several passages become one quotation. Without any, the summary is just the link, or empty
    // if there is no address either.
    const quoted = known.length > 0 ? [inQuotes(known.join(' '))] : [];
    const summary = [...quoted, ...(address ? [`[${nameOf(kind)}](${address})`] : [])].join('\n\n');
    // The chat is given only where the summary has no link, so an entry leads to one place: a note
    // in an ordinary chat to that chat, one in a listening chat to the recap.
    return {
      id,
      moment_id: id,
      title: this.#titleOf(moment) || sayAsPages(kind === 'session' ? 'recap.untitled' : 'memory.aboutYou.source.chat'),
      summary,
      occurred_at: made_at,
      ...(chat && !address && { chat: { chat_id: chat.id, chat_type: chat.type } }),
    };
  }

  /** Nothing for a chat that is only called like what was written in it. */
  #titleOf(moment: Moment): string {
    const { account, kind, ref, passage } = moment;
    if (kind === 'file') return this.#stores.files.find(account, ref)?.name ?? '';
    if (kind === 'task') return passage;
    const title = this.#chatOf(moment)?.title ?? '';
    // An empty title makes #toMoment fall back to a general one, so the same words don't stand
    // both above and in the quotation.
    return title === passage ? '' : title;
  }

  /** That of a session, or that in which a note was written. */
  #chatOf({ account, kind, ref }: Moment): Chat | undefined {
    const { chats, store } = this.#stores;
    // The ref of a session is the id of its chat, kept as text. That of a note is its message,
    // from which the chat has to be looked up first.
    if (kind === 'session') return chats.find(account, Number(ref));
    if (kind !== 'note') return undefined;
    const chat = store.prepare<[string], number>('SELECT chat FROM chat_message WHERE id = ?').pluck().get(ref);
    return chat === undefined ? undefined : chats.find(account, chat);
  }

  /** Chats have none, but for those of meetings, which lead to their recaps. */
  #addressOf({ account, kind, ref }: Moment, chat: Chat | undefined): string {
    // A file that is gone falls through to the last line and gets no address, as #chatOf finds no
    // chat for files.
    const file = kind === 'file' && this.#stores.files.find(account, ref);
    if (file) return fileAddress(file);
    if (kind === 'task') return `zelu://task?${new URLSearchParams({ id: ref })}`;
    return chat?.type === 'listening_chat' ? addressOf({ chat: chat.id, id: '' }) : '';
  }

  #toTask({ account, source, ref, passage, made_at }: Moment): TopicTask {
    const [task] = this.#stores.tasks.some(account, [ref]);
    // A task that is gone stays in the list under the passage kept with the moment, with an empty
    // status and the moment's own time.
    const title = task ? titleOfTask(task) : passage;
    return { id: String(source), task_id: ref, title, status: task?.status ?? '', updated_at: task?.updated_at ?? made_at };
  }

  #toFile({ account, source, ref, passage, made_at }: Moment): TopicFile {
    const file = this.#stores.files.find(account, ref);
    // Unlike a task, a file has nothing to stand in for it here, so each file moment needs its
    // file to exist.
    if (!file) throw new Error('A topic names a file that is gone');
    // The id and time come after the spread so that they replace any that the card brings: the
    // entry goes by its source and moment.
    return { ...fileCardFromMessage(toFileCard(file, passage)), id: String(source), occurred_at: made_at };
  }
}

const positionOf = ({ made_at, source }: Moment): Position => ({ time: made_at, id: source });

const nameOf = (kind: Moment['kind']): string =>
  kind === 'file' || kind === 'task' ? sayAsPages(`chat.reference.${kind}`) : say('memory.found.recap');

/**
 * The files tab counts both kinds together, 3 files and 2 artifacts as 5, while the card keeps
 * them apart.
 */
const tabsOf = ({ tasks, files, artifacts }: Topic): TopicDetail['tabs'] => [
  { key: 'summary' },
  { key: 'task', count: tasks },
  { key: 'files', count: files + artifacts },
];
